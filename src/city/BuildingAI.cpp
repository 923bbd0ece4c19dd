/*
 * Makes archers and turrets move a little at random moments. Each update counts wait_ down by one
 * pass, and when it runs out a new random wait is drawn.
 */
#include "city/BuildingAI.h"

#include "base/Numbers.h"
#include "base/RandomLooks.h"
#include "city/CanvasGameRoot.h"
#include "city/DefenceViewManager.h"
#include "city/TurretAnimation.h"

void BuildingAI::bind() {
    SpritePart::bind();
    buildingViewManager = owner()->get<BuildingViewManager>();
}

// --- Archers

void ArcherAICity::config() {
    // A random first wait keeps the towers from turning in step.
    wait_ = randomLooks().next() * 300;
    BuildingAI::config();
}

void ArcherAICity::update() {
    if (--wait_ >= 0) return;
    wait_ += randomLooks().next() * 300;
    if (ArcherFigure* archer = static_cast<DefenceViewManager*>(buildingViewManager)->archer())
        archer->turnOneStep(randomLooks().next() < 0.5);
}

// --- Turrets

void TurretAICity::config() {
    turret_ = hold(owner()->get<TurretAnimation>());
    turret_->frameDuration = 5;
    BuildingAI::config();
}

void TurretAICity::update() {
    // The order matters: wait_ is counted only while the turret is shown and at rest, so 60 to 300
    // passes lie between turns.
    if (!turret_->isShown() || turret_->isEnabled() || --wait_ > 0) return;
    wait_ = randomLooks().next() * 240 + 60;
    turret_->changeDirection(toInt32(randomLooks().next() * turret_->sideCount()));
}

void TurretAICity::destroy() {
    // Without a config there is no turret_ yet.
    if (turret_) turret_->disable();
    BuildingAI::destroy();
}
