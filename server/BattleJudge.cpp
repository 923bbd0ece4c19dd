#include "server/BattleJudge.h"

#include <algorithm>
#include <numbers>

#include "server/Raid.h"
#include "state/LoadBattle.h"

namespace {

// A client ends a battle some moments after its time is over. Whatever follows then does not count.
constexpr int timeToEnd = 5'000;

// A spell can be cast by whoever knows its number, so the rules of the fight alone do not tell.
bool cameAlong(int id, const wire::BattleSetup& setup, const DomainInfo& rules) {
    const HeroTypeDIO* hero = rules.getHero(*setup.attackerHeroId);
    return id == *setup.attackerHeroId ||
           std::ranges::count(setup.attackerHeroSlots->slots, id,
                              [](const wire::HeroSlot& slot) { return *slot.id; }) > 0 ||
           (hero && std::ranges::count(hero->abilities, id, &HeroAbilityTypeDIO::id) > 0);
}

BattleVerdict verdictOn(const BattleOutcome& outcome) {
    return {.damage = std::clamp(outcome.result.damagePercent, 0.0, 1.0),
            .secondsLeft = outcome.result.remainingDurationInSeconds,
            .counts = outcome.counts};
}

BattleVerdict judge(const Content& content, const FoughtBattle& battle) {
    const auto record = RecordedBattle::fromFragment(*battle.detail.battleDetail, content.rules());
    if (!record) return {};
    for (const wire::DeploymentMessage& each : record->deployments)
        if (!cameAlong(*each.deployType, *battle.report.battleSetup, content.rules())) return {};
    const BattleSetting setting = settingOf(content, battle);
    const BattleOutcome outcome = HeadlessBattle::replay(
        content.rules(), setting, record->within(setting.attack.battleDuration + timeToEnd));
    // Somebody fought who was not paid. But where the record breaks off, a few frames are guessed: who then
    // comes too early is turned away, and that is all.
    const bool brokeOff = !battle.report.damagePercent;
    if (!outcome.wasAccepted && !brokeOff) return {};
    return verdictOn(outcome);
}

// --- Neighbours

BattleVerdict storm(const Content& content, FoughtBattle& battle, int level, unsigned seed) {
    const Raid::Army army = Raid::usualArmy(content.rules(), level);
    Raid::enlist(army, content.rules(), battle.report.battleSetup.edit(),
                 battle.detail.battleRelatedMilitarySnapshot.edit());
    HeadlessBattle fight(content.rules(), settingOf(content, battle));
    // Anywhere, as players do.
    constexpr unsigned nearest = 4, farthest = 16;
    const unsigned distance = nearest + seed / 360 % (farthest - nearest + 1);
    Raid::storm(fight, army, Raid::landing(seed % 360 * std::numbers::pi / 180, distance));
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
