#pragma once

#include <string>
#include <string_view>

#include "base/ByteBuffer.h"

// With the standard alphabet, padded, in one line.
std::string toBase64(const Bytes& bytes);
// Throws an Error if the text is something else.
Bytes fromBase64(std::string_view text);
