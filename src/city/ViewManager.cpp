/*
 * Gives a view its holder sprite, the parts of its body and a health bar. config() creates the
 * holder, so addToBody() may only be called after it. The bar is made when refreshHealthBarRatio()
 * first finds the health not full and is destroyed when it is full again; a null healthBar_ means
 * that there is none.
 */
#include "city/ViewManager.h"

#include "city/BattleParts.h"
#include "city/CanvasGameRoot.h"
#include "city/CanvasSprites.h"
#include "moraki/Animation.h"

namespace {
constexpr double halfBarWidth = 70;
}

void ViewManager::bind() {
    SpritePart::bind();
    // Null for whoever does not fight, and then refreshHealthBarRatio() does nothing.
    ownerCombatant = owner()->get<BaseCombatant>();
}

void ViewManager::config() {
    Component::config();
    bodyLayer = CanvasGameRoot::LAYER_MAIN;
    mainSpriteHolder = CanvasSprites::addHolder(*sprite(), {.projection = CanvasSprites::PROJECTION_OFFSET});
}

std::shared_ptr<GameSprite> ViewManager::addToBody(const std::string& asset, const Point3& at,
                                                   const Point3& anchor) {
    auto sprite = CanvasSprites::add(
        *mainSpriteHolder, bodyLayer,
        {.point = at, .projection = CanvasSprites::PROJECTION_OFFSET, .assetId = asset, .offset = anchor});
    // The first part added stays the example, even if others follow.
    if (!exampleSprite) exampleSprite = sprite;
    return sprite;
}

void ViewManager::animateBody(bool on) {
    if (!mainSpriteHolder) return;
    for (GameSprite* part : mainSpriteHolder->gameSpriteChildren())
        if (Animation* animation = part->get<Animation>()) on ? animation->enable() : animation->disable();
}

// --- The health bar

bool ViewManager::showHealthBar() {
    // Tells whether there is a bar afterwards. A hidden view gets no new one but keeps one that
    // exists.
    if (healthBar_ || !visible) return healthBar_ != nullptr;
    const auto part = [&](const char* asset, double z) {
        return CanvasSprites::add(
            *healthBar_, CanvasGameRoot::LAYER_AIR,
            {.point = {0, 0, z}, .projection = CanvasSprites::PROJECTION_OFFSET, .assetId = asset});
    };
    // Must be set before part() is called, which hangs its pictures on it. The colour below needs
    // a combatant, as refreshHealthBarRatio() has made sure.
    healthBar_ = CanvasSprites::addHolder(
        *sprite(), {.point = healthBarOffset, .projection = CanvasSprites::PROJECTION_OFFSET});
    part("hbar_bg", 1);
    healthBarPercentage_ = part(ownerCombatant->realSide == SIDE_GUEST ? "hbar_green_fg" : "hbar_mor_fg", 2);
    if (healthBarScale != 1) healthBar_->matrix->scale(healthBarScale, healthBarScale);
    return true;
}

void ViewManager::refreshHealthBarRatio() {
    if (!ownerCombatant) return;
    const double ratio = ownerCombatant->healthPoint / ownerCombatant->maxHealthPoint;
    if (ratio == 1) return hideHealthBar();
    if (!showHealthBar()) return;
    // The bar shrinks towards its middle, so it is moved left to keep its left end in place: at a
    // ratio of 0.5 it is 35 to each side and shifted by -35, which still begins at -70.
    healthBarPercentage_->matrix->setMatrix({ratio, 0, 0, 1, (ratio - 1) * halfBarWidth, 0});
}

void ViewManager::hideHealthBar() {
    if (healthBar_) healthBar_->destroy();
    // Both are cleared together, since warnHealthBar() tests only the second.
    healthBar_ = healthBarPercentage_ = nullptr;
}

void ViewManager::warnHealthBar(bool warned) {
    if (!healthBarPercentage_ || !visible) return;
    healthBarPercentage_->view->setAtlasReference(
        scene().atlasReference(warned ? "hbar_white_fg" : "hbar_green_fg"));
}
