#include "game/army/ArmyCommands.h"

#include "game/PaidCommand.h"
#include "game/army/HeroManager.h"
#include "game/army/StatManager.h"
#include "game/buildings/HomeBuildingManager.h"

namespace {

// --- Stats

class StatCommand : public PaidCommand {
protected:
    using PaidCommand::PaidCommand;
    Needs<StatManager> stats{this};
};

class UpgradeStatCommand : public StatCommand {
public:
    using StatCommand::StatCommand;
    void execute(const UpgradeStatEvent& wish) {
        const auto cost = stats->upgradeCost(wish.statIdentity);
        const auto others = [&my = *stats, stat = wish.statIdentity] {
            return timeOf(my.jobInTheWayOf(stat));
        };
        if (cost && mayBegin(UpgradeStatEvent::START_UPGRADE, wish, *cost, others))
            stats->upgradeStat(wish.statIdentity, wish.payment);
    }
};

class PromptFinishStatUpgradeCommand : public StatCommand {
public:
    using StatCommand::StatCommand;
    void execute(const UpgradeStatEvent& wish) {
        askToFinish(
            [&my = *stats, stat = wish.statIdentity] { return timeOf(my.getUpgradeJobByStatIdentity(stat)); },
            {UpgradeStatEvent::FINISH_UPGRADE, wish});
    }
};

class FinishStatUpgradeCommand : public StatCommand {
public:
    using StatCommand::StatCommand;
    void execute(const UpgradeStatEvent& wish) {
        const StatUpgradeJob* job = stats->getUpgradeJobByStatIdentity(wish.statIdentity);
        if (job && canPay(job->time.hardCurrencyToFinish())) stats->finishStatUpgradeJob(wish.statIdentity);
    }
};

// --- Towers

class ChangeTowerClassCommand : public PaidCommand {
public:
    using PaidCommand::PaidCommand;
    void execute(const ChangeTowerClassEvent& wish) {
        // Nobody has to wait for the builder: towers are rebuilt by their own crews. Whether the gems suffice
        // that the player agreed to is left to the server.
        const int cost = buildings->towerChangeCost(wish.instanceId);
        if (!wish.payment.needsGems() && !mayBegin(ChangeTowerClassEvent::CHANGE_TOWER_CLASS, wish, cost))
            return;
        buildings->changeTowerClass(wish.instanceId, wish.towerClassId, wish.payment.topOffResources);
        dispatch(ChangeTowerClassEvent::CHANGE_TOWER_CLASS_ENDED, wish);
    }

private:
    Needs<HomeBuildingManager> buildings{this};
};

// --- Heroes

class UnlockHeroCommand : public PaidCommand {
public:
    using PaidCommand::PaidCommand;
    void execute(const UnlockHeroEvent& wish) {
        const HeroTypeDIO* hero = domain->getHero(wish.heroId);
        if (!hero ||
            !canPay(wish.hiring ? hero->requiredHardCurrencyToHire : hero->requiredHardCurrencyToUnlock))
            return;
        heroes->unlockHero(wish.heroId, wish.hiring);
        dispatch(UnlockHeroEvent::CONFIRM_HERO_UNLOCK, wish);
    }

private:
    Needs<DomainInfo> domain{this};
    Needs<HeroManager> heroes{this};
};

}  // namespace

void bindArmyCommands(CommandMap& commands) {
    commands.map<UpgradeStatCommand>(UpgradeStatEvent::START_UPGRADE);
    commands.map<PromptFinishStatUpgradeCommand>(UpgradeStatEvent::PROMPT_FINISH_UPGRADE);
    commands.map<FinishStatUpgradeCommand>(UpgradeStatEvent::FINISH_UPGRADE);
    commands.map<ChangeTowerClassCommand>(ChangeTowerClassEvent::CHANGE_TOWER_CLASS);
    commands.map<UnlockHeroCommand>(UnlockHeroEvent::UNLOCK_HERO);
}
