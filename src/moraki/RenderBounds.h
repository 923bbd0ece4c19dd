#pragma once

#include "base/Geometry.h"
#include "moraki/Component.h"

class BaseView;
class GameSprite;
class Position;
class Viewport;

// The box that a sprite covers on the screen, in canvas units from the camera's top left.
class RenderBounds : public Attribute {
public:
    static constexpr ComponentKey<RenderBounds> key{"RenderBounds"};

    void bind() override;
    void config() override;
    void destroy() override;
    // Takes the box from the sprite's place and has the view place its picture, which may turn the box.
    void update();

    Point point;  // left and top
    double right = 0, bottom = 0;
    double width = 0, height = 0;
    double baseWidth = 0, baseHeight = 0;  // of the untrimmed first picture

    bool isOutside(double screenWidth, double screenHeight) const {
        return right < 0 || point.x > screenWidth || bottom < 0 || point.y > screenHeight;
    }

private:
    GameSprite* sprite_ = nullptr;
    Position* position_ = nullptr;
    BaseView* view_ = nullptr;
    const Viewport* viewport_ = nullptr;
};
