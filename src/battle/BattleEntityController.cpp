/*
 * Keeps track of who fights in a battle, from deployment to clearing up. Attackers enter through
 * deployHero() and deployTroop(), while the defending hero waits until the headquarters fall.
 * Deaths come in through combatantDisabled() and buildingDestroyedNotify(), and both may lead to
 * calculateBattleProgress(), which derives health ratio, stars and loot and ends the battle when
 * nothing is left. The rosters and hero pointers are shared by all these steps.
 */
#include "battle/BattleEntityController.h"

#include <algorithm>
#include <utility>

#include "base/Numbers.h"
#include "battle/BattleFieldController.h"
#include "battle/BattleManager.h"
#include "battle/BattleMinds.h"
#include "battle/BattleSpellController.h"
#include "battle/BuildingCombatant.h"
#include "battle/Effects.h"
#include "battle/HeadQuartersDamageReduction.h"
#include "battle/TowerAI.h"
#include "city/BuildingData.h"
#include "city/CityComponent.h"
#include "city/Emissions.h"
#include "city/FieldManager.h"
#include "city/MorakiNotifier.h"
#include "city/SoundPlayer.h"
#include "city/UnitAnimation.h"
#include "city/UnitFactory.h"
#include "city/UnitKinds.h"
#include "city/UnitViewManager.h"
#include "data/BattleRules.h"
#include "data/SpecificInfo.h"
#include "state/AttackInfo.h"
#include "state/BattleEvents.h"
#include "state/HeroQueries.h"
#include "state/StateEvents.h"

namespace {

// In their first picture, too: they turn by themselves only with their first step.
void faceEnemies(const GameSprite& newcomer) {
    // Without any opponent the unit keeps the direction it has.
    if (const auto enemy = BattleFieldController::getNearestOppositeCombatant(*newcomer.get<Combatant>()))
        newcomer.get<UnitAnimation>()->faceTo(enemy->getPointToTargetMiddle());
}

}  // namespace

BattleEntityController::BattleEntityController(BattleManager& battle) : battle_(battle) {
    const AttackInfo& attack = battle.attack();
    const HeroTypeDIO* hero = root().domainInfo->getHero(attack.defendingHeroId);
    // A hero who cannot fight adds no health here, and cityCenterDestroyed() reads a waiting
    // health of 0 as nobody to send out.
    if (!canFight(hero, SIDE_HOST)) return;
    const int stat = static_cast<int>(AbilitySpecificInfoType::LIFE_PER_LEVEL);
    waitingDefendingHeroHealth_ = hero->lifePerLevel[attack.defendingHeroStatLevels[stat]];
}

CanvasGameRoot& BattleEntityController::root() const {
    return battle_.root();
}

// --- Deployments

bool BattleEntityController::canFight(const GenericUnitTypeDIO* unit, Side side) {
    // The null check comes first, so callers may pass the result of a failed lookup. Beyond that a
    // unit needs a mind for its side, a kind and a picture.
    return unit && BattleMinds::has(unit->id, side) && UnitKind::of(unit->id) && unit->unitVisualTypeDIO;
}

bool BattleEntityController::deployHero(int heroId, Point at) {
    const HeroTypeDIO* type = root().domainInfo->getHero(heroId);
    const auto hero = root().cityInfo->home.getHeroInfoByTypeId(heroId);
    // attackingHero stays set after the hero has fallen, so a second one is refused until
    // forgetEverybody().
    if (!hero || attackingHero || !canFight(type, SIDE_GUEST)) return false;
    const auto abilities = root().context().get<HeroQueries>().getHeroAbilityStatLevelsByHeroId(heroId);
    attackingHero = UnitFactory::createUnit(
        root(), std::make_shared<UnitData>(*type, hero->level, hero->statLevels, abilities), SIDE_GUEST);
    place(attackingHero, at);
    battle_.attack().attackingHero = AttackInfo::AttackingHero::afield;
    for (const int ability : root().context().get<HeroQueries>().getActiveHeroAbilityIdVector())
        battle_.bsc->accompany(*attackingHero, ability);
    root().cityComponent()->scareCitizens();
    return true;
}

