#include "game/army/UnitManager.h"

#include <algorithm>

#include "base/Numbers.h"
#include "base/i18n.h"
#include "city/CoreManager.h"
#include "data/TypeIds.h"
#include "game/AnswerCommand.h"
#include "game/PaidCommand.h"
#include "game/buildings/HomeBuildingManager.h"
#include "state/StateEvents.h"
#include "wire/TrainingMessages.h"

const UnitUpgradeJob* UnitManager::jobOf(int typeId) const {
    const auto& jobs = city->home.unitUpgradeJobs;
    const auto found = std::ranges::find(jobs, typeId, &UnitUpgradeJob::typeId);
    return found == jobs.end() ? nullptr : &*found;
}
const UnitUpgradeJob* UnitManager::jobIn(int buildingTypeId) const {
    const auto& jobs = city->home.unitUpgradeJobs;
    const auto found = std::ranges::find_if(
        jobs, [=](const auto& job) { return CityRules::schoolOf(job.ownerType) == buildingTypeId; });
    return found == jobs.end() ? nullptr : &*found;
}

std::optional<int> UnitManager::upgradeCost(int typeId) const {
    std::optional<double> cost;
    if (const auto troop = city->home.getTroopInfoByTypeId(typeId); troop && troop->level > 0)
        cost = domain->getTroop(typeId)->trainingCostsPerLevel.exactly(troop->level + 1);
    else if (const auto spell = city->home.getSpellInfoByTypeId(typeId); spell && spell->level > 0)
        cost = domain->getSpell(typeId)->upgradeCostsPerLevel.exactly(spell->level + 1);
    return cost ? std::optional(toInt32(*cost)) : std::nullopt;
}

// --- Wishes

template <class OfTroops, class OfSpells>
void UnitManager::send(int typeId, bool topOffResources) {
    const auto sendAs = [&](auto message) {
        if constexpr (requires { message.topOffResources; }) message.topOffResources = topOffResources;
        server->send(message);
    };
    domain->getTroop(typeId) ? sendAs(OfTroops{typeId}) : sendAs(OfSpells{typeId});
}
void UnitManager::upgrade(int typeId, bool topOffResources) {
    send<wire::TrainTroopMessage, wire::UpgradeSpellMessage>(typeId, topOffResources);
}
void UnitManager::finishJob(int typeId) {
    send<wire::FinishTroopTrainingMessage, wire::FinishSpellUpgradeMessage>(typeId);
}
void UnitManager::cancelJob(int typeId) {
    send<wire::CancelTroopTrainingMessage, wire::CancelSpellUpgradeMessage>(typeId);
}

namespace {

// --- What the player does

class UnitCommand : public PaidCommand {
protected:
    using PaidCommand::PaidCommand;
    Needs<UnitManager> units{this};
};

class UpgradeUnitCommand : public UnitCommand {
public:
    using UnitCommand::UnitCommand;
    void execute(const UpgradeUnitEvent& wish) {
        const auto cost = units->upgradeCost(wish.typeId);
        if (!cost) return;
        const bool isAgreed = wish.payment.needsGems();
        const bool begins = mayBegin(UpgradeUnitEvent::START_UPGRADE, wish, *cost);
        if (begins) units->upgrade(wish.typeId, wish.payment.topOffResources);
        if (begins || isAgreed) dispatch(UpgradeUnitEvent::CONFIRM_UPGRADE, wish);
    }
};

class PromptFinishUnitUpgradeCommand : public UnitCommand {
public:
    using UnitCommand::UnitCommand;
    void execute(const UpgradeUnitEvent& wish) {
        askToFinish([&my = *units, id = wish.typeId] { return timeOf(my.jobOf(id)); },
                    {UpgradeUnitEvent::FINISH_UPGRADE, wish});
    }
};

class FinishUnitUpgradeCommand : public UnitCommand {
public:
    using UnitCommand::UnitCommand;
    void execute(const UpgradeUnitEvent& wish) {
        const UnitUpgradeJob* job = units->jobOf(wish.typeId);
        if (job && canPay(job->time.hardCurrencyToFinish())) units->finishJob(wish.typeId);
    }
};

// --- What the server says

class UnitNewsCommand : public AnswerCommand {
protected:
    using AnswerCommand::AnswerCommand;

