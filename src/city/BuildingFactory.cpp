#include "city/BuildingFactory.h"

#include <utility>

#include "base/Numbers.h"
#include "city/BuildingAI.h"
#include "city/BuildingData.h"
#include "city/BuildingInteractive.h"
#include "city/CanvasGameRoot.h"
#include "city/CityCanvasInteraction.h"
#include "city/CityComponent.h"
#include "city/DefenceViewManager.h"
#include "city/FieldManager.h"
#include "city/SpellFactoryViewManager.h"
#include "city/TurretAnimation.h"
#include "city/WarRoomViewManager.h"
#include "city/WarehouseManager.h"
#include "data/DomainInfo.h"
#include "data/TypeIds.h"
#include "moraki/Viewport.h"

namespace BuildingFactory {
namespace {

void addTower(GameSprite& building, int towerClass) {
    building.add<DefenceViewManager>();
    if (towerClass == TowerTypeInfo::LONG_BOW) building.add<ArcherAICity>();
    if (!TowerTypeInfo::hasTurningHead(towerClass)) return;
    building.add<TurretAICity>();
    building.add<TurretAnimation>();
}

void addKind(GameSprite& building, const BuildingInfo& info) {
    if (info.towerType) return addTower(building, info.towerType->id);
    switch (info.buildingTypeId) {
        case BuildingTypeInfo::STOCKPILE:
            building.add<WarehouseViewManager>();
            break;
        case BuildingTypeInfo::SPELL_FACTORY:
            building.add<SpellFactoryViewManager>();
            break;
        case BuildingTypeInfo::HALL_OF_HEROES:
            building.add<WarRoomViewManager>();
            break;
        case BuildingTypeInfo::CITY_CENTER:
            building.add<DefenceViewManager>();
            building.add<ArcherAICity>();
            break;
        default:
            building.add<BuildingViewManager>();
    }
}

}  // namespace

std::shared_ptr<GameSprite> createBuilding(CanvasGameRoot& root, std::shared_ptr<BuildingInfo> building,
                                           const BuildingTypeDIO& type, bool silhouette) {
    auto sprite = ComponentProvider::createParentGameSprite(
        root, {.point = Point3(toInt32(building->position.x), toInt32(building->position.y)),
               .projection = ComponentProvider::PROJECTION_ISO,
               .sortPoint = {0, IsoProjection::PITCH_Y * type.baseSize / 2}});
    sprite->add<BuildingInteractive>();
    sprite->add<BuildingData>(building, type);
    addKind(*sprite, *building);
    sprite->get<BuildingViewManager>()->silhouette = silhouette;
    sprite->init();
    root.cityComponent()->addBuilding(sprite);
    return sprite;
}

std::shared_ptr<GameSprite> createBuildingSilhouette(CanvasGameRoot& root, const BuildingTypeDIO& type) {
    auto info = std::make_shared<BuildingInfo>();
    info->level = 1;
    info->buildingTypeId = type.id;
    if (type.id == BuildingTypeInfo::TOWER)
        info->towerType = root.domainInfo->getTowerType(TowerTypeInfo::LONG_BOW);

    auto sprite = createBuilding(root, std::move(info), type, true);
    root.cityComponent()->buildModeSilhouette = sprite;
    root.fieldManager()->findCenteredAvailablePosition(*sprite->get<BuildingData>());
    const Point3& place = *sprite->position->projected;
    root.viewport->centerTo(place.x, place.y);
    static_cast<CityCanvasInteraction&>(root.interaction()).startBuildMode(*sprite);
    return sprite;
}

void removeSilhouette(CanvasGameRoot& root) {
    if (!std::exchange(root.cityComponent()->buildModeSilhouette, nullptr)) return;
    static_cast<CityCanvasInteraction&>(root.interaction()).stopBuildMode();
    root.cityComponent()->removeBuilding(-1);
}

}  // namespace BuildingFactory
