#include "state/LoadBattle.h"

#include "base/Json.h"
#include "base/Numbers.h"
#include "data/DomainInfo.h"
#include "state/LoadSnapshot.h"
#include "wire/ArmyMessages.h"
#include "wire/CityLayout.h"
#include "wire/ForeignCity.h"

void loadDefender(CityInfo& city, AttackInfo& attack, const wire::ForeignCitySnapshot& snapshot,
                  const DomainInfo& domain) {
    loadCityConstructions(city.basic, *snapshot.constructions, domain);
    attack.defendingHeroId = *snapshot.heroId;
    attack.defendingHeroLevel = city.basic.getBuildingLevelByTypeId(BuildingTypeInfo::HALL_OF_HEROES);
    attack.defendingHeroStatLevels = statLevelsFrom(*snapshot.heroStats);
    attack.defendingHeroAbilityStatLevels.clear();
    for (const wire::UnitStatsSnapshot& ability : snapshot.heroAbilityStats)
        attack.defendingHeroAbilityStatLevels[*ability.unitId] = statLevelsFrom(ability);
}

void loadDefender(CityInfo& city, AttackInfo& attack, const wire::CityLayout& plan,
                  const DomainInfo& domain) {
    loadCityConstructions(city.basic, *plan.buildings, domain);
    const Json properties = Json::parse(*plan.cityProperties, nullptr, false);
    const auto number = [&](const char* key) {
        return properties.is_object() && properties.contains(key) && properties[key].is_number()
                   ? properties[key].get<double>()
                   : 0.0;
    };
    attack.startingLootableResource = attack.lootableResource = number("totalAvailableLoot");
    loadComputerHero(attack, toInt32(number("defendingHeroId")), toInt32(number("defendingHeroLevel")));
}

void loadComputerHero(AttackInfo& attack, int heroId, int level) {
    attack.defendingHeroId = heroId;
    attack.defendingHeroLevel = level;
    attack.defendingHeroStatLevels = {};
    attack.defendingHeroAbilityStatLevels.clear();
}

void setRest(AttackInfo& attack, double restRatio, const DomainInfo& domain) {
    attack.startingRestRatio = restRatio;
    attack.battleDuration = domain.getBattleDuration(restRatio);
}

void lendStrength(wire::BattleRelatedMilitarySnapshot& army, Lesson lesson, const DomainInfo& domain) {
    army.heroLevel = lentHeroLevel(lesson, *army.heroLevel, domain);
    for (wire::TypeLevelTuple& stat : army.activeHeroStats.edit().unitStatLevels)
        stat.level = lentStatLevel(lesson, stat.id, stat.level, domain);
}

void loadAttackingArmy(HomeCityInfo& home, const wire::BattleSetup& setup,
                       const wire::BattleRelatedMilitarySnapshot& army) {
    home.troops.clear();
    home.spells.clear();
    home.heroAbilities.clear();
    for (const wire::HeroSlot& slot : setup.attackerHeroSlots->slots) {
        if (*slot.slotType == wire::HeroSlotType::TROOP)
            home.troops.push_back(
                std::make_shared<TroopInfo>(TroopInfo{.level = 1, .troopTypeId = *slot.id}));
        if (*slot.slotType == wire::HeroSlotType::SPELL)
            home.spells.push_back(
                std::make_shared<SpellInfo>(SpellInfo{.level = 1, .spellTypeId = *slot.id}));
    }
    for (const wire::UnitStatsSnapshot& stats : army.troopStats)
        if (const auto troop = home.getTroopInfoByTypeId(*stats.unitId))
            troop->statLevels = statLevelsFrom(stats);
    for (const wire::UnitStatsSnapshot& stats : army.spellStats)
        if (const auto spell = home.getSpellInfoByTypeId(*stats.unitId))
            spell->statLevels = statLevelsFrom(stats);
    for (const wire::UnitStatsSnapshot& stats : army.activeHeroAbilityStats)
        home.heroAbilities.push_back(
            std::make_shared<HeroAbilityInfo>(HeroAbilityInfo{*stats.unitId, statLevelsFrom(stats)}));

    home.activeHero =
        std::make_shared<HeroInfo>(HeroInfo{.heroId = *setup.attackerHeroId,
                                            .unlocked = true,
                                            .active = true,
                                            .level = *army.heroLevel,
                                            .slotsOfHero = slotsFrom(*setup.attackerHeroSlots),
                                            .statLevels = statLevelsFrom(*army.activeHeroStats)});
    home.heroes = {home.activeHero};
}
