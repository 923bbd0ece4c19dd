#pragma once

#include "context/Context.h"
#include "data/DomainInfo.h"
#include "game/PaidCommand.h"
#include "net/ServerMessages.h"
#include "state/RulesView.h"

// What spells, troops, heroes and their abilities are trained in: damage, health and the like, each with its
// own level.
class StatManager : public Service {
public:
    using Service::Service;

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

    // --- What could be trained at once, with the gold that is there.
    CityRules::Requirements trainingRequirements(const StatIdentity& stat) const;

    // --- What their schools can still teach, be there gold for it or not.
    bool hasAvailableSpellStatUpgrade() const;
    bool hasAvailableTroopStatUpgrade() const;
    bool hasAvailableHeroStatUpgrade() const;
    bool hasAvailableHeroAbilityStatUpgrade() const;

    // How many levels the owner's stats may still rise in its school. None while it teaches
    // anybody of that kind: then nobody else can begin.
    int levelsStillOpen(int ownerType, int ownerId, int schoolLevel) const;

    // --- Wishes.
    void upgradeStat(const StatIdentity& stat, const Payment& payment);
    void finishStatUpgradeJob(const StatIdentity& stat);
    void cancelStatUpgradeJob(const StatIdentity& stat);  // no window offers it

private:
    bool canStillLearn(int ownerType, int ownerId) const;

    Needs<CityInfo> city{this};
    Needs<DomainInfo> domain{this};
    Needs<UserInfo> user{this};
    Needs<ServerMessages> server{this};
};
