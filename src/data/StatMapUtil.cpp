#include "data/StatMapUtil.h"

const PerLevel* StatMapUtil::getHeroStatValues(const HeroTypeDIO& hero, int statId) {
    switch (static_cast<AbilitySpecificInfoType>(statId)) {
        case AbilitySpecificInfoType::DAMAGE_PER_LEVEL:
            return &hero.damagePerLevel;
        case AbilitySpecificInfoType::LIFE_PER_LEVEL:
            return &hero.lifePerLevel;
        case AbilitySpecificInfoType::STARTING_ENERGY_PER_LEVEL:
            return &hero.startingEnergyPerLevel;
        case AbilitySpecificInfoType::ENERGY_REGEN_PER_LEVEL:
            return &hero.energyRegenPerLevel;
        default:
            return nullptr;
    }
}

const PerLevel* StatMapUtil::getTroopStatValues(const TroopTypeDIO& troop, int statId) {
    switch (static_cast<AbilitySpecificInfoType>(statId)) {
        case AbilitySpecificInfoType::DAMAGE_PER_LEVEL:
            return &troop.damagePerLevel;
        case AbilitySpecificInfoType::LIFE_PER_LEVEL:
            return &troop.lifePerLevel;
        default:
            return nullptr;
    }
}