bool BattleEntityController::deployTroop(int troopId, Point at) {
    const TroopTypeDIO* type = root().domainInfo->getTroop(troopId);
    const auto troop = root().cityInfo->home.getTroopInfoByTypeId(troopId);
    if (!troop || !canFight(type, SIDE_GUEST)) return false;
    place(UnitFactory::createUnit(root(), std::make_shared<UnitData>(*type, troop->level, troop->statLevels),
                                  SIDE_GUEST),
          at);
    return true;
}

void BattleEntityController::place(const std::shared_ptr<GameSprite>& unit, Point at) {
    // The unit may land beside the tapped point; the flash below uses the place found, not the one
    // asked for.
    const Point free = root().fieldManager()->findNearestAvailablePosition(at);
    unit->position->movePoint(free);
    // Has to follow the move, because the nearest enemy and the direction depend on where the unit
    // stands.
    faceEnemies(*unit);
    attackingUnits.push_back(unit);
    const auto flash = Effects::DEPLOYMENT.play(root(), Point3(free));
    root().soundManager->play(SceneSound::TROOP_DEPLOY, flash.get());
}

// --- Deaths

void BattleEntityController::combatantDisabled(Combatant& combatant) {
    // The roster goes by the side the combatant fights on at the moment, the consequences below by
    // the side it really belongs to. The two can differ.
    std::erase(combatants[static_cast<std::size_t>(combatant.currentSide)], hold(&combatant));
    // Held for the whole method, since the erasing below may drop another owner's reference.
    const std::shared_ptr<GameSprite> sprite = hold(combatant.sprite());
    if (combatant.realSide == SIDE_GUEST) {
        std::erase(attackingUnits, sprite);
        if (sprite != attackingHero) return;
        battle_.attack().attackingHero = AttackInfo::AttackingHero::fallen;
        battle_.endBattleWitDelay();
    } else if (sprite == defendingHero) {
        defendingHeroDied_ = true;
        // The flag is set before, so the sum no longer counts the hero's health.
        calculateBattleProgress(combatant);
    }
}

void BattleEntityController::buildingDestroyedNotify(BuildingCombatant& building) {
    // Handlers run before the progress is worked out, which may already end the battle.
    battle_.buildingDestroyed.dispatch(building);
    calculateBattleProgress(building);
}

void BattleEntityController::calculateBattleProgress(const Combatant& dying) {
    // Whole points only: a building with less than one left counts as gone.
    std::int64_t full = 0, left = 0;
    // The dying one is left out by name, as it need not be marked as destroyed yet.
    bool anybodySeen = false;
    for (const auto& each : damageCountCombatants) {
        full += each->maxHealthPoint;
        left += toInt32(each->healthPoint);
        anybodySeen |= !each->invisible && !each->isDestroyed() && each.get() != &dying;
    }
    // The hero counts with full health, waiting or afield, until dead; wounds do not show here.
    // Buildings of 1000 and 500 points with 250 and 0 left, and a hero of 500, give 750 / 2000 =
    // 0.375. So razing all buildings does not end the battle while he lives.
    const int hero = toInt32(waitingDefendingHeroHealth_);
    full += hero;
    if (!defendingHeroDied_) left += hero;
    // With nothing to count the ratio is 0 instead of a division by zero, and the battle ends
    // below.
    cityHealthRatio = full == 0 ? 0 : static_cast<double>(left) / static_cast<double>(full);
    // Stars and loot must be up to date before the battle can end below.
    tellRatio();

    if (left == 0) {
        celebrate();
        return battle_.endBattleWitDelay();
    }
    // If all that still stands is hidden, the attackers would find no target, so the remaining
    // towers show themselves.
    if (anybodySeen) return;
    // Walks a copy, so that a change to the list during appear() cannot upset the loop.
    for (const auto& each : Roster(damageCountCombatants))
        if (TowerAI* tower = each->isDestroyed() ? nullptr : each->sprite()->get<TowerAI>()) tower->appear();
}

