#pragma once

#include <optional>
#include <string_view>

// Closed sets whose values have a number in data files and messages. nameOf() gives the word that the data
// files use. Names are compared exactly.

enum class AbilityUsageType { UNKNOWN, PASSIVE, ACTIVATED, TARGETED, TOGGLED, POINTED };
std::string_view nameOf(AbilityUsageType type);
// Both know no UNKNOWN.
std::optional<AbilityUsageType> determineAbilityUsageTypeById(int id);
std::optional<AbilityUsageType> determineAbilityUsageTypeByName(std::string_view name);

// What a tower class may shoot at.
enum class TargetType { GROUND = 1, AIR, INVISIBLE };
std::string_view nameOf(TargetType type);
std::optional<TargetType> determineTargetTypeByName(std::string_view name);

enum class ResourceType { UNKNOWN = -1, GOLD = 0 };
std::string_view nameOf(ResourceType type);
ResourceType determineResourceType(int id);

// A tab of the build menu. What is in UNKNOWN is never offered.
enum class BuildMenuCategory { UNKNOWN, RESOURCE, DEFENSIVE };
std::string_view nameOf(BuildMenuCategory category);
std::optional<BuildMenuCategory> getCategory(int id);

enum class UnlockedItemType { BUILDING, TOWER, SPELL, TROOP };
std::string_view nameOf(UnlockedItemType type);

enum class AchievementRewardType { ART_UNKNOWN, ART_HARD_CURRENCY, ART_SOFT_CURRENCY };
std::string_view nameOf(AchievementRewardType type);
AchievementRewardType determineRewardType(std::string_view name);
