#pragma once

#include <string>
#include <string_view>

// 32 lower-case hexadecimal digits. For short names of things, not for secrets.
std::string md5(std::string_view bytes);
