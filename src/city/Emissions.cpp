/*
 * Describes the particle effects as constant rows and hands them out by value. A function either
 * returns its row as it is or copies it and overwrites the fields that depend on the building, the
 * layer or the moment, so the rows themselves never change. The ring effects build on one another:
 * cheering() starts from experienceGained(), that from jobFinished(), and that from RING. A change
 * to RING therefore reaches all of them, except in the fields they set themselves.
 */
#include "city/Emissions.h"

#include "base/Numbers.h"
#include "base/SimulationMath.h"
#include "city/CanvasGameRoot.h"

namespace {

using ComponentProvider::PROJECTION_BASE;
using ComponentProvider::PROJECTION_ISO;
using ComponentProvider::PROJECTION_OFFSET;
using Layer = CanvasGameRoot::LayerId;

// On the canvas y grows downwards, so a quarter turn below zero points up.
constexpr double pi = simulation::pi, up = -pi / 2;
// In a Varied the value comes first and the spread second.
constexpr Varied anyDirection{pi, pi};
// The projected size of one tile. Effects on the canvas measure their birthplace with it, as they
// can't count in tiles.
constexpr Point tile{IsoProjection::PITCH_X, IsoProjection::PITCH_Y};

// Durations are in milliseconds, as the conversion in ruinSmoke() shows, so this one goes on for a
// second.
constexpr Emission HEAL{.picture = "health_particle",
                        .layer = Layer::LAYER_AIR,
                        .projection = PROJECTION_OFFSET,
                        .scale = {1, 0.5},
                        .fade = 0.5,
                        .duration = 1000,
                        .rate = 10,
                        .life = {600, 40},
                        .birthplace = {60, 30},
                        .speed = {-2, 1},
                        .direction = {up},
                        .gravity = {0, 0.5}};

// Names no layer, because grenadeWindUp() fills it in on its copy.
constexpr Emission GRENADE{.picture = "damage_puff_0",
                           .projection = PROJECTION_ISO,
                           .scale = {0.3},
                           .tint = {0.94, 0.6, 0.94, 0.8},
                           .duration = 400,
                           .rate = 200,
                           .life = {500, 200},
                           .birthplace = {3, 3},
                           .height = 0.4,
                           .circles = true,
                           .radius = {2, 1},
                           .shrinking = {0.05, 0.03},
                           .angle = anyDirection,
                           .turning = {0.05, 0.02}};

// Like GRENADE it gets its layer from its function. It also sets no duration, so this row alone
// doesn't settle how long the trail goes on.
constexpr Emission FIRE_BOMB{.picture = "damage_puff_0",
                             .projection = PROJECTION_ISO,
                             .scale = {0.3},
                             .tint = {1, 0.85, 0.41},
                             .fade = 0.5,
                             .rate = 100,
                             .life = {1000, 200},
                             .circles = true,
                             .shrinking = {0.05},
                             .angleStep = 0.3};

// The radius here is the one for a base size of 1. burning() replaces it, value and spread alike.
constexpr Emission BURNING{.picture = "flame_cloud",
                           .layer = Layer::LAYER_MAIN,
                           .projection = PROJECTION_ISO,
                           .scale = {0.75, 0.25},
                           .turn = {3, 3},
                           .tint = {1, 0.8, 0.8, 0.5},
                           .tintTo = {1, 1, 1, 0.5},
                           .fade = 0.75,
                           .rate = 100,
                           .life = {800, 600},
                           .rise = {2.5, 0.5},
                           .circles = true,
                           .radius = {0.2, 0.2},
                           .shrinking = {0.02, 0.005},
                           .angle = anyDirection,
                           .turning = {0, 0.05},
                           .endsInTheMiddle = true};

// Scale and direction are those of full heat and of a jet straight up. flameJet() shrinks the one
// and turns the other, but the spread of 0.05 in the direction stays.
constexpr Emission FLAMES{.picture = "flame_cloud",
                          .layer = Layer::LAYER_MAIN,
                          .projection = PROJECTION_ISO,
                          .scale = {0.75, 0.25},
                          .turn = {0, pi},
                          .tint = {1, 0.8, 0.8},
                          .tintTo = {},
                          .fade = 0.75,
                          .growth = 0.05,
                          .rate = 20,
                          .sharedSprites = 100,
                          .life = {750},
                          .birthplace = {0.2, 0.1},
                          .height = 0.8,
                          .rise = {0.45},
                          .speed = {0.15},
                          .direction = {up, 0.05}};

// The picture is only the beginning of a name, which a number from first to last completes, so
// there are eleven different pieces. buildingDestroyed() starts from this row too, so gravity,
// bounce, speed and spin count for both effects.
constexpr Emission DEBRIS{.picture = "destroyed_particle_",
                          .first = 1,
                          .last = 11,
                          .layer = Layer::LAYER_AIR,
                          .projection = PROJECTION_BASE,
                          .scale = {0.7},
                          .fade = 0.25,
                          .spin = 0.1,
                          .duration = 100,
                          .rate = 10,
                          .life = {500, 200},
                          .birthplace = tile,
                          .speed = {15, 10},
                          .direction = {up, 1.5},
                          .gravity = {0, 0.5},
                          .bounce = {15, 10}};

// Has no speed of its own: the negative gravity pulls the puffs upwards. They begin within half
// the measure that DEBRIS uses.
constexpr Emission SMOKE{.picture = "damage_puff_",
                         .first = 0,
                         .last = 1,
                         .layer = Layer::LAYER_AIR,
                         .projection = PROJECTION_BASE,
                         .scale = {1, 0.5},
                         .fade = 0.75,
                         .duration = 100,
                         .rate = 10,
                         .life = {1000, 200},
                         .birthplace = {tile.x / 2, tile.y / 2},
                         .gravity = {0, -0.1}};

// Duration and birthplace are left out because ruinSmoke() sets both. Unlike SMOKE, these puffs
// rise by their speed and not by gravity, and they turn from a darker to a lighter grey.
constexpr Emission RUIN_SMOKE{.picture = "damage_puff_",
                              .first = 0,
                              .last = 1,
                              .layer = Layer::LAYER_AIR,
                              .projection = PROJECTION_BASE,
                              .scale = {0.7, 0.3},
                              .turn = {0, pi},
                              .tint = {0.72, 0.68, 0.66, 0.5},
                              .tintTo = {0.9, 0.88, 0.86, 0.4},
                              .appear = 0.2,
                              .fade = 0.7,
                              .growth = 0.012,
                              .rate = 1.6,
                              .isSlow = true,
                              .life = {2200, 500},
                              .speed = {1.1, 0.3},
                              .direction = {up, 0.25}};

// The common base of the four ring functions below. It has no tint, so jobComplete() shows the
// picture without one, and the others add theirs.
constexpr Emission RING{.picture = "gradient_line",
                        .layer = Layer::LAYER_AIR,
                        .projection = PROJECTION_ISO,
                        .anchor = {0.5, 0.75},
                        .scale = {0.75, 0.25},
                        .fade = 0.75,
                        .duration = 1600,
                        .rate = 100,
                        .life = {800, 600},
                        .birthplace = {1, 1},
                        .circles = true,
                        .radius = {1.5, 0.1},
                        .angle = anyDirection,
                        .turning = {0, 0.01}};

}  // namespace

