#pragma once

#include "context/Context.h"
#include "data/DomainInfo.h"
#include "state/AttackInfo.h"
#include "state/UserInfo.h"

class AttackManager : public Service {
public:
    using Service::Service;

    // Gold for the search of somebody to attack.
    int getNextAttackCost() const;
    // Of the active hero, when a battle begins.
    double getStartingEnergyValue() const;
    // Milliseconds until the battle begins by itself, and once it runs, until it ends.
    double remainingTime() const;

private:
    Needs<DomainInfo> domain{this};
    Needs<UserInfo> user{this};
    Needs<CityInfo> city{this};
    Needs<AttackInfo> attack{this};
};
