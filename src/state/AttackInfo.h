#pragma once

#include <map>
#include <optional>
#include <string>

#include "state/BattleRecords.h"
#include "state/CityInfo.h"

// The attack on the screen, live or recorded: whom it is about, what can be won, how far it has come. It is
// filled when a target or a record is loaded; battle and HUD then read it, and the battle writes its course.
// Times are milliseconds of the monotonic clock.
struct AttackInfo {
    // The city under attack.
    std::string defenderId;  // a player's id, or that of a computer-run city
    std::string defenderName;
    bool isNPC = false;
    double defenderFame = 0;
    int defenderLevel = 0;
    int defendingHeroId = 0;  // 0: none
    int defendingHeroLevel = 0;
    StatLevels defendingHeroStatLevels;
    std::map<int, StatLevels> defendingHeroAbilityStatLevels;  // by ability

    // What can be won.
    double startingRestRatio = 0;  // how far the attacking hero had rested, 0 to 1
    double startingLootableResource = 0;
    double lootableResource = 0;  // still to be had
    double availableFameGain = 0;

    // How it goes: always forward, until another target begins anew.
    enum class Stage {
        looking,  // at the city, until the hero lands or the time is up
        fighting,
        decided,  // the result stands, and the last shots fall
        over,     // the server looks into the record
        booked,   // and has answered
    };
    Stage stage = Stage::looking;
    bool inBattle() const { return stage != Stage::looking && stage != Stage::booked; }
    bool isDecided() const { return stage >= Stage::decided; }
    bool battleEnded() const { return stage >= Stage::over; }

    enum class AttackingHero { absent, afield, fallen };
    AttackingHero attackingHero = AttackingHero::absent;
    int earnedStars = 0;
    double preBattleStartTime = 0;
    double battleStartTime = 0;
    double battleDuration = 0;
    bool headquartersDestroyed = false;
    bool endBattleButtonClicked = false;
    std::optional<BattleResultInfo> battleResult;  // as soon as it is decided
    double energyLeft = 0;                         // when it was decided
};
