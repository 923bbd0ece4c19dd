/*
 * Turns enum values into names, and names or numbers back into values, by searching small constant
 * tables. The public functions each pick a table and hand it to nameIn() or valueIn(), so a new
 * value needs a row here to be known in either direction. What has no row comes back as a fallback
 * name, an empty optional or an UNKNOWN value, depending on the function.
 */
#include "data/Enumerations.h"

namespace {

template <class Type>
struct Name {
    Type value;
    std::string_view name;
};

constexpr Name<AbilityUsageType> usageTypes[] = {
    {AbilityUsageType::PASSIVE, "Passive"},   {AbilityUsageType::ACTIVATED, "Activated"},
    {AbilityUsageType::TARGETED, "Targeted"}, {AbilityUsageType::TOGGLED, "Toggled"},
    {AbilityUsageType::POINTED, "Pointed"},
};
constexpr Name<TargetType> targetTypes[] = {
    {TargetType::GROUND, "Ground"},
    {TargetType::AIR, "Air"},
    {TargetType::INVISIBLE, "Invisible"},
};
// UNKNOWN has no row: its name comes from the default in nameIn(), and determineResourceType()
// returns it for each id other than that of GOLD.
constexpr Name<ResourceType> resourceTypes[] = {{ResourceType::GOLD, "Gold"}};
// Here UNKNOWN does have a row, so getCategory() returns it for its own id, and nothing for ids
// outside the table.
constexpr Name<BuildMenuCategory> buildMenuCategories[] = {
    {BuildMenuCategory::UNKNOWN, "Unknown"},
    {BuildMenuCategory::RESOURCE, "Resource"},
    {BuildMenuCategory::DEFENSIVE, "Defensive"},
};
constexpr Name<UnlockedItemType> unlockedItemTypes[] = {
    {UnlockedItemType::BUILDING, "Building"},
    {UnlockedItemType::TOWER, "Tower"},
    {UnlockedItemType::SPELL, "Spell"},
    {UnlockedItemType::TROOP, "Troop"},
};
constexpr Name<AchievementRewardType> rewardTypes[] = {
    {AchievementRewardType::ART_HARD_CURRENCY, "HardCurrency"},
    {AchievementRewardType::ART_SOFT_CURRENCY, "SoftCurrency"},
};

// The array is taken by reference so that its length is deduced and a new row needs no other
// change.
template <class Type, std::size_t count>
std::string_view nameIn(const Name<Type> (&names)[count], Type value,
                        std::string_view otherwise = "Unknown") {
    for (const auto& entry : names)
        if (entry.value == value) return entry.name;
    return otherwise;
}
// The match is exact, also in case: "ground" does not find "Ground".
template <class Type, std::size_t count>
std::optional<Type> valueIn(const Name<Type> (&names)[count], std::string_view name) {
    for (const auto& entry : names)
        if (entry.name == name) return entry.value;
    return {};
}
// Goes through the table instead of casting the id, so a number without a row cannot become an
// enum value.
template <class Type, std::size_t count>
std::optional<Type> valueIn(const Name<Type> (&names)[count], int id) {
    for (const auto& entry : names)
        if (static_cast<int>(entry.value) == id) return entry.value;
    return {};
}

}  // namespace

std::string_view nameOf(AbilityUsageType type) {
    return nameIn(usageTypes, type);
}
std::optional<AbilityUsageType> determineAbilityUsageTypeById(int id) {
    return valueIn(usageTypes, id);
}
std::optional<AbilityUsageType> determineAbilityUsageTypeByName(std::string_view name) {
    return valueIn(usageTypes, name);
}

std::string_view nameOf(TargetType type) {
    return nameIn(targetTypes, type);
}
std::optional<TargetType> determineTargetTypeByName(std::string_view name) {
    return valueIn(targetTypes, name);
}

std::string_view nameOf(ResourceType type) {
    return nameIn(resourceTypes, type);
}
ResourceType determineResourceType(int id) {
    return valueIn(resourceTypes, id).value_or(ResourceType::UNKNOWN);
}

std::string_view nameOf(BuildMenuCategory category) {
    return nameIn(buildMenuCategories, category);
}
std::optional<BuildMenuCategory> getCategory(int id) {
    return valueIn(buildMenuCategories, id);
}

std::string_view nameOf(UnlockedItemType type) {
    return nameIn(unlockedItemTypes, type);
}

std::string_view nameOf(AchievementRewardType type) {
    // ART_UNKNOWN has no row, so it gets this name in small letters. Read back, that is not found
    // either and gives ART_UNKNOWN again.
    return nameIn(rewardTypes, type, "unknown");
}
AchievementRewardType determineRewardType(std::string_view name) {
    return valueIn(rewardTypes, name).value_or(AchievementRewardType::ART_UNKNOWN);
}
