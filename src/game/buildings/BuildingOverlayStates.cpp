// What hangs over the buildings of the home city: how HomeBuildingManager finds it out.

#include <algorithm>

#include "base/Clock.h"
#include "data/TypeIds.h"
#include "game/buildings/HomeBuildingManager.h"
#include "state/GlobalInfo.h"
#include "state/UserInfo.h"

using enum BuildingOverlayStateType;

namespace {

double now() {
    return static_cast<double>(theClock().now());
}

// Right after a harvest or an upgrade a building is left alone for a while.
bool isDue(const BuildingOverlayStateInfo& sign) {
    return sign.lastUpdatedTime == 0 || now() - sign.lastUpdatedTime > sign.updateIntervalMillis;
}

}  // namespace

void HomeBuildingManager::updateBuildingOverlayViewState(int instanceId) {
    if (global->gameMode != GameModeType::NORMAL) return;
    const auto building = city->basic.getBuildingInfoByInstanceId(instanceId);
    // A building that is gone can't be asked for its state, but its sign may still hang there, so
    // its id is sent with NO_OVERLAY.
    if (!building)
        return bus->dispatch(BuildingOverlayStateUpdated::BUILDING_OVERLAY_STATE_UPDATED,
                             {instanceId, NO_OVERLAY});
    // Must come before the time is stamped. overlayStateOf() asks isDue() for a mine, and with a
    // fresh stamp the mine would not be due and would show nothing.
    const BuildingOverlayStateType state = overlayStateOf(*building);
    building->overlayStateInfo.lastUpdatedTime = now();
    announce(*building, state);
}

// Stamps first and looks afterwards, the reverse of a normal look: a mine is then not due and gets
// NO_OVERLAY. The other building types ignore the time, so their signs come out as usual, and a
// running upgrade still shows.
void HomeBuildingManager::leaveAlone(int instanceId) {
    if (const auto building = city->basic.getBuildingInfoByInstanceId(instanceId))
        building->overlayStateInfo.lastUpdatedTime = now();
    updateBuildingOverlayViewState(instanceId);
}

void HomeBuildingManager::updateAllBuildingsOverlayViewState() {
    // A copy: what is announced may change the city.
    for (const auto& building : SharedList<BuildingInfo>(city->basic.buildings)) {
        const BuildingOverlayStateInfo& sign = building->overlayStateInfo;
        if (sign.updateIntervalMillis > 0 && !isHighPriority(sign.state) && isDue(sign))
            updateBuildingOverlayViewState(building->instanceId);
    }
}

// Swaps one mine indicator for the other when the gold or the capacity has changed. A mine without
// a sign stays without one, since it may be waiting for its interval to end.
void HomeBuildingManager::updateResourceProducersOverlayViews() {
    for (const auto& mine : SharedList<BuildingInfo>(city->basic.buildings)) {
        const BuildingOverlayStateType shown = mine->overlayStateInfo.state;
        if (!mine->unharvestedResource || shown == NO_OVERLAY || isHighPriority(shown) ||
            shown == mineIndicator())
            continue;
        // The interval starts over, so the periodic look passes this mine by until it has run out
        // again.
        mine->overlayStateInfo.lastUpdatedTime = now();
        announce(*mine, mineIndicator());
    }
}

// The layer that shows it stores it, too.
void HomeBuildingManager::announce(const BuildingInfo& building, BuildingOverlayStateType state) {
    if (building.overlayStateInfo.state == state) return;
    bus->dispatch(BuildingOverlayStateUpdated::BUILDING_OVERLAY_STATE_UPDATED, {building.instanceId, state});
}

// The order decides: a running upgrade hides whatever else the building could show, and running
// training goes before the hint that something can be improved.
BuildingOverlayStateType HomeBuildingManager::overlayStateOf(const BuildingInfo& building) const {
    if (getBuildingUpgradeJobByInstanceId(building.instanceId)) return UPGRADE_BUILDING;
    const auto isTrained = [this](int ownerType) {
        return stats->getStatUpgradeJobByOwnerType(ownerType) != nullptr;
    };
    const auto hint = [](bool canImprove) { return canImprove ? IMPROVE_INDICATOR : NO_OVERLAY; };
    switch (building.buildingTypeId) {
        case BuildingTypeInfo::RESOURCE_PRODUCER: {
            // The stored state is still UPGRADE_BUILDING just after the job has ended. That look
            // yields NO_OVERLAY; once this is stored, a later look may show the indicator.
            const bool wasUpgraded = building.overlayStateInfo.state == UPGRADE_BUILDING;
            return isDue(building.overlayStateInfo) && !wasUpgraded && building.level > 0 ? mineIndicator()
                                                                                          : NO_OVERLAY;
        }
        case BuildingTypeInfo::HALL_OF_HEROES:
            if (isTrained(StatOwnerType::HERO) || isTrained(StatOwnerType::HERO_ABILITY)) return STAT_UPGRADE;
            return hint(stats->hasAvailableHeroStatUpgrade() || stats->hasAvailableHeroAbilityStatUpgrade());
        case BuildingTypeInfo::TROOP_ACADEMY:
            return isTrained(StatOwnerType::TROOP) ? STAT_UPGRADE
                                                   : hint(stats->hasAvailableTroopStatUpgrade());
        case BuildingTypeInfo::SPELL_FACTORY:
            if (isTrained(StatOwnerType::SPELL)) return STAT_UPGRADE;
            // The headquarters level limits only the hint; training that already runs is shown at
            // level 1, too.
            return hint(user->hqLevel > 1 && stats->hasAvailableSpellStatUpgrade());
        case BuildingTypeInfo::TOWER:
            return getTowerChangeJobByInstanceId(building.instanceId) ? TOWER_HEAD_CHANGE : NO_OVERLAY;
        case BuildingTypeInfo::CITY_CENTER:
            // The builder is no reason to stay away: the player can see what he is busy with.
            return hint(
                std::ranges::all_of(upgradeRequirements(building), [](const CityRules::Requirement& one) {
                    return one.isMet || one.need == CityRules::Need::freeBuilder;
                }));
        default:
            return NO_OVERLAY;
    }
}

BuildingOverlayStateType HomeBuildingManager::mineIndicator() const {
    // Exactly full counts as overflow: with a capacity of 5000, 5000 gold gives the overflow sign
    // and 4999 the plain one.
    return user->totalResourceCapacity <= user->gold() ? HARVEST_MINE_OVERFLOW_INDICATOR
                                                       : HARVEST_MINE_INDICATOR;
}
