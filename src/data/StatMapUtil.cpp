/*
 * Finds the list of values behind an upgradable stat. The owner's type decides where to look:
 * spells and hero abilities keep their stats in the specificInfo map, troops and heroes in plain
 * fields, which a switch matches to the stat id.
 */
#include "data/StatMapUtil.h"

#include "data/DomainInfo.h"
#include "data/SpecificInfo.h"
#include "data/StatIdentity.h"
#include "data/TypeIds.h"

const PerLevel* StatMapUtil::getStatValues(const DomainInfo& rules, const StatIdentity& stat) {
    const auto infoOf = [&](const auto* owner) -> const PerLevel* {
        // An id that is no constant is harmless to cast here: it is simply not found in the map.
        const auto* info =
            owner ? owner->specificInfo.find(static_cast<AbilitySpecificInfoType>(stat.statId)) : nullptr;
        // Points into the owner's own data, so it is valid only while that entry exists unchanged.
        return info ? &info->value : nullptr;
    };
    switch (stat.ownerType) {
        case StatOwnerType::SPELL:
            return infoOf(rules.getSpell(stat.ownerId));
        case StatOwnerType::HERO_ABILITY:
            return infoOf(rules.getHeroAbility(stat.ownerId));
        case StatOwnerType::TROOP: {
            const TroopTypeDIO* troop = rules.getTroop(stat.ownerId);
            return troop ? getTroopStatValues(*troop, stat.statId) : nullptr;
        }
        case StatOwnerType::HERO: {
            const HeroTypeDIO* hero = rules.getHero(stat.ownerId);
            return hero ? getHeroStatValues(*hero, stat.statId) : nullptr;
        }
        default:
            return nullptr;
    }
}

// Stat 3 gives a hero's starting energy, while the same id for a troop gives null.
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

// A stat added to troops as a field needs a case here, or it reads as absent.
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
