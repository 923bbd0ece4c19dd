/*
 * Works out which sign each building of the home city should show and dispatches an event when it
 * differs from the stored one. Two paths lead there: a tick listener that looks at due buildings
 * from time to time, and direct calls for one building, the first of a type, all of them or the
 * mines. Except for the mines' own path, they meet in update(), which derives the state, stamps
 * the time of the look and announces the result. The stamp and the stored state live in the
 * building itself, so the paths share them. Outside the NORMAL game mode update() and the periodic
 * look do nothing.
 */
#include "game/buildings/BuildingSigns.h"

#include <algorithm>

#include "base/Clock.h"
#include "data/DomainInfo.h"
#include "game/buildings/HomeBuildingManager.h"
#include "state/GlobalInfo.h"

using enum BuildingOverlayStateType;

namespace {
constexpr double lookingEvery = 10000;  // ms
double now() { return static_cast<double>(theClock().now()); }
}  // namespace

void BuildingSigns::start() {
    connections_ += context().get<EventBus>().listen(GameTickEvent::TICK, [this] { lookAround(); });
}

// Runs on each tick but goes on only if more than lookingEvery has passed since the last round.
// After a round at 50000, a tick at 60000 returns and one at 60001 looks again.
void BuildingSigns::lookAround() {
    GlobalInfo& global = context().get<GlobalInfo>();
    if (global.gameMode != GameModeType::NORMAL) return;
    // A reference, so that the assignment below stores the time in GlobalInfo and the next tick
    // finds it there.
    double& last = global.lastBuildingOverlaysUpdateTime;
    if (last != 0 && now() - last <= lookingEvery) return;
    last = now();
    // A copy: what is announced may change the city.
    for (const auto& building : SharedList<BuildingInfo>(city->basic.buildings)) {
        const BuildingOverlayStateInfo& sign = building->overlayStateInfo;
        const bool isDue = sign.lastUpdatedTime == 0 || now() - sign.lastUpdatedTime > sign.updateIntervalMillis;
        // Intervals are only checked once a round, so they are stretched to the next one. A
        // building stamped at 0 with an interval of 15000 is passed over in a round at 10001 and
        // looked at in a round at 20002.
        if (sign.updateIntervalMillis > 0 && !isHighPriority(sign.state) && isDue) update(building->instanceId);
    }
}

void BuildingSigns::update(int instanceId) {
    if (context().get<GlobalInfo>().gameMode != GameModeType::NORMAL) return;
    const auto building = city->basic.findByInstanceId(instanceId);
    if (!building)
        return context().get<EventBus>().dispatch(BuildingOverlayStateUpdated::BUILDING_OVERLAY_STATE_UPDATED, {instanceId, NO_OVERLAY});
    // The elapsed time is taken before the stamp below is renewed. Read afterwards it would be
    // about zero, and a mine would not come out as due.
    const BuildingOverlayStateType state = stateOf(*building, now() - building->overlayStateInfo.lastUpdatedTime);
    building->overlayStateInfo.lastUpdatedTime = now();
    announce(*building, state);
}
void BuildingSigns::updateFirstOf(int buildingTypeId) {
    if (const auto building = city->basic.findByTypeId(buildingTypeId)) update(building->instanceId);
}
// Asks neither for intervals nor for priority, unlike lookAround(). A mine whose interval is still
// running therefore gets NO_OVERLAY, and its interval starts over.
void BuildingSigns::updateAll() {
    for (const auto& building : SharedList<BuildingInfo>(city->basic.buildings)) update(building->instanceId);
}

// Only chooses between the two mine indicators. Mines without a sign are skipped, so that none
// appears before its interval is over.
void BuildingSigns::updateMines() {
    for (const auto& mine : SharedList<BuildingInfo>(city->basic.buildings)) {
        const BuildingOverlayStateType shown = mine->overlayStateInfo.state;
        if (!mine->unharvestedResource || shown == NO_OVERLAY || isHighPriority(shown)) continue;
        // Stamped even if the sign stays the same; announce() then keeps quiet, but the interval
        // starts over.
        mine->overlayStateInfo.lastUpdatedTime = now();
        announce(*mine, isFull() ? HARVEST_MINE_OVERFLOW_INDICATOR : HARVEST_MINE_INDICATOR);
    }
}

// The layer that shows it stores it, too.
void BuildingSigns::announce(BuildingInfo& building, BuildingOverlayStateType state) {
    // Compares with what is stored in the building. Without this check each periodic look would
    // dispatch an event for signs that have not changed.
    if (building.overlayStateInfo.state == state) return;
    context().get<EventBus>().dispatch(BuildingOverlayStateUpdated::BUILDING_OVERLAY_STATE_UPDATED, {building.instanceId, state});
}

bool BuildingSigns::isFull() const { return user->totalResourceCapacity <= user->gold(); }

