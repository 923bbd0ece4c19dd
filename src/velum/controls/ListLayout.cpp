#include "velum/controls/ListLayout.h"

#include <algorithm>
#include <cmath>

namespace velum {

// Worked out for lines that run along x; columns are the same with x and y exchanged.
Size ListLayout::place(std::span<const Size> sizes, Size room, std::vector<Rect>& places) const {
    places.resize(sizes.size());
    const bool down = kind == Kind::column || kind == Kind::tiledColumns;
    const auto turned = [down](Size s) { return down ? Size{s.height, s.width} : s; };
    const Size space = turned(room);
    const double beforeAlong = padding + (down ? paddingTop : 0),
                 beforeAcross = padding + (down ? 0 : paddingTop);

    std::size_t line = sizes.size();
    if (isTiled() && !sizes.empty()) {
        const double cell = turned(sizes.front()).width + gap;
        line = perLine > 0 ? static_cast<std::size_t>(perLine)
               : std::isnan(space.width)
                   ? sizes.size()
                   : static_cast<std::size_t>(
                         std::max(1.0, std::floor((space.width - beforeAlong - padding + gap) / cell)));
    }

    double across = beforeAcross, longest = 0;
    for (std::size_t start = 0; start < sizes.size(); start += line) {
        const std::size_t end = std::min(sizes.size(), start + line);
        double along = beforeAlong, thickest = 0;
        for (std::size_t i = start; i < end; ++i) thickest = std::max(thickest, turned(sizes[i]).height);
        // A single line may stand in the middle of the room, not only of its thickest member.
        const bool inRoom = align == Align::middle && !isTiled() && !std::isnan(space.height);
        const double breadth = inRoom ? std::max(thickest, space.height - beforeAcross - padding) : thickest;
        for (std::size_t i = start; i < end; ++i) {
            const Size size = turned(sizes[i]);
            const double aside = align == Align::middle ? (breadth - size.height) / 2 : 0;
            const Point at{along, across + aside};
            places[i] = down ? Rect{at.y, at.x, sizes[i].width, sizes[i].height}
                             : Rect{at.x, at.y, sizes[i].width, sizes[i].height};
            along += size.width + gap;
        }
        longest = std::max(longest, along - gap);
        across += breadth + gap;
    }
    const Size whole = sizes.empty() ? Size{beforeAlong + padding, beforeAcross + padding}
                                     : Size{longest + padding, across - gap + padding};
    return turned(whole);
}

}  // namespace velum
