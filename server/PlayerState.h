#pragma once

#include <algorithm>
#include <cstdint>
#include <map>
#include <string>
#include <utility>
#include <vector>

#include "base/Json.h"

// Everything that the server keeps of a player, as plain values. It is stored as JSON, and a field that an
// older store lacks starts with the value given here.

// A building, and what lies in it.
struct CityBuilding {
    int instanceId = 0;
    int typeId = 0;
    int level = 0;  // 0: under construction
    int x = 0, y = 0;
    double stock = 0;    // of a gold mine
    int towerClass = 0;  // of a tower
};

// Something that takes its time.
struct CityJob {
    enum class Kind { building, towerClass, spell, troop, stat };
    Kind kind = Kind::building;
    int subject = 0;  // building instance, spell, troop, or the owner of a stat
    int target = 0;   // level, tower class or stat id
    int statType = 0;
    double remaining = 0;  // ms
    double price = 0;      // gold, for a refund
};

// What a hero takes into battle in one of his places.
struct SlotContent {
    int type = 2;  // AbilityType; 2 is empty
    int id = 0;
    bool operator==(const SlotContent&) const = default;
};

// How far a player is in one family of achievements.
struct AchievementProgress {
    int id = 0;  // the step that is under way, or waits to be claimed; 0 when the family is done
    int progress = 0;
};

using LevelByStat = std::map<int, int>;  // by stat id

// The whole player: Player works on it, Accounts keeps it.
struct PlayerState {
    std::int64_t id = 0;
    double asOf = 0;  // wall time; all durations below count from here
    std::string name;
    double registered = 0;
    bool tutorialCompleted = true;
    std::vector<std::vector<std::uint8_t>> tutorial;

    std::vector<CityBuilding> buildings;
    std::vector<CityJob> jobs;
    double gold = 0;
    std::int64_t gems = 0;

    std::int64_t experience = 0;  // in all
    std::int64_t experienceInLevel = 0;
    int level = 1;
    std::int64_t fame = 0;
    int stars = 0;
    // What they have not heard of yet, since they were away: works that have ended, new levels and titles.
    std::vector<std::pair<int, std::vector<std::uint8_t>>> untoldWorks;
    bool hasUntoldTitle = false;  // only in older stores
    int raids = 0;                // since they were at home
    double protection = 0;        // ms
    // Gold that somebody fights for at this moment. It lies aside: the owner who comes home cannot spend it.
    double stake = 0;
    int attacks = 0;  // that ended with a result
    int defeats = 0;  // that no victory has made up for; no more than lead down to the villages
    static constexpr int severalDefeats = 3;
    static constexpr int villageLevel = 2;  // of the headquarters, at most
    // Whom they defeated, the latest last; computer-run cities as negative ids, and also if they held out.
    std::vector<std::int64_t> recentTargets;

    std::vector<int> ownedHeroes, hiredHeroes;
    int activeHero = 0;
    std::map<int, std::vector<SlotContent>> slots;  // by hero
    double rest = 0;                                // ms until the hero is at full strength
    std::map<int, LevelByStat> heroStats, troopStats, spellStats, abilityStats;  // by unit
    std::vector<std::pair<int, int>> newFeatures;  // kind and id, still to be announced

    std::map<int, AchievementProgress> achievements;  // by family
    std::vector<int> claimed;

    // Nobody may attack before. A city's first days are quiet, with no word about it.
    double protectedUntil() const { return std::max(asOf + protection, registered + quietDays); }
    static constexpr double quietDays = 3 * 24 * 3'600'000.0;
};

NLOHMANN_DEFINE_TYPE_NON_INTRUSIVE_WITH_DEFAULT(CityBuilding, instanceId, typeId, level, x, y, stock,
                                                towerClass)
NLOHMANN_DEFINE_TYPE_NON_INTRUSIVE_WITH_DEFAULT(CityJob, kind, subject, target, statType, remaining, price)
NLOHMANN_DEFINE_TYPE_NON_INTRUSIVE_WITH_DEFAULT(SlotContent, type, id)
NLOHMANN_DEFINE_TYPE_NON_INTRUSIVE_WITH_DEFAULT(AchievementProgress, id, progress)
NLOHMANN_DEFINE_TYPE_NON_INTRUSIVE_WITH_DEFAULT(PlayerState, id, asOf, name, registered, tutorialCompleted,
                                                tutorial, buildings, jobs, gold, gems, experience,
                                                experienceInLevel, level, fame, stars, untoldWorks,
                                                hasUntoldTitle, raids, protection, stake, attacks, defeats,
                                                recentTargets, ownedHeroes, hiredHeroes, activeHero, slots,
                                                rest, heroStats, troopStats, spellStats, abilityStats,
                                                newFeatures, achievements, claimed)
