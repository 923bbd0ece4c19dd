#include "city/UnitKinds.h"

#include <algorithm>

#include "data/TypeIds.h"

const UnitKind* UnitKind::of(int unitId) {
    using enum Moves;
    static const Directions &six = Directions::six, &eight = Directions::eight;
    static const std::vector<int> upwards{1, 2, 3, 4, 5, 6, 7, 8}, downwards{7, 6, 5, 4, 3, 2, 1, 0},
        hovering{0, 1, 2, 3, 4, 5, 6, 7};
    static const UnitKind kinds[] = {
        {UnitType::SEEKER, eight, WALKS, {30, {16, 15}}, {5, downwards}},
        {UnitType::KETHERAN_DA_DORVALE, eight, FLIES, {10, hovering}, {5, hovering}},
        {UnitType::RANGER, six, WALKS, {400, {0}}, {6, upwards}},
        {UnitType::GRUNT, six, WALKS, {400, {0}}, {6, upwards}},
        {UnitType::BLADE, six, WALKS, {400, {0, 16}}, {6, upwards}},
        {UnitType::VALKYRIE, six, FLIES, {400, {0}}, {6, upwards}},
        {UnitType::DOC, six, WALKS, {40, {15, 16}}, {6, downwards}},
        {UnitType::HAMMER, six, STANDS, {30, {13, 14, 15, 14}}, {6, {1}}},
        {UnitType::CITIZEN, eight, WALKS, {400, {0}}, {6, upwards}},
    };
    const auto* kind = std::ranges::find(kinds, unitId, &UnitKind::unitId);
    return kind == std::end(kinds) ? nullptr : kind;
}
