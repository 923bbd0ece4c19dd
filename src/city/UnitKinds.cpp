/*
 * Finds the row of a unit type in one static table by linear search. The pointer stays valid until
 * the program ends, and an unknown id gives null, upon which UnitFactory adds no body.
 */
#include "city/UnitKinds.h"

#include <algorithm>

#include "data/TypeIds.h"

const UnitKind* UnitKind::of(int unitId) {
    static const Directions &six = Directions::six, &eight = Directions::eight;
    static const std::vector<int> upwards{1, 2, 3, 4, 5, 6, 7, 8}, downwards{7, 6, 5, 4, 3, 2, 1, 0},
        hovering{0, 1, 2, 3, 4, 5, 6, 7};
    // A row without a third set of pictures has an empty `hitting`. {400, {0, 16}} means picture 0
    // and picture 16 for 400 logical frames each.
    static const UnitKind kinds[] = {
        {UnitType::SEEKER, eight, {30, {16, 15}}, {5, downwards}, {6.66, {16, 15, 14, 13, 12, 11, 10, 9, 8}}},
        {UnitType::KETHERAN_DA_DORVALE, eight, {10, hovering}, {5, hovering}},
        {UnitType::RANGER, six, {400, {0}}, {6, upwards}},
        {UnitType::GRUNT, six, {400, {0}}, {6, upwards}},
        {UnitType::BLADE, six, {400, {0, 16}}, {6, upwards}},
        {UnitType::VALKYRIE, six, {400, {0}}, {6, upwards}},
        {UnitType::DOC, six, {40, {15, 16}}, {6, downwards}},
        {UnitType::HAMMER, six, {30, {13, 14, 15, 14}}, {6, {1}}},
        {UnitType::CITIZEN, eight, {400, {0}}, {6, upwards}},
    };
    const auto* kind = std::ranges::find(kinds, unitId, &UnitKind::unitId);
    return kind == std::end(kinds) ? nullptr : kind;
}
