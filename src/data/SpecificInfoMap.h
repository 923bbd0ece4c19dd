#pragma once

#include <map>

#include "data/PerLevel.h"

// Who names one of these values includes SpecificInfo.h, which lists them all.
enum class BuildingSpecificInfoType;
enum class AbilitySpecificInfoType;

// How an info window presents a value.
enum class SpecificInfoViewType {
    NONE,
    SHORT_LABEL,  // the value at the current level
    LABEL,        // chosen by windows themselves, never by the data
    PROGRESS,     // a bar of the current, the next and the highest level
};

// A value by level, and how an info window shows it.
struct SpecificInfo {
    SpecificInfoViewType viewType = SpecificInfoViewType::NONE;
    PerLevel value;
};

// The values that a type has, by kind:
// `tower.specificInfo[BuildingSpecificInfoType::MIN_RANGE_PER_LEVEL][level]`.
template <class Type>
class SpecificInfoMap {
public:
    // A kind that the type lacks reads as 0, with a line in the log. Ask has() where that is no mistake.
    const PerLevel& operator[](Type type) const;
    bool has(Type type) const { return infos_.contains(type); }
    const SpecificInfo* find(Type type) const {
        const auto found = infos_.find(type);
        return found == infos_.end() ? nullptr : &found->second;
    }

    void put(Type type, SpecificInfo info) { infos_.insert_or_assign(type, std::move(info)); }
    auto begin() const { return infos_.begin(); }  // pairs of kind and SpecificInfo, by id
    auto end() const { return infos_.end(); }
    std::size_t size() const { return infos_.size(); }

private:
    std::map<Type, SpecificInfo> infos_;
};
using BuildingSpecificInfoMap = SpecificInfoMap<BuildingSpecificInfoType>;
using AbilitySpecificInfoMap = SpecificInfoMap<AbilitySpecificInfoType>;
