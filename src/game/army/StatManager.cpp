#include "game/army/StatManager.h"

#include <algorithm>

#include "base/Numbers.h"
#include "data/StatMapUtil.h"
#include "services/UiSounds.h"
#include "wire/Messages.h"

namespace {

bool hasStatBelow(const StatLevels& stats, int limit) {
    return std::ranges::any_of(stats.all(), [=](const auto& stat) { return stat.second < limit; });
}

template <class Owner>
bool anyHasStatBelow(const SharedList<Owner>& owners, int limit) {
    return std::ranges::any_of(owners,
                               [=](const auto& owner) { return hasStatBelow(owner->statLevels, limit); });
}

bool canBeTrained(const HeroInfo& hero) {
    return hero.unlocked && !hero.hired;
}

}  // namespace

int schoolOf(int ownerType) {
    switch (ownerType) {
        case StatOwnerType::SPELL:
            return BuildingTypeInfo::SPELL_FACTORY;
        case StatOwnerType::TROOP:
            return BuildingTypeInfo::TROOP_ACADEMY;
        default:
            return BuildingTypeInfo::HALL_OF_HEROES;
    }
}

int StatManager::trainableLevels(const StatLevels& stats, int buildingLevel) {
    int levels = 0;
    for (const auto& [stat, level] : stats.all()) levels += buildingLevel * LEVELS_PER_BUILDING_LEVEL - level;
    return levels;
}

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
    const auto infoOf = [&](const auto* owner) -> const PerLevel* {
        const auto value = static_cast<AbilitySpecificInfoType>(stat.statId);
        return owner && owner->specificInfo.has(value) ? &owner->specificInfo[value] : nullptr;
    };
    switch (stat.ownerType) {
        case StatOwnerType::SPELL:
            return infoOf(domain->getSpell(stat.ownerId));
        case StatOwnerType::HERO_ABILITY:
            return infoOf(domain->getHeroAbility(stat.ownerId));
        case StatOwnerType::TROOP: {
            const TroopTypeDIO* troop = domain->getTroop(stat.ownerId);
            return troop ? StatMapUtil::getTroopStatValues(*troop, stat.statId) : nullptr;
        }
        case StatOwnerType::HERO: {
            const HeroTypeDIO* hero = domain->getHero(stat.ownerId);
            return hero ? StatMapUtil::getHeroStatValues(*hero, stat.statId) : nullptr;
        }
        default:
            return nullptr;
    }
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
        if (schoolOf(owner) == buildingTypeId)
            if (const StatUpgradeJob* job = getStatUpgradeJobByOwnerType(owner)) return job;
    return nullptr;
}
const StatUpgradeJob* StatManager::jobInTheWayOf(const StatIdentity& stat) const {
    return jobIn(schoolOf(stat.ownerType));
}

bool StatManager::hasAvailableSpellStatUpgrade(int limit) const {
    return anyHasStatBelow(city->home.spells, limit);
}
bool StatManager::hasAvailableTroopStatUpgrade(int limit) const {
    return anyHasStatBelow(city->home.troops, limit);
}

bool StatManager::hasAvailableHeroStatUpgrade(int limit) const {
    return std::ranges::any_of(city->home.heroes, [=](const auto& hero) {
        return canBeTrained(*hero) && hasStatBelow(hero->statLevels, limit);
    });
}

bool StatManager::hasAvailableHeroAbilityStatUpgrade(int limit, int buildingLevel) const {
    return std::ranges::any_of(city->home.heroAbilities, [&](const auto& ability) {
        const HeroAbilityTypeDIO* type = domain->getHeroAbility(ability->typeId);
        const auto hero = heroes->getHeroInfoByHeroAbilityId(ability->typeId);
        return type && type->requiredHeroLevel <= buildingLevel && hero && canBeTrained(*hero) &&
               hasStatBelow(ability->statLevels, limit);
    });
}

// --- Wishes

void StatManager::upgradeStat(const StatIdentity& stat, const Payment& payment) {
    wire::UpgradeStatMessage message;
    message.statType = static_cast<wire::StatType>(stat.ownerType);
    message.unitId = stat.ownerId;
    message.statId = stat.statId;
    message.topOffResources = payment.topOffResources;
    message.finishOngoingJob = payment.finishOngoingJob;
    server->send(message);
    playSFX("s_job_start");
}
void StatManager::finishStatUpgradeJob(const StatIdentity& stat) {
    wire::FinishStatUpgradeMessage message;
    message.statType = static_cast<wire::StatType>(stat.ownerType);
    message.unitId = stat.ownerId;
    message.statId = stat.statId;
    server->send(message);
}
