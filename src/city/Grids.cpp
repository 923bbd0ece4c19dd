/*
 * Keeps two sets of sprites for placing a building: frames for the cells, made once and then
 * reused, and tiles for the footprint, made anew on each placeHolderModeOn. That call has to come
 * before paintTiles, which needs its tiles, size and tint and does nothing without tiles. Frames
 * share fade_ and footprint tiles share tint_, so one filter change reaches a whole set.
 * placeHolderModeOff drops the tiles at once but lets the frames fade out first.
 */
#include "city/Grids.h"

#include <utility>

#include "city/BuildingData.h"
#include "city/CanvasGameRoot.h"
#include "city/CanvasSprites.h"
#include "city/FieldManager.h"
#include "moraki/AnimationEffects.h"

void Grids::placeHolderModeOn(const BuildingData& building) {
    if (frames_.empty()) makeFrames();
    showFrames(building);
    // A second call while the mode is on changes frames and tiles for the new building but does
    // not start the fade again.
    if (!std::exchange(isOn_, true)) {
        fade_->a = 0;
        fade_->updateFilterAllMembers();
        scene().gradientFilterAnimation->addGradientAnimation(*holder_, 0xFFFFFFFF, 10, fade_);
    }

    for (const auto& tile : std::exchange(buildingTiles_, {})) tile->destroy();
    tint_ = std::make_shared<SpriteFilter>();
    baseSize_ = building.dio->baseSize;
    for (int i = 0; i < baseSize_ * baseSize_; ++i) {
        buildingTiles_.push_back(CanvasSprites::addTile(scene(), CanvasGameRoot::LAYER_TILE, "tile", {0, 0}));
        buildingTiles_.back()->filter->addFilterNested(tint_);
    }
}

// Once in a city, when they are first needed.
void Grids::makeFrames() {
    holder_ = CanvasSprites::addHolder(scene(), {});
    constexpr int extent = FieldManager::EXTENT;
    for (int x = -extent; x <= extent; ++x)
        for (int y = -extent; y <= extent; ++y) {
            // Both ends count, so an extent of 2 would give 5 * 5 = 25 frames.
            frames_.push_back(
                {{x, y}, CanvasSprites::addTile(*holder_, CanvasGameRoot::LAYER_TILE, "tile_frame", {x, y})});
            // Out of the scene, to agree with shown = false: showFrames acts only where that flag
            // differs from what is wanted.
            frames_.back().sprite->view->removeFromScene();
        }
    fade_ = holder_->filter->applyFilterAlpha(0);
}

void Grids::showFrames(const BuildingData& building) {
    const FieldManager& ground = *owner()->get<FieldManager>();
    for (Frame& frame : frames_) {
        const bool isFree = !ground.isBlocked(frame.cell.x, frame.cell.y, building);
        if (frame.shown == isFree) continue;
        frame.shown = isFree;
        isFree ? frame.sprite->view->addToScene() : frame.sprite->view->removeFromScene();
    }
}

void Grids::placeHolderModeOff() {
    for (const auto& tile : std::exchange(buildingTiles_, {})) tile->destroy();
    if (!std::exchange(isOn_, false)) return;
    scene().gradientFilterAnimation->addGradientAnimation(*holder_, 0xFFFFFF00, 25, fade_, [this] {
        // The flags are cleared together with the removal, or the next showFrames would take these
        // frames for visible and skip them.
        for (Frame& frame : frames_)
            if (std::exchange(frame.shown, false)) frame.sprite->view->removeFromScene();
    });
}

void Grids::paintTiles(IntPoint at, bool blocked) {
    if (buildingTiles_.empty()) return;
    for (int i = 0; i < baseSize_ * baseSize_; ++i) {
        // Column by column: with a base size of 3, tile 5 lies at x + 1, y + 2.
        const int x = i / baseSize_, y = i % baseSize_;
        buildingTiles_[static_cast<std::size_t>(i)]->position->move(at.x + x, at.y + y);
    }
    tint_->r = blocked ? 1 : 0;
    tint_->g = blocked ? 0 : 1;
    tint_->b = 0;
    tint_->updateFilterAllMembers();
}

void Grids::destroy() {
    // There is no holder if the mode was never on.
    if (holder_) holder_->destroy();
    for (const auto& tile : std::exchange(buildingTiles_, {})) tile->destroy();
    frames_.clear();
    Attribute::destroy();
}
