#pragma once

#include "context/Context.h"
#include "data/DomainInfo.h"
#include "state/CityInfo.h"

// What spells, troops, heroes and their abilities are trained in: damage, health and the like, each with its own level.
class StatManager : public Service {
public:
    // A building lets the stats that it trains rise so far for each of its own levels.
    static constexpr int LEVELS_PER_BUILDING_LEVEL = 3;

    using Service::Service;

    const BaseStatDIO* getStatDIOByIdentity(const StatIdentity& stat) const { return domain->getStat(stat.ownerType, stat.statId); }
    int getStatLevel(const StatIdentity& stat) const;
    // Of any owner of that type; null if none is trained.
    const StatUpgradeJob* getStatUpgradeJobByOwnerType(int ownerType) const;

    // Whether any stat of that kind of owner lies below the limit.
    bool hasAvailableSpellStatUpgrade(int maxStatLevel) const;
    bool hasAvailableTroopStatUpgrade(int maxStatLevel) const;
    bool hasAvailableHeroStatUpgrade(int maxStatLevel) const;  // of heroes that one owns; hired ones stay as they are
    // Only abilities that a hall of heroes of that level opens.
    bool hasAvailableHeroAbilityStatUpgrade(int maxStatLevel, int buildingLevel) const;

private:
    Needs<CityInfo> city{this};
    Needs<DomainInfo> domain{this};
};
