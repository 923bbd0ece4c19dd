/*
 * Answers what the player can know of the home city's buildings and sends the player's wishes to
 * the server. The answers are put together from three sources: the city's buildings and jobs, the
 * player's levels and gold, and the fixed type data of the domain. Windows and signs get jobs,
 * requirements, prices and unlocked items from here. A wish only fills a message and sends it; the
 * city is not touched, so the answers stay the same until the city's state is changed elsewhere.
 */
#include "game/buildings/HomeBuildingManager.h"

#include <algorithm>
#include <iterator>

#include "base/Numbers.h"
#include "data/BattleRules.h"
#include "data/SpecificInfo.h"
#include "data/TypeIds.h"
#include "state/LoadSnapshot.h"
#include "state/UserInfo.h"
#include "wire/BuildingMessages.h"
#include "wire/TrainingMessages.h"

namespace {

// Gives the first job with that instance id, or null. The pointer leads into the vector itself, so
// it must not be kept while jobs are added or removed.
template <class Job>
const Job* jobAt(const std::vector<Job>& jobs, int instanceId) {
    const auto found =
        std::find_if(jobs.begin(), jobs.end(), [=](const Job& job) { return job.instanceId == instanceId; });
    return found == jobs.end() ? nullptr : &*found;
}

// No price stays no price instead of turning into 0, which would read as free.
std::optional<int> whole(std::optional<double> price) {
    return price ? std::optional(toInt32(*price)) : std::nullopt;
}

}  // namespace

const BuildingUpgradeJob* HomeBuildingManager::getBuildingUpgradeJobByInstanceId(int instanceId) const {
    return jobAt(city->home.buildingUpgradeJobs, instanceId);
}
const TowerChangeJob* HomeBuildingManager::getTowerChangeJobByInstanceId(int instanceId) const {
    return jobAt(city->home.towerChangeJobs, instanceId);
}
const JobTime* HomeBuildingManager::ongoingJob() const {
    // front() needs a job in the list; hasIdleWorker() is true just when the list is empty and so
    // guards it.
    return hasIdleWorker() ? nullptr : &city->home.buildingUpgradeJobs.front().time;
}
const JobTime* HomeBuildingManager::jobOf(int instanceId) const {
    // The tower change is asked first, so it wins if both jobs exist for one building. Without an
    // upgrade job timeOf() is handed a null pointer.
    if (const TowerChangeJob* change = getTowerChangeJobByInstanceId(instanceId)) return &change->time;
    return timeOf(getBuildingUpgradeJobByInstanceId(instanceId));
}

CityRules::Requirements HomeBuildingManager::upgradeRequirements(const BuildingInfo& building) const {
    CityRules::City view = rulesViewOf(*city, *user);
    // A building that is not placed yet is added to the view, so that the rules can find it by its
    // instance id. The view is a local value; the city does not gain a building by this.
    if (!building.isInCity())
        view.buildings.push_back({.typeId = building.buildingTypeId, .instanceId = building.instanceId});
    return CityRules::upgradeRequirements(view, building.instanceId, *domain);
}
CityRules::Requirements HomeBuildingManager::constructionRequirements(const BuildingTypeDIO& type) const {
    return CityRules::constructionRequirements(rulesViewOf(*city, *user), type, *domain);
}

std::optional<int> HomeBuildingManager::upgradeCost(int instanceId) const {
    const auto building = city->basic.getBuildingInfoByInstanceId(instanceId);
    const BuildingTypeDIO* type = building ? domain->getBuilding(building->buildingTypeId) : nullptr;
    // Empty for an unknown building, an unknown type and the highest level. Otherwise the price is
    // that of the next level: at level 4 of 10 the cost for level 5 is read.
    if (!type || building->level >= type->maxLevel) return {};
    return whole(type->resourceCosts.exactly(building->level + 1));
}
std::optional<int> HomeBuildingManager::constructionCost(int typeId) const {
    const BuildingTypeDIO* type = domain->getBuilding(typeId);
    return type ? whole(type->resourceCosts.exactly(1)) : std::nullopt;
}

