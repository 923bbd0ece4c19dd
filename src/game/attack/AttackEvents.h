#pragma once

#include <memory>

#include "context/EventBus.h"
#include "wire/BattleMessages.h"

// The player looks for somebody to attack.
struct RequestTargetEvent {
    bool checkVigor = false;       // ask first if the hero has not rested
    bool fillSupply = false;       // gems for the rest of the rest
    bool topOffResources = false;  // gems for the gold that is missing

    static const EventType<RequestTargetEvent> PVP;
    static const EventType<RequestTargetEvent> NPC;  // at once, whatever the player has; nothing sends it
};
inline constexpr EventType<RequestTargetEvent> RequestTargetEvent::PVP{"requestPVP"};
inline constexpr EventType<RequestTargetEvent> RequestTargetEvent::NPC{"requestNPC"};

struct LeaveBattleEvent {
    double damagePercent = 0;
    bool headquartersDestroyed = false;
    double remDurInSecs = 0;
    bool userClickedEndBattle = true;

    static const EventType<LeaveBattleEvent> END_BATTLE_TRIGGERED;  // the player is asked first
    static const EventType<LeaveBattleEvent> END_BATTLE;
    static const EventType<LeaveBattleEvent> RETURN_HOME;
};
inline constexpr EventType<LeaveBattleEvent> LeaveBattleEvent::END_BATTLE_TRIGGERED{"endBattleTriggered"};
inline constexpr EventType<LeaveBattleEvent> LeaveBattleEvent::END_BATTLE{"endBattle"};
inline constexpr EventType<LeaveBattleEvent> LeaveBattleEvent::RETURN_HOME{"returnHome"};

// The result of a battle, over everything else.
struct VictoryScreenEvent {
    std::shared_ptr<const wire::BattleReport> battleReport = {};

    static const EventType<VictoryScreenEvent> SHOW;
    static const EventType<VictoryScreenEvent> HIDE;
};
inline constexpr EventType<VictoryScreenEvent> VictoryScreenEvent::SHOW{"showVictoryScreen"};
inline constexpr EventType<VictoryScreenEvent> VictoryScreenEvent::HIDE{"hideVictoryScreen"};
