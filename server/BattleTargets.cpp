#include <algorithm>
#include <cmath>

#include "base/Clock.h"
#include "server/BattleService.h"
#include "server/Spoils.h"

using wire::ResultCodes;

// Whom a player finds to attack.

namespace {

constexpr auto success = ResultCodes::RESULT_SUCCESS;
constexpr double leastRest = 0.05;        // a battle of some seconds is none
constexpr int firstBattles = 8;           // in which newcomers find out how to fight
constexpr std::size_t firstVillages = 5;  // one after the other, the weakest first

double now() {
    return theClock().wallTime();
}

// Computer-run cities have ids of their own, which those of accounts must not hide.
std::int64_t remembered(const wire::BattleReport& report) {
    return *report.battleType == wire::BattleType::PVP ? *report.defenderId : -*report.defenderId;
}

}  // namespace

BattleService::Result BattleService::nextTarget(Player& player, bool topOff,
                                                wire::NextTargetResponseMessage& answer) {
    const std::int64_t id = player.state().id;
    const auto present = attacks_.find(id);
    if (present != attacks_.end() && present->second.stage != Attack::Stage::seen)
        return ResultCodes::ATTACKER_ALREADY_IN_BATTLE;
    if (player.restRatio() < leastRest) return ResultCodes::RESULT_FAIL_GENERIC;

    const std::optional<std::int64_t> neighbour = playerToAttack(player);
    const Content::City* city = neighbour ? nullptr : cityToAttack(player);
    if (!neighbour && !city) return ResultCodes::NO_OPPONENT_FOUND;
    if (const Result paid = player.paySearch(topOff); paid != success) return paid;

    Attack attack;
    wire::BattleReport& report = attack.battle.report;
    const wire::ForeignCitySnapshot& shown = attack.battle.detail.foreignCity.edit();
    report.attackerId = id;
    report.startTimeInMillis = std::llround(now());
    report.battleScoreInfo.edit().attackerLevel = player.state().level;
    report.battleScoreInfo.edit().attackerTitleId = titleOf(player);
    if (neighbour) {
        const Player& defender = *company_.find(*neighbour);
        setDefender(attack.battle, defender);
        report.opponentName = defender.state().name;
        answer.foreignCitySnapshot = shown;
    } else {
        setDefender(attack.battle, *city);
        answer.targetId = city->plan.id;
    }
    // What can be won, until it is known what was.
    const int toWin = Spoils::fameToWin(player.headquarters(), *shown.constructions->mainBuilding->level);
    report.battleScoreInfo.edit().fameDifference = toWin;
    answer.isFakePvpTarget = !neighbour;
    answer.heroRestPercentage = static_cast<float>(player.restRatio());
    answer.availableFameGain = toWin;
    report.battleSetup.edit().attackerRestPercentage = answer.heroRestPercentage;

    player.remember(remembered(report));
    player.leadArmyOut();
    attacks_[id] = std::move(attack);
    return success;
}

int BattleService::titleOf(const Player& player) const {
    return Player::titleId(content_.rules(), player.state().fame);
}
void BattleService::setDefender(FoughtBattle& battle, const Player& defender) const {
    battle.detail.foreignCity = defender.asTarget();
    battle.report.battleType = wire::BattleType::PVP;
    battle.report.defenderId = defender.state().id;
    battle.report.battleScoreInfo.edit().defenderLevel = defender.state().level;
    battle.report.battleScoreInfo.edit().defenderTitleId = titleOf(defender);
}
// A computer-run city is said to be as famous as whoever comes.
void BattleService::setDefender(FoughtBattle& battle, const Content::City& city) const {
    wire::ForeignCitySnapshot& shown = battle.detail.foreignCity.edit();
    shown.constructions = *city.plan.buildings;
    shown.availableLoot.edit().resources.push_back({0, std::llround(city.loot), {}});
    shown.heroId = city.heroId;
    battle.report.battleType = wire::BattleType::FAKE_PVP;
    battle.report.defenderId = city.plan.id;
    battle.report.opponentName = city.name;
    wire::BattleScoreInfo& score = battle.report.battleScoreInfo.edit();
    score.defenderLevel = score.attackerLevel;
    score.defenderTitleId = score.attackerTitleId;
}

// One who is away, unprotected and about as strong. Half of the battles go against computer-run cities all
// the same: the few players of a small server would else be attacked all the time.
std::optional<std::int64_t> BattleService::playerToAttack(const Player& attacker) {
    const bool isLearning = attacker.state().attacks < firstBattles || !attacker.state().tutorialCompleted;
    if (isLearning || random_() % 2 == 0) return {};
    const int level = attacker.headquarters();
    const auto& recent = attacker.state().recentTargets;
    for (const std::int64_t id : accounts_.targets(std::max(1, level - 1), level + 1, now(), 20))
        if (id != attacker.state().id && std::ranges::count(recent, id) == 0 && checkDefender(id) == success)
            return id;
    return {};
}

const Content::City* BattleService::cityToAttack(const Player& attacker) {
    const std::vector<Content::City>& all = content_.computerCities();
    if (all.empty()) return nullptr;
    const auto& recent = attacker.state().recentTargets;
    const auto attacks = static_cast<std::size_t>(attacker.state().attacks);
    // Nobody loses the first battle, and the lessons point at places that are free in the two easiest cities.
    if (!attacker.state().tutorialCompleted) return &all[std::min({attacks, std::size_t{1}, all.size() - 1})];
    // A look at a city costs nobody their chance: the one after next is the last again.
    if (attacks < firstVillages && attacks + 1 < all.size()) {
        const bool wasJustSeen = !recent.empty() && recent.back() == -all[attacks].plan.id;
        return &all[attacks + wasJustSeen];
    }
    // Their headquarters may have risen fast, but not yet what they can do. Nor does anybody like to lose
    // again and again: each defeat brings smaller cities, until one falls.
    const int level = attacker.state().attacks < firstBattles
                          ? 1
                          : std::max(1, attacker.headquarters() - attacker.state().defeats);
    for (int distance = 1; distance <= 10; ++distance) {
        std::vector<const Content::City*> fitting = content_.citiesFor(level, distance);
        std::erase_if(fitting, [&](const Content::City* city) {
            return std::ranges::count(recent, -city->plan.id) > 0;
        });
        if (!fitting.empty()) return fitting[random_() % fitting.size()];
    }
    return &all.front();
}

BattleService::Result BattleService::checkDefender(std::int64_t id) {
    if (company_.isPlaying(id)) return ResultCodes::USER_IS_ONLINE;
    if (isUnderAttack(id)) return ResultCodes::DEFENDER_ALREADY_IN_BATTLE;
    const Player* defender = company_.find(id);
    if (!defender) return ResultCodes::NO_SUCH_USER;
    return defender->state().protectedUntil() > now() ? ResultCodes::USER_HAS_DAMAGE_PROTECTION : success;
}

bool BattleService::isUnderAttack(std::int64_t player) const {
    return std::ranges::any_of(attacks_, [=](const auto& entry) {
        const Attack& attack = entry.second;
        return attack.stage != Attack::Stage::seen && attack.isAgainstPlayer() &&
               *attack.battle.report.defenderId == player;
    });
}