BuildingOverlayStateType BuildingSigns::stateOf(const BuildingInfo& building, double sinceLastLook) const {
    const HomeBuildingManager& buildings = context().get<HomeBuildingManager>();
    const DomainInfo& domain = context().get<DomainInfo>();
    if (buildings.getBuildingUpgradeJobByInstanceId(building.instanceId)) return UPGRADE_BUILDING;
    // Goes through all owners for jobs before it goes through them for hints. In the hall of
    // heroes a running ability job thus wins over a hero stat that could be raised.
    const auto workOrHint = [&](std::initializer_list<int> owners) {
        for (const int owner : owners)
            if (hasStatJob(owner)) return STAT_UPGRADE;
        for (const int owner : owners)
            if (canImprove(owner, building.level)) return IMPROVE_INDICATOR;
        return NO_OVERLAY;
    };
    switch (building.buildingTypeId) {
        case BuildingTypeInfo::RESOURCE_PRODUCER: {
            const BuildingOverlayStateInfo& sign = building.overlayStateInfo;
            // Right after a harvest or an upgrade the mine is left alone for a while.
            const bool isDue = sign.lastUpdatedTime == 0 || sinceLastLook > sign.updateIntervalMillis;
            // A state of UPGRADE_BUILDING here is left from a job that has ended, as a running one
            // has returned above. The mine shows nothing until that state has been replaced.
            if (!isDue || sign.state == UPGRADE_BUILDING || building.level == 0) return NO_OVERLAY;
            return isFull() ? HARVEST_MINE_OVERFLOW_INDICATOR : HARVEST_MINE_INDICATOR;
        }
        case BuildingTypeInfo::HALL_OF_HEROES: return workOrHint({StatOwnerType::HERO, StatOwnerType::HERO_ABILITY});
        case BuildingTypeInfo::TROOP_ACADEMY: return workOrHint({StatOwnerType::TROOP});
        // At headquarters level 1 neither work nor hint is shown.
        case BuildingTypeInfo::SPELL_FACTORY: return user->hqLevel > 1 ? workOrHint({StatOwnerType::SPELL}) : NO_OVERLAY;
        case BuildingTypeInfo::TOWER:
            return buildings.getTowerChangeJobByInstanceId(building.instanceId) ? TOWER_HEAD_CHANGE : NO_OVERLAY;
        case BuildingTypeInfo::CITY_CENTER: {
            const auto& values = domain.getBuilding(building.buildingTypeId)->buildingSpecificInfo;
            const auto cost = buildings.upgradeCost(building.instanceId);
            // upgradeCost() is empty at the highest level, so this also keeps the lookup below
            // from asking for a level past the last one.
            if (!cost || !values.has(BuildingSpecificInfoType::REQUIRED_USER_LEVEL_PER_LEVEL)) return NO_OVERLAY;
            // The entry is that of the level to come: a city center of level 3 reads entry 4. If
            // that says 7, the player needs level 7 and no gold may be missing. A busy builder
            // does not matter.
            const double needed = values[BuildingSpecificInfoType::REQUIRED_USER_LEVEL_PER_LEVEL][building.level + 1];
            return needed <= user->level && buildings.missingGold(*cost) == 0 ? IMPROVE_INDICATOR : NO_OVERLAY;
        }
        default: return NO_OVERLAY;
    }
}

bool BuildingSigns::hasStatJob(int ownerType) const {
    return std::ranges::any_of(city->home.statUpgradeJobs,
                               [=](const StatUpgradeJob& job) { return job.statIdentity.ownerType == ownerType; });
}

bool BuildingSigns::canImprove(int ownerType, int buildingLevel) const {
    // Each level of the building allows three stat levels. At building level 2 the limit is 6: a
    // stat at 5 can still be raised, one at 6 can't. At level 0 the limit is 0. Gold and running
    // jobs are not asked for here.
    const int limit = 3 * buildingLevel;
    const auto hasLowStat = [=](const StatLevels& stats) {
        return std::ranges::any_of(stats.all(), [=](const auto& stat) { return stat.second < limit; });
    };
    const HomeCityInfo& home = city->home;
    const auto any = [&](const auto& owners) {
        return std::ranges::any_of(owners, [&](const auto& owner) { return hasLowStat(owner->statLevels); });
    };
    switch (ownerType) {
        case StatOwnerType::SPELL: return any(home.spells);
        case StatOwnerType::TROOP: return any(home.troops);
        case StatOwnerType::HERO:
            return std::ranges::any_of(home.heroes, [&](const auto& hero) {
                return hero->unlocked && !hero->hired && hasLowStat(hero->statLevels);
            });
        // Taken for HERO_ABILITY, but also for any owner type without a case of its own. An
        // ability counts if an unlocked hero who is not hired has it, the building level reaches
        // its requiredHeroLevel, and the city's entry for it has a stat below the limit.
        default: {
            const DomainInfo& domain = context().get<DomainInfo>();
            return std::ranges::any_of(home.heroes, [&](const auto& hero) {
                // May be null for a hero the domain data does not know; such a hero is skipped by
                // the check below.
                const HeroTypeDIO* type = domain.getHero(hero->heroId);
                return hero->unlocked && !hero->hired && type &&
                       std::ranges::any_of(type->abilities, [&](const HeroAbilityTypeDIO* ability) {
                           return ability->requiredHeroLevel <= buildingLevel &&
                                  std::ranges::any_of(home.heroAbilities, [&](const auto& known) {
                                      return known->typeId == ability->id && hasLowStat(known->statLevels);
                                  });
                       });
            });
        }
    }
}
