/*
 * Connects the kinds of values with their rows in SpecificInfoTable: from constant to key and
 * icon, and from a window's text or a stat id back to the constant. The lookup of missing values
 * in SpecificInfoMap is here too, as it needs those names.
 */
#include "data/SpecificInfo.h"

#include <algorithm>
#include <cassert>
#include <string>

#include "data/SpecificInfoMap.h"
#include "data/SpecificInfoTable.h"

namespace {

template <class Type, std::size_t count>
SpecificInfoName nameIn(const SpecificInfoTable::Row<Type> (&rows)[count], Type type) {
    const auto* row = std::ranges::find(rows, type, &SpecificInfoTable::Row<Type>::type);
    assert(row != std::end(rows));  // a constant without a row
    return {static_cast<int>(type), row->key, row->assetId};
}

}  // namespace

SpecificInfoName nameOf(BuildingSpecificInfoType type) {
    return nameIn(SpecificInfoTable::buildings, type);
}
SpecificInfoName nameOf(AbilitySpecificInfoType type) {
    return nameIn(SpecificInfoTable::abilities, type);
}

std::optional<BuildingSpecificInfoType> determineBuildingSpecificInfoType(std::string_view windowContent) {
    // Both "rangePerLevel" and "309" find the range, but "210" finds nothing, as that row is not
    // listed.
    for (const auto& row : SpecificInfoTable::buildings)
        if (row.isListed &&
            (windowContent == row.key || windowContent == std::to_string(static_cast<int>(row.type))))
            return row.type;
    return {};
}

std::optional<AbilitySpecificInfoType> determineTypeById(int statId) {
    if (statId < 1 || statId > 9) return {};
    return static_cast<AbilitySpecificInfoType>(statId);
}

template <class Type>
const PerLevel& SpecificInfoMap<Type>::operator[](Type type) const {
    if (const SpecificInfo* info = find(type)) return info->value;
    // One for each kind, so that the log can name what is missing.
    thread_local std::map<Type, PerLevel> nothing;
    // Entries of a std::map stay where they are, so the reference survives later additions.
    return nothing.try_emplace(type, std::vector<double>{}, nameOf(type).name).first->second;
}
// The operator's body is visible only here, so both maps must be instantiated here for other files
// to link.
template class SpecificInfoMap<BuildingSpecificInfoType>;
template class SpecificInfoMap<AbilitySpecificInfoType>;
