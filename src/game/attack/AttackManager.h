#pragma once

#include "context/Context.h"
#include "data/DomainInfo.h"
#include "state/UserInfo.h"

class AttackManager : public Service {
public:
    using Service::Service;

    // Gold for the search of somebody to attack.
    int getNextAttackCost() const;

private:
    Needs<DomainInfo> domain{this};
    Needs<UserInfo> user{this};
};
