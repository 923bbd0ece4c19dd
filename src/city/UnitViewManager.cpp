/*
 * Builds and removes what is seen of a unit: body parts, shadow, side light, plumb line and, for
 * one hero, a turning disk and a bobbing flight. config() sets the measures and then calls show(),
 * which makes the body before the things on the ground, since those are placed by the body's size.
 * Body and ground pictures hang on mainSpriteHolder, and a special projection takes the unit's
 * height out again for the latter. UnitAnimation receives the body parts and changes their
 * pictures from then on.
 */
#include "city/UnitViewManager.h"

#include <algorithm>

#include "base/Numbers.h"
#include "base/RandomLooks.h"
#include "base/SimulationMath.h"
#include "city/BattleParts.h"
#include "city/CanvasGameRoot.h"
#include "city/CanvasSprites.h"
#include "city/UnitAnimation.h"
#include "city/UnitData.h"
#include "data/TypeIds.h"
#include "moraki/AnimationEffects.h"
#include "moraki/FpsSync.h"

namespace {

constexpr std::string_view boxPart = "Carrier-p0";

// Keeps the shadow on the ground, however high its owner flies.
class GroundProjection : public OffsetProjection {
public:
    // Shares the owner's point instead of copying its value, so the projection sees the present
    // height.
    GroundProjection(const Point3& anchor, std::shared_ptr<const Point3> owner)
        : OffsetProjection(anchor), ownerPoint_(std::move(owner)) {}

    using BaseProjection::transform;
    void transform(const Point3& from, Point3& to) const override {
        OffsetProjection::transform(from, to);
        // Replaces the y of the base class. At a height of 3 it adds 3 * PITCH_Z, which brings the
        // picture back down by as much as the flight has lifted its parent.
        to.y = parentProjected_->y + ownerPoint_->z * IsoProjection::PITCH_Z - offset.y;
    }

private:
    const std::shared_ptr<const Point3> ownerPoint_;
};

// Up and down, again and again.
void jump(TransformAnimation& jumps, const std::weak_ptr<GameSprite>& jumping, int frames, bool up) {
    // The finished callback holds the part weakly, so the endless jumping does not keep a removed
    // sprite alive; the chain ends here instead.
    const auto part = jumping.lock();
    if (!part || part->isBeingDestroyed()) return;
    const Matrix ground, air{1, 0, 0, 1, 0, -45};
    // Each call animates one half of a jump, and its end starts the other half with `up` reversed.
    // Negative y is upwards, so `air` lies 45 above the ground.
    jumps.addTransformAnimation(*part, up ? ground : air, up ? air : ground, frames,
                                [&jumps, jumping, frames, up] { jump(jumps, jumping, frames, !up); });
}

}  // namespace

void UnitViewManager::bind() {
    ViewManager::bind();
    data_ = owner()->get<UnitData>();
}

void UnitViewManager::config() {
    if (initialized) return;
    ViewManager::config();
    healthBarOffset = {-50, -12};
    if (!isHero(data_->dio.id)) healthBarScale = 0.75;
    centerProjectedPointOffset = {-175, -150};
    centerProjectedPointFloorProjectionOffset = -100;
    // Comes last: show() needs the holder made by the base class, and a health bar takes its
    // offset and scale when it is created.
    if (visible) show();
}

void UnitViewManager::show() {
    // The dead stay hidden, even if the view is switched on again.
    if (ownerCombatant && ownerCombatant->died) return;
    ViewManager::show();
    // The body must come first, because showShadow() does nothing while there are no main sprites.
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
    // Levels below 1 count as 1, and those above the list take its last entry. With two entries,
    // both level 0 and level 5 give index 1.
    const auto level = std::min(static_cast<std::size_t>(std::max(data_->level, 1)), levels.size() - 1);
    for (const UnitAssetTypeDIO& asset : levels[level].unitAssetVector) {
        auto sprite = addToBody(asset.rootName + "-d0-f0", {0, 0, static_cast<double>(asset.zOrder)});
        animation.addPart(*sprite, asset.rootName);
        // Kept so that showBox() can change the alpha of the box alone.
        if (asset.rootName == boxPart) boxFilter_ = sprite->filter->applyFilter();
        if (asset.filterType != 0 || asset.filterColor != 0xFFFFFFFF)
            sprite->filter->applyFilter(asset.filterType, asset.filterColor);
        mainSprites_.push_back(std::move(sprite));
    }
    // Some pictures are narrower. Their middle stands on its place, too.
    if (const double width = bodySize().width) mainSpriteHolder->position->move3(width / 2 - foot.x, 0, 0);
}

Size UnitViewManager::bodySize() const {
    // The last part of the level stands for the whole body. Without parts the size is zero.
    const AtlasReference* body = mainSprites_.empty() ? nullptr : mainSprites_.back()->view->reference();
    return body ? Size{body->width, body->height} : Size{};
}

void UnitViewManager::hideMainAssets() {
    // The list is emptied before the sprites go, so showMainAssets() can build them anew later.
    for (const auto& sprite : std::exchange(mainSprites_, {})) sprite->destroy();
}

void UnitViewManager::showBox(bool shown) {
    if (!boxFilter_) return;
    boxFilter_->a = shown ? 1 : 0;
    boxFilter_->updateFilterAllMembers();
}

