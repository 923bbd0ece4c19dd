/*
 * Copies the player's city into the plain values that CityRules works with: buildings first, then
 * marks and lists drawn from the running jobs and the heroes. The views are snapshots and do not
 * follow later changes of the state.
 */
#include "state/RulesView.h"

#include "base/Numbers.h"
#include "state/CityInfo.h"
#include "state/UserInfo.h"

CityRules::Buildings rulesViewOf(const BasicCityInfo& city) {
    CityRules::Buildings view;
    for (const auto& building : city.buildings)
        view.push_back({.typeId = building->buildingTypeId,
                        .level = building->level,
                        .instanceId = building->instanceId,
                        .x = toInt32(building->position.x),
                        .y = toInt32(building->position.y)});
    return view;
}

CityRules::City rulesViewOf(const CityInfo& city, const UserInfo& user) {
    CityRules::City view{
        .buildings = rulesViewOf(city.basic), .playerLevel = user.level, .gold = user.gold()};
    // Jobs name their building by instanceId only, hence the search. A job whose building is not
    // in the view marks nothing.
    for (const BuildingUpgradeJob& job : city.home.buildingUpgradeJobs)
        for (CityRules::Building& building : view.buildings)
            if (building.instanceId == job.instanceId) building.isWorkedOn = true;
    for (const StatUpgradeJob& job : city.home.statUpgradeJobs)
        view.busySchools.push_back(CityRules::schoolOf(job.statIdentity.ownerType));
    // Hired heroes are left out even if unlocked.
    for (const auto& hero : city.home.heroes)
        if (hero->unlocked && !hero->hired) view.ownHeroes.push_back(hero->heroId);
    return view;
}
