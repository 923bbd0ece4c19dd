#pragma once

#include <optional>
#include <vector>

#include "data/BuildingTypeDIO.h"

class DomainInfo;
struct StatIdentity;

// What a city may build, improve, train and hold. The client's buttons, signs and badges and the server's
// answers all ask here; a window turns what is missing into words, the server into a code.
namespace CityRules {

// --- A city as far as these rules look at it.

struct Building {
    int typeId = 0;
    int level = 0;  // 0 while it is being built
    int instanceId = 0;
    int x = 0, y = 0;         // the lowest of its cells
    bool isWorkedOn = false;  // being built or improved
};

using Buildings = std::vector<Building>;

struct City {
    Buildings buildings{};
    int playerLevel = 0;
    double gold = 0;
    std::vector<int> busySchools{};  // types of the buildings in which somebody is learning
    std::vector<int> ownHeroes{};    // who can learn: hired ones stay as they are
};

// --- What a wish needs.

// The kinds of conditions, in no order.
enum class Need {
    idle,          // nobody works on the building yet
    nextLevel,     // there is one, and it brings something
    site,          // the city may have one more building of the type
    building,      // of the type and at least of the level that the requirement names
    playerLevel,   // at least the requirement's
    goldCapacity,  // storages that can hold the price
    lessonsOver,   // nobody learns in the building
    owner,         // the hero is the player's own
    // Gems help with the rest.
    freeBuilder,
    freeSchool,  // nobody else learns in the building that trains it
    gold,
};

// One condition, and whether this city meets it.
struct Requirement {
    Need need;
    bool isMet;
    int typeId = 0;  // of a building
    int level = 0;   // of the building or the player

    bool operator==(const Requirement&) const = default;
};
// In the order in which a player should hear of them.
using Requirements = std::vector<Requirement>;

// The wish can be granted at once.
[[nodiscard]] bool canBegin(const Requirements& requirements);
// The first that is not met and that gems cannot settle either; nothing if the player may go on.
[[nodiscard]] std::optional<Requirement> firstObstacle(const Requirements& requirements);

Requirements upgradeRequirements(const City& city, int instanceId, const DomainInfo& rules);
Requirements constructionRequirements(const City& city, const BuildingTypeDIO& type, const DomainInfo& rules);
// To raise a stat from the level that it has.
Requirements trainingRequirements(const City& city, const StatIdentity& stat, int level,
                                  const DomainInfo& rules);

// --- Buildings

bool isTrap(int typeId);
int highestLevelOf(const Buildings& city, int typeId);  // 0 if there is none
bool meets(const Buildings& city, const Prerequisites& prerequisites);
// How many buildings of the type there may be at present; those that stand included, whatever they ask for.
int allowedInstances(const Buildings& city, const BuildingTypeDIO& type);

// Buildings stand on the cells from -cityExtent to cityExtent, with free cells between them.
inline constexpr int cityExtent = 18;
bool isInCity(int x, int y, int baseSize);
int gapBetween(int typeId, int otherTypeId);
enum class [[nodiscard]] Place{free, outsideTheCity, occupied};
// Whether the building may stand where it says that it does. What stands there by now is left out by its id.
Place checkPlace(const Buildings& city, const Building& building, const DomainInfo& rules);

// --- Gold

// Gold that the headquarters and all storages hold together.
double goldCapacity(const Buildings& city, const DomainInfo& rules);
// What lies in a mine after it has dug on for so long. One that holds more than it can keeps that.
double dug(const BuildingTypeDIO& mine, int level, double stock, double milliseconds);

// --- Learning

// The type of building that trains the stats of such an owner.
int schoolOf(int ownerType);
// How far stats may rise under a school of that level.
constexpr int highestStat(int schoolLevel) {
    return 3 * schoolLevel;
}
// From this level on the hall of heroes has room for more than the first one.
inline constexpr int hallLevelForNewHeroes = 2;

}  // namespace CityRules
