#include "data/ReadSpecificInfo.h"

#include <span>

namespace {

enum class Shape { perLevel, number, gold };

template <class Type>
struct InfoKey {
    Type type;
    Shape shape = Shape::perLevel;
    bool isHidden = false;  // in the windows
};
constexpr bool hidden = true;

using B = BuildingSpecificInfoType;
constexpr InfoKey<B> infosOfDomainBuilding[] = {
    {B::RESOURCE_STORAGE_CAPACITIES, Shape::gold},
    {B::HERO_REST_DURATIONS_PER_LEVEL},
    {B::CHANGE_TOWER_CLASS_COSTS, Shape::gold},
    {B::CHANGE_TOWER_CLASS_DURATIONS},
    {B::REQUIRED_STAR_AMOUNT_PER_LEVEL},
    {B::PRODUCTION_AMOUNTS_PER_HOUR_PER_LEVEL},
    {B::PRODUCER_STORAGE_CAPACITIES_PER_LEVEL},
    {B::STORAGE_PROTECTION_PERCENTAGE_PER_LEVEL},
    {B::NEXT_TARGET_COSTS_PER_LEVEL, Shape::gold},
    {B::NEXT_TRIAL_TARGET_COSTS_PER_LEVEL, Shape::gold},
    {B::REQUIRED_USER_LEVEL_PER_LEVEL},
    {B::FAME_REWARD_PER_LEVEL},
};
constexpr InfoKey<B> infosOfClientBuilding[] = {
    {B::DAMAGE_PER_LEVEL},
    {B::RANGE_PER_LEVEL},
    {B::SPLASH_DAMAGE_RADIUS_PER_LEVEL},
    {B::EFFECT_DURATION_PER_LEVEL},
    {B::ENERGY_DRAIN_PER_LEVEL},
    {B::ATTACK_PERIOD_PER_LEVEL},
    {B::DEFENDING_HERO_DAMAGE_REDUCTION_PER_LEVEL},
    {B::OVERLAY_INTERVAL_PER_LEVEL},
};
constexpr InfoKey<B> infosOfTowerClass[] = {
    {B::MIN_RANGE_PER_LEVEL},
    {B::SPLASH_DAMAGE_RADIUS_PER_LEVEL},
    {B::MAX_TARGET_COUNT_PER_LEVEL},
    {B::DAMAGE_INCREASE_PER_LEVEL},
    {B::MAX_DAMAGE_PER_LEVEL, Shape::perLevel, hidden},
    {B::ENERGY_REGEN_REDUCTION_PER_LEVEL},
    {B::ATTACK_SPEED_REDUCTION_PER_LEVEL},
    {B::MOVEMENT_SPEED_REDUCTION_PER_LEVEL, Shape::perLevel, hidden},
    {B::EFFECT_DURATION_PER_LEVEL, Shape::perLevel, hidden},
    {B::ATTACKS_FLYING, Shape::number, hidden},
};

using A = AbilitySpecificInfoType;
constexpr InfoKey<A> infosOfUnit[] = {
    {A::EXTRA_TARGET_RADIUS, Shape::number, hidden},
    {A::FLYING, Shape::number, hidden},
};
constexpr InfoKey<A> infosOfSpell[] = {
    {A::ENERGY_COST, Shape::number},
    {A::RANGE, Shape::number},
    {A::RADIUS, Shape::number},
    {A::ATTACK_SPEED, Shape::number, hidden},
    {A::DURATION_PER_LEVEL},
    {A::SPAWN_INTERVAL_PER_LEVEL},
    {A::DAMAGE_PER_LEVEL},
    {A::LIFE_PER_LEVEL},
    {A::ATTACK_PERIOD_PER_LEVEL, Shape::perLevel, hidden},
    {A::RANGE_PER_LEVEL, Shape::perLevel, hidden},
    {A::SPEED_PER_LEVEL},
    {A::HEAL_PER_LEVEL},
    {A::RADIUS_PER_LEVEL},
};
constexpr InfoKey<A> infosOfHeroAbility[] = {
    {A::DAMAGE_PER_LEVEL},
    {A::DAMAGE_PER_SECOND_PER_LEVEL},
    {A::ENERGY_GAIN_FOR_DESTROYED_BUILDING_PER_LEVEL, Shape::perLevel, hidden},
    {A::LIFE_REGEN_PER_LEVEL},
    {A::ATTACK_SPEED_PER_LEVEL},
    {A::INVISIBILITY_DURATION_WHEN_HIT},
    {A::LIFE_COST_PER_LEVEL},
    {A::DAMAGE_MULTIPLIER_PER_LEVEL},
    {A::DURATION_PER_LEVEL},
    {A::DISABLE_TOWER_DURATION_PER_LEVEL},
    {A::FIRE_RATE_MULTIPLIER_PER_LEVEL},
    {A::LIFE_GAIN_FOR_DESTROYED_BUILDING_PER_LEVEL},
    {A::MAX_CHARGE_COUNT_PER_LEVEL},
    {A::HEAL_PER_LEVEL},
    {A::SHOTS_PER_MINUTE_PER_LEVEL},
    {A::AUTO_DEPLOY_PERIOD, Shape::number, hidden},
    {A::ENERGY_COST, Shape::number},
    {A::MAX_TARGET_COUNT, Shape::number, hidden},
};

// A value that does not grow from level 1 to the last is a plain label, one that grows has a bar.
SpecificInfoViewType viewOf(const PerLevel& values) {
    return values.isSteady() ? SpecificInfoViewType::SHORT_LABEL : SpecificInfoViewType::PROGRESS;
}

// Adds what the entry has to `infos`.
template <class Type>
SpecificInfoMap<Type> read(const DataEntry& entry, std::span<const InfoKey<Type>> keys,
                           SpecificInfoMap<Type> infos = {}) {
    for (const auto& [type, shape, isHidden] : keys) {
        const std::string_view key = nameOf(type).name;
        SpecificInfo info;
        switch (shape) {
            case Shape::perLevel:
                if (!entry.has(key)) continue;
                info.value = entry.perLevel(key);
                info.viewType = viewOf(info.value);
                break;
            case Shape::number:
                if (!entry.hasValue(key)) continue;
                info = {SpecificInfoViewType::SHORT_LABEL, PerLevel({entry.real(key)}, key)};
                break;
            case Shape::gold:
                if (entry.list(key).empty()) continue;
                info = {SpecificInfoViewType::PROGRESS, entry.gold(key)};
                break;
        }
        if (isHidden) info.viewType = SpecificInfoViewType::NONE;
        infos.put(type, std::move(info));
    }
    return infos;
}

}  // namespace

BuildingSpecificInfoMap readBuildingInfos(const DataEntry& domain, const DataEntry& client) {
    return read<B>(client, infosOfClientBuilding, read<B>(domain, infosOfDomainBuilding));
}
BuildingSpecificInfoMap readTowerInfos(const DataEntry& client) {
    return read<B>(client, infosOfTowerClass);
}

AbilitySpecificInfoMap readUnitInfos(const DataEntry& client) {
    return read<A>(client, infosOfUnit);
}
AbilitySpecificInfoMap readSpellInfos(const DataEntry& client) {
    return read<A>(client, infosOfSpell);
}
AbilitySpecificInfoMap readHeroAbilityInfos(const DataEntry& client) {
    return read<A>(client, infosOfHeroAbility);
}
