#pragma once

#include <array>
#include <cstdint>
#include <map>
#include <optional>
#include <random>
#include <string>
#include <unordered_map>
#include <utility>
#include <vector>

// Who stands where, by fame and by experience, and whose city may be attacked. Everybody looks at it all the
// time, so it lies in memory in order: the last page takes no longer than the first, and a target among a
// hundred thousand no longer than among ten.
class Ranking {
public:
    enum class Score { fame, experience };
    struct Ranked {
        std::int64_t id;
        std::string name;
        std::int64_t fame, experience;
        int level;
        std::string country{};
        int headquarters = 0;             // its level; 0: nobody finds the city
        std::int64_t protectedUntil = 0;  // 0: it is not
        bool operator==(const Ranked&) const = default;
    };

    void add(const std::vector<Ranked>& newcomers);  // many at once
    void set(const Ranked& player);                  // what is new of one, who may be a newcomer
    void remove(std::int64_t id);

    // Ranks begin with 1. Of two with the same score the one with the smaller id leads. With a country they
    // are those among its players.
    using Country = std::optional<std::string>;
    std::vector<Ranked> from(int firstRank, int count, Score by, const Country& country = {}) const;
    int rankOf(std::int64_t id, Score by, const Country& country = {}) const;  // 0: none
    Country countryOf(std::int64_t id) const;

    // At most so many cities that nobody guards now, with headquarters of these levels. Each has the same
    // chance to be among them, and to be the first.
    std::vector<std::int64_t> targets(int fromLevel, int toLevel, double now, std::size_t count,
                                      std::mt19937& random) const;

private:
    // What the list is in order of, and the id. Scores stand there below 0: the best come first.
    using Place = std::pair<std::int64_t, std::int64_t>;
    static Place placeOf(const Ranked& player, Score by);
    // Each list that the player stands in, and where.
    std::array<std::pair<std::vector<Place>*, Place>, 5> placesOf(const Ranked& player);
    const std::vector<Place>& places(Score by, const Country& country) const;

    std::unordered_map<std::int64_t, Ranked> players_;
    std::map<std::pair<Score, Country>, std::vector<Place>> places_;  // each in order
    std::map<int, std::vector<Place>> cities_;  // by headquarters; those that are free to attack come first
};
