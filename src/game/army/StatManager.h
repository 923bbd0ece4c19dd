#pragma once

#include "context/Context.h"
#include "data/DomainInfo.h"
#include "game/PaidCommand.h"
#include "net/ServerMessages.h"
#include "state/CityInfo.h"
#include "state/HeroQueries.h"

// The type of building that trains the stats of such an owner.
int schoolOf(int ownerType);

// What spells, troops, heroes and their abilities are trained in: damage, health and the like, each with its
// own level.
class StatManager : public Service {
public:
    // A building lets the stats that it trains rise so far for each of its own levels.
    static constexpr int LEVELS_PER_BUILDING_LEVEL = 3;

    using Service::Service;

    // By how many levels the stats, all together, may rise under a building of that level.
    static int trainableLevels(const StatLevels& stats, int buildingLevel);

    const BaseStatDIO* getStatDIOByIdentity(const StatIdentity& stat) const {
        return domain->getStat(stat.ownerType, stat.statId);
    }
    int getStatLevel(const StatIdentity& stat) const;
    // Gold for the next level. Nothing if there is none.
    std::optional<int> upgradeCost(const StatIdentity& stat) const;
    // By level; null if its owner has no such value.
    const PerLevel* getStatValues(const StatIdentity& stat) const;

    // --- What goes on. Null if nothing does.
    const StatUpgradeJob* getUpgradeJobByStatIdentity(const StatIdentity& stat) const;
    const StatUpgradeJob* getStatUpgradeJobByOwnerType(int ownerType) const;  // of any owner of that type
    // What is trained in a building of that type.
    const StatUpgradeJob* jobIn(int buildingTypeId) const;
    // What keeps those busy who would train this stat: heroes and their abilities share the hall of heroes.
    const StatUpgradeJob* jobInTheWayOf(const StatIdentity& stat) const;

    // Whether any stat of that kind of owner lies below the limit.
    bool hasAvailableSpellStatUpgrade(int maxStatLevel) const;
    bool hasAvailableTroopStatUpgrade(int maxStatLevel) const;
    bool hasAvailableHeroStatUpgrade(
        int maxStatLevel) const;  // of heroes that one owns; hired ones stay as they are
    // Only abilities that a hall of heroes of that level opens.
    bool hasAvailableHeroAbilityStatUpgrade(int maxStatLevel, int buildingLevel) const;

    // --- Wishes.
    void upgradeStat(const StatIdentity& stat, const Payment& payment);
    void finishStatUpgradeJob(const StatIdentity& stat);

private:
    Needs<CityInfo> city{this};
    Needs<DomainInfo> domain{this};
    Needs<HeroQueries> heroes{this};
    Needs<ServerMessages> server{this};
};
