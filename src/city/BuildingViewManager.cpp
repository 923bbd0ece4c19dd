#include "city/BuildingViewManager.h"

#include <algorithm>
#include <utility>

#include "base/Numbers.h"
#include "base/RandomLooks.h"
#include "city/BattleParts.h"
#include "city/BuildingData.h"
#include "city/BuildingRangeManager.h"
#include "city/CanvasGameRoot.h"
#include "city/CanvasSprites.h"
#include "city/Emissions.h"
#include "city/RewardMovement.h"
#include "city/SoundPlayer.h"
#include "data/SpecificInfo.h"
#include "data/TypeIds.h"
#include "moraki/Animation.h"
#include "moraki/AnimationEffects.h"

using CanvasSprites::PROJECTION_OFFSET;

namespace {

constexpr double X = IsoProjection::PITCH_X, Y = IsoProjection::PITCH_Y;

const char* ruinOf(int buildingType) {
    switch (buildingType) {
        case BuildingTypeInfo::TOWER:
            return "debris_tower";
        case BuildingTypeInfo::RESOURCE_PRODUCER:
            return "debris_mine";
        default:
            return "debris";
    }
}

void end(std::shared_ptr<GameSprite>& sprite) {
    if (sprite) sprite->destroy();
    sprite = nullptr;
}

}  // namespace

void BuildingViewManager::bind() {
    ViewManager::bind();
    data = owner()->get<BuildingData>();
}

void BuildingViewManager::config() {
    if (initialized) return;
    ViewManager::config();
    const BuildingVisualTypeDIO* visual = data->visual();
    const Size bar = CanvasSprites::sizeOf(scene(), "hbar_bg");
    const Point overlay = visual ? visual->overlayOffset : Point{};
    healthBarOffset = {bar.width / 2 - overlay.x, bar.height - overlay.y};
    healthBarScale = 0.75;
    centerProjectedPointFloorProjectionOffset = -IsoProjection::PITCH_Z;
    centerProjectedPointOffset = {0, -Y * data->dio->baseSize / 2 + IsoProjection::PITCH_Z};

    if (isHiddenFromAttacker()) visible = false;
    if (visible) show();
}

bool BuildingViewManager::isHiddenFromAttacker() const {
    const bool isFlamer = data->info->towerType && data->info->towerType->id == TowerTypeInfo::FLAMER;
    switch (scene().canvasMode) {
        case CanvasMode::VISIT:
            return isFlamer || data->info->isTrap();
        case CanvasMode::REPLAY:
            return isFlamer;
        default:
            return false;
    }
}

void BuildingViewManager::show() {
    if (ownerCombatant && ownerCombatant->died) return;
    ViewManager::show();
    showMainAssets();
    refreshHealthBarRatio();
    if (!silhouette) showBuildingFloor(true);
}

void BuildingViewManager::hide() {
    ViewManager::hide();
    hideMainAssets();
    hideHealthBar();
    showBuildingFloor(false);
}

// --- The body

void BuildingViewManager::showMainAssets() {
    if (std::exchange(mainAssetsVisible_, true)) return;
    const BuildingVisualTypeDIO* visual = data->visual();
    if (visual && !visual->buildingVisualLevelVector.empty()) {
        const auto& levels = visual->buildingVisualLevelVector;
        const auto& level = levels[std::min(static_cast<std::size_t>(data->level()), levels.size() - 1)];
        for (const BuildingAssetTypeDIO& asset : level.buildingAssetVector) addLayer(level, asset);
    } else {
        const int size = data->dio->baseSize;
        addToBody("tile", {size * 0.5 * X, CanvasSprites::sizeOf(scene(), "tile").height - size * Y});
    }
    addParts();
    if (bodyLayer != CanvasGameRoot::LAYER_MAIN) changeLayer(bodyLayer);  // some bring pictures of their own
}

