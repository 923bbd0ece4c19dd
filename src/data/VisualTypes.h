#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "base/Geometry.h"

// How the scene draws each type: pictures by level, their places and tints. Points are screen pixels at
// scale 1. A filter colour 0xRRGGBBAA multiplies; filter type 0 and 0xFFFFFFFF leave a picture as it is.

struct BuildingAssetTypeDIO {
    std::string name;  // of the still picture
    int zOrder = 0;
    Point offset;  // added to that of the level
    int filterType = 0;
    std::uint32_t filterColor = 0xFFFFFFFF;

    // An animated layer plays rootName + startIndex … lastIndex in a loop. Durations are in 1/60 s.
    bool isAnimation = false;
    std::string rootName;
    int startIndex = 0;
    int lastIndex = 0;
    std::vector<double> frameDurations;
};

struct BuildingVisualLevelTypeDIO {
    Point offset;
    Point sortPoint;
    std::vector<BuildingAssetTypeDIO> buildingAssetVector;  // the layers, in order
};

// A building type, or the base of a tower class. Texts are "" where there is no picture.
struct BuildingVisualTypeDIO {
    std::vector<BuildingVisualLevelTypeDIO> buildingVisualLevelVector;  // by level, from 0 to the highest
    std::string floorAssetId;
    std::string shadowAssetId;
    Point shadowOffset;
    Point overlayOffset;  // where signs hang above the building
};

struct TowerTypeAssetTypeDIO {
    std::string rootName;
    int zOrder = 0;
    Point offsetPoint;
};

struct TowerTypeVisualTypeDIO {
    int frames = 0;  // of the turret's animation
    BuildingVisualTypeDIO buildingVisualTypeDIO;
    std::vector<TowerTypeAssetTypeDIO> towerTypeAssetVector;  // the layers of the head
};

struct UnitAssetTypeDIO {
    int zOrder = 0;
    std::string rootName;
    int filterType = 0;
    std::uint32_t filterColor = 0xFFFFFFFF;
};

struct UnitVisualLevelTypeDIO {
    std::vector<UnitAssetTypeDIO> unitAssetVector;
};

struct UnitVisualTypeDIO {
    int directions = 0;
    int frames = 0;                                             // pictures of one direction
    std::vector<UnitVisualLevelTypeDIO> unitVisualLevelVector;  // by level, from 0 to the highest
};

struct TerrainTileVisualDIO {
    std::string id;
    bool yReflect = false;
    double scale = 1;
    Point offset;  // added to that of all tiles
};

struct TerrainVisualDIO {
    double height = 2040;
    Point tilesOffset{-1366, -1020};
    std::vector<TerrainTileVisualDIO> tiles;
};