namespace Emissions {

Emission jobComplete() {
    return RING;
}

Emission jobFinished(double radius) {
    Emission ring = RING;
    // Only the value changes and the spread of 0.1 stays: a radius of 2 gives {2, 0.1}.
    ring.radius.value = radius;
    ring.tint = {0.5, 1, 1};  // pale blue to white
    return ring;
}

Emission experienceGained(double radius) {
    Emission ring = jobFinished(radius);
    // Replaces the tint that jobFinished() has just set, and keeps its radius.
    ring.tint = {1, 0.8, 0};  // golden
    return ring;
}

Emission cheering() {
    // Passes through all the ring functions and arrives golden, with a radius of {0.7, 0.1}. What
    // follows makes the sparks smaller, a quarter as dense as RING (25 against 100) and longer
    // lasting (2500 against 1600).
    Emission sparks = experienceGained(0.7);
    sparks.scale = {0.5, 0.2};
    sparks.birthplace = {0.3, 0.3};
    sparks.rate = 25;
    sparks.duration = 2500;
    return sparks;
}

Emission grenadeWindUp(int layer) {
    Emission swirl = GRENADE;
    swirl.layer = layer;
    return swirl;
}

Emission fireBombTrail(int layer) {
    Emission puffs = FIRE_BOMB;
    puffs.layer = layer;
    return puffs;
}

Emission burning(double baseSize) {
    Emission fire = BURNING;
    // A base size of 1 gives {0.2, 0.2}, as in the row, and 3 gives {0.6, 0.6}.
    fire.radius = {0.2 * baseSize, 0.2 * baseSize};
    return fire;
}

Emission flameJet(double direction, double heat) {
    Emission flames = FLAMES;
    // Even without heat 0.4 of the size remains. Heat 0 makes the scale {0.3, 0.1}, heat 0.5 makes
    // it {0.525, 0.175}, and heat 1 gives the row's own {0.75, 0.25}. Nothing limits the heat
    // here, so the caller has to keep it from 0 to 1.
    const double size = 0.4 + 0.6 * heat;
    flames.scale = {FLAMES.scale.value * size, FLAMES.scale.spread * size};
    flames.direction.value = direction;
    return flames;
}

Emission buildingHit() {
    return DEBRIS;
}

Emission buildingSmoke() {
    return SMOKE;
}

Emission buildingDestroyed(int baseSize, int maxHealthPoint) {
    Emission debris = DEBRIS;
    debris.scale = {1.2};
    debris.duration = 400;
    // Divided as a fraction: 1000 health points give 12.5. Whole numbers would lose the half, and
    // below 80 points nothing would come at all.
    debris.rate = maxHealthPoint / 80.0;
    debris.life = {1500, 200};
    // A base size of 4 spreads the pieces over the measure of one tile, a size of 2 over half of
    // it.
    debris.birthplace = tile * (baseSize / 4.0);
    return debris;
}

Emission ruinSmoke(int baseSize, double seconds) {
    Emission smoke = RUIN_SMOKE;
    // From seconds to whole milliseconds: 2.5 becomes 2500.
    smoke.duration = toInt32(1000 * seconds);
    // Somewhat narrower than the debris: for a base size of 3 it is 0.6 of a tile against 0.75.
    smoke.birthplace = tile * (baseSize / 5.0);
    return smoke;
}

Emission heal() {
    return HEAL;
}

}  // namespace Emissions