void BuildingViewManager::addLayer(const BuildingVisualLevelTypeDIO& level,
                                   const BuildingAssetTypeDIO& asset) {
    auto sprite =
        addToBody(asset.isAnimation ? asset.rootName + std::to_string(asset.startIndex) : asset.name,
                  Point3(level.offset + asset.offset, asset.zOrder));
    if (asset.isAnimation) {
        auto& loop = sprite->add<LoopAnimation>();
        loop.assetRootName = asset.rootName;
        loop.startIndex = asset.startIndex;
        loop.lastIndex = asset.lastIndex;
        loop.frameDurations = asset.frameDurations;
        loop.init();
    }
    if (asset.filterType != 0 || asset.filterColor != 0xFFFFFFFF)
        sprite->filter->applyFilter(asset.filterType, asset.filterColor);
}

void BuildingViewManager::hideMainAssets() {
    if (!std::exchange(mainAssetsVisible_, false)) return;
    while (!mainSpriteHolder->children().empty()) {
        const std::shared_ptr<Entity> last = mainSpriteHolder->children().back();
        last->destroy();
    }
    scaffold_ = targetMark_ = nullptr;
    ranges_.clear();
    partsGone();
}

std::shared_ptr<GameSprite> BuildingViewManager::addBeside(int layer, const std::string& asset,
                                                           const Point3& at, const Point3& anchor) {
    return CanvasSprites::add(
        *sprite(), layer, {.point = at, .projection = PROJECTION_OFFSET, .assetId = asset, .offset = anchor});
}

void BuildingViewManager::showBuildingFloor(bool shown) {
    const BuildingVisualTypeDIO* visual = data->visual();
    if (!shown || !visual || visual->floorAssetId.empty()) {
        end(floor_);
        end(shadow_);
        return;
    }
    const int size = data->dio->baseSize;
    if (!floor_) {
        const Size picture = CanvasSprites::sizeOf(scene(), visual->floorAssetId);
        const bool isTower = data->dio->id == BuildingTypeInfo::TOWER;
        floor_ = addBeside(CanvasGameRoot::LAYER_FLOOR, visual->floorAssetId,
                           isTower ? Point3(picture.width / 2 - 8, -15, 1)
                                   : Point3(picture.width / 2, (picture.height - size * Y) / 2, 1));
        if (!isTower) floor_->matrix->scale(size / 5.0, size / 5.0);
    }
    if (!shadow_ && !visual->shadowAssetId.empty()) {
        shadow_ =
            addBeside(CanvasGameRoot::LAYER_FLOOR, visual->shadowAssetId, Point3(visual->shadowOffset, 10));
        if (size == 4) shadow_->matrix->scale(0.8, 0.8);
    }
}

// --- A selected building

void BuildingViewManager::showArrows(bool shown) {
    if (shown == !arrows_.empty()) return;
    if (shown) {
        addArrows();
    } else {
        for (Arrow& arrow : std::exchange(arrows_, {}))
            scene().gradientFilterAnimation->addGradientAnimation(
                *arrow.sprite, 0xFFFFFF00, 30, arrow.filter, [sprite = arrow.sprite] { sprite->destroy(); });
    }
    // Above all other buildings as long as it is held.
    changeLayer(shown ? CanvasGameRoot::LAYER_AIR : CanvasGameRoot::LAYER_MAIN);
}

void BuildingViewManager::changeLayer(int layer) {
    bodyLayer = layer;
    MorakiUtils::changeLayer(*mainSpriteHolder, layer);
    if (upgradeSign_) upgradeSign_->view->changeLayer(layer);
    // The range is seen over everything, also while it shrinks.
    for (const auto& circle : ranges_) circle->view->changeLayer(CanvasGameRoot::LAYER_AIR);
}

