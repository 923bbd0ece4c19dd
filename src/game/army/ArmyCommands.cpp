#include "game/army/ArmyCommands.h"

#include "base/i18n.h"
#include "game/army/HeroManager.h"
#include "game/army/StatManager.h"
#include "game/buildings/HomeBuildingManager.h"

using namespace Payments;

namespace {
const JobTime* timeOf(const StatUpgradeJob* job) {
    return job ? &job->time : nullptr;
}
}  // namespace

// --- Stats

void UpgradeStatCommand::execute(const UpgradeStatEvent& event, std::string_view type) {
    using E = UpgradeStatEvent;
    const StatIdentity& stat = event.statIdentity;
    if (type == E::START_UPGRADE_SOFT_CURRENCY.name) return start(stat);
    if (type == E::PROMPT_FINISH_UPGRADE.name) return promptFinish(stat);
    if (type == E::FINISH_UPGRADE.name) return finish(stat);

    const Payment payment = type == E::START_UPGRADE_TOP_OFF_RESOURCES.name ? withGems
                            : type == E::START_UPGRADE_FINISH_ONGOING.name  ? finishingFirst
                                                                            : withAll;
    StatManager& stats = context().get<StatManager>();
    const auto cost = stats.upgradeCost(stat);
    if (cost && canPay(*cost, payment, timeOf(stats.jobInTheWayOf(stat)))) stats.upgradeStat(stat, payment);
}

void UpgradeStatCommand::start(const StatIdentity& stat) {
    StatManager& stats = context().get<StatManager>();
    const auto cost = stats.upgradeCost(stat);
    using E = UpgradeStatEvent;
    const Answers answers{{E::START_UPGRADE_TOP_OFF_RESOURCES, {stat}},
                          {E::START_UPGRADE_FINISH_ONGOING, {stat}},
                          {E::START_UPGRADE_TOP_OFF_RESOURCES_FINISH_ONGOING, {stat}}};
    if (cost && mayBeginAtOnce(*cost, timeOf(stats.jobInTheWayOf(stat)), answers))
        stats.upgradeStat(stat, withGold);
}

void UpgradeStatCommand::promptFinish(const StatIdentity& stat) {
    if (const StatUpgradeJob* job = context().get<StatManager>().getUpgradeJobByStatIdentity(stat))
        askForGems(i18n("ui.window.speedupgrade.desc"), job->time.hardCurrencyToFinish(),
                   {UpgradeStatEvent::FINISH_UPGRADE, {stat}});
}
void UpgradeStatCommand::finish(const StatIdentity& stat) {
    StatManager& stats = context().get<StatManager>();
    const StatUpgradeJob* job = stats.getUpgradeJobByStatIdentity(stat);
    if (job && canPay(job->time.hardCurrencyToFinish())) stats.finishStatUpgradeJob(stat);
}

// --- Towers

void ChangeTowerClassCommand::execute(const ChangeTowerClassEvent& event, std::string_view type) {
    HomeBuildingManager& buildings = context().get<HomeBuildingManager>();
    const bool isAgreed = type == ChangeTowerClassEvent::CHANGE_TOWER_CLASS_TOP_OFF_RESOURCES.name;
    const PreparedEvent topOff(ChangeTowerClassEvent::CHANGE_TOWER_CLASS_TOP_OFF_RESOURCES, event);
    // Nobody has to wait for the builder: towers are rebuilt by their own crews.
    if (!isAgreed && !mayBeginAtOnce(buildings.towerChangeCost(event.instanceId), nullptr, {topOff, {}, {}}))
        return;
    buildings.changeTowerClass(event.instanceId, event.towerClassId, isAgreed);
    dispatch(ChangeTowerClassEvent::CHANGE_TOWER_CLASS_ENDED, event);
}

// --- Heroes

void UnlockHeroCommand::execute(const UnlockHeroEvent& event, std::string_view type) {
    const HeroTypeDIO* hero = context().get<DomainInfo>().getHero(event.heroId);
    if (!hero) return;
    const bool isHiring = type == UnlockHeroEvent::HIRE_HERO.name;
    if (!canPay(isHiring ? hero->requiredHardCurrencyToHire : hero->requiredHardCurrencyToUnlock)) return;
    context().get<HeroManager>().unlockHero(event.heroId, isHiring);
    dispatch(UnlockHeroEvent::CONFIRM_HERO_UNLOCK, event);
}

void bindArmyCommands(CommandMap& commands) {
    using S = UpgradeStatEvent;
    for (const auto& type :
         {S::START_UPGRADE_SOFT_CURRENCY, S::START_UPGRADE_FINISH_ONGOING, S::START_UPGRADE_TOP_OFF_RESOURCES,
          S::START_UPGRADE_TOP_OFF_RESOURCES_FINISH_ONGOING, S::PROMPT_FINISH_UPGRADE, S::FINISH_UPGRADE})
        commands.map<UpgradeStatCommand>(type);
    using T = ChangeTowerClassEvent;
    for (const auto& type : {T::CHANGE_TOWER_CLASS_SOFT_CURRENCY, T::CHANGE_TOWER_CLASS_TOP_OFF_RESOURCES})
        commands.map<ChangeTowerClassCommand>(type);
    for (const auto& type : {UnlockHeroEvent::PURCHASE_HERO, UnlockHeroEvent::HIRE_HERO})
        commands.map<UnlockHeroCommand>(type);
}
