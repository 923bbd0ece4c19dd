#pragma once

#include <cstdint>
#include <string>
#include <string_view>

#include "base/Json.h"

// What a JSON value counts as where the game asks for a number or a text. Data files and servers are free
// with kinds: a number may come as text ("12", "0xFF"), a flag as a number. Only parseJson throws.

// Throws an Error that begins with `name` if the text is no JSON, or nested absurdly deep.
[[nodiscard]] Json parseJson(std::string_view text, std::string_view name);

// The member of that name; null if there is none, or if `object` is no object. A JSON null is there.
const Json* jsonMember(const Json& object, std::string_view key);

// A fraction is cut. 0 for whatever is absent, null or no number.
std::int32_t jsonInt(const Json& object, std::string_view key);
std::int64_t jsonInt64(const Json& object, std::string_view key);
std::int64_t jsonInt64(const Json& value);

// Not a number if it is absent, 0 if it is null.
double jsonReal(const Json& object, std::string_view key);
double jsonReal(const Json& value);

// Numbers and flags read as text, too; "" if it is absent or null.
std::string jsonText(const Json& object, std::string_view key);

// True only for the JSON value true.
bool jsonIsTrue(const Json& object, std::string_view key);
