/*
 * Keeps a texture and a colour, reports new ones through changed() and hands both to the painter;
 * without a texture it draws nothing and its bounds come from a rectangle of no size.
 */
#include "velum/Image.h"

#include "velum/Painter.h"

namespace velum {

Image::Image(std::shared_ptr<const Texture> texture) : texture_(std::move(texture)) {}

void Image::setTexture(std::shared_ptr<const Texture> texture) {
    texture_ = std::move(texture);
    changed();
}
void Image::setColor(std::uint32_t color) {
    color_ = color;
    changed();
}

Rect Image::boundsThrough(const Matrix& matrix) const {
    return matrix.bounds({0, 0, texture_ ? texture_->width() : 0, texture_ ? texture_->height() : 0});
}

void Image::draw(Painter& painter) const {
    if (texture_) painter.texture(*texture_, color_);
}

}  // namespace velum
