#pragma once

#include "moraki/ParticleEmitter.h"

// The particles of cities and battles. Start one with `scene.emitter->emit(Emissions::buildingHit(), at)`; a
// new one is a new row in Emissions.cpp.
//
// On the ground they take tiles, on the canvas the projected point, and beside a sprite, which is emit()'s
// last argument then, the way from there.
namespace Emissions {

// --- On the ground. A battle's effects lie on the layer of whom they belong to.
Emission jobComplete();  // as such; the two below have the size and colour of what has ended
Emission jobFinished(double radius);
Emission experienceGained(double radius);
Emission cheering();
Emission grenadeWindUp(int layer);
Emission fireBombTrail(int layer);  // it follows the bomb
Emission burning(double baseSize);  // it follows the middle of whoever burns; 1 for units
// The flames grow with their heat, from 0 to 1. Put a new one into emitter->emission to change them.
Emission flameJet(double direction, double heat);

// --- On the canvas.
Emission buildingHit();
Emission buildingSmoke();
Emission buildingDestroyed(int baseSize, int maxHealthPoint);
Emission ruinSmoke(int baseSize, double seconds);

// --- Beside a sprite.
Emission heal();

}  // namespace Emissions
