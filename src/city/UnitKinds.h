#pragma once

#include <vector>

#include "city/UnitAnimation.h"

// Which of their pictures the units of one type show while they stand and move. A new unit is a new row in
// UnitKinds.cpp; what it does in a battle is the matter of its mind.
struct UnitKind {
    struct Pictures {
        double duration;  // of each, in logical frames
        std::vector<int> numbers;
    };

    int unitId;
    const Directions& directions;
    Pictures standing, moving;
    Pictures hitting = {};  // of whoever also does so at home, to be looked at

    // None for whoever has no body.
    static const UnitKind* of(int unitId);
};
