#pragma once

#include "velum/DisplayObject.h"
#include "velum/Texture.h"

namespace velum {

// Shows a texture, multiplied with a colour (white changes nothing).
class Image : public DisplayObject {
public:
    explicit Image(std::shared_ptr<const Texture> texture);

    const std::shared_ptr<const Texture>& texture() const { return texture_; }
    std::uint32_t color() const { return color_; }
    void setTexture(std::shared_ptr<const Texture> texture);  // takes on its size; a scale stays
    void setColor(std::uint32_t color);

    Rect boundsThrough(const Matrix& matrix) const override;
    void draw(Painter& painter) const override;

private:
    std::shared_ptr<const Texture> texture_;
    std::uint32_t color_ = 0xFFFFFF;
};

}  // namespace velum
