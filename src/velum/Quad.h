#pragma once

#include "velum/DisplayObject.h"

namespace velum {

// A rectangle of one colour, at least 1 by 1. Also when invisible to the eye (alpha 0) it takes touches.
class Quad : public DisplayObject {
public:
    Quad(double width, double height, std::uint32_t color = 0xFFFFFF);

    std::uint32_t color() const { return color_; }
    void setColor(std::uint32_t color);
    // Changes the rectangle itself, not its scale.
    void resize(double width, double height);

    Rect boundsThrough(const Matrix& matrix) const override {
        return matrix.bounds({0, 0, size_.width, size_.height});
    }
    void draw(Painter& painter) const override;

private:
    Size size_;
    std::uint32_t color_;
};

}  // namespace velum
