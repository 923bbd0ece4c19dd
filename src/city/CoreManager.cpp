#include "city/CoreManager.h"

#include <algorithm>

#include "base/Log.h"
#include "city/BattleParts.h"
#include "city/BuildingData.h"
#include "city/BuildingFactory.h"
#include "city/BuildingInteractive.h"
#include "city/BuildingViewManager.h"
#include "city/CityCanvasInteraction.h"
#include "city/CityComponent.h"
#include "city/CityEvents.h"
#include "city/Earthquake.h"
#include "city/FieldManager.h"
#include "city/Grids.h"
#include "city/MorakiNotifier.h"
#include "city/SoundPlayer.h"
#include "city/SpellFactoryViewManager.h"
#include "city/Terrain.h"
#include "city/WarehouseManager.h"
#include "data/DomainInfo.h"
#include "data/SpecificInfo.h"
#include "moraki/ParticleEmitter.h"
#include "state/BattleEvents.h"
#include "state/UserInfo.h"

CityComponent* CoreManager::city() const {
    return scene() ? scene()->cityComponent() : nullptr;
}

BaseBattleManager* CoreManager::battle() const {
    return scene() ? scene()->battleManager() : nullptr;
}

// --- The city on the screen

void CoreManager::createCity(CanvasMode mode) {
    if (!this->scene()) return;
    CanvasGameRoot& scene = *this->scene();
    stopReplay();  // which still needs its city
    if (scene.city) scene.city->destroy();
    if (Component* projectiles = scene.find("ParticleManager")) projectiles->reset();
    scene.emitter->clearAll();
    scene.earthquake->endEarthquake();

    const bool isHome = mode == CanvasMode::NORMAL;
    scene.terrain->changeYReflection(isHome);
    scene.terrain->enliven();
    scene.canvasMode = mode;
    scene.TIME_FACTOR = 1;
    layOutCity(scene, isHome);

    if (isHome) {
        scene.install<CityCanvasInteraction>();
        city()->createIdleHero();
    } else if (mode == CanvasMode::REPLAY) {
        scene.install<VarnCanvasInteraction>();
    } else {
        scene.install<CombatCanvasInteraction>();
    }
    if (const auto battle =
            isHome ? nullptr : scene.battleParts->makeBattleManager(mode == CanvasMode::REPLAY)) {
        scene.add(battle);
        battle->init();
    }
    const BuildingTypeDIO* headquarters = domainInfo->getBuilding(BuildingTypeInfo::CITY_CENTER);
    const int level = cityInfo->basic.getBuildingLevelByTypeId(BuildingTypeInfo::CITY_CENTER);
    city()->createCitizens(2 + std::clamp(level, 0, headquarters ? headquarters->maxLevel : 0));
}

void CoreManager::layOutCity(CanvasGameRoot& scene, bool isHome) {
    const BuildingTypeDIO* headquarters = domainInfo->getBuilding(BuildingTypeInfo::CITY_CENTER);
    const SpecificInfo* capacity =
        headquarters
            ? headquarters->buildingSpecificInfo.find(BuildingSpecificInfoType::RESOURCE_STORAGE_CAPACITIES)
            : nullptr;
    const int level = cityInfo->basic.getBuildingLevelByTypeId(BuildingTypeInfo::CITY_CENTER);

    const std::shared_ptr<Entity> made = scene.create<Entity>();
    scene.city = made;
    made->add<CityComponent>();
    made->add<FieldManager>();
    if (isHome) made->add<Grids>();
    made->add<WarehouseManager>(capacity ? capacity->value[level] : 0);
    made->init();
}

void CoreManager::addBuildings(const SharedList<BuildingInfo>& buildings) {
    if (!city()) return;
    // Not in the server's order: who comes first also strikes first, and a replay must know.
    SharedList<BuildingInfo> inOrder = buildings;
    std::stable_sort(inOrder.begin(), inOrder.end(),
                     [](const auto& a, const auto& b) { return a->instanceId < b->instanceId; });
    for (const auto& building : inOrder) addBuilding(building);
    city()->leaveBuildings();  // people were here first
    notifier->notifyForZoomToCity();
}

void CoreManager::addBuilding(const std::shared_ptr<BuildingInfo>& building) {
    if (!city()) return;
    const BuildingTypeDIO* type = domainInfo->getBuilding(building->buildingTypeId);
    if (!type)
        return log(LoggerContexts::GAME,
                   "No such building type: " + std::to_string(building->buildingTypeId));
    if (!FieldManager::isOnGround(building->position))
        return log(LoggerContexts::GAME,
                   "Beyond the ground: building " + std::to_string(building->instanceId));
    changeGround([&] {
        BuildingFactory::createBuilding(*scene(), building, *type)
            ->get<BuildingData>()
            ->handleUpgradeRelatedViews();
    });
}

