#pragma once

#include <span>
#include <vector>

#include "base/Geometry.h"

namespace velum {

// How things stand in a list or a pane.
struct ListLayout {
    enum class Kind {
        row,
        column,
        tiledRows,     // filled to the right, then down
        tiledColumns,  // filled down, then to the right
    };
    enum class Align { first, middle };  // across a row or column

    Kind kind = Kind::column;
    double gap = 0;
    double padding = 0;     // on every side
    double paddingTop = 0;  // on top of it
    Align align = Align::first;
    int perLine = 0;              // for tiles; 0: as many as fit
    bool differentSizes = false;  // each item of a list is measured, not only the first

    bool isTiled() const { return kind == Kind::tiledRows || kind == Kind::tiledColumns; }

    // Where things of these sizes go, and how large they are together. `room` may have unset sides.
    Size place(std::span<const Size> sizes, Size room, std::vector<Rect>& places) const;
};

}  // namespace velum
