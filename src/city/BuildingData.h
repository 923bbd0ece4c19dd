#pragma once

#include <memory>

#include "city/Parts.h"
#include "data/BuildingTypeDIO.h"
#include "moraki/Point3.h"
#include "state/CityInfo.h"

// What a building's sprite knows of the building.
class BuildingData : public SpritePart<Attribute> {
public:
    static constexpr ComponentKey<BuildingData> key{"BuildingData"};
    BuildingData(std::shared_ptr<BuildingInfo> record, const BuildingTypeDIO& type)
        : info(std::move(record)), dio(&type) {}

    const std::shared_ptr<BuildingInfo> info;
    const BuildingTypeDIO* const dio;

    // A building is shown, and fights, at level 1 at least.
    int level() const { return info->level == 0 ? 1 : info->level; }
    double range() const;                         // from its centre; 0 without any
    const BuildingVisualTypeDIO* visual() const;  // of the tower's class, or of the type; may be none
    IntPoint cell() const;                        // the lowest of those that it covers
    Point centre() const;
    Point door() const;  // where people come out

    // Scaffold and upgrade sign, as the jobs and the gold of the player's city have it.
    void handleUpgradeRelatedViews();

private:
    bool isBeingUpgraded(const CanvasGameRoot& root) const;
    bool couldBeUpgraded(const CanvasGameRoot& root) const;
};
