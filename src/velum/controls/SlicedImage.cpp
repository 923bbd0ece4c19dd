#include "velum/controls/SlicedImage.h"

#include <array>
#include <cmath>

#include "velum/Painter.h"

namespace velum {
namespace {

Rect inUnits(const Rect& texels, const Texture& texture) {
    const double f = 1 / texture.scale();
    return {texels.x * f, texels.y * f, texels.width * f, texels.height * f};
}

// Where the four cuts of one axis lie in the shown picture. Borders shrink evenly where there is no room for
// both.
std::array<double, 4> cuts(double first, double last, double size) {
    if (const double both = first + last; both > size && both > 0) {
        first *= size / both;
        last *= size / both;
    }
    return {0, first, size - last, size};
}

}  // namespace

SlicedImage::SlicedImage(std::shared_ptr<const Texture> texture, const Rect& middle)
    : texture_(std::move(texture)),
      middle_(inUnits(middle, *texture_)),
      size_{texture_->width(), texture_->height()},
      kind_(Kind::nine) {}

SlicedImage::SlicedImage(std::shared_ptr<const Texture> texture, double first, double middle,
                         Direction direction)
    : texture_(std::move(texture)), size_{texture_->width(), texture_->height()}, kind_(Kind::three) {
    const double scale = texture_->scale();
    middle_ = direction == Direction::horizontal ? Rect{first / scale, 0, middle / scale, size_.height}
                                                 : Rect{0, first / scale, size_.width, middle / scale};
}

void SlicedImage::setColor(std::uint32_t color) {
    if (color_ == color) return;
    color_ = color;
    changed();
}
void SlicedImage::setWidth(double width) {
    const double own = width / std::abs(scaleX());
    if (size_.width == own) return;
    size_.width = own;
    changed();
}
void SlicedImage::setHeight(double height) {
    const double own = height / std::abs(scaleY());
    if (size_.height == own) return;
    size_.height = own;
    changed();
}

void SlicedImage::draw(Painter& painter) const {
    const double fullWidth = texture_->width(), fullHeight = texture_->height();
    double left = middle_.x, right = fullWidth - middle_.right();
    double top = middle_.y, bottom = fullHeight - middle_.bottom();
    if (kind_ == Kind::three) {
        const double across = middle_.y == 0 && middle_.height == fullHeight ? size_.height / fullHeight
                                                                             : size_.width / fullWidth;
        left *= across, right *= across, top *= across, bottom *= across;
    }
    const std::array<double, 4> x = cuts(left, right, size_.width), y = cuts(top, bottom, size_.height);
    const std::array<double, 4> u{0, middle_.x, middle_.right(), fullWidth};
    const std::array<double, 4> v{0, middle_.y, middle_.bottom(), fullHeight};
    for (std::size_t row = 0; row < 3; ++row)
        for (std::size_t column = 0; column < 3; ++column) {
            const Rect source{u[column], v[row], u[column + 1] - u[column], v[row + 1] - v[row]};
            const Rect target{x[column], y[row], x[column + 1] - x[column], y[row + 1] - y[row]};
            if (!source.isEmpty() && !target.isEmpty()) painter.texture(*texture_, source, target, color_);
        }
}

}  // namespace velum
