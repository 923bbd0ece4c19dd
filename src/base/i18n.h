#pragma once

#include <string>
#include <string_view>

// The text of a dotted key in the player's language, "[notext]" if there is none. i18n1 and i18n2 put values
// in place of "{0}" and "{1}".
std::string i18n(std::string_view key);
std::string i18n1(std::string_view key, std::string_view value);
std::string i18n2(std::string_view key, std::string_view first, std::string_view second);

// In capital letters, by the rules of the player's language.
std::string localeUpperCase(std::string_view text);
