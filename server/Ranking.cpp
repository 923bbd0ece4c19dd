#include "server/Ranking.h"

#include <algorithm>
#include <cmath>
#include <limits>
#include <span>

Ranking::Place Ranking::placeOf(const Ranked& player, Score by) {
    return {-(by == Score::fame ? player.fame : player.experience), player.id};
}
std::array<std::pair<std::vector<Ranking::Place>*, Ranking::Place>, 5> Ranking::placesOf(
    const Ranked& player) {
    const Place fame = placeOf(player, Score::fame), experience = placeOf(player, Score::experience);
    return {{{&places_[{Score::fame, {}}], fame},
             {&places_[{Score::fame, player.country}], fame},
             {&places_[{Score::experience, {}}], experience},
             {&places_[{Score::experience, player.country}], experience},
             {&cities_[player.headquarters], {player.protectedUntil, player.id}}}};
}
const std::vector<Ranking::Place>& Ranking::places(Score by, const Country& country) const {
    static const std::vector<Place> nobody;
    const auto found = places_.find({by, country});
    return found == places_.end() ? nobody : found->second;
}

void Ranking::add(const std::vector<Ranked>& newcomers) {
    for (const Ranked& player : newcomers) {
        players_[player.id] = player;
        for (const auto& [list, place] : placesOf(player)) list->push_back(place);
    }
    for (auto& [group, list] : places_) std::ranges::sort(list);
    for (auto& [headquarters, list] : cities_) std::ranges::sort(list);
}

void Ranking::set(const Ranked& player) {
    const auto known = players_.find(player.id);
    if (known != players_.end() && known->second == player) return;
    remove(player.id);
    players_[player.id] = player;
    for (const auto& [list, place] : placesOf(player))
        list->insert(std::ranges::lower_bound(*list, place), place);
}

void Ranking::remove(std::int64_t id) {
    const auto known = players_.find(id);
    if (known == players_.end()) return;
    for (const auto& [list, place] : placesOf(known->second))
        list->erase(std::ranges::lower_bound(*list, place));
    players_.erase(known);
}

std::vector<Ranking::Ranked> Ranking::from(int firstRank, int count, Score by, const Country& country) const {
    std::vector<Ranked> page;
    const std::vector<Place>& all = places(by, country);
    for (std::size_t i = static_cast<std::size_t>(firstRank - 1); i < all.size() && count-- > 0; ++i)
        page.push_back(players_.at(all[i].second));
    return page;
}

int Ranking::rankOf(std::int64_t id, Score by, const Country& country) const {
    const auto known = players_.find(id);
    if (known == players_.end()) return 0;
    const std::vector<Place>& all = places(by, country);
    return static_cast<int>(std::ranges::lower_bound(all, placeOf(known->second, by)) - all.begin()) + 1;
}
Ranking::Country Ranking::countryOf(std::int64_t id) const {
    const auto known = players_.find(id);
    return known == players_.end() ? "" : known->second.country;
}

std::vector<std::int64_t> Ranking::targets(int fromLevel, int toLevel, double now, std::size_t count,
                                           std::mt19937& random) const {
    const Place firstProtected{std::llround(now) + 1, std::numeric_limits<std::int64_t>::min()};
    std::vector<std::span<const Place>> levels;
    std::size_t free = 0;
    for (auto level = cities_.lower_bound(fromLevel); level != cities_.upper_bound(toLevel); ++level) {
        const std::vector<Place>& all = level->second;
        levels.emplace_back(all.begin(), std::ranges::lower_bound(all, firstProtected));
        free += levels.back().size();
    }
    std::vector<std::int64_t> found;
    while (found.size() < std::min(count, free)) {
        std::size_t chosen = random() % free;
        auto level = levels.begin();
        for (; chosen >= level->size(); ++level) chosen -= level->size();
        const std::int64_t id = (*level)[chosen].second;
        if (std::ranges::count(found, id) == 0) found.push_back(id);
    }
    return found;
}
