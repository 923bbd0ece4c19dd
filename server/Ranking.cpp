#include "server/Ranking.h"

#include <algorithm>

namespace {
constexpr std::array scores{Ranking::Score::fame, Ranking::Score::experience};
}

Ranking::Place Ranking::placeOf(const Ranked& player, Score by) {
    return {-(by == Score::fame ? player.fame : player.experience), player.id};
}

void Ranking::add(const std::vector<Ranked>& newcomers) {
    for (const Ranked& player : newcomers) players_[player.id] = player;
    for (const Score score : scores) {
        for (const Ranked& player : newcomers) places(score).push_back(placeOf(player, score));
        std::ranges::sort(places(score));
    }
}

void Ranking::set(const Ranked& player) {
    const auto known = players_.find(player.id);
    if (known != players_.end() && known->second == player) return;
    remove(player.id);
    players_[player.id] = player;
    for (const Score score : scores) {
        const Place place = placeOf(player, score);
        places(score).insert(std::ranges::lower_bound(places(score), place), place);
    }
}

void Ranking::remove(std::int64_t id) {
    const auto known = players_.find(id);
    if (known == players_.end()) return;
    for (const Score score : scores)
        places(score).erase(std::ranges::lower_bound(places(score), placeOf(known->second, score)));
    players_.erase(known);
}

std::vector<Ranking::Ranked> Ranking::from(int firstRank, int count, Score by) const {
    std::vector<Ranked> page;
    const std::vector<Place>& all = places(by);
    for (std::size_t i = static_cast<std::size_t>(firstRank - 1); i < all.size() && count-- > 0; ++i)
        page.push_back(players_.at(all[i].second));
    return page;
}

int Ranking::rankOf(std::int64_t id, Score by) const {
    const auto known = players_.find(id);
    if (known == players_.end()) return 0;
    const auto place = std::ranges::lower_bound(places(by), placeOf(known->second, by));
    return static_cast<int>(place - places(by).begin()) + 1;
}