// The price depends on the tower's present level, not on the next one or on the class wanted. An
// unknown tower gives 0, which a caller can't tell from a change that costs nothing.
int HomeBuildingManager::towerChangeCost(int instanceId) const {
    const auto tower = city->basic.getBuildingInfoByInstanceId(instanceId);
    const BuildingTypeDIO* type = domain->getBuilding(BuildingTypeInfo::TOWER);
    return tower && type
               ? toInt32(type->buildingSpecificInfo[BuildingSpecificInfoType::CHANGE_TOWER_CLASS_COSTS]
                                                   [tower->level])
               : 0;
}

// --- Levels

int HomeBuildingManager::getBuildingNextLevelByInstanceId(int instanceId) const {
    const auto building = city->basic.getBuildingInfoByInstanceId(instanceId);
    const BuildingTypeDIO* type = building ? domain->getBuilding(building->buildingTypeId) : nullptr;
    // With a maxLevel of 5, level 3 gives 4 and level 5 stays 5.
    return type ? std::min(building->level + 1, type->maxLevel) : 1;
}

// The type picks the rule and the instance only gives the level, so both must belong to the same
// building. At the highest level the next level equals the present one, and the list shows what
// that one brought.
std::vector<UnlockedItem> HomeBuildingManager::getUnlockedItems(int typeId, int instanceId) const {
    std::vector<UnlockedItem> items;
    const int next = getBuildingNextLevelByInstanceId(instanceId);
    switch (typeId) {
        case BuildingTypeInfo::CITY_CENTER:
            addBuildingsUnlockedBy(items, typeId, next);
            break;
        case BuildingTypeInfo::WORKSHOP:
            addBuildingsUnlockedBy(items, typeId, next);
            std::ranges::copy(getUnlockedTowerTypes(next), std::back_inserter(items));
            break;
        case BuildingTypeInfo::SPELL_FACTORY:
            // Index 1 holds the factory level that the spell's first level needs. The check for an
            // empty list lets only the first match in, even if several spells open at this level;
            // troops below go the same way.
            for (const SpellTypeDIO* spell : domain->getSpells())
                if (items.empty() && toInt32(spell->requiredSpellFactoryLevelsPerLevel[1]) == next)
                    items.emplace_back(spell);
            break;
        case BuildingTypeInfo::TROOP_ACADEMY:
            for (const TroopTypeDIO* troop : domain->getTroops())
                if (items.empty() && toInt32(troop->requiredTroopAcademyLevelsPerLevel[1]) == next)
                    items.emplace_back(troop);
            break;
        default:
            break;
    }
    return items;
}

// Looks for the exact level, not for a minimum: a tower that needs workshop level 3 is listed for
// 3, but not for 4.
std::vector<UnlockedItem> HomeBuildingManager::getUnlockedTowerTypes(int workshopLevel) const {
    std::vector<UnlockedItem> items;
    for (const TowerTypeDIO* tower : domain->getTowerTypes())
        if (std::ranges::count(tower->buildingPrerequisites,
                               PrerequisiteDIO{BuildingTypeInfo::WORKSHOP, workshopLevel}) > 0)
            items.emplace_back(tower);
    return items;
}

double HomeBuildingManager::getHeroRestDuration() const {
    const BuildingTypeDIO* headquarters = domain->getBuilding(BuildingTypeInfo::CITY_CENTER);
    return headquarters
               ? headquarters->buildingSpecificInfo[BuildingSpecificInfoType::HERO_REST_DURATIONS_PER_LEVEL]
                                                   [user->hqLevel]
               : 0;
}

double HomeBuildingManager::supplyRatio() const {
    // The rest duration comes in seconds and is turned into milliseconds to match the remaining
    // time: 90 becomes 90000.
    return BattleRules::restRatio(user->remainingDurationToRest, getHeroRestDuration() * 1000);
}

