#include "city/CityComponent.h"

#include <cmath>
#include <utility>

#include "base/Numbers.h"
#include "base/RandomLooks.h"
#include "city/BuildingData.h"
#include "city/CanvasGameRoot.h"
#include "city/CanvasSprites.h"
#include "city/CitizenAI.h"
#include "city/CityCanvasInteraction.h"
#include "city/Emissions.h"
#include "city/FieldManager.h"
#include "city/RewardMovement.h"
#include "city/SoundPlayer.h"
#include "city/Trails.h"
#include "city/UnitFactory.h"
#include "data/DomainInfo.h"
#include "moraki/Animation.h"
#include "moraki/AnimationEffects.h"
#include "moraki/Viewport.h"
#include "moraki/ZoomAndPan.h"

void CityComponent::bind() {
    ScenePart::bind();
    ground_ = owner()->get<FieldManager>();
}

void CityComponent::config() {
    if (initialized) return;
    Attribute::config();
    zoomOutMax();
}

// --- Buildings

GameSprite* CityComponent::building(int instanceId) const {
    const auto found = buildings.find(instanceId);
    return found == buildings.end() ? nullptr : found->second.get();
}

void CityComponent::addBuilding(const std::shared_ptr<GameSprite>& building) {
    const BuildingData& data = *building->get<BuildingData>();
    ground_->markBuilding(data);
    buildings[data.info->instanceId] = building;
    if (data.dio->id != BuildingTypeInfo::CITY_CENTER) return;
    hq = building;
    hqPlaceChanged();
    forCitizens([](CitizenAI& citizen) { citizen.hqReady(); });
}

void CityComponent::removeBuilding(int instanceId) {
    const auto found = buildings.find(instanceId);
    if (found == buildings.end()) return;
    const std::shared_ptr<GameSprite> building = found->second;

    auto* interaction = dynamic_cast<CityCanvasInteraction*>(&scene().interaction());
    if (interaction && interaction->grabbedBuilding() == building.get())
        interaction->updateGrabbedBuilding(nullptr);

    ground_->unmarkBuilding(*building->get<BuildingData>());
    buildings.erase(instanceId);
    if (hq == building) {
        hq = nullptr;
        hqPlaceChanged();
    }
    building->destroy();
}

void CityComponent::hqPlaceChanged() {
    hqDoor.reset();
    if (hq) hqDoor = hq->get<BuildingData>()->door();
    forCitizens([](CitizenAI& citizen) { citizen.hqChanged(); });
}

// --- People

void CityComponent::createIdleHero() {
    const CityInfo& player = *scene().cityInfo;
    const auto hall = player.basic.getBuildingInfoByTypeId(BuildingTypeInfo::HALL_OF_HEROES);
    const auto& active = player.home.activeHero;
    const HeroTypeDIO* type = hall && active ? scene().domainInfo->getHero(active->heroId) : nullptr;
    if (defendingHero) defendingHero->destroy();
    defendingHero =
        type ? UnitFactory::createUnit(scene(), std::make_shared<UnitData>(*type, hall->level)) : nullptr;
}

void CityComponent::createCitizens(int count) {
    for (int i = 0; i < count; ++i)
        citizens_.push_back(
            UnitFactory::createUnit(scene(), std::make_shared<UnitData>(UnitFactory::citizen())));
}

void CityComponent::leaveBuildings() {
    for (const auto& unit : units)
        unit->position->movePoint(ground_->getDoorPosition(*unit->position->point));
}

template <class Action>
void CityComponent::forCitizens(Action action) {
    for (std::size_t i = 0; i < citizens_.size(); ++i) {
        const auto citizen = citizens_[i].lock();
        if (CitizenAI* mind = citizen ? citizen->get<CitizenAI>() : nullptr) action(*mind);
    }
}

void CityComponent::supplyComplete() {
    forCitizens([](CitizenAI& citizen) { citizen.stockNotNeeded(); });
}

void CityComponent::scareCitizens() {
    forCitizens([](CitizenAI& citizen) { citizen.scare(); });
}

// --- Rewards

void CityComponent::harvestAnimation(int instanceId, double amount) {
    const GameSprite* mine = building(instanceId);
    if (!mine) return;
    const int count = amount < 0 ? 0 : toInt32(std::pow(amount, 1 / 2.7)) + 1;
    RewardMovement::throwAll(scene(), RewardMovement::CRYSTAL, mine->get<BuildingData>()->centre(), count,
                             50);
    scene().soundManager->play(SceneSound::CITY_HARVEST_RESOURCES);
}

