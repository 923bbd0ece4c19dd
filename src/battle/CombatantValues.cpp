/*
 * Fills in a fighter's values from the type data, at the levels it has reached. A unit has a level
 * for each stat, while a building has one for everything. Of the values that effects can modify,
 * just the base is set, so their factors stay as they are.
 */
#include "battle/CombatantValues.h"

#include "base/Numbers.h"
#include "battle/BuildingCombatant.h"
#include "battle/Combatant.h"
#include "battle/UnitCombatant.h"
#include "city/BuildingData.h"
#include "city/UnitData.h"
#include "data/DomainInfo.h"
#include "data/SpecificInfo.h"
#include "moraki/Root.h"

namespace {

void setLife(Combatant& combatant, double life) {
    combatant.healthPoint = life;
    combatant.maxHealthPoint = toInt32(life);
}

int levelOf(const UnitData& unit, AbilitySpecificInfoType stat) {
    return unit.statLevels[static_cast<int>(stat)];
}

}  // namespace

void readValues(UnitCombatant& combatant, const UnitData& unit, const DomainInfo& domain) {
    using Stat = AbilitySpecificInfoType;
    const GenericUnitTypeDIO& type = unit.dio;
    setLife(combatant, type.lifePerLevel[levelOf(unit, Stat::LIFE_PER_LEVEL)]);
    // From tiles a second to tiles a logical frame.
    combatant.speed.base = type.speed / Root::FPS;
    combatant.attackPeriod = type.attackPeriod;
    combatant.attackPoints.base = type.damagePerLevel[levelOf(unit, Stat::DAMAGE_PER_LEVEL)];
    combatant.range = type.range;
    combatant.priority = toInt32(type.towerPriority);
    combatant.isFlying = type.isFlying();
    combatant.attacksFlying = type.attacksFlying();

    // Null for a unit that is no hero; both regenerations then keep their default of 0.
    if (const HeroTypeDIO* hero = domain.getHero(type.id)) {
        combatant.energyRegeneretion =
            hero->energyRegenPerLevel[levelOf(unit, Stat::ENERGY_REGEN_PER_LEVEL)] / 60;
        combatant.lifeRegeneretion = hero->lifeRegen;
    }
}

void readValues(BuildingCombatant& combatant, const BuildingData& building) {
    using Value = BuildingSpecificInfoType;
    const int level = building.level();
    const double half = building.dio->baseSize * 0.5;
    // Looks a list up when called and not before, so each case below reads just the kinds that its
    // building needs.
    const auto value = [&](Value kind) { return building.dio->buildingSpecificInfo[kind][level]; };

    setLife(combatant, building.dio->healthPointsPerLevel[level]);
    // The same for every building, whereas units bring their own priority from their type.
    combatant.priority = 9;
    combatant.halfBaseSize = half;

    if (const TowerTypeDIO* tower = building.info->towerType) {
        combatant.attackPeriod = tower->attackPeriodPerLevel[level];
        combatant.attackPoints.base = tower->damagePerLevel[level];
        // Ranges are measured from the middle, so half the base is added: 5 in the table and a
        // base of size 3 give 6.5.
        combatant.range = tower->rangePerLevel[level] + half;
        // The presence of the entry decides, not its value. The city center does not touch this
        // field and keeps the default, true.
        combatant.attacksFlying = tower->specificInfo.has(Value::ATTACKS_FLYING);
        // A tower is complete here, so the cases below are for buildings without a tower type.
        return;
    }
    switch (building.dio->id) {
        case BuildingTypeInfo::CITY_CENTER:
            combatant.attackPeriod = value(Value::ATTACK_PERIOD_PER_LEVEL);
            combatant.attackPoints.base = value(Value::DAMAGE_PER_LEVEL);
            combatant.range = value(Value::RANGE_PER_LEVEL) + half;
            break;
        case BuildingTypeInfo::STUN_TRAP:
            combatant.secondsOfStun = value(Value::EFFECT_DURATION_PER_LEVEL);
            combatant.range = value(Value::RANGE_PER_LEVEL) + half;
            // Also counted from the middle, like the range that sets off the trap.
            combatant.splashRange = value(Value::SPLASH_DAMAGE_RADIUS_PER_LEVEL) + half;
            break;
        case BuildingTypeInfo::ENERGY_TRAP:
            // Stored as attack points although it takes energy, so whoever uses a trap's attack
            // points must know which trap it is.
            combatant.attackPoints.base = value(Value::ENERGY_DRAIN_PER_LEVEL);  // which it takes
            combatant.range = value(Value::RANGE_PER_LEVEL) + half;
            break;
        // Other buildings keep attack points and range at 0; they have life, priority and size all
        // the same.
        default:
            break;
    }
}
