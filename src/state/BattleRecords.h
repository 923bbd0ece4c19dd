#pragma once

#include <string>
#include <variant>
#include <vector>

#include "data/BuildingTypeDIO.h"
#include "data/UnitTypeDIO.h"
#include "wire/BattleMessages.h"
#include "wire/CommonRecords.h"

class DomainInfo;

// How the battle just fought ended, as the scene measured it.
struct BattleResultInfo {
    double damagePercent = 0;  // a fraction: 1 is the whole city
    bool hqDemolished = false;
    int remainingDurationInSeconds = 0;
    bool userClickedEndBattle = false;
};

// One row of the list of battle reports.
struct BattleReportViewDTO {
    wire::BattleReport battleReport;
    std::string attackerHeroVisual;
    std::string defenderHeroVisual;
    std::vector<std::string> attackerAbilityVisuals;  // what the attacker brought, in slot order
    bool isAttackerMe = false;
    double battleDurationInMillis = 0;
    double maxBattleDurationInMillis = 0;
    bool configVersionsMet = false;  // fought by this program with these data files, so it can be replayed
    double ageInMillis = 0;
};

// Of the player whose report it is; else they were raided.
bool isOwnAttack(const wire::BattleReport& report);

// `own` is by what battles are fought here: others cannot be played again.
BattleReportViewDTO battleReportRow(const wire::BattleReport& report, const DomainInfo& domain,
                                    const wire::BattleConfigVersion& own);

// Something that the next level of a building brings.
class UnlockedItem {
public:
    // In the order of UnlockedItemType.
    using Dio =
        std::variant<const BuildingTypeDIO*, const TowerTypeDIO*, const SpellTypeDIO*, const TroopTypeDIO*>;

    UnlockedItem(Dio dio) : dio_(dio) {}
    UnlockedItemType unlockedItemType() const { return static_cast<UnlockedItemType>(dio_.index()); }
    const Dio& dio() const { return dio_; }

private:
    Dio dio_;
};