// While the player is looking for a place, it may be taken or become free.
void CoreManager::changeGround(const std::function<void()>& change) {
    if (!isBuilding()) return change();
    city()->buildModeSilhouette->get<BuildingInteractive>()->makeWayFor(change);
}

void CoreManager::removeBuilding(int instanceId) {
    if (city()) changeGround([&] { city()->removeBuilding(instanceId); });
}

void CoreManager::updateBuilding(int instanceId) {
    const GameSprite* building = getBuilding(instanceId);
    if (!building) return;
    building->get<BuildingInteractive>()->showAnew();
    updateAllBuildingUpgradeRelatedViews();
}

void CoreManager::moveBuilding(int instanceId) {
    if (const GameSprite* building = getBuilding(instanceId))
        changeGround([&] { building->get<BuildingInteractive>()->putWhereRecorded(); });
}

GameSprite* CoreManager::getBuilding(int instanceId) const {
    return city() ? city()->building(instanceId) : nullptr;
}

GameSprite* CoreManager::getBuildingByTypeId(int buildingTypeId) const {
    if (!city()) return nullptr;
    for (const auto& [id, building] : city()->buildings)
        if (building->get<BuildingData>()->dio->id == buildingTypeId) return building.get();
    return nullptr;
}

std::optional<Point> CoreManager::buildingPoint(int instanceId) const {
    const GameSprite* building = getBuilding(instanceId);
    return building ? std::optional<Point>(*building->position->projected) : std::nullopt;
}

std::optional<Point> CoreManager::overlayPoint(int instanceId) const {
    const GameSprite* building = getBuilding(instanceId);
    if (!building) return std::nullopt;
    const BuildingVisualTypeDIO* visual = building->get<BuildingData>()->visual();
    return *building->position->projected + (visual ? visual->overlayOffset : Point{});
}

// --- Selection

CityCanvasInteraction* CoreManager::selection() const {
    return scene() ? dynamic_cast<CityCanvasInteraction*>(&scene()->interaction()) : nullptr;
}

void CoreManager::selectBuilding(int instanceId, bool byTap) {
    if (GameSprite* building = getBuilding(instanceId); building && selection())
        selection()->updateGrabbedBuilding(building, false, byTap);
}

void CoreManager::unselectBuilding() {
    if (selection()) selection()->unselectBuilding();
}

GameSprite* CoreManager::getSelectedBuilding() const {
    return selection() ? selection()->grabbedBuilding() : nullptr;
}

// --- Placing a new building

bool CoreManager::isBuilding() const {
    return city() && scene()->canvasMode == CanvasMode::BUILD;
}

void CoreManager::startBuildMode(int buildingTypeId) {
    const BuildingTypeDIO* type = domainInfo->getBuilding(buildingTypeId);
    if (!city() || scene()->canvasMode != CanvasMode::NORMAL || !type) return;
    unselectBuilding();  // it may lie where the new one will look for a place
    scene()->canvasMode = CanvasMode::BUILD;
    const auto silhouette = BuildingFactory::createBuildingSilhouette(*scene(), *type);
    notifier->notify(CanvasOptionsPanelEvent::SHOW, {*silhouette->position->projected});
    if (silhouette->get<BuildingInteractive>()->isAtBadPlace())
        notifier->notify(CanvasOptionsPanelEvent::DISABLE_OK_BUTTON);
    notifier->notify(BuildModeEvent::STARTED);
}

void CoreManager::exitBuildMode() {
    if (!isBuilding()) return;
    scene()->canvasMode = CanvasMode::NORMAL;
    notifier->notify(CanvasOptionsPanelEvent::CLOSE);
    scene()->city->get<Grids>()->placeHolderModeOff();
    BuildingFactory::removeSilhouette(*scene());
}

void CoreManager::confirmCanvasOperation() {
    if (!isBuilding()) return;
    const BuildingData& silhouette = *city()->buildModeSilhouette->get<BuildingData>();
    ConstructBuildingEvent wish{.typeId = silhouette.dio->id};
    wish.parcelPosition.x = silhouette.cell().x;
    wish.parcelPosition.y = silhouette.cell().y;
    notifier->notify(ConstructBuildingEvent::CONSTRUCT, wish);
    notifier->notify(BuildModeEvent::FINISHED);
}

