#include "server/BattleJudge.h"

#include <algorithm>
#include <cmath>
#include <numbers>

#include "base/VarInt.h"
#include "server/Raid.h"
#include "state/LoadBattle.h"

namespace {

// A client ends a battle some moments after its time is over. Whatever follows then does not count.
constexpr int timeToEnd = 5'000;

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

BattleVerdict storm(const Content& content, FoughtBattle& battle, int level, unsigned seed) {
    const Raid::Army army = Raid::usualArmy(content.rules(), level);
    Raid::enlist(army, content.rules(), battle.report.battleSetup.edit(),
                 battle.detail.battleRelatedMilitarySnapshot.edit());
    HeadlessBattle fight(content.rules(), settingOf(content, battle));
    Raid::storm(fight, army, seed % 360 * std::numbers::pi / 180);
    const BattleVerdict verdict = verdictOn(fight.end());
    battle.detail.battleDetail = fight.record().toFragment();
    return verdict;
}

}  // namespace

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

BattleJudges judgesBy(const Content& content) {
    return {.judge = [&content](const FoughtBattle& battle) { return judge(content, battle); },
            .storm = [&content](FoughtBattle& battle, int level,
                                unsigned seed) { return storm(content, battle, level, seed); }};
}