void BuildingViewManager::addArrows() {
    const Size picture = CanvasSprites::sizeOf(scene(), "arrow");
    const int size = data->dio->baseSize;
    const double right = size * X / 4 + picture.width - 5, left = -size * X / 4 + 5;
    const double top = -size * Y * 3 / 4, bottom = -size * Y / 4 + picture.height;
    const struct {
        double x, y, scaleX, scaleY;
    } places[] = {{right, top, 1, 1}, {left, top, -1, 1}, {right, bottom, 1, -1}, {left, bottom, -1, -1}};
    for (const auto& place : places) {
        auto sprite = addBeside(CanvasGameRoot::LAYER_AIR, "arrow", {place.x, place.y, 7});
        if (place.scaleX < 0 || place.scaleY < 0) sprite->matrix->scale(place.scaleX, place.scaleY);
        auto filter = sprite->filter->applyFilterAlpha(0);
        scene().gradientFilterAnimation->addGradientAnimation(*sprite, 0xFFFFFFFF, 30, filter);
        arrows_.push_back({std::move(sprite), std::move(filter)});
    }
}

void BuildingViewManager::popBuilding() {
    const Matrix raised{1.1, 0, 0, 1.1, 0, -30};
    scene().popAnimation->addTransformAnimation(
        *mainSpriteHolder, mainSpriteHolder->matrix->localMatrix(), raised, 5,
        [&pops = *scene().popAnimation, raised, popped = std::weak_ptr(mainSpriteHolder)] {
            if (const auto holder = popped.lock(); holder && !holder->isBeingDestroyed())
                pops.addTransformAnimation(*holder, raised, {}, 3);
        });
}

void BuildingViewManager::showRange(bool shown) {
    for (const auto& circle : std::exchange(ranges_, {}))
        if (auto* manager = circle->get<BuildingRangeManager>()) manager->remove();
    if (!shown || data->range() <= 0) return;

    const auto add = [&](const char* asset, double range, double ratio) {
        ranges_.push_back(
            BuildingRangeManager::addCircle(*mainSpriteHolder, asset, range, data->dio->baseSize, ratio));
    };
    add("TowerRange", data->range(), 1);
    // A mortar cannot hit what is near. The picture has a rim.
    const TowerTypeDIO* tower = data->info->towerType;
    if (const SpecificInfo* least =
            tower ? tower->specificInfo.find(BuildingSpecificInfoType::MIN_RANGE_PER_LEVEL) : nullptr)
        add("Tower_Range_Inner", least->value[data->level()], 1.2643678);
    scene().layers[CanvasGameRoot::LAYER_FLOOR]->sortAll();
}

// --- Signs of work

void BuildingViewManager::showUpgradeSign(bool shown) {
    if (shown == (upgradeSign_ != nullptr)) return;
    if (!shown) return end(upgradeSign_);
    const int size = data->dio->baseSize;
    const double height = CanvasSprites::sizeOf(scene(), "UpgradeSign").height;
    upgradeSign_ =
        addBeside(bodyLayer, "UpgradeSign", {-size * X / 4, -size * Y * 3 / 4, 200}, {28, height - 28});
}

void BuildingViewManager::showScaffold(bool shown) {
    if (scaffold_ && scaffold_->isBeingDestroyed()) scaffold_ = nullptr;
    if (shown == (scaffold_ != nullptr)) return;
    if (shown)
        addScaffold();
    else
        end(scaffold_);
}

void BuildingViewManager::addScaffold() {
    scaffold_ = CanvasSprites::addHolder(*mainSpriteHolder, {.projection = PROJECTION_OFFSET});
    const Size front = CanvasSprites::sizeOf(scene(), "scaffold_fr");
    const int size = data->dio->baseSize;
    const auto add = [&](const char* asset, bool mirrored, double x, double y, int z) {
        const AtlasReference* picture = scene().atlasReference(asset);
        if (picture && mirrored) picture = picture->yReflect();
        CanvasSprites::add(*scaffold_, bodyLayer,
                           {.point = {x, y, static_cast<double>(z)},
                            .projection = PROJECTION_OFFSET,
                            .assetId = asset,
                            .reference = picture});
    };
    for (int i = 0; i < size; ++i) {
        const double k = i / 2.0;
        const double frontY = -25 - size * Y + front.height + k * Y, backY = 85 - k * Y;
        add("scaffold_fr", false, -k * X, frontY, 20 - i);
        add("scaffold_fr", true, k * X + front.width, frontY, 20 - i);
        add("scaffold_bg", false, -k * X, backY, -20 + i);
        add("scaffold_bg", true, k * X + front.width, backY, -20 + i);
    }
}