void CoreManager::cancelCanvasOperation() {
    if (isBuilding())
        exitBuildMode();
    else
        unselectBuilding();
}

bool CoreManager::lacksOnlyAGap() const {
    return isBuilding() && city()->buildModeSilhouette->get<BuildingInteractive>()->lacksOnlyAGap();
}

bool CoreManager::isPlacing() const {
    const GameSprite* selected = getSelectedBuilding();
    return selected && !selected->get<BuildingInteractive>()->hasItsPlace();
}

// --- What has changed in the player's state

void CoreManager::updateAllBuildingUpgradeRelatedViews() {
    if (!city()) return;
    for (const auto& [id, building] : city()->buildings)
        if (id != -1) building->get<BuildingData>()->handleUpgradeRelatedViews();
}

void CoreManager::updateBuildingUpgradeRelatedViews(int instanceId) {
    if (const GameSprite* building = getBuilding(instanceId))
        building->get<BuildingData>()->handleUpgradeRelatedViews();
}

void CoreManager::updateWarehouses() {
    if (city()) scene()->city->get<WarehouseManager>()->updateResourceAmounts();
}

SpellFactoryViewManager* CoreManager::spellFactory() const {
    const GameSprite* building = getBuildingByTypeId(BuildingTypeInfo::SPELL_FACTORY);
    return building ? building->get<SpellFactoryViewManager>() : nullptr;
}

void CoreManager::updateSpellFactory() {
    if (spellFactory()) spellFactory()->showSpellAssets();
}

void CoreManager::showSpellUpgrade() {
    if (spellFactory()) spellFactory()->updateSpellFactoryState();
}

void CoreManager::changeWanderingHero() {
    if (city()) city()->createIdleHero();
}

void CoreManager::supplyComplete() {
    if (city()) city()->supplyComplete();
}

// --- Rewards

namespace {
constexpr int mostRewards = 50;  // that fly at once
}

void CoreManager::harvestResources(int instanceId) {
    const auto mine = cityInfo->basic.getBuildingInfoByInstanceId(instanceId);
    if (!mine || !city()) return;
    const double room = static_cast<double>(userInfo->totalResourceCapacity) - userInfo->gold();
    city()->harvestAnimation(instanceId, std::min<double>(mine->unharvestedResource.value_or(0), room));
}

void CoreManager::harvestExperience(int instanceId, int amount) {
    if (city())
        city()->experienceAnimation(instanceId,
                                    std::min(3 * std::clamp(amount, 0, mostRewards), mostRewards));
}

void CoreManager::gainResource(int amount) {
    if (city()) city()->gainResourceAnimation(std::min(amount, mostRewards));
}

void CoreManager::buildingRelatedJobFinished(int instanceId, bool xpGain) {
    if (!city()) return;
    city()->jobFinishedAnimation(instanceId, xpGain);
    scene()->soundManager->play(SceneSound::CITY_JOB_FINISHED);
}

void CoreManager::upgradeJobScheduled() {
    if (scene()) scene()->soundManager->play(SceneSound::CITY_CONSTRUCTION_STARTED);
}

void CoreManager::toggleSound(bool sfxEnabled) {
    if (scene()) scene()->soundManager->setSfxEnabled(sfxEnabled);
}

// --- Camera

void CoreManager::zoomToCityCenter() {
    if (city() && tutorial->mandatoryTutorialCompleted) city()->zoomToCityCenter();
}

void CoreManager::zoomToCityCenterForTutorial(double x, double y, double scaleMultiplier) {
    if (city()) city()->zoomToCityCenterForTutorial(x, y, scaleMultiplier);
}

void CoreManager::zoomOutMax() {
    if (city()) city()->zoomOutMax();
}

void CoreManager::setOverlay(Viewport::PlaceOverlay place) {
    if (scene()) scene()->viewport->setOverlay(std::move(place));
}

// --- Battles

void CoreManager::setDeployTargetId(int deployId) {
    if (battle()) battle()->setDeployTargetId(deployId);
    notifier->notify(DeployTargetEvent::CHOSEN, {deployId});
}

void CoreManager::startBattle() {
    if (battle()) battle()->startBattle();
}

void CoreManager::endBattle(int afterSeconds) {
    if (battle()) battle()->endBattleWitDelay(afterSeconds);
}

void CoreManager::setReplayDetails(RecordedBattle record) {
    if (battle()) battle()->setReplayDetails(std::move(record));
}

void CoreManager::stopReplay() {
    if (battle()) scene()->remove(*battle());
}
