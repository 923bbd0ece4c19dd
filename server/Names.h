#pragma once

#include <array>
#include <cstdint>
#include <string>
#include <string_view>
#include <unordered_map>
#include <vector>

// Letters, digits and signs that all can see: nothing invisible, nothing that turns the line round or covers
// the next one, no pictures.
bool isPlain(std::string_view name);

// Nobody may look like somebody else. Two names are one if they only differ in what eyes pass over: capitals,
// width, blanks, or letters of several alphabets that look the same.
class Names {
public:
    // False if it is another's. Else it is theirs from now on, beside those that they had.
    bool take(std::int64_t owner, const std::string& name);
    // Their others are free.
    void keep(std::int64_t owner, const std::string& name);
    void release(std::int64_t owner);

private:
    using Looks = std::array<std::string, 2>;
    static Looks looksOf(const std::string& name);

    std::unordered_map<std::string, std::int64_t> owners_;  // by look
    std::unordered_map<std::int64_t, std::vector<std::string>> looks_;
};
