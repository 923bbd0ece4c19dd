/*
 * Draws a rectangle of one colour from its own origin; the constructor and later changes of size
 * share resize(), which holds the lower limit.
 */
#include "velum/Quad.h"

#include <algorithm>

#include "velum/Painter.h"

namespace velum {

Quad::Quad(double width, double height, std::uint32_t color) : color_(color) {
    resize(width, height);
}

void Quad::setColor(std::uint32_t color) {
    color_ = color;
    changed();
}

void Quad::resize(double width, double height) {
    // A width of 0 or −5 becomes 1.
    size_ = {std::max(width, 1.0), std::max(height, 1.0)};
    changed();
}

void Quad::draw(Painter& painter) const {
    painter.quad({0, 0, size_.width, size_.height}, color_);
}

}  // namespace velum
