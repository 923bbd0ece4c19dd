#pragma once

#include "base/ByteBuffer.h"
#include "context/EventBus.h"
#include "state/BattleRecords.h"
#include "wire/BattleFragments.h"

// What a battle tells the rest of the program.

// --- For whoever shows it.

struct StartBattleEvent {
    std::string defenderId;

    static const EventType<StartBattleEvent> STARTED;
};
inline constexpr EventType<StartBattleEvent> StartBattleEvent::STARTED{"battleStarted"};

struct CityHealthRatioChangedEvent {
    double ratio = 1;  // what is left of the city, 1 to 0

    static const EventType<CityHealthRatioChangedEvent> CHANGED;
};
inline constexpr EventType<CityHealthRatioChangedEvent> CityHealthRatioChangedEvent::CHANGED{
    "cityHealthRatioChanged"};

// The attacker's energy, of which deployments are paid.
struct EnergyChangeEvent {
    double energy = 0;

    static const EventType<EnergyChangeEvent> ENERGY_UPDATED;
};
inline constexpr EventType<EnergyChangeEvent> EnergyChangeEvent::ENERGY_UPDATED{"energyUpdated"};

// The attacking hero's life.
struct HeroHealthChangeEvent {
    double health = 0;

    static const EventType<HeroHealthChangeEvent> HEALTH_UPDATED;
};
inline constexpr EventType<HeroHealthChangeEvent> HeroHealthChangeEvent::HEALTH_UPDATED{"healthUpdated"};

// Somebody has been hit or healed. Told only while a developer watches: MorakiNotifier::isWatched.
struct BattleLogEvent {
    enum Change { HIT = 1, HEAL = 2 };
    int id = 0;  // the sprite's
    std::string name;
    double healthPoint = 0;  // afterwards
    double amount = 0;
    Change amountChangeType = HIT;

    static const EventType<BattleLogEvent> DISPLAY_BATTLE_LOG;
};
inline constexpr EventType<BattleLogEvent> BattleLogEvent::DISPLAY_BATTLE_LOG{"ui:displayBattleLog"};

// What one of the slots can do now.
struct BattleUIButtonEvent {
    int abilityId = 0;  // or the spell's
    bool toggle = false;

    static const EventType<BattleUIButtonEvent> TOGGLE;        // it can be used, or not
    static const EventType<BattleUIButtonEvent> START_CHARGE;  // it fills up
    static const EventType<BattleUIButtonEvent> ACTIVATE;      // it has struck by itself
};
inline constexpr EventType<BattleUIButtonEvent> BattleUIButtonEvent::TOGGLE{"battleUIButtonToggle"};
inline constexpr EventType<BattleUIButtonEvent> BattleUIButtonEvent::START_CHARGE{
    "battleUIButtonStartCharge"};
inline constexpr EventType<BattleUIButtonEvent> BattleUIButtonEvent::ACTIVATE{"battleUIButtonActivate"};

// AttackInfo::battleResult stands.
namespace StopBattleTimerEvent {
inline constexpr EventType<> STOP{"stopBattleTimer"};
}

// The record has come to its end.
namespace ReplayEndEvent {
inline constexpr EventType<> ENDED{"replayEnded"};
}

// The player has chosen whom the next taps send into battle; 0: nobody.
struct DeployTargetEvent {
    int deployId = 0;

    static const EventType<DeployTargetEvent> CHOSEN;
};
inline constexpr EventType<DeployTargetEvent> DeployTargetEvent::CHOSEN{"deployTargetChosen"};

// --- For whoever records it. None of these comes in a replay.

// A city is there to be attacked. What was recorded before and not yet sent belongs to no battle any more.
namespace BattleRecordEvent {
inline constexpr EventType<> PREPARED{"battleRecordPrepared"};
// The fight begins: all that follows depends on the game's data and on what is recorded from here on.
inline constexpr EventType<> STARTED{"battleRecordStarted"};
inline constexpr EventType<> ENDED{"battleRecordEnded"};
}  // namespace BattleRecordEvent

struct DeltaTimePackEvent {
    wire::BattleDeltaTimePack pack;

    static const EventType<DeltaTimePackEvent> READY;
};
inline constexpr EventType<DeltaTimePackEvent> DeltaTimePackEvent::READY{"battleDeltaTimePackReady"};

struct DeploymentEvent {
    wire::DeploymentMessage deployment;

    static const EventType<DeploymentEvent> DEPLOYED;
};
inline constexpr EventType<DeploymentEvent> DeploymentEvent::DEPLOYED{"battleDeployment"};
