#include "server/Raid.h"

#include <algorithm>
#include <cmath>

#include "battle/BattleEntityController.h"
#include "battle/BattleFieldController.h"
#include "battle/BattleManager.h"
#include "battle/BuildingCombatant.h"
#include "battle/DeployManager.h"
#include "city/BuildingData.h"
#include "city/CanvasGameRoot.h"
#include "data/DomainInfo.h"
#include "server/Experience.h"

namespace Raid {
namespace {

wire::UnitStatsSnapshot trained(int unit, const StatMap& stats, int level) {
    wire::UnitStatsSnapshot snapshot;
    snapshot.unitId = unit;
    for (const auto& [id, stat] : stats)
        snapshot.unitStatLevels.push_back({id, std::min(stat->maxLevel, Experience::usualSkill(level)), {}});
    return snapshot;
}

}  // namespace

// --- The army

// The newest troops that their academy knows.
Army usualArmy(const DomainInfo& rules, int level) {
    Army army{.level = level};
    for (const TroopTypeDIO* troop : rules.getTroops())
        if (troop->requiredTroopAcademyLevelsPerLevel[1] <= level) army.slots.push_back(troop->id);
    while (army.slots.size() > slotsOfAHero) army.slots.erase(army.slots.begin());
    return army;
}

void enlist(const Army& army, const DomainInfo& rules, wire::BattleSetup& setup,
            wire::BattleRelatedMilitarySnapshot& stats) {
    const HeroTypeDIO& hero = *rules.getHero(army.hero);
    setup.attackerHeroId = army.hero;
    setup.attackerRestPercentage = 1;
    stats.heroLevel = army.level;
    stats.activeHeroStats = trained(army.hero, *hero.stats, army.level);
    for (const HeroAbilityTypeDIO* ability : hero.abilities)
        stats.activeHeroAbilityStats.push_back(trained(ability->id, ability->stats, army.level));
    for (int i = 0; i < slotsOfAHero; ++i) {
        wire::HeroSlot& slot = setup.attackerHeroSlots.edit().slots.emplace_back();
        slot.index = i;
        slot.slotType = wire::HeroSlotType::EMPTY;
        if (i >= static_cast<int>(army.slots.size())) continue;
        const int id = army.slots[static_cast<std::size_t>(i)];
        slot.id = id;
        slot.slotType = isSpell(id) ? wire::HeroSlotType::SPELL : wire::HeroSlotType::TROOP;
        if (isSpell(id))
            stats.spellStats.push_back(trained(id, *rules.getSpell(id)->stats, army.level));
        else
            stats.troopStats.push_back(trained(id, *rules.getTroop(id)->stats, army.level));
    }
}

// --- The fight

namespace {

// Troops land beside the hero, spells fall on the next tower. Greek fire burns on whatever is next.
Point placeFor(int id, const Combatant& hero, const BattleManager& battle) {
    Point place = *hero.positionMiddleIsoPoint;
    double nearest = BattleFieldController::anywhere;
    for (const auto& each : battle.bec->hostCombatants()) {
        const auto* building = dynamic_cast<const BuildingCombatant*>(each.get());
        const double distance = each->distanceFrom(*hero.positionMiddleIsoPoint);
        if (isTroop(id) || !building || distance >= nearest) continue;
        if (!building->data->info->towerType && id != HeroAbilityTypeInfo::GREEK_FIRE) continue;
        nearest = distance;
        place = *each->positionMiddleIsoPoint;
    }
    return place;
}

// Nobody is healed of a scratch. The spell is cheap and reaches everybody, so it pays much sooner than the
// hero's own ability.
bool isNeeded(int id, const Combatant& hero, const BattleManager& battle) {
    const auto missing = [](const Combatant& of) { return of.maxHealthPoint - of.healthPoint; };
    if (id == HeroAbilityTypeInfo::RECOVER) return missing(hero) > 0.35 * hero.maxHealthPoint;
    if (id != SpellTypeInfo::HEAL) return true;
    double together = 0;
    for (const auto& each : battle.bec->guestCombatants()) together += missing(*each);
    return together > 0.1 * hero.maxHealthPoint;
}

// Everybody has their turn, but wounds don't wait. For who is too dear at this moment, they save.
void sendNext(HeadlessBattle& fight, std::vector<int>& waiting) {
    const BattleManager& battle = fight.battle();
    const DeployManager& gate = *battle.deployManager;
    const Combatant* hero = battle.bec->attackingHero->get<Combatant>();
    if (!hero || hero->died) return;
    const auto heal = std::ranges::find(waiting, int{SpellTypeInfo::HEAL});
    if (heal != waiting.end() && isNeeded(*heal, *hero, battle)) std::rotate(waiting.begin(), heal, heal + 1);
    for (std::size_t i = 0; i < waiting.size(); ++i) {
        const int next = waiting.front();
        const bool isWanted = isNeeded(next, *hero, battle);
        if (isWanted && gate.energyCost(next) > gate.energy()) return;
        std::rotate(waiting.begin(), waiting.begin() + 1, waiting.end());
        if (isWanted && fight.deploy(next, placeFor(next, *hero, battle))) return;
    }
}

}  // namespace

Point landing(double direction, double distance) {
    return {distance * std::cos(direction), distance * std::sin(direction)};
}

void storm(HeadlessBattle& fight, const Army& army, Point place,
           const HeadlessBattle::Watcher& afterEachFrame) {
    constexpr int frame = 16, second = 1000;
    fight.deploy(army.hero, place);

    const BattleManager& battle = fight.battle();
    std::vector<int> waiting = army.slots;
    for (const HeroAbilityTypeDIO* ability : battle.root().domainInfo->getHero(army.hero)->abilities)
        waiting.push_back(ability->id);
    for (int time = 0; time < battle.attack().battleDuration && !fight.isOver(); time += frame) {
        if (time % second < frame) sendNext(fight, waiting);
        fight.step(frame);
        if (afterEachFrame) afterEachFrame(battle);
    }
}

}  // namespace Raid
