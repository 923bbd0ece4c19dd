/*
 * Records the file, function and line of a call, taken from the standard library where it offers
 * this and otherwise from a small class with the same accessors.
 */
#pragma once

#include <source_location>

// std::source_location, also for Clang 14, which cannot fill the library's own and names only the function
// then.
#ifdef __cpp_lib_source_location
using SourceLocation = std::source_location;
#else
#include <cstdint>

class SourceLocation {
public:
    // The builtins stand in default arguments because those are evaluated where the call is
    // written; inside the body they would name this header.
    static constexpr SourceLocation current(const char* file = __builtin_FILE(),
                                            const char* function = __builtin_FUNCTION(),
                                            std::uint_least32_t line = __builtin_LINE()) {
        SourceLocation here;
        here.file_ = file;
        here.function_ = function;
        here.line_ = line;
        return here;
    }
    constexpr const char* file_name() const { return file_; }
    constexpr const char* function_name() const { return function_; }
    constexpr std::uint_least32_t line() const { return line_; }

private:
    const char* file_ = "";
    const char* function_ = "";
    std::uint_least32_t line_ = 0;
};
#endif
