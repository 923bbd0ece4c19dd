#pragma once

#include "data/BuildingTypeDIO.h"
#include "velum/Container.h"

// Still pictures of buildings for windows and layers, put together from what the city draws. Each takes the
// place of whatever the container held and cuts off the empty margins of its sprites, so that the container
// is as large as what one sees. Its owner scales and places it afterwards.
namespace BuildingSilhouetteUtil {

// At half size. Not for towers, which differ by their class: the container then stays empty.
void getSilhouette(const BuildingTypeDIO& type, velum::Container& container, int level = 1);
// Base and turret of one class.
void getTowerSilhouette(const TowerTypeDIO& type, velum::Container& container, int level = 1);
void getTowerHeadSilhouette(const TowerTypeDIO& type, velum::Container& container);

}  // namespace BuildingSilhouetteUtil
