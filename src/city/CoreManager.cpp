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
#include "moraki/ParticleEmitter.h"
#include "state/BattleEvents.h"

CityComponent& CoreManager::city() const {
    return *root().cityComponent();
}

// --- The city on the screen

void CoreManager::createCity(CanvasMode mode) {
    CanvasGameRoot& scene = root();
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
    layOutCity(isHome);

    if (isHome) {
        scene.install<CityCanvasInteraction>();
        city().createIdleHero();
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
    city().createCitizens(cityInfo->basic.getBuildingLevelByTypeId(BuildingTypeInfo::CITY_CENTER) + 2);
}

void CoreManager::layOutCity(bool isHome) {
    const BuildingTypeDIO* headquarters = domainInfo->getBuilding(BuildingTypeInfo::CITY_CENTER);
    const SpecificInfo* capacity =
        headquarters
            ? headquarters->buildingSpecificInfo.find(BuildingSpecificInfoType::RESOURCE_STORAGE_CAPACITIES)
            : nullptr;
    const int level = cityInfo->basic.getBuildingLevelByTypeId(BuildingTypeInfo::CITY_CENTER);

    const std::shared_ptr<Entity> made = root().create<Entity>();
    root().city = made;
    made->add<CityComponent>();
    made->add<FieldManager>();
    if (isHome) made->add<Grids>();
    made->add<WarehouseManager>(capacity ? capacity->value[level] : 0);
    made->init();
}

void CoreManager::addBuildings(const SharedList<BuildingInfo>& buildings) {
    // Not in the server's order: who comes first also strikes first, and a replay must know.
    SharedList<BuildingInfo> inOrder = buildings;
    std::stable_sort(inOrder.begin(), inOrder.end(),
                     [](const auto& a, const auto& b) { return a->instanceId < b->instanceId; });
    for (const auto& building : inOrder) addBuilding(building);
    city().leaveBuildings();  // people were here first
    notifier->notifyForZoomToCity();
}

void CoreManager::addBuilding(const std::shared_ptr<BuildingInfo>& building) {
    const BuildingTypeDIO* type = domainInfo->getBuilding(building->buildingTypeId);
    if (!type)
        return log(LoggerContexts::GAME,
                   "No such building type: " + std::to_string(building->buildingTypeId));
    BuildingFactory::createBuilding(root(), building, *type)
        ->get<BuildingData>()
        ->handleUpgradeRelatedViews();
}

void CoreManager::removeBuilding(int instanceId) {
    city().removeBuilding(instanceId);
}

void CoreManager::updateBuilding(int instanceId) {
    const GameSprite* building = getBuilding(instanceId);
    if (!building) return;
    building->get<BuildingInteractive>()->showAnew();
    updateAllBuildingUpgradeRelatedViews();
}

void CoreManager::moveBuilding(int instanceId) {
    if (const GameSprite* building = getBuilding(instanceId))
        building->get<BuildingInteractive>()->putWhereRecorded();
}

GameSprite* CoreManager::getBuilding(int instanceId) const {
    return root().city ? city().building(instanceId) : nullptr;
}

GameSprite* CoreManager::getBuildingByTypeId(int buildingTypeId) const {
    for (const auto& [id, building] : city().buildings)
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
    return dynamic_cast<CityCanvasInteraction*>(&root().interaction());
}

void CoreManager::selectBuilding(int instanceId) {
    if (GameSprite* building = getBuilding(instanceId); building && selection())
        selection()->updateGrabbedBuilding(building);
}

void CoreManager::unselectBuilding() {
    root().interaction().unselectBuilding();
}

GameSprite* CoreManager::getSelectedBuilding() const {
    return selection() ? selection()->grabbedBuilding() : nullptr;
}

// --- Placing a new building

void CoreManager::startBuildMode(int buildingTypeId) {
    const BuildingTypeDIO* type = domainInfo->getBuilding(buildingTypeId);
    if (root().canvasMode != CanvasMode::NORMAL || !type) return;
    unselectBuilding();  // it may lie where the new one will look for a place
    root().canvasMode = CanvasMode::BUILD;
    const auto silhouette = BuildingFactory::createBuildingSilhouette(root(), *type);
    notifier->notify(CanvasOptionsPanelEvent::SHOW, {*silhouette->position->projected});
    if (silhouette->get<BuildingInteractive>()->isAtBadPlace())
        notifier->notify(CanvasOptionsPanelEvent::DISABLE_OK_BUTTON);
    notifier->notify(BuildModeEvent::STARTED);
}

void CoreManager::exitBuildMode() {
    if (root().canvasMode == CanvasMode::BUILD) {
        root().canvasMode = CanvasMode::NORMAL;
        notifier->notify(CanvasOptionsPanelEvent::CLOSE);
        root().city->get<Grids>()->placeHolderModeOff();
    }
    BuildingFactory::removeSilhouette(root());
}

void CoreManager::confirmCanvasOperation() {
    if (root().canvasMode != CanvasMode::BUILD) return;
    const BuildingData& silhouette = *city().buildModeSilhouette->get<BuildingData>();
    ConstructBuildingEvent wish{.typeId = silhouette.dio->id};
    wish.parcelPosition.x = silhouette.cell().x;
    wish.parcelPosition.y = silhouette.cell().y;
    notifier->notify(ConstructBuildingEvent::CONSTRUCT, wish);
    notifier->notify(BuildModeEvent::FINISHED);
}

void CoreManager::cancelCanvasOperation() {
    if (root().canvasMode == CanvasMode::BUILD)
        exitBuildMode();
    else
        unselectBuilding();
}

// --- What has changed in the player's state

void CoreManager::updateAllBuildingUpgradeRelatedViews() {
    for (const auto& [id, building] : city().buildings)
        if (id != -1) building->get<BuildingData>()->handleUpgradeRelatedViews();
}

void CoreManager::updateBuildingUpgradeRelatedViews(int instanceId) {
    if (const GameSprite* building = getBuilding(instanceId))
        building->get<BuildingData>()->handleUpgradeRelatedViews();
}

void CoreManager::updateWarehouses() {
    root().city->get<WarehouseManager>()->updateResourceAmounts();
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
    city().createIdleHero();
}

void CoreManager::supplyComplete() {
    city().supplyComplete();
}

// --- Rewards

void CoreManager::harvestResources(int instanceId) {
    const auto mine = cityInfo->basic.getBuildingInfoByInstanceId(instanceId);
    if (!mine) return;
    city().harvestAnimation(instanceId, std::min(mine->unharvestedResource.value_or(0),
                                                 userInfo->totalResourceCapacity - userInfo->gold()));
}

void CoreManager::harvestExperience(int instanceId, int amount) {
    constexpr int most = 50;
    city().experienceAnimation(instanceId, std::min(3 * amount, most));
}

void CoreManager::gainResource(int amount) {
    city().gainResourceAnimation(amount);
}

void CoreManager::buildingRelatedJobFinished(int instanceId, bool xpGain) {
    city().jobFinishedAnimation(instanceId, xpGain);
    root().soundManager->play(SceneSound::CITY_JOB_FINISHED);
}

void CoreManager::upgradeJobScheduled() {
    root().soundManager->play(SceneSound::CITY_CONSTRUCTION_STARTED);
}

void CoreManager::toggleSound(bool sfxEnabled) {
    if (holder->gameRoot()) root().soundManager->setSfxEnabled(sfxEnabled);
}

// --- Camera

void CoreManager::zoomToCityCenter() {
    if (hasCity() && tutorial->mandatoryTutorialCompleted) city().zoomToCityCenter();
}

void CoreManager::zoomToCityCenterForTutorial(double x, double y, double scaleMultiplier) {
    if (hasCity()) city().zoomToCityCenterForTutorial(x, y, scaleMultiplier);
}

void CoreManager::zoomOutMax() {
    city().zoomOutMax();
}

void CoreManager::setOverlay(Viewport::PlaceOverlay place) {
    root().viewport->setOverlay(std::move(place));
}

// --- Battles

void CoreManager::setDeployTargetId(int deployId) {
    if (BaseBattleManager* battle = root().battleManager()) battle->setDeployTargetId(deployId);
    notifier->notify(DeployTargetEvent::CHOSEN, {deployId});
}

double CoreManager::battleEnergy() const {
    const BaseBattleManager* battle = root().battleManager();
    return battle ? battle->energy() : 0;
}

void CoreManager::startBattle() {
    if (BaseBattleManager* battle = root().battleManager()) battle->startBattle();
}

void CoreManager::endBattle(int afterSeconds) {
    if (BaseBattleManager* battle = root().battleManager()) battle->endBattleWitDelay(afterSeconds);
}

void CoreManager::setReplayDetails(RecordedBattle record) {
    if (BaseBattleManager* battle = root().battleManager()) battle->setReplayDetails(std::move(record));
}

void CoreManager::stopReplay() {
    if (BaseBattleManager* battle = root().battleManager()) root().remove(*battle);
}
