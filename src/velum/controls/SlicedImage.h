#pragma once

#include "velum/DisplayObject.h"
#include "velum/Texture.h"

namespace velum {

// A picture whose middle stretches while its borders keep their size. Its cuts count texels, so that a
// picture of twice the scale has cuts of twice the numbers.
class SlicedImage : public DisplayObject {
public:
    enum class Direction { horizontal, vertical };

    // Nine parts: `middle` is the one that stretches both ways.
    SlicedImage(std::shared_ptr<const Texture> texture, const Rect& middle);
    // Three parts, one behind the other. Across them the picture is scaled as a whole, and the outer parts
    // with it.
    SlicedImage(std::shared_ptr<const Texture> texture, double first, double middle,
                Direction direction = Direction::horizontal);

    const std::shared_ptr<const Texture>& texture() const { return texture_; }
    std::uint32_t color() const { return color_; }
    void setColor(std::uint32_t color);

    void setWidth(double width) override;
    void setHeight(double height) override;

    Rect boundsThrough(const Matrix& matrix) const override {
        return matrix.bounds({0, 0, size_.width, size_.height});
    }
    void draw(Painter& painter) const override;

private:
    std::shared_ptr<const Texture> texture_;
    Rect middle_;  // units
    Size size_;
    std::uint32_t color_ = 0xFFFFFF;
    enum class Kind { three, nine } kind_;
};

}  // namespace velum
