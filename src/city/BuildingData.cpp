#include "city/BuildingData.h"

#include <algorithm>

#include "base/Numbers.h"
#include "city/BuildingViewManager.h"
#include "city/CanvasGameRoot.h"
#include "data/DomainInfo.h"
#include "data/SpecificInfo.h"
#include "state/RulesView.h"
#include "state/UserInfo.h"

using SpecificInfoType = BuildingSpecificInfoType;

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
    const Point3& corner = *sprite()->position->point;
    return {toInt32(corner.x), toInt32(corner.y)};
}

Point BuildingData::centre() const {
    const double half = dio->baseSize / 2.0;
    return *sprite()->position->point + Point{half, half};
}

Point BuildingData::door() const {
    return *sprite()->position->point + Point{dio->baseSize / 2.0, 1.0 * dio->baseSize};
}

void BuildingData::handleUpgradeRelatedViews() {
    if (!owner()) return;
    const CanvasGameRoot& root = scene();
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
    const CityRules::City city = rulesViewOf(*root.cityInfo, *root.userInfo);
    return CityRules::canBegin(CityRules::upgradeRequirements(city, info->instanceId, *root.domainInfo));
}