// Nothing stands any more: until the result comes, the attackers are beside themselves.
void BattleEntityController::celebrate() const {
    for (const auto& unit : attackingUnits) {
        unit->get<UnitViewManager>()->cheer();
        root().emitter->emit(Emissions::cheering(), *unit->position->point);
    }
    root().soundManager->play(SceneSound::CITY_JOB_FINISHED);
}

void BattleEntityController::tellRatio() {
    AttackInfo& attack = battle_.attack();
    // Stars go by the percentage destroyed: a ratio of 0.375 means 62.5. They are set first
    // because the loot depends on them, and listeners are told only when both are stored.
    attack.earnedStars = BattleRules::starsFor((1 - cityHealthRatio) * 100);
    attack.lootableResource =
        BattleRules::lootLeft(attack.startingLootableResource, cityHealthRatio, attack.earnedStars);
    root().notifier->notify(CityHealthRatioChangedEvent::CHANGED, {cityHealthRatio});
    root().notifier->notify(ModelUpdateEvent::LOOTABLE_RESOURCE_UPDATED);
}

// --- The defending hero

void BattleEntityController::setHeadQuarters(BuildingCombatant& combatant) {
    headQuarters_ = hold(&combatant);
    combatant.destroyedSignal.add(this, &BattleEntityController::cityCenterDestroyed);
}

void BattleEntityController::cityCenterDestroyed() {
    AttackInfo& attack = battle_.attack();
    // Noted even when no hero is waiting, hence before the return.
    attack.headquartersDestroyed = true;
    if (waitingDefendingHeroHealth_ == 0) return;
    defendingHero = UnitFactory::createUnit(
        root(),
        std::make_shared<UnitData>(*root().domainInfo->getHero(attack.defendingHeroId),
                                   attack.defendingHeroLevel, attack.defendingHeroStatLevels,
                                   attack.defendingHeroAbilityStatLevels),
        SIDE_HOST);
    // He steps out of the middle of the ruin, and can look for enemies only from there.
    defendingHero->position->movePoint(*headQuarters_->positionMiddleIsoPoint);
    faceEnemies(*defendingHero);

    const auto flash = Effects::DEPLOYMENT.play(root(), *headQuarters_->positionMiddleIsoPoint);
    root().soundManager->play(SceneSound::TELEPORT_EFFECT, flash.get());

    const BuildingData& home = *headQuarters_->data;
    // The reduction depends on the level of the headquarters, not of the hero.
    const double factor =
        home.dio->buildingSpecificInfo[BuildingSpecificInfoType::DEFENDING_HERO_DAMAGE_REDUCTION_PER_LEVEL]
                                      [home.level()];
    defendingHeroCombatant = hold(defendingHero->get<Combatant>());
    defendingHeroCombatant->stateEffectManager().addStateEffect(
        std::make_shared<HeadQuartersDamageReduction>(factor));
}

// --- The end

void BattleEntityController::removeUnits() {
    // The list is emptied before anyone is destroyed, so erasing from attackingUnits on the way
    // cannot disturb this loop.
    for (const auto& unit : std::exchange(attackingUnits, {})) unit->destroy();
    // A fallen hero has already left attackingUnits and would be missed by the loop above.
    if (attackingHero) attackingHero->destroy();  // who may still be falling
    // Cleared before the call, so that combatantDisabled(), if reached from it, does not take this
    // for a death in battle.
    if (defendingHero) std::exchange(defendingHero, nullptr)->destroy();
}

// Drops the references without destroying anybody. defendingHero is not among them: removeUnits()
// releases that one.
void BattleEntityController::forgetEverybody() {
    for (Roster& roster : combatants) roster.clear();
    damageCountCombatants.clear();
    headQuarters_ = nullptr;
    defendingHeroCombatant = nullptr;
    attackingHero = nullptr;
}
