#pragma once

#include <memory>
#include <vector>

#include "data/Lesson.h"
#include "wire/Optional.h"

class DomainInfo;
class StatLevels;
struct BasicCityInfo;
struct BuildingInfo;
struct CityInfo;
struct UserInfo;
namespace wire {
struct HeroSlot;
struct HeroSlotsSnapshot;
struct ParcelPosition;
struct UnitStatsSnapshot;
struct UserConstructionsSnapshot;
struct UserJobsSnapshot;
struct UserMilitarySnapshot;
struct UserSnapshot;
}  // namespace wire

// How the state takes over what the server says. Nothing is announced here: that is the callers' part.

// A building for this city as the server describes it. Null, with a line in the log, if it can have no such
// type, level or place.
std::shared_ptr<BuildingInfo> makeBuilding(const BasicCityInfo& city, int instanceId, int typeId, int level,
                                           const wire::Optional<wire::ParcelPosition>& position,
                                           const DomainInfo& domain);

// Whom a hero takes along. He has few places, whatever the server says.
std::vector<wire::HeroSlot> slotsFrom(const wire::HeroSlotsSnapshot& snapshot);

// Replaces the city on the screen: buildings, gold capacity, signs and counts.
void loadCityConstructions(BasicCityInfo& city, const wire::UserConstructionsSnapshot& snapshot,
                           const DomainInfo& domain);

// How many buildings of each type the city has, and how many it may have at present.
void generateBuildingTypeInfos(BasicCityInfo& city, const DomainInfo& domain);

// Gold that the headquarters and all storages hold together.
int goldCapacityOf(const BasicCityInfo& city, const DomainInfo& domain);

// How far the player has come.
struct TutorialProgress {
    bool mandatoryTutorialCompleted = true;
    bool firstBattleCompleted = true;

    Lesson lesson() const {
        if (mandatoryTutorialCompleted) return Lesson::none;
        return firstBattleCompleted ? Lesson::furtherBattle : Lesson::firstBattle;
    }
};

// A hero's level follows the hall of heroes, but for the lessons.
int heroLevelFor(const BasicCityInfo& city, const DomainInfo& domain, const TutorialProgress& tutorial);

// Replaces army and jobs. The player's own city must be the one on the screen.
void loadArmy(CityInfo& city, const wire::UserMilitarySnapshot& snapshot, const DomainInfo& domain,
              const TutorialProgress& tutorial);
void loadJobs(CityInfo& city, const wire::UserJobsSnapshot& snapshot, const DomainInfo& domain);

// The player's own numbers: all that the snapshot says of them but the achievements, and what the loaded city
// says of capacity and headquarters.
void loadUser(UserInfo& user, const wire::UserSnapshot& snapshot, const BasicCityInfo& city);

StatLevels statLevelsFrom(const wire::UnitStatsSnapshot& snapshot);
