#pragma once

#include <cstddef>
#include <string>
#include <string_view>

// The text without the blanks, tabs and line ends around it.
std::string_view trim(std::string_view text, std::string_view removeChars = " \t\n\r");

// Limits on what a player types count UTF-16 units, as the servers do. Texts themselves are UTF-8.
std::size_t utf16Length(std::string_view text);
// Whether it is a text at all, and not just any bytes from outside.
bool isUtf8(std::string_view text);
// The character at `at`, which moves on behind it. Damaged UTF-8 gives U+FFFD, byte by byte.
char32_t nextCharacter(std::string_view text, std::size_t& at);
// A text on a single line, with something on it that can be seen.
bool isLine(std::string_view text);
// Blanks leave no ink, nor do some signs that no font draws.
bool canBeSeen(char32_t character);

// The shortest decimal text that reads back as the same number, always without an exponent: "0.1", "100000".
std::string decimalText(double number);

// "varn.protobuf.messages::StartBattleMessage" is a "StartBattleMessage".
std::string_view getSimpleClassName(std::string_view qualifiedName);
