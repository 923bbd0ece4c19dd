#pragma once

#include <array>
#include <cstdint>

namespace velum {

// Four rows of five: each new channel (red, green, blue, alpha; 0 to 1) is a sum of the old ones and a
// constant.
using ColorMatrix = std::array<float, 20>;
inline constexpr ColorMatrix unchangedColors{1, 0, 0, 0, 0, 0, 1, 0, 0, 0, 0, 0, 1, 0, 0, 0, 0, 0, 1, 0};

// Changes the colours of all that an object shows. Each step applies on top of those before. Several objects
// may share a filter.
class ColorMatrixFilter {
public:
    virtual ~ColorMatrixFilter() = default;

    void reset();
    void adjustSaturation(double amount);               // −1: grey, 0: as it is, above: stronger
    void adjustBrightness(double amount);               // −1: black, 0: as it is, 1: white
    void tint(std::uint32_t color, double amount = 1);  // its grey value in this colour

    const ColorMatrix& matrix() const { return matrix_; }
    // Grows with each change of any filter: a filter does not know what it is used on.
    static int changeCount();

private:
    void apply(const ColorMatrix& step);

    ColorMatrix matrix_ = unchangedColors;
};

// What `second` makes of the result of `first`.
ColorMatrix after(const ColorMatrix& first, const ColorMatrix& second);

}  // namespace velum
