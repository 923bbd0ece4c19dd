#include "game/army/StatManager.h"

#include <algorithm>

namespace {

bool hasStatBelow(const StatLevels& stats, int limit) {
    return std::ranges::any_of(stats.all(), [=](const auto& stat) { return stat.second < limit; });
}

template <class Owner>
bool anyHasStatBelow(const SharedList<Owner>& owners, int limit) {
    return std::ranges::any_of(owners, [=](const auto& owner) { return hasStatBelow(owner->statLevels, limit); });
}

bool canBeTrained(const HeroInfo& hero) { return hero.unlocked && !hero.hired; }

}  // namespace

int StatManager::getStatLevel(const StatIdentity& stat) const {
    const StatLevels* levels = city->home.statLevelsOf(stat);
    return levels ? (*levels)[stat.statId] : 0;
}

const StatUpgradeJob* StatManager::getStatUpgradeJobByOwnerType(int ownerType) const {
    const std::vector<StatUpgradeJob>& jobs = city->home.statUpgradeJobs;
    const auto found = std::ranges::find(jobs, ownerType, [](const StatUpgradeJob& job) { return job.statIdentity.ownerType; });
    return found == jobs.end() ? nullptr : &*found;
}

bool StatManager::hasAvailableSpellStatUpgrade(int limit) const { return anyHasStatBelow(city->home.spells, limit); }
bool StatManager::hasAvailableTroopStatUpgrade(int limit) const { return anyHasStatBelow(city->home.troops, limit); }

bool StatManager::hasAvailableHeroStatUpgrade(int limit) const {
    return std::ranges::any_of(city->home.heroes, [=](const auto& hero) {
        return canBeTrained(*hero) && hasStatBelow(hero->statLevels, limit);
    });
}

bool StatManager::hasAvailableHeroAbilityStatUpgrade(int limit, int buildingLevel) const {
    const auto isLow = [&](const HeroAbilityTypeDIO* ability) {
        return ability->requiredHeroLevel <= buildingLevel &&
               std::ranges::any_of(city->home.heroAbilities, [&](const auto& known) {
                   return known->typeId == ability->id && hasStatBelow(known->statLevels, limit);
               });
    };
    return std::ranges::any_of(city->home.heroes, [&](const auto& hero) {
        const HeroTypeDIO* type = domain->getHero(hero->heroId);
        return canBeTrained(*hero) && type && std::ranges::any_of(type->abilities, isLow);
    });
}
