#pragma once

#include <cstdint>

#include "velum/Container.h"

// Short effects for celebrations, on top of the first `childIndex` children of a container; with fewer
// children than that, nothing happens. The container keeps what has died out until it goes itself.
namespace UIParticleAnimationFactory {

// A burst around a point.
void createSparkles(velum::Container& addTo, int childIndex, int targetX, int targetY, double gravityY = 260,
                    double speed = 500);
// Climbs from the lower edge of the stage to a point and bursts there, with a bang. The colour is ARGB.
void createFirework(velum::Container& addTo, int childIndex, std::uint32_t color, int xEnd, int yEnd);

}  // namespace UIParticleAnimationFactory
