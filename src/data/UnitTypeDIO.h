#pragma once

#include <limits>
#include <map>
#include <optional>
#include <string>
#include <vector>

#include "data/Enumerations.h"
#include "data/PerLevel.h"
#include "data/SpecificInfoMap.h"
#include "data/VisualTypes.h"

// An upgradable stat. Its level is the index into a list of its owner: the damage list for stat 1, and so on;
// see StatMapUtil.h. One record serves all troops, one all spells, and so on.
struct BaseStatDIO {
    int id = 0;  // AbilitySpecificInfoType 1 to 9
    int minLevel = 0;
    int maxLevel = 0;
    // To reach a level. Ask upgradeCostsPerLevel.exactly(): there is no price past the end.
    PerLevel upgradeCostsPerLevel;  // gold
    PerLevel upgradeDurationPerLevelInSecs;
    PerLevel requiredBuildingLevels;  // of the owner's building: hall of heroes, academy or spell factory
};
using HeroStatDIO = BaseStatDIO;
using TroopStatDIO = BaseStatDIO;
using SpellStatDIO = BaseStatDIO;
using HeroAbilityStatDIO = BaseStatDIO;
using StatMap = std::map<int, const BaseStatDIO*>;  // by stat id

// What troops and heroes have in common.
struct GenericUnitTypeDIO {
    static constexpr double notGiven = std::numeric_limits<double>::quiet_NaN();

    int id = 0;  // UnitType
    int maxLevel = 0;
    AbilitySpecificInfoMap specificInfo;
    PerLevel damagePerLevel;          // by the level of stat 1
    PerLevel lifePerLevel;            // by the level of stat 2
    double attackPeriod = notGiven;   // seconds
    double range = notGiven;          // tiles
    double speed = notGiven;          // tiles a second
    double towerPriority = notGiven;  // towers shoot at the highest first
    std::optional<UnitVisualTypeDIO> unitVisualTypeDIO;
    std::string portraitVisual;
    std::string avatarVisual;
    const StatMap* stats = nullptr;

    bool isFlying() const;
    // Fists don't reach that high.
    bool attacksFlying() const { return range != 0; }
};

// What all troops of a kind have in common.
struct TroopTypeDIO : GenericUnitTypeDIO {
    int minLevel = 1;
    // To reach a level. Ask trainingCostsPerLevel.exactly(): there is no price past the end.
    PerLevel trainingCostsPerLevel;  // gold
    PerLevel trainingDurationPerLevelInSecs;
    // Level of the troop academy for each level of the troop; entry 1 unlocks it.
    PerLevel requiredTroopAcademyLevelsPerLevel;
    double energyCost = notGiven;  // to deploy one
    int troopOrder = 0;
    std::vector<PerLevel> extraTargetDamagesPerLevel;  // for the second, third … target of one shot
};

// What a hero can do in battle beside fighting, for energy or by itself.
struct HeroAbilityTypeDIO {
    int id = 0;  // HeroAbilityTypeInfo
    int requiredHeroLevel = 0;
    AbilityUsageType usageType = AbilityUsageType::UNKNOWN;
    AbilitySpecificInfoMap specificInfo;
    std::string avatarVisual;
    std::string portraitVisual;
    StatMap stats;
};

// A hero, as everybody may own or hire him.
struct HeroTypeDIO : GenericUnitTypeDIO {
    int requiredHardCurrencyToUnlock = 0;
    int requiredHardCurrencyToHire = 0;
    bool available = false;                            // else "coming soon"
    double lifeRegen = notGiven;                       // a second
    PerLevel startingEnergyPerLevel;                   // by the level of stat 3
    PerLevel energyRegenPerLevel;                      // a minute, by the level of stat 4
    std::vector<const HeroAbilityTypeDIO*> abilities;  // by the hero level that opens them
    std::string profileVisual;
    int heroOrder = 0;
};

// What the player casts in battle, whichever hero is there.
struct SpellTypeDIO {
    int id = 0;        // SpellTypeInfo
    int minLevel = 0;  // that of a newly unlocked spell
    int maxLevel = 0;
    // To reach a level. Ask upgradeCostsPerLevel.exactly(): there is no price past the end.
    PerLevel upgradeCostsPerLevel;  // gold
    PerLevel upgradeDurationPerLevelInSecs;
    // Level of the spell factory for each level of the spell; entry 1 unlocks it.
    PerLevel requiredSpellFactoryLevelsPerLevel;
    const StatMap* stats = nullptr;
    AbilityUsageType usageType = AbilityUsageType::UNKNOWN;
    AbilitySpecificInfoMap specificInfo;
    std::string portraitVisual;
    std::string avatarVisual;
    int spellOrder = 0;  // also its place in the spell factory's picture
};