// --- In a battle

void BuildingViewManager::getTargeted() {
    if (targetMark_ && !targetMark_->isBeingDestroyed()) return;
    const int size = data->dio->baseSize;
    targetMark_ = CanvasSprites::add(*mainSpriteHolder, CanvasGameRoot::LAYER_FLOOR,
                                     {.point = {0, -size * 0.5 * Y, 40},
                                      .projection = PROJECTION_OFFSET,
                                      .assetId = "targetwhite",
                                      .offset = CanvasSprites::middleOf(scene(), "targetwhite")});
    targetMark_->filter->applyFilterRGB(0xCD0000);
    const double start = 1.4 * size;
    scene().popAnimation->addTransformAnimation(*targetMark_, {start, 0, 0, start, 0, 0}, {}, 30,
                                                [mark = std::weak_ptr(targetMark_)] {
                                                    if (const auto sprite = mark.lock()) sprite->destroy();
                                                });
}

void BuildingViewManager::tremble() {
    const Matrix aside{1, 0, 0, 1, randomLooks().next() < 0.5 ? -7.0 : 7.0, 0};
    scene().popAnimation->addTransformAnimation(*mainSpriteHolder, aside, {}, 6);
}

void BuildingViewManager::destroyedState() {
    ViewManager::destroyedState();
    hideMainAssets();
    const BuildingVisualTypeDIO* visual = data->visual();
    if (debris_ || !visual || visual->floorAssetId.empty()) return;
    const double height = data->dio->baseSize * Y;
    const char* ruin = ruinOf(data->dio->id);
    const Size picture = CanvasSprites::sizeOf(scene(), ruin);
    debris_ =
        addBeside(CanvasGameRoot::LAYER_FLOOR, ruin, {picture.width / 2, -(height - picture.height) / 2, 1});
    if (picture.height > 0) debris_->matrix->scale(height / picture.height, height / picture.height);
    end(shadow_);
}

void BuildingViewManager::buildingDestroyAnimations(int maxHealthPoint) {
    const int size = data->dio->baseSize;
    Point3 anchor = CanvasSprites::middleOf(scene(), "building_explosion_1");
    anchor.y -= 30;
    auto explosion = addBeside(CanvasGameRoot::LAYER_MAIN, "building_explosion_1", {0, 0, 10}, anchor);
    explosion->matrix->scale(size, size);
    CanvasSprites::playOnce(*explosion, "building_explosion_", 1, 14, 4);

    const Point holder = *mainSpriteHolder->position->projected;
    const Point3 middle{holder.x + centerProjectedPointOffset.x,
                        holder.y - centerProjectedPointOffset.y - centerProjectedPointFloorProjectionOffset};
    scene().emitter->emit(Emissions::buildingDestroyed(size, maxHealthPoint), middle);
    // One plume after the other dies away.
    for (const double seconds : {2.0, 4.5, 8.0})
        scene().emitter->emit(Emissions::ruinSmoke(size, seconds), middle);

    // The building may be gone by then.
    scene().laterInThisCity(500, [&root = scene(), from = data->centre(), maxHealthPoint] {
        RewardMovement::throwFromFallen(root, from, maxHealthPoint);
    });
    scene().soundManager->play(SceneSound::BUILDING_EXPLOSION, exampleSprite.get());
}
