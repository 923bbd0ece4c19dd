#pragma once

#include <memory>

#include "city/Parts.h"

struct TerrainVisualDIO;

// The ground behind every city.
class Terrain : public ScenePart<Attribute> {
public:
    static constexpr ComponentKey<Terrain> key{"Terrain"};
    Terrain(int layer, const TerrainVisualDIO& terrain) : layer_(layer), terrain_(terrain) {}

    // Other people's cities see it in a mirror.
    void changeYReflection(bool ownCity);
    // Lets water flow and clouds drift. They end with all other particles.
    void enliven();

    void config() override;
    void destroy() override;

private:
    const int layer_;
    const TerrainVisualDIO& terrain_;
    std::shared_ptr<GameSprite> holder_;
    bool mirrored_ = false;
};
