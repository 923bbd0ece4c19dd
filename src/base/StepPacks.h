#pragma once

#include <cstddef>

// A battle's record holds the lengths of its frames as varints, in packs. The step that takes a pack beyond
// this length closes it; only the last one of a record is shorter.
inline constexpr std::size_t packLength = 1024;