void CityComponent::experienceAnimation(int instanceId, int count) {
    if (const GameSprite* from = building(instanceId))
        RewardMovement::throwAll(scene(), RewardMovement::EXPERIENCE, from->get<BuildingData>()->centre(),
                                 count, 50);
}

void CityComponent::gainResourceAnimation(int count) {
    const Rect& seen = scene().viewport->rect();
    const Point anchor = scene().screenLayout.starViewContainerPoint;
    const Point from = scene().projectionCalculator->reverse(
        {seen.x + anchor.x * seen.width, seen.y + anchor.y * seen.height});
    for (int i = 0; i < count; ++i) {
        const double delay = i * 1000.0 / count + 50 + randomLooks().next() * 180;
        scene().laterInThisCity(toInt32(delay), [&root = scene(), from] {
            RewardMovement::throwOne(root, RewardMovement::GAINED_CRYSTAL, from,
                                     toInt32(-30 - randomLooks().next() * 10));
        });
    }
}

void CityComponent::jobFinishedAnimation(int instanceId, bool xpGain) {
    const GameSprite* from = building(instanceId);
    if (!from) return;
    const BuildingData& data = *from->get<BuildingData>();
    const double radius = data.dio->baseSize / 2.0;
    scene().emitter->emit(xpGain ? Emissions::experienceGained(radius) : Emissions::jobFinished(radius),
                          Point3(data.centre()));
}

// --- The camera

void CityComponent::zoomToCityCenter() {
    Viewport& camera = *scene().viewport;
    // Nearer than all of the island, on small screens and large ones alike. In battle, the clock above and
    // the panels below leave less room.
    const double nearer = scene().canvasMode == CanvasMode::VISIT ? 0.9 : 0.8;
    camera.arrangeCanvasAndViewport();
    scene().zoomPan->bouncePanDirect(0, 0, camera.maxScale() * nearer, 500);
}

void CityComponent::zoomToCityCenterForTutorial(double x, double y, double scaleMultiplier) {
    Viewport& camera = *scene().viewport;
    camera.arrangeCanvasAndViewport();
    scene().zoomPan->bouncePanDirect(x, y, camera.stdScale() * scaleMultiplier, 1000);
}

void CityComponent::zoomOutMax() {
    scene().viewport->centerTo(0, 0);
    scene().viewport->zoomOutMax();
}

void CityComponent::boundWarning() {
    if (bound_) return;
    // A quarter of the line, four times in the mirror.
    constexpr double scale = (FieldManager::EXTENT + 0.5) / 2;
    const Size picture = CanvasSprites::sizeOf(scene(), "red_line_bound");
    bound_ =
        CanvasSprites::addHolder(scene(), {.point = {0.5, 0.5}, .projection = CanvasSprites::PROJECTION_ISO});
    for (const Point mirror : {Point{1, 1}, Point{1, -1}, Point{-1, 1}, Point{-1, -1}}) {
        auto quarter = CanvasSprites::add(*bound_, CanvasGameRoot::LAYER_AIR,
                                          {.projection = CanvasSprites::PROJECTION_OFFSET,
                                           .assetId = "red_line_bound",
                                           .offset = CanvasSprites::middleOf(scene(), "red_line_bound")});
        Matrix place;
        place.translate(-picture.width / 2, picture.height / 2);
        place.scale(mirror.x * scale, mirror.y * scale);
        quarter->matrix->setMatrix(place);
    }
    const auto filter = bound_->filter->applyFilterAlpha(0);
    GradientFilterAnimation& fades = *scene().gradientFilterAnimation;
    fades.addGradientAnimation(*bound_, 0xFFFFFFFF, 30, filter, [this, &fades, filter] {
        fades.addGradientAnimation(*bound_, 0xFFFFFF00, 30, filter,
                                   [this] { std::exchange(bound_, nullptr)->destroy(); });
    });
}

// --- The end

void CityComponent::destroy() {
    for (const auto& [id, building] : std::exchange(buildings, {})) building->destroy();
    for (const auto& unit : std::exchange(units, {})) unit->destroy();
    hq = hero = defendingHero = buildModeSilhouette = nullptr;
    if (bound_) std::exchange(bound_, nullptr)->destroy();

    // Whatever still flies or explodes.
    const std::vector<std::shared_ptr<Entity>> sprites = scene().children();
    for (auto sprite = sprites.rbegin(); sprite != sprites.rend(); ++sprite)
        if ((*sprite)->get<ActionAnimation>()) (*sprite)->destroy();
    scene().trails->reset();
    Attribute::destroy();
}
