#pragma once

#include <memory>
#include <vector>

#include "city/Parts.h"
#include "moraki/Point3.h"

class BuildingData;

// While a building is moved, the ground shows where its cells may go: a frame on each free one, and solid
// tiles under the building, green or red.
class Grids : public ScenePart<Attribute> {
public:
    static constexpr ComponentKey<Grids> key{"Grids"};

    void placeHolderModeOn(const BuildingData& building);
    void placeHolderModeOff();
    void paintTiles(IntPoint at, bool blocked);

    void destroy() override;

private:
    void makeFrames();
    void showFrames(const BuildingData& building);

    struct Frame {
        IntPoint cell;
        std::shared_ptr<GameSprite> sprite;
        bool shown = false;
    };
    std::vector<Frame> frames_;
    std::shared_ptr<GameSprite> holder_;  // of all frames, which fade together
    std::shared_ptr<SpriteFilter> fade_;

    std::vector<std::shared_ptr<GameSprite>> buildingTiles_;
    std::shared_ptr<SpriteFilter> tint_;
    int baseSize_ = 0;
    bool isOn_ = false;
};
