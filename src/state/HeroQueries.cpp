#include "state/HeroQueries.h"

#include <algorithm>

#include "data/SpecificInfo.h"

namespace {

constexpr double noPrice = -1;

double energyCostOf(const SpellTypeDIO& spell) {
    const auto* cost = spell.specificInfo.find(AbilitySpecificInfoType::ENERGY_COST);
    return cost ? cost->value[0] : noPrice;
}
double energyCostOf(const TroopTypeDIO& troop) {
    return troop.energyCost;
}

}  // namespace

int HeroQueries::getOwnedHeroCount() const {
    return static_cast<int>(
        std::ranges::count_if(city->home.heroes, [](const auto& hero) { return hero->unlocked; }));
}

const HeroTypeDIO* HeroQueries::getActiveHeroDIO() const {
    return city->home.activeHero ? domain->getHero(city->home.activeHero->heroId) : nullptr;
}

std::shared_ptr<HeroInfo> HeroQueries::getHeroInfoByHeroAbilityId(int abilityId) const {
    for (const HeroTypeDIO* hero : domain->getHeroVector())
        if (std::ranges::count(hero->abilities, abilityId, &HeroAbilityTypeDIO::id) > 0)
            return city->home.getHeroInfoByTypeId(hero->id);
    return nullptr;
}

std::map<int, SlotItemDIO> HeroQueries::getHeroAbilityDIOs(int heroId) const {
    std::map<int, SlotItemDIO> items;
    const auto hero = city->home.getHeroInfoByTypeId(heroId);
    if (!hero) return items;
    for (const wire::HeroSlot& slot : hero->slotsOfHero) {
        if (*slot.slotType == wire::HeroSlotType::SPELL) {
            if (const SpellTypeDIO* spell = domain->getSpell(*slot.id)) items.emplace(spell->id, spell);
        } else if (*slot.slotType == wire::HeroSlotType::TROOP) {
            if (const TroopTypeDIO* troop = domain->getTroop(*slot.id)) items.emplace(troop->id, troop);
        }
    }
    return items;
}
std::map<int, double> HeroQueries::getHeroAbilityCosts(int heroId) const {
    std::map<int, double> costs;
    for (const auto& [id, item] : getHeroAbilityDIOs(heroId))
        costs[id] = std::visit([](const auto* dio) { return energyCostOf(*dio); }, item);
    return costs;
}
std::map<int, SlotItemDIO> HeroQueries::getActiveHeroAbilityDIOs() const {
    const auto& hero = city->home.activeHero;
    return hero ? getHeroAbilityDIOs(hero->heroId) : std::map<int, SlotItemDIO>{};
}
std::map<int, double> HeroQueries::getActiveHeroAbilityCosts() const {
    const auto& hero = city->home.activeHero;
    return hero ? getHeroAbilityCosts(hero->heroId) : std::map<int, double>{};
}

std::vector<int> HeroQueries::getActiveHeroAbilityIdVector() const {
    std::vector<int> ids;
    const HeroTypeDIO* type = getActiveHeroDIO();
    if (!type) return ids;
    const HeroInfo& hero = *city->home.activeHero;
    for (const wire::HeroSlot& slot : hero.slotsOfHero) ids.push_back(*slot.id);
    for (const HeroAbilityTypeDIO* ability : type->abilities)
        if (ability->requiredHeroLevel <= hero.level) ids.push_back(ability->id);
    std::ranges::sort(ids);
    return ids;
}

std::map<int, StatLevels> HeroQueries::getHeroAbilityStatLevelsByHeroId(int heroId) const {
    std::map<int, StatLevels> all;
    const HeroTypeDIO* type = domain->getHero(heroId);
    if (!type) return all;
    for (const HeroAbilityTypeDIO* ability : type->abilities) {
        const StatLevels& known = city->home.getHeroAbilityInfoByTypeId(ability->id)->statLevels;
        StatLevels& levels = all[ability->id];
        for (const auto& [stat, level] : known.all())
            if (ability->stats.contains(stat)) levels.set(stat, level);
    }
    return all;
}
