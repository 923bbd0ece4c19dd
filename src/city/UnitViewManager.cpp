#include "city/UnitViewManager.h"

#include <algorithm>

#include "base/SimulationMath.h"
#include "city/BattleParts.h"
#include "city/CanvasGameRoot.h"
#include "city/CanvasSprites.h"
#include "city/UnitAnimation.h"
#include "city/UnitData.h"
#include "moraki/FpsSync.h"

namespace {

constexpr std::string_view boxPart = "Carrier-p0";

// Keeps the shadow on the ground, however high its owner flies.
class ShadowOffsetProjection : public OffsetProjection {
public:
    ShadowOffsetProjection(const Point3& anchor, std::shared_ptr<const Point3> owner, double shadowHeight)
        : OffsetProjection(anchor), ownerPoint_(std::move(owner)), shadowHeight_(shadowHeight) {}

    using BaseProjection::transform;
    void transform(const Point3& from, Point3& to) const override {
        OffsetProjection::transform(from, to);
        to.y = parentProjected_->y + ownerPoint_->z * IsoProjection::PITCH_Z - shadowHeight_ - offset.y;
    }

private:
    const std::shared_ptr<const Point3> ownerPoint_;
    const double shadowHeight_;
};

}  // namespace

void UnitViewManager::bind() {
    ViewManager::bind();
    data_ = owner()->get<UnitData>();
}

void UnitViewManager::config() {
    if (initialized) return;
    ViewManager::config();
    healthBarOffset = {-50, -12};
    if (data_->dio.id >= UnitType::RANGER) healthBarScale = 0.75;
    centerProjectedPointOffset = {-175, -150};
    centerProjectedPointFloorProjectionOffset = -100;
    if (visible) show();
}

void UnitViewManager::show() {
    if (ownerCombatant && ownerCombatant->died) return;
    ViewManager::show();
    showMainAssets();
    showShadow();
    refreshHealthBarRatio();
}

void UnitViewManager::hide() {
    ViewManager::hide();
    hideMainAssets();
    hideShadow();
    hideHealthBar();
}

void UnitViewManager::destroyedState() {
    hideShadow();
    ViewManager::destroyedState();
}

// --- The body

void UnitViewManager::showMainAssets() {
    if (!mainSprites_.empty() || !visible) return;
    addParts();
    UnitAnimation& animation = *owner()->get<UnitAnimation>();
    const auto& levels = data_->dio.unitVisualTypeDIO->unitVisualLevelVector;
    const auto level = std::min(static_cast<std::size_t>(std::max(data_->level, 1)), levels.size() - 1);
    for (const UnitAssetTypeDIO& asset : levels[level].unitAssetVector) {
        auto sprite = addToBody(asset.rootName + "-d0-f0", {0, 0, static_cast<double>(asset.zOrder)});
        animation.addPart(*sprite, asset.rootName);
        if (asset.rootName == boxPart) boxFilter_ = sprite->filter->applyFilter();
        if (asset.filterType != 0 || asset.filterColor != 0xFFFFFFFF)
            sprite->filter->applyFilter(asset.filterType, asset.filterColor);
        mainSprites_.push_back(std::move(sprite));
    }
}

void UnitViewManager::hideMainAssets() {
    for (const auto& sprite : std::exchange(mainSprites_, {})) sprite->destroy();
}

void UnitViewManager::showBox(bool shown) {
    if (!boxFilter_) return;
    boxFilter_->a = shown ? 1 : 0;
    boxFilter_->updateFilterAllMembers();
}

// --- The shadow

void UnitViewManager::showShadow() {
    if (shadow_ || mainSprites_.empty() || !visible) return;
    const AtlasReference* body = mainSprites_.back()->view->reference();
    const Size size = body ? Size{body->width, body->height} : Size{};
    shadow_ = ComponentProvider::createGameSprite(
        *mainSpriteHolder, CanvasGameRoot::LAYER_MAIN,
        {.point = {0, 0, -10}, .projection = ComponentProvider::PROJECTION_OFFSET, .assetId = "UnitShadow"});
    shadow_->add<ShadowOffsetProjection>(Point3(-0.4 * size.width, -0.75 * size.height),
                                         ownerSprite->position->point,
                                         CanvasSprites::sizeOf(*canvasRoot, "UnitShadow").height);
    shadow_->init();
    if (data_->dio.id == UnitType::CITIZEN) shadow_->matrix->scale(0.8, 0.8);
}

void UnitViewManager::hideShadow() {
    if (shadow_) shadow_->destroy();
    shadow_ = nullptr;
}

// --- The sixth hero

void KetheranViewManager::addParts() {
    if (propeller && !propeller->isBeingDestroyed()) return;
    propeller = addToBody("Ketheran-Skate-0", {0, 0, -2});
    CanvasSprites::playLoop(*propeller, "Ketheran-Skate-", 0, 6, 4);
}

void FlightFloating::config() {
    if (initialized) return;
    sprite_ = static_cast<GameSprite*>(owner());
    restZ_ = sprite_->position->point->z;
    Behavior::config();
}

void FlightFloating::update() {
    constexpr double amplitude = 0.5, quartersPerMillisecond = 0.0012, fall = 0.3;
    double& z = sprite_->position->point->z;
    if (landed_) {
        z -= fall;
    } else {
        z = restZ_ + simulation::cos(quarters_ * simulation::pi / 2) * amplitude;
        const int now = owner()->root()->sync().lastRealTime;
        quarters_ += (now - lastRealTime_) * quartersPerMillisecond;
        lastRealTime_ = now;
    }
    sprite_->position->refreshPosition();
    if (landed_ && z <= 0) {
        const Landed landed = landed_;
        landed();
    }
}