// The leading :: picks the free function; without it the name would find this method, which takes
// no arguments. The event goes out after the count, so listeners read the new numbers.
void HomeBuildingManager::generateBuildingTypeInfos() {
    ::generateBuildingTypeInfos(city->basic, *domain);
    bus->dispatch(ModelUpdateEvent::BUILDING_TYPES_UPDATED);
}

// Lists the types of which this level permits at least one more building. Entry n of the
// prerequisites belongs to the nth instance, so counting starts behind those that stand. With 2
// standing, a maxInstances of 4 and 5 entries, 3 and 4 are checked. A type is added once, however
// many instances become possible.
void HomeBuildingManager::addBuildingsUnlockedBy(std::vector<UnlockedItem>& items, int typeId,
                                                 int level) const {
    for (const BuildingTypeDIO* type : domain->getBuildings()) {
        const auto standing = static_cast<std::size_t>(std::ranges::count_if(
            city->basic.buildings, [&](const auto& b) { return b->buildingTypeId == type->id; }));
        const auto& perInstance = type->buildingPrerequisitesPerInstance;
        bool isUnlocked = false;
        for (std::size_t n = standing + 1;
             n < perInstance.size() && n <= static_cast<std::size_t>(type->maxInstances); ++n)
            isUnlocked = isUnlocked || std::ranges::count(perInstance[n], PrerequisiteDIO{typeId, level}) > 0;
        if (!isUnlocked) continue;
        // A tower is shown by its class, so the building type is replaced by the LONG_BOW tower;
        // if the domain has none, nothing is added.
        if (type->id != BuildingTypeInfo::TOWER)
            items.emplace_back(type);
        else if (const TowerTypeDIO* tower = domain->getTowerType(TowerTypeInfo::LONG_BOW))
            items.emplace_back(tower);
    }
}

// --- Wishes

void HomeBuildingManager::constructBuilding(int typeId, const wire::ParcelPosition& position,
                                            const Payment& payment) {
    wire::ConstructBuildingMessage message;
    message.typeId = typeId;
    message.position = position;
    message.topOffResources = payment.topOffResources;
    message.finishOngoingJob = payment.finishOngoingJob;
    server->send(message);
}
void HomeBuildingManager::upgradeBuilding(int instanceId, const Payment& payment) {
    wire::UpgradeBuildingMessage message;
    message.instanceId = instanceId;
    message.topOffResources = payment.topOffResources;
    message.finishOngoingJob = payment.finishOngoingJob;
    server->send(message);
}
void HomeBuildingManager::moveBuilding(int instanceId, int x, int y) {
    wire::MoveBuildingMessage message;
    message.instanceId = instanceId;
    message.targetPosition = wire::ParcelPosition{x, y, {}};
    server->send(message);
}
// Takes a single flag instead of a Payment, since its message is given no choice about finishing
// an ongoing job.
void HomeBuildingManager::changeTowerClass(int instanceId, int towerClassId, bool topOffResources) {
    wire::ChangeTowerClassMessage message;
    message.instanceId = instanceId;
    message.towerClassId = towerClassId;
    message.topOffResources = topOffResources;
    server->send(message);
}

namespace {
// Builds a message that needs only an instance id. The type can't be deduced from the argument, so
// callers must name it, and it must have an instanceId field.
template <class Message>
Message about(int instanceId) {
    Message message;
    message.instanceId = instanceId;
    return message;
}
}  // namespace

void HomeBuildingManager::cancelConstructionJob(int id) {
    server->send(about<wire::CancelConstructionMessage>(id));
}
void HomeBuildingManager::finishConstructionJob(int id) {
    server->send(about<wire::FinishConstructionMessage>(id));
}
void HomeBuildingManager::harvestResources(int id) {
    server->send(about<wire::HarvestResourcesMessage>(id));
}
void HomeBuildingManager::cancelTowerChangeJob(int id) {
    server->send(about<wire::CancelChangeTowerClassMessage>(id));
}
void HomeBuildingManager::finishTowerChangeJob(int id) {
    server->send(about<wire::FinishChangeTowerClassMessage>(id));
}
