#pragma once

#include <array>
#include <cstdint>
#include <string>
#include <unordered_map>
#include <utility>
#include <vector>

// Who stands where, by fame and by experience. Everybody looks at it all the time, so it lies in memory in
// order: the last page takes no longer than the first.
class Ranking {
public:
    enum class Score { fame, experience };
    struct Ranked {
        std::int64_t id;
        std::string name;
        std::int64_t fame, experience;
        int level;
        std::string country{};
        bool operator==(const Ranked&) const = default;
    };

    void add(const std::vector<Ranked>& newcomers);  // many at once
    void set(const Ranked& player);                  // what is new of one, who may be a newcomer
    void remove(std::int64_t id);

    // Ranks begin with 1. Of two with the same score the one with the smaller id leads.
    std::vector<Ranked> from(int firstRank, int count, Score by) const;
    int rankOf(std::int64_t id, Score by) const;  // 0: none

private:
    using Place = std::pair<std::int64_t, std::int64_t>;  // the score below 0 and the id: the best come first
    static Place placeOf(const Ranked& player, Score by);
    std::vector<Place>& places(Score by) { return places_[static_cast<std::size_t>(by)]; }
    const std::vector<Place>& places(Score by) const { return places_[static_cast<std::size_t>(by)]; }

    std::unordered_map<std::int64_t, Ranked> players_;
    std::array<std::vector<Place>, 2> places_;  // by score, each in order
};
