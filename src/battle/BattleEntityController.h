#pragma once

#include <array>
#include <memory>
#include <vector>

#include "battle/BuildingCombatant.h"
#include "battle/Combatant.h"

class BuildingCombatant;
class CanvasGameRoot;
class GameSprite;
struct GenericUnitTypeDIO;

// Who fights on each side, and how much of the city still stands. That share decides the battle; it is
// counted anew whenever a building falls.
class BattleEntityController {
public:
    explicit BattleEntityController(BattleManager& battle);

    // --- Who fights, by the side that each fights for at present. Combatants come and go by themselves.
    std::array<Roster, 3> combatants;
    Roster& guestCombatants() { return combatants[SIDE_GUEST]; }
    Roster& hostCombatants() { return combatants[SIDE_HOST]; }

    std::vector<std::shared_ptr<GameSprite>> attackingUnits;  // hero and troops, in the order of their coming
    std::shared_ptr<GameSprite> attackingHero;                // stays when he has died
    std::shared_ptr<GameSprite> defendingHero;                // comes when the headquarters fall
    std::shared_ptr<Combatant> defendingHeroCombatant;

    // --- What is left of the city.
    double cityHealthRatio = 1;
    Roster damageCountCombatants;  // the buildings that count: all but traps
    void setHeadQuarters(BuildingCombatant& combatant);

    // --- Deployments. False if there is no such fighter, or he is there already.
    bool deployHero(int heroId, Point at);
    bool deployTroop(int troopId, Point at);
    // Whether there are a mind for this side, a body and its pictures.
    static bool canFight(const GenericUnitTypeDIO* unit, Side side);

    // --- For combatants: this one is about to die, this building is in ruins.
    void combatantDisabled(Combatant& combatant);
    void buildingDestroyedNotify(BuildingCombatant& building);

    // --- The end of the battle, and of everybody's memory of it.
    void removeUnits();
    void forgetEverybody();

private:
    CanvasGameRoot& root() const;
    void place(const std::shared_ptr<GameSprite>& unit, Point at);
    void cityCenterDestroyed();
    void calculateBattleProgress(const Combatant& dying);
    void celebrate() const;
    void tellRatio();

    BattleManager& battle_;
    std::shared_ptr<BuildingCombatant> headQuarters_;
    double waitingDefendingHeroHealth_ = 0;
    bool defendingHeroDied_ = false;
};
