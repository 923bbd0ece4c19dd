#pragma once

#include "context/Context.h"
#include "context/EventBus.h"
#include "data/DomainInfo.h"
#include "state/AttackInfo.h"
#include "state/UserInfo.h"
#include "wire/BattleMessages.h"

class CoreManager;

// The state of the present attack, and what it costs. How the fight goes is written by the battle itself.
class AttackManager : public Service {
public:
    using Service::Service;

    void reset();  // another target
    void requestBattleStart();
    // The server has booked it: the result is shown.
    void endBattle(double remainingDurationToRest, const wire::BattleReport& report);

    // Gold for the search of somebody to attack.
    int getNextAttackCost() const;
    int missingGold() const;  // of that
    // Gems that end the hero's rest. They also pay for that gold: nobody pays for a rest and then cannot go.
    int endRestPrice() const;
    // Of the active hero, when a battle begins.
    double getStartingEnergyValue() const;
    // Milliseconds until the battle begins by itself, and once it runs, until it ends.
    double remainingTime() const;

private:
    Needs<DomainInfo> domain{this};
    Needs<UserInfo> user{this};
    Needs<CityInfo> city{this};
    Needs<AttackInfo> attack{this};
    Needs<CoreManager> scene{this};
    Needs<EventBus> bus{this};
};
