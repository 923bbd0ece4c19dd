#include "city/BuildingData.h"

#include <algorithm>

#include "base/Numbers.h"
#include "city/BuildingViewManager.h"
#include "city/CanvasGameRoot.h"

using SpecificInfoType = BuildingSpecificInfoType;

void BuildingData::bind() {
    ownerBuilding = static_cast<GameSprite*>(owner());
}

double BuildingData::range() const {
    const double half = dio->baseSize * 0.5;
    if (const SpecificInfo* range = dio->buildingSpecificInfo.find(SpecificInfoType::RANGE_PER_LEVEL))
        return range->value[level()] + half;
    return info->towerType ? info->towerType->rangePerLevel[level()] + half : 0;
}

const BuildingVisualTypeDIO* BuildingData::visual() const {
    if (info->towerType && info->towerType->towerTypeVisualTypeDIO)
        return &info->towerType->towerTypeVisualTypeDIO->buildingVisualTypeDIO;
    return dio->buildingVisualTypeDIO ? &*dio->buildingVisualTypeDIO : nullptr;
}

IntPoint BuildingData::cell() const {
    const Point3& corner = *ownerBuilding->position->point;
    return {toInt32(corner.x), toInt32(corner.y)};
}

Point BuildingData::centre() const {
    const double half = dio->baseSize / 2.0;
    return *ownerBuilding->position->point + Point{half, half};
}

void BuildingData::handleUpgradeRelatedViews() {
    if (!owner()) return;
    const CanvasGameRoot& root = *static_cast<CanvasGameRoot*>(ownerBuilding->gameRoot);
    BuildingViewManager& view = *owner()->get<BuildingViewManager>();

    const bool isHome = root.canvasMode != CanvasMode::REPLAY && root.canvasMode != CanvasMode::VISIT;
    view.showScaffold(isHome && isBeingUpgraded(root));
    view.showUpgradeSign(isHome && couldBeUpgraded(root));
}

bool BuildingData::isBeingUpgraded(const CanvasGameRoot& root) const {
    const auto& jobs = root.cityInfo->home.buildingUpgradeJobs;
    return std::any_of(jobs.begin(), jobs.end(),
                       [&](auto& job) { return job.instanceId == info->instanceId; });
}

bool BuildingData::couldBeUpgraded(const CanvasGameRoot& root) const {
    const CityInfo& city = *root.cityInfo;
    const UserInfo& user = *root.userInfo;
    const int next = info->level + 1;
    const std::optional<double> cost = dio->resourceCosts.exactly(next);
    // There is only one builder.
    if (next > dio->maxLevel || !cost || !city.home.buildingUpgradeJobs.empty()) return false;
    if (*cost > user.gold() || isOccupied(city)) return false;

    if (dio->id == BuildingTypeInfo::CITY_CENTER) {
        const SpecificInfo* needed =
            dio->buildingSpecificInfo.find(SpecificInfoType::REQUIRED_USER_LEVEL_PER_LEVEL);
        return needed && needed->value[next] <= user.level && city.basic.totalGoldCapacity >= *cost;
    }
    const auto& levels = dio->buildingPrerequisitesPerLevel;
    if (next >= static_cast<int>(levels.size())) return false;
    const Prerequisites& prerequisites = levels[static_cast<std::size_t>(next)];
    const auto stands = [&](const PrerequisiteDIO& wanted) {
        return std::any_of(
            city.basic.buildings.begin(), city.basic.buildings.end(), [&](const auto& building) {
                return building->buildingTypeId == wanted.id && building->level >= wanted.level;
            });
    };
    return !prerequisites.empty() && std::all_of(prerequisites.begin(), prerequisites.end(), stands);
}

// A hall cannot be rebuilt while something is being learnt there.
bool BuildingData::isOccupied(const CityInfo& city) const {
    return std::any_of(city.home.statUpgradeJobs.begin(), city.home.statUpgradeJobs.end(),
                       [&](const auto& job) {
                           switch (job.statIdentity.ownerType) {
                               case StatOwnerType::HERO:
                               case StatOwnerType::HERO_ABILITY:
                                   return dio->id == BuildingTypeInfo::HALL_OF_HEROES;
                               case StatOwnerType::SPELL:
                                   return dio->id == BuildingTypeInfo::SPELL_FACTORY;
                               case StatOwnerType::TROOP:
                                   return dio->id == BuildingTypeInfo::TROOP_ACADEMY;
                               default:
                                   return false;
                           }
                       });
}
