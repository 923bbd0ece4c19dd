#pragma once

#include <memory>

#include "data/BuildingTypeDIO.h"
#include "state/CityInfo.h"

class CanvasGameRoot;
class GameSprite;

// Puts buildings together and into the present city, with what each kind of them needs.
namespace BuildingFactory {

std::shared_ptr<GameSprite> createBuilding(CanvasGameRoot& root, std::shared_ptr<BuildingInfo> building,
                                           const BuildingTypeDIO& type, bool silhouette = false);

// A new building that the player is placing, at a free spot near the middle. The camera goes there.
std::shared_ptr<GameSprite> createBuildingSilhouette(CanvasGameRoot& root, const BuildingTypeDIO& type);
void removeSilhouette(CanvasGameRoot& root);

}  // namespace BuildingFactory
