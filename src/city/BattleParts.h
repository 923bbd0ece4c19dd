#pragma once

#include <memory>

#include "moraki/UnitMovement.h"
#include "state/RecordedBattle.h"

class BaseUnitAI;
class CanvasGameRoot;
class GameSprite;
class UnitData;
struct SceneOptions;

// Whom a unit or a building fights for.
enum Side { SIDE_NONE = 0, SIDE_GUEST = 1, SIDE_HOST = 2 };  // nobody, the attacker, the city under attack

// What the scene shows and looks up of those who fight. The battle's combatants are made of it.
class BaseCombatant : public Fighter {
public:
    int realSide = SIDE_NONE;
    int currentSide = SIDE_NONE;  // another one while it is possessed
    double healthPoint = 0;
    int maxHealthPoint = 0;
    bool died = false;
    std::shared_ptr<Point3> positionMiddleIsoPoint = std::make_shared<Point3>();
    double halfBaseSize = 0;  // 0 for units
};

// The fight in a city that is not the player's own, live or recorded. CoreManager has its doors.
class BaseBattleManager : public Behavior {
public:
    static constexpr ComponentKey<BaseBattleManager> key{"BattleManager"};

    // The player has tapped the ground, or has chosen whom the next taps send into battle.
    virtual void deployByUser(Point at) = 0;
    virtual void setDeployTargetId(int deployId) = 0;

    // Once. The hero's deployment does it, too.
    virtual void startBattle() {}
    // Fixes the result now and ends the battle after so many seconds.
    virtual void endBattleWitDelay(int seconds) { static_cast<void>(seconds); }
    // For a battle that is played again, before it starts.
    virtual void setReplayDetails(RecordedBattle record) { static_cast<void>(record); }

    // For developers: sends anybody, whatever the player has chosen. Energy that comes out of nowhere is not
    // recorded, so the server will not believe such a battle.
    virtual void deploy(int deployId, Point at) { static_cast<void>(deployId), static_cast<void>(at); }
    virtual void refillEnergy() {}
};

// What the fight adds to the scene. The battle's room puts its own in place of this one, which adds nothing:
// then the scene shows cities, and nobody fights in them.
class BattleParts {
public:
    virtual ~BattleParts() = default;

    // A new scene: before it is made, and once it stands.
    virtual void prepare(SceneOptions&) {}
    virtual void furnish(CanvasGameRoot&) {}

    virtual std::shared_ptr<BaseBattleManager> makeBattleManager(bool isReplay) {
        static_cast<void>(isReplay);
        return nullptr;
    }

    // A unit that fights: the mind that goes before its body, and what comes after it.
    virtual std::shared_ptr<BaseUnitAI> makeUnitAI(const UnitData&, Side) { return nullptr; }
    virtual void arm(GameSprite&, UnitData&, Side) {}
};