void UnitViewManager::cheer() {
    hideHealthBar();
    // Drawn once for the whole body, so that its parts rise and fall together. A draw of 0.5 gives
    // 9 + 3 = 12 frames for each half of a jump.
    const int frames = 9 + toInt32(randomLooks().next() * 6);
    for (const auto& part : mainSprites_) jump(*scene().popAnimation, part, frames, true);
}

// --- What lies on the ground under it

std::shared_ptr<GameSprite> UnitViewManager::addOnGround(int layer, const char* asset, Point corner) {
    // The z of -10 is below that of the body parts and of the disk at -2. GroundProjection is
    // added before init().
    auto picture = ComponentProvider::createGameSprite(
        *mainSpriteHolder, layer,
        {.point = {0, 0, -10}, .projection = ComponentProvider::PROJECTION_OFFSET, .assetId = asset});
    picture->add<GroundProjection>(Point3(corner), sprite()->position->point);
    picture->init();
    return picture;
}

std::shared_ptr<GameSprite> UnitViewManager::addUnderFeet(int layer, const char* asset) {
    const Point middle = CanvasSprites::middleOf(scene(), asset);
    // The corner is subtracted when the picture is placed, so its middle lands at half the body's
    // width and at foot.y. A middle of (40, 20) and a width of 340 give a corner of (-130, -190).
    return addOnGround(layer, asset, middle - Point{bodySize().width / 2, foot.y});
}

void UnitViewManager::showShadow() {
    if (shadow_ || mainSprites_.empty() || !visible) return;
    const Size size = bodySize();
    const Size shadow = CanvasSprites::sizeOf(scene(), "UnitShadow");
    // Puts the lower edge of the shadow at three quarters of the body's height: its top lies at
    // 0.75 * height - shadow.height.
    shadow_ = addOnGround(CanvasGameRoot::LAYER_MAIN, "UnitShadow",
                          {-0.4 * size.width, shadow.height - 0.75 * size.height});
    if (data_->dio.id == UnitType::CITIZEN) shadow_->matrix->scale(0.8, 0.8);
    if (ownerCombatant) showSide();
}

// Fighters stand out from the grass, each side in its own light. Both may have the same hero, and who flies
// is far from the place that is fought for.
void UnitViewManager::showSide() {
    const bool attacks = ownerCombatant->realSide == SIDE_GUEST, leads = isHero(data_->dio.id);
    light_ = addUnderFeet(CanvasGameRoot::LAYER_TILE, leads ? "HeroRing" : "UnitLight");
    if (leads)
        light_->filter->applyFilterRGBA(attacks ? 0xA8FF50FF : 0xB868FFFF);
    else
        light_->filter->applyFilterRGBA(attacks ? 0xFFF6C890 : 0xC070FF80);

    const double altitude = data_->standardAltitude() * IsoProjection::PITCH_Z;
    // Whoever walks needs no line down to the ground.
    if (altitude <= 0) return;
    const Size body = bodySize();
    const Size line = CanvasSprites::sizeOf(scene(), "gradient_line");
    plumbLine_ =
        addOnGround(CanvasGameRoot::LAYER_MAIN, "gradient_line",
                    {(line.width - body.width) / 2, (line.height + altitude) / 2 - 0.7 * body.height});
    // Stretches the line to the flying height: a picture 50 high at an altitude of 100 is scaled
    // by 2.
    plumbLine_->matrix->scale(0.7, altitude / line.height);
    plumbLine_->filter->applyFilterRGBA(attacks ? 0xE8FFC0E8 : 0xD8A8FFE8);
}

void UnitViewManager::hideShadow() {
    for (auto* sprite : {&shadow_, &light_, &plumbLine_})
        if (*sprite) std::exchange(*sprite, nullptr)->destroy();
}

// --- The sixth hero

void KetheranViewManager::addParts() {
    // hideMainAssets() leaves the disk alone, as it is not among the main sprites. A later show()
    // therefore finds it here and must not add a second one.
    if (propeller && !propeller->isBeingDestroyed()) return;
    propeller = addToBody("Ketheran-Skate-0", {0, 0, -2});
    CanvasSprites::playLoop(*propeller, "Ketheran-Skate-", 0, 6, 4);
}

void FlightFloating::config() {
    if (initialized) return;
    restZ_ = sprite()->position->point->z;
    bob();  // to where he is at this moment, or he would leap there after his first picture
    Behavior::config();
}

void FlightFloating::bob() {
    constexpr double quartersPerMillisecond = 0.0012;
    const int now = scene().sync().lastRealTime;
    // Runs on real time, not on logical frames. 1000 ms make 1.2 quarters, so a full cycle of four
    // takes about 3.3 seconds. At the first call lastRealTime_ is 0, so the clock itself sets the
    // starting phase.
    quarters_ += (now - lastRealTime_) * quartersPerMillisecond;
    lastRealTime_ = now;
}

void FlightFloating::update() {
    constexpr double amplitude = 0.5, fall = 0.3;
    double& z = sprite()->position->point->z;
    if (landed_) {
        // Falls by a fixed amount per update, about ten updates from a height of 3.
        z -= fall;
    } else {
        // Swings between 0.5 below and 0.5 above the resting height, which config() took from the
        // position.
        z = restZ_ + simulation::cos(quarters_ * simulation::pi / 2) * amplitude;
        bob();
    }
    // z was written straight into the shared point, so the position has to be told.
    sprite()->position->refreshPosition();
    if (landed_ && z <= 0) {
        // Called through a copy, because the callback may destroy this component and the stored
        // function with it.
        const Landed landed = landed_;
        landed();
    }
}
