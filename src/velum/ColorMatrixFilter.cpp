/*
 * Builds up one colour matrix from successive steps. Each adjustment writes its own matrix and
 * passes it to apply(), which folds it into the stored one, so any number of steps costs one
 * matrix in the end. A counter common to all filters rises with each change.
 */
#include "velum/ColorMatrixFilter.h"

namespace velum {

namespace {

constexpr double red = 0.299, green = 0.587, blue = 0.114;  // how bright each looks
int changes = 0;

}  // namespace

int ColorMatrixFilter::changeCount() {
    return changes;
}

ColorMatrix after(const ColorMatrix& first, const ColorMatrix& second) {
    ColorMatrix result;
    for (std::size_t row = 0; row < 20; row += 5)
        for (std::size_t column = 0; column < 5; ++column) {
            // The constant column works as if there were a fifth row 0, 0, 0, 0, 1: the constants
            // of `first` pass through the factors of `second`, whose own are added.
            float sum = column == 4 ? second[row + 4] : 0;
            for (std::size_t i = 0; i < 4; ++i) sum += second[row + i] * first[i * 5 + column];
            result[row + column] = sum;
        }
    return result;
}

void ColorMatrixFilter::apply(const ColorMatrix& step) {
    matrix_ = after(matrix_, step);
    ++changes;
}

void ColorMatrixFilter::reset() {
    matrix_ = unchangedColors;
    ++changes;
}

void ColorMatrixFilter::adjustSaturation(double amount) {
    const double kept = amount + 1, grey = 1 - kept;
    // Each row sums to 1, so greys stay as they are. An amount of 0.5 gives red the factors
    // 1.3505, −0.2935 and −0.057.
    const auto r = static_cast<float>(grey * red), g = static_cast<float>(grey * green),
               b = static_cast<float>(grey * blue), own = static_cast<float>(kept);
    apply({r + own, g, b, 0, 0, r, g + own, b, 0, 0, r, g, b + own, 0, 0, 0, 0, 0, 1, 0});
}

void ColorMatrixFilter::adjustBrightness(double amount) {
    const auto b = static_cast<float>(amount);
    apply({1, 0, 0, 0, b, 0, 1, 0, 0, b, 0, 0, 1, 0, b, 0, 0, 0, 1, 0});
}

void ColorMatrixFilter::tint(std::uint32_t color, double amount) {
    ColorMatrix step{};
    for (std::size_t row = 0; row < 3; ++row) {
        const double channel = static_cast<double>(color >> (16 - 8 * row) & 255) / 255 * amount;
        step[row * 5] = static_cast<float>(channel * red);
        step[row * 5 + 1] = static_cast<float>(channel * green);
        step[row * 5 + 2] = static_cast<float>(channel * blue);
        // Added, because the diagonal already holds its share of the grey value.
        step[row * 5 + row] += static_cast<float>(1 - amount);
    }
    step[18] = 1;
    apply(step);
}

}  // namespace velum
