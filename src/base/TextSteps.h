#pragma once

#include <cstddef>
#include <string_view>

// How far a caret goes at once. A letter is what a reader takes for one: a flag or an accent may be several
// characters. Places are bytes of a UTF-8 text.
enum class TextStep { letter, word };

std::size_t stepBack(std::string_view text, std::size_t from, TextStep step);  // to the beginning of one
std::size_t stepOn(std::string_view text, std::size_t from, TextStep step);    // to the end of one
