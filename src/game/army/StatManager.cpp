#include "game/army/StatManager.h"

#include <algorithm>

#include "base/Numbers.h"
#include "data/StatMapUtil.h"
#include "data/TypeIds.h"
#include "services/UiSounds.h"
#include "state/CityInfo.h"
#include "state/UserInfo.h"
#include "wire/TrainingMessages.h"

int StatManager::getStatLevel(const StatIdentity& stat) const {
    const StatLevels* levels = city->home.statLevelsOf(stat);
    return levels ? (*levels)[stat.statId] : 0;
}

std::optional<int> StatManager::upgradeCost(const StatIdentity& stat) const {
    const BaseStatDIO* type = getStatDIOByIdentity(stat);
    const int next = getStatLevel(stat) + 1;
    const std::optional<double> cost =
        type && next <= type->maxLevel ? type->upgradeCostsPerLevel.exactly(next) : std::nullopt;
    return cost ? std::optional(toInt32(*cost)) : std::nullopt;
}

const PerLevel* StatManager::getStatValues(const StatIdentity& stat) const {
    return StatMapUtil::getStatValues(*domain, stat);
}

// --- Jobs

namespace {

template <class Fits>
const StatUpgradeJob* firstJob(const std::vector<StatUpgradeJob>& jobs, Fits fits) {
    const auto found = std::ranges::find_if(jobs, fits);
    return found == jobs.end() ? nullptr : &*found;
}

}  // namespace

const StatUpgradeJob* StatManager::getUpgradeJobByStatIdentity(const StatIdentity& stat) const {
    return firstJob(city->home.statUpgradeJobs, [&](const StatUpgradeJob& job) {
        return job.isSameJob({stat, JobTime(0, 0, 0)});
    });
}
const StatUpgradeJob* StatManager::getStatUpgradeJobByOwnerType(int ownerType) const {
    return firstJob(city->home.statUpgradeJobs,
                    [=](const StatUpgradeJob& job) { return job.statIdentity.ownerType == ownerType; });
}
const StatUpgradeJob* StatManager::jobIn(int buildingTypeId) const {
    for (const int owner :
         {StatOwnerType::HERO, StatOwnerType::HERO_ABILITY, StatOwnerType::TROOP, StatOwnerType::SPELL})
        if (CityRules::schoolOf(owner) == buildingTypeId)
            if (const StatUpgradeJob* job = getStatUpgradeJobByOwnerType(owner)) return job;
    return nullptr;
}
const StatUpgradeJob* StatManager::jobInTheWayOf(const StatIdentity& stat) const {
    return jobIn(CityRules::schoolOf(stat.ownerType));
}

// --- What could be trained

CityRules::Requirements StatManager::trainingRequirements(const StatIdentity& stat) const {
    return CityRules::trainingRequirements(rulesViewOf(*city, *user), stat, getStatLevel(stat), *domain);
}

bool StatManager::canStillLearn(int ownerType, int ownerId) const {
    const StatLevels* levels = city->home.statLevelsOf({0, ownerId, ownerType});
    return levels && std::ranges::any_of(levels->all(), [&](const auto& stat) {
               return !CityRules::firstObstacle(trainingRequirements({stat.first, ownerId, ownerType}));
           });
}
bool StatManager::hasAvailableSpellStatUpgrade() const {
    return std::ranges::any_of(city->home.spells, [this](const auto& spell) {
        return canStillLearn(StatOwnerType::SPELL, spell->spellTypeId);
    });
}
bool StatManager::hasAvailableTroopStatUpgrade() const {
    return std::ranges::any_of(city->home.troops, [this](const auto& troop) {
        return canStillLearn(StatOwnerType::TROOP, troop->troopTypeId);
    });
}
bool StatManager::hasAvailableHeroStatUpgrade() const {
    return std::ranges::any_of(city->home.heroes, [this](const auto& hero) {
        return canStillLearn(StatOwnerType::HERO, hero->heroId);
    });
}
bool StatManager::hasAvailableHeroAbilityStatUpgrade() const {
    return std::ranges::any_of(city->home.heroAbilities, [this](const auto& ability) {
        return canStillLearn(StatOwnerType::HERO_ABILITY, ability->typeId);
    });
}

int StatManager::levelsStillOpen(int ownerType, int ownerId, int schoolLevel) const {
    const StatLevels* levels = city->home.statLevelsOf({0, ownerId, ownerType});
    if (!levels || getStatUpgradeJobByOwnerType(ownerType)) return 0;
    int open = 0;
    for (const auto& [stat, level] : levels->all()) open += CityRules::highestStat(schoolLevel) - level;
    return open;
}

// --- Wishes

namespace {

template <class Message>
Message about(const StatIdentity& stat) {
    Message message;
    message.statType = static_cast<wire::StatType>(stat.ownerType);
    message.unitId = stat.ownerId;
    message.statId = stat.statId;
    return message;
}

}  // namespace

void StatManager::upgradeStat(const StatIdentity& stat, const Payment& payment) {
    auto message = about<wire::UpgradeStatMessage>(stat);
    message.topOffResources = payment.topOffResources;
    message.finishOngoingJob = payment.finishOngoingJob;
    server->send(message);
    playSFX("s_job_start");
}
void StatManager::finishStatUpgradeJob(const StatIdentity& stat) {
    server->send(about<wire::FinishStatUpgradeMessage>(stat));
}
void StatManager::cancelStatUpgradeJob(const StatIdentity& stat) {
    server->send(about<wire::CancelStatUpgradeMessage>(stat));
}
