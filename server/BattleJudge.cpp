#include "server/BattleJudge.h"

#include <algorithm>
#include <cmath>
#include <numbers>

#include "base/VarInt.h"
#include "battle/HeadlessBattle.h"
#include "data/TypeIds.h"
#include "state/LoadBattle.h"

namespace {

// A client ends a battle some moments after its time is over. Whatever follows then does not count.
constexpr int timeToEnd = 5'000;

BattleSetting settingOf(const Content& content, const FoughtBattle& battle) {
    const wire::BattleReport& report = battle.report;
    BattleSetting setting;
    loadDefender(setting.city, setting.attack, *battle.detail.foreignCity, content.rules());
    if (*report.battleType == wire::BattleType::FAKE_PVP)
        if (const Content::City* city = content.computerCity(*report.defenderId))
            loadComputerHero(setting.attack, city->heroId, city->heroLevel);
    loadAttackingArmy(setting.city.home, *report.battleSetup, *battle.detail.battleRelatedMilitarySnapshot);
    setRest(setting.attack, *report.battleSetup->attackerRestPercentage, content.rules());
    return setting;
}

RecordedBattle cutAfter(double milliseconds, const RecordedBattle& record) {
    const std::vector<int> steps = record.steps();
    double time = 0;
    std::size_t frames = 1;  // the first step is the time before the battle
    while (frames < steps.size() && time <= milliseconds) time += steps[frames++];
    if (frames >= steps.size()) return record;

    RecordedBattle cut;
    ByteBuffer bytes;
    for (std::size_t i = 0; i < frames; ++i) generateVarint(bytes, steps[i]);
    wire::BattleDeltaTimePack& pack = cut.deltaTimes.emplace_back();
    pack.index = 0;
    pack.pack = bytes.takeBytes();
    for (const wire::DeploymentMessage& deployment : record.deployments)
        if (*deployment.frameNum < static_cast<int>(frames)) cut.deployments.push_back(deployment);
    return cut;
}

BattleVerdict verdictOn(const BattleOutcome& outcome) {
    return {.damage = std::clamp(outcome.result.damagePercent, 0.0, 1.0),
            .secondsLeft = outcome.result.remainingDurationInSeconds};
}

BattleVerdict judge(const Content& content, const FoughtBattle& battle) {
    const auto record = RecordedBattle::fromFragment(*battle.detail.battleDetail, content.rules());
    if (!record) return {};
    const BattleSetting setting = settingOf(content, battle);
    const BattleOutcome outcome = HeadlessBattle::replay(
        content.rules(), setting, cutAfter(setting.attack.battleDuration + timeToEnd, *record));
    // Somebody fought who was not there, or was not paid.
    if (!outcome.wasAccepted) return {};
    return verdictOn(outcome);
}

// --- Neighbours

constexpr int slotsOfAHero = 3;

wire::UnitStatsSnapshot trained(int unit, const StatMap& stats, int level) {
    wire::UnitStatsSnapshot snapshot;
    snapshot.unitId = unit;
    for (const auto& [id, stat] : stats)
        snapshot.unitStatLevels.push_back({id, std::min(stat->maxLevel, level), {}});
    return snapshot;
}

void raiseArmy(const DomainInfo& rules, FoughtBattle& battle, int level) {
    wire::BattleSetup& setup = battle.report.battleSetup.edit();
    wire::BattleRelatedMilitarySnapshot& army = battle.detail.battleRelatedMilitarySnapshot.edit();
    setup.attackerHeroId = UnitType::SEEKER;
    setup.attackerRestPercentage = 1;
    army.heroLevel = level;
    army.activeHeroStats.edit().unitId = UnitType::SEEKER;
    for (const int stat : rules.getAvailableHeroStats())
        army.activeHeroStats.edit().unitStatLevels.push_back(
            {stat, std::min(rules.getHeroStat(stat)->maxLevel, level), {}});

    // The newest troops that their academy knows.
    std::vector<const TroopTypeDIO*> troops;
    for (const TroopTypeDIO* troop : rules.getTroops())
        if (troop->requiredTroopAcademyLevelsPerLevel[1] <= level) troops.push_back(troop);
    while (troops.size() > slotsOfAHero) troops.erase(troops.begin());
    for (int i = 0; i < slotsOfAHero; ++i) {
        wire::HeroSlot& slot = setup.attackerHeroSlots.edit().slots.emplace_back();
        slot.index = i;
        slot.slotType = wire::HeroSlotType::EMPTY;
        if (i >= static_cast<int>(troops.size())) continue;
        const TroopTypeDIO& troop = *troops[static_cast<std::size_t>(i)];
        slot.slotType = wire::HeroSlotType::TROOP;
        slot.id = troop.id;
        army.troopStats.push_back(trained(troop.id, *troop.stats, level));
    }
}

BattleVerdict storm(const Content& content, FoughtBattle& battle, int level, unsigned seed) {
    constexpr int frame = 16, betweenTroops = 4'000;
    raiseArmy(content.rules(), battle, level);
    const BattleSetting setting = settingOf(content, battle);
    HeadlessBattle fight(content.rules(), setting);

    // They come from one side, and stay together.
    const double side = seed % 360 * std::numbers::pi / 180;
    const Point edge{16 * std::cos(side), 16 * std::sin(side)};
    fight.deploy(*battle.report.battleSetup->attackerHeroId, edge);
    // Whoever can be paid, in turn.
    std::vector<int> waiting;
    for (const wire::UnitStatsSnapshot& troop : battle.detail.battleRelatedMilitarySnapshot->troopStats)
        waiting.push_back(*troop.unitId);
    for (int time = 0; time < setting.attack.battleDuration && !fight.isOver(); time += frame) {
        if (time % betweenTroops < frame) {
            const auto sent =
                std::ranges::find_if(waiting, [&](int troop) { return fight.deploy(troop, edge); });
            if (sent != waiting.end()) std::rotate(sent, sent + 1, waiting.end());
        }
        fight.step(frame);
    }
    const BattleVerdict verdict = verdictOn(fight.end());
    battle.detail.battleDetail = fight.record().toFragment();
    return verdict;
}

}  // namespace

BattleJudges judgesBy(const Content& content) {
    return {.judge = [&content](const FoughtBattle& battle) { return judge(content, battle); },
            .storm = [&content](FoughtBattle& battle, int level,
                                unsigned seed) { return storm(content, battle, level, seed); }};
}