    void showSchool(int ownerType) {
        if (const auto school = city->basic.getBuildingInfoByTypeId(CityRules::schoolOf(ownerType)))
            buildings->updateBuildingOverlayViewState(school->instanceId);
    }
    void remove(int ownerType, int typeId) {
        std::erase_if(city->home.unitUpgradeJobs, [=](const auto& job) { return job.typeId == typeId; });
        if (ownerType == StatOwnerType::SPELL) scene->spellUpgradeFinished();
        dispatch(ModelUpdateEvent::UNIT_UPGRADE_JOBS_UPDATED);
    }

    Needs<CityInfo> city{this};
    Needs<CoreManager> scene{this};

private:
    Needs<HomeBuildingManager> buildings{this};
};

class HandleUnitNotificationCommand : public UnitNewsCommand {
public:
    using UnitNewsCommand::UnitNewsCommand;
    void execute(const wire::TroopTrainingEventNotification& notice) {
        const TroopTypeDIO* troop = domain->getTroop(*notice.troopId);
        if (isKnown(troop, "troop", *notice.troopId))
            take(notice, {StatOwnerType::TROOP, troop->id}, troop->trainingDurationPerLevelInSecs,
                 city->home.getTroopInfoByTypeId(troop->id).get());
    }
    void execute(const wire::SpellUpgradeEventNotification& notice) {
        const SpellTypeDIO* spell = domain->getSpell(*notice.spellId);
        if (isKnown(spell, "spell", *notice.spellId))
            take(notice, {StatOwnerType::SPELL, spell->id}, spell->upgradeDurationPerLevelInSecs,
                 city->home.getSpellInfoByTypeId(spell->id).get());
    }

private:
    struct Unit {
        int ownerType, typeId;
    };
    template <class Notice, class Info>
    void take(const Notice& notice, Unit unit, const PerLevel& seconds, Info* mine) {
        const auto school = city->basic.getBuildingInfoByTypeId(CityRules::schoolOf(unit.ownerType));
        if (*notice.type == wire::UpgradeEventType::UPGRADE_STARTED) {
            putJob(city->home.unitUpgradeJobs,
                   {unit.ownerType, unit.typeId,
                    JobTime(static_cast<double>(*notice.remainingDuration), seconds[*notice.level] * 1000)},
                   notice.remainingDuration.has_value());
            if (unit.ownerType == StatOwnerType::SPELL) scene->spellUpgradeStarted();
            dispatch(ModelUpdateEvent::UNIT_UPGRADE_JOBS_UPDATED);
            showSchool(unit.ownerType);
            dispatch(ModelUpdateEvent::JOB_STARTED);
        } else if (*notice.type == wire::UpgradeEventType::COMPLETED) {
            if (units->jobOf(unit.typeId)) {
                if (mine) mine->level = *notice.level;
                remove(unit.ownerType, unit.typeId);
            }
            showSchool(unit.ownerType);
            if (school) scene->buildingRelatedJobFinished(school->instanceId, true);
        }
    }

    Needs<DomainInfo> domain{this};
    Needs<UnitManager> units{this};
};

class HandleCancelUnitUpgradeCommand : public UnitNewsCommand {
public:
    using UnitNewsCommand::UnitNewsCommand;
    void execute(const wire::CancelTroopTrainingResponseMessage& answer) {
        if (!isRefused(answer, answer.troopId)) cancelled(StatOwnerType::TROOP, *answer.troopId);
    }
    void execute(const wire::CancelSpellUpgradeResponseMessage& answer) {
        if (!isRefused(answer, answer.spellId)) cancelled(StatOwnerType::SPELL, *answer.spellId);
    }

private:
    void cancelled(int ownerType, int typeId) {
        remove(ownerType, typeId);
        showSchool(ownerType);
    }
};

}  // namespace

void bindUnitUpgrades(CommandMap& commands, ServerMessages& messages) {
    using namespace wire;
    commands.map<UpgradeUnitCommand>(UpgradeUnitEvent::START_UPGRADE);
    commands.map<PromptFinishUnitUpgradeCommand>(UpgradeUnitEvent::PROMPT_FINISH_UPGRADE);
    commands.map<FinishUnitUpgradeCommand>(UpgradeUnitEvent::FINISH_UPGRADE);

    messages.map<TroopTrainingEventNotification, HandleUnitNotificationCommand>();
    messages.map<SpellUpgradeEventNotification, HandleUnitNotificationCommand>();
    messages.map<CancelTroopTrainingResponseMessage, HandleCancelUnitUpgradeCommand>();
    messages.map<CancelSpellUpgradeResponseMessage, HandleCancelUnitUpgradeCommand>();
}
