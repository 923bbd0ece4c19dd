#include "server/Player.h"

#include <algorithm>
#include <cmath>
#include <limits>

#include "base/Text.h"
#include "data/StoreUtil.h"
#include "data/TypeIds.h"
#include "server/Experience.h"

using wire::MessageTypes;
using wire::ResultCodes;
using Kind = CityJob::Kind;
using BuildingValue = BuildingSpecificInfoType;

namespace {

constexpr auto success = ResultCodes::RESULT_SUCCESS;
constexpr double refundedPart = 0.5;  // of the price of a job that is cancelled
constexpr int cityEdge = 18;          // cells from the middle that still belong to the city

bool isTrap(int typeId) {
    return typeId == BuildingTypeInfo::STUN_TRAP || typeId == BuildingTypeInfo::ENERGY_TRAP;
}

// The building whose people work on a stat. Heroes and their abilities share the hall.
int homeOf(int statType) {
    return statType == StatOwnerType::SPELL   ? BuildingTypeInfo::SPELL_FACTORY
           : statType == StatOwnerType::TROOP ? BuildingTypeInfo::TROOP_ACADEMY
                                              : BuildingTypeInfo::HALL_OF_HEROES;
}

wire::ParcelPosition positionOf(const CityBuilding& building) {
    return {building.x, building.y, {}};
}

std::int64_t whole(double value) {
    return static_cast<std::int64_t>(std::llround(value));
}

wire::ResourceAmounts gold(double amount) {
    wire::ResourceAmounts amounts;
    amounts.resources.push_back({0, static_cast<std::int64_t>(amount), {}});
    return amounts;
}

// All stats of a unit at the level at which they begin.
StatLevels beginnerStats(const StatMap& stats) {
    StatLevels levels;
    for (const auto& [id, stat] : stats) levels[id] = std::max(1, stat->minLevel);
    return levels;
}

std::vector<wire::UnitStatsSnapshot> statSnapshots(const std::map<int, StatLevels>& units) {
    std::vector<wire::UnitStatsSnapshot> snapshots;
    for (const auto& [unit, levels] : units) {
        wire::UnitStatsSnapshot& snapshot = snapshots.emplace_back();
        snapshot.unitId = unit;
        for (const auto& [stat, level] : levels) snapshot.unitStatLevels.push_back({stat, level, {}});
    }
    return snapshots;
}

}  // namespace

// --- The first day

PlayerState Player::newcomer(const DomainInfo& rules, std::int64_t id, double now) {
    PlayerState player;
    player.id = id;
    player.asOf = player.registered = now;
    player.gold = 2000;
    player.gems = 500;
    struct Place {
        int type, x, y, towerClass;
    };
    constexpr Place places[] = {{BuildingTypeInfo::CITY_CENTER, -2, -2, 0},
                                {BuildingTypeInfo::RESOURCE_PRODUCER, 5, -2, 0},
                                {BuildingTypeInfo::STOCKPILE, 5, 3, 0},
                                {BuildingTypeInfo::HALL_OF_HEROES, -8, -2, 0},
                                {BuildingTypeInfo::TOWER, -1, 5, TowerTypeInfo::LONG_BOW}};
    for (const Place& place : places)
        player.buildings.push_back({static_cast<int>(player.buildings.size()) + 1, place.type, 1, place.x,
                                    place.y, 0, place.towerClass});

    constexpr int firstHero = UnitType::SEEKER;
    player.ownedHeroes = {firstHero};
    player.activeHero = firstHero;
    player.slots[firstHero].resize(3);
    if (const HeroTypeDIO* hero = rules.getHero(firstHero)) {
        for (const int stat : rules.getAvailableHeroStats()) player.heroStats[firstHero][stat] = 1;
        for (const HeroAbilityTypeDIO* ability : hero->abilities)
            player.abilityStats[ability->id] = beginnerStats(ability->stats);
    }
    for (const AchievementTypeDIO* achievement : rules.getAchievements())
        if (achievement->starLevel == 0) player.achievements[achievement->groupId] = {achievement->id, 0};
    return player;
}

// --- What the client is told

void Player::tellGold() {
    wire::ResourceAmountsChangedEventNotification notice;
    notice.resources = gold(my_.gold);
    tell(MessageTypes::TYPE_RESOURCE_AMOUNTS_CHANGED_EVENT_NOTIFICATION, notice);
}
void Player::tellGems() {
    wire::HardCurrencyAmountChangedEventNotification notice;
    notice.amountOfHardCurrency = my_.gems;
    tell(MessageTypes::TYPE_HARD_CURRENCY_CHANGED_EVENT_NOTIFICATION, notice);
}
void Player::tellConstruction(const CityBuilding& building, wire::UpgradeEventType event, double remaining) {
    wire::ConstructionEventNotification notice;
    notice.instanceId = building.instanceId;
    notice.buildingId = building.typeId;
    notice.level = building.level;
    if (remaining > 0) notice.remainingDuration = whole(remaining);
    notice.position = positionOf(building);
    notice.eventType = event;
    tell(MessageTypes::TYPE_CONSTRUCTION_EVENT_NOTIFICATION, notice);
}
void Player::tellStat(int statType, int unitId, int statId, wire::UpgradeEventType event, int level,
                      double remaining) {
    wire::StatUpgradeEventNotification notice;
    notice.statType = static_cast<wire::StatType>(statType);
    notice.unitId = unitId;
    notice.statId = statId;
    notice.upgradeEventType = event;
    notice.level = level;
    if (remaining > 0) notice.remainingDuration = whole(remaining);
    tell(MessageTypes::TYPE_STAT_UPGRADE_EVENT_NOTIFICATION, notice);
}

std::vector<Notice> Player::takeNotices() {
    my_.newFeatures.clear();
    return std::exchange(notices_, {});
}

wire::UserSnapshot Player::snapshot() {
    notices_.clear();
    wire::UserSnapshot all;

    wire::UserConstructionsSnapshot& city = all.constructions.edit();
    for (const CityBuilding& b : my_.buildings) {
        const wire::DefaultBuildingSnapshot plain{b.instanceId, b.typeId, positionOf(b), b.level, {}};
        switch (b.typeId) {
            case BuildingTypeInfo::CITY_CENTER:
                city.mainBuilding = plain;
                break;
            case BuildingTypeInfo::RESOURCE_PRODUCER:
                city.resourceProducers.push_back(
                    {b.instanceId, b.typeId, positionOf(b), b.level, b.stock, {}});
                break;
            case BuildingTypeInfo::STOCKPILE:
                city.resourceStorages.push_back(plain);
                break;
            case BuildingTypeInfo::TOWER:
                city.towers.push_back({b.instanceId, b.typeId, positionOf(b), b.level, b.towerClass, {}});
                break;
            case BuildingTypeInfo::STUN_TRAP:
            case BuildingTypeInfo::ENERGY_TRAP:
                city.traps.push_back({b.instanceId, b.typeId, positionOf(b), b.level, true, {}});
                break;
            default:
                city.utilityBuildings.push_back(plain);
        }
    }

    all.resources = gold(my_.gold);

    wire::UserJobsSnapshot& jobs = all.jobs.edit();
    for (const CityJob& job : my_.jobs) {
        const std::string id = std::to_string(static_cast<int>(job.kind)) + "-" +
                               std::to_string(job.subject) + "-" + std::to_string(job.target);
        const std::int64_t left = whole(job.remaining);
        switch (job.kind) {
            case Kind::building:
                jobs.constructionJobs.push_back({id, left, job.subject, job.target, {}});
                break;
            case Kind::spell:
                jobs.spellUpgradeJobs.push_back({id, left, job.subject, {}});
                break;
            case Kind::troop:
                jobs.troopTrainingJobs.push_back({id, left, job.subject, {}});
                break;
            case Kind::towerClass:
                jobs.changeTowerClassJobs.push_back({id, left, job.subject, job.target, {}});
                break;
            case Kind::stat:
                jobs.statUpgradeJobs.push_back(
                    {id, left, job.subject, job.target, static_cast<wire::StatType>(job.statType), {}});
        }
    }

    wire::UserMilitarySnapshot& military = all.military.edit();
    military.remainingDurationToRest = whole(my_.rest);
    military.ownedHeroes = my_.ownedHeroes;
    military.hiredHeroes = my_.hiredHeroes;
    military.activeHeroId = my_.activeHero;
    military.slotsOfActiveHero = slotsOfActiveHero();
    military.heroStats = statSnapshots(my_.heroStats);
    military.troopStats = statSnapshots(my_.troopStats);
    military.spellStats = statSnapshots(my_.spellStats);
    military.abilityStats = statSnapshots(my_.abilityStats);

    all.commons.edit().gem = my_.gems;
    for (const auto& [kind, id] : std::exchange(my_.newFeatures, {}))
        all.commons.edit().newFeatureEvents.push_back({static_cast<wire::NewFeatureType>(kind), id, {}});

    wire::UserScoresSnapshot& scores = all.scores.edit();
    scores.cumulativeXP = my_.experience;
    scores.currentXP = my_.experienceInLevel;
    scores.level = my_.level;
    scores.requiredXpAmountBetweenLevels = Experience::neededAt(my_.level);
    scores.fame = my_.fame;
    scores.star = my_.stars;
    scores.dailyAvailableHardCurrencyFromBattles = 0;
    scores.titleId = titleId();

    if (!my_.tutorial.empty()) all.tutorial.edit().tutorialProgress = my_.tutorial;
    all.items.edit().battleProtectionRemainingDuration = whole(my_.protection);

    wire::UserAchievementsSnapshot& achievements = all.achievements.edit();
    achievements.completedAchievements = my_.claimed;
    for (const auto& [family, progress] : my_.achievements)
        if (const AchievementTypeDIO* achievement = rules_.getAchievement(progress.id)) {
            achievements.achievements.push_back(achievementSnapshot(family));
            if (progress.progress >= achievement->maxProgress)
                achievements.unclaimedAchievements.push_back(progress.id);
        }

    wire::UserBasicsSnapshot& basics = all.basics.edit();
    basics.userId = my_.id;
    basics.registrationTime = whole(my_.registered);
    basics.name = my_.name;
    basics.tutorialCompleted = my_.tutorialCompleted;
    return all;
}

wire::HeroSlotsSnapshot Player::slotsOfActiveHero() const {
    wire::HeroSlotsSnapshot snapshot;
    snapshot.heroId = my_.activeHero;
    const auto found = my_.slots.find(my_.activeHero);
    if (found == my_.slots.end()) return snapshot;
    for (std::size_t i = 0; i < found->second.size(); ++i)
        snapshot.slots.push_back({static_cast<int>(i),
                                  static_cast<wire::HeroSlotType>(found->second[i].type),
                                  found->second[i].id,
                                  {}});
    return snapshot;
}

int Player::titleId() const {
    const TitleTypeDIO* best = nullptr;
    for (const TitleTypeDIO* title : rules_.titleVector())
        if (!best || (title->requiredFame <= my_.fame && title->requiredFame > best->requiredFame))
            best = title;
    return best ? best->id : 0;
}

// --- Time

double Player::nextEvent() const {
    double next = std::numeric_limits<double>::infinity();
    for (const CityJob& job : my_.jobs) next = std::min(next, my_.asOf + job.remaining);
    return next;
}

// From one job's end to the next, since a finished mine digs faster from that moment on.
void Player::passTime(double now) {
    my_.asOf = std::min(my_.asOf, now);  // a clock that was set back must not hold up the jobs
    while (now > my_.asOf) {
        const double step = std::min(now, nextEvent()) - my_.asOf;
        makeOre(step);
        shorten(step);
        my_.asOf += step;
        while (CityJob* job = due()) complete(take(*job));
    }
}
CityJob* Player::due() {
    const auto found = std::find_if(my_.jobs.begin(), my_.jobs.end(),
                                    [](const CityJob& job) { return job.remaining < 0.5; });
    return found == my_.jobs.end() ? nullptr : &*found;
}

void Player::shorten(double milliseconds) {
    for (CityJob& job : my_.jobs) job.remaining = std::max(0.0, job.remaining - milliseconds);
    my_.rest = std::max(0.0, my_.rest - milliseconds);
    my_.protection = std::max(0.0, my_.protection - milliseconds);
}

void Player::makeOre(double milliseconds) {
    const BuildingTypeDIO* mine = rules_.getBuilding(BuildingTypeInfo::RESOURCE_PRODUCER);
    for (CityBuilding& building : my_.buildings) {
        if (!mine || building.typeId != mine->id || building.level < 1) continue;
        const auto& values = mine->buildingSpecificInfo;
        const double perHour = values[BuildingValue::PRODUCTION_AMOUNTS_PER_HOUR_PER_LEVEL][building.level];
        const double room = values[BuildingValue::PRODUCER_STORAGE_CAPACITIES_PER_LEVEL][building.level];
        if (building.stock < room)
            building.stock = std::min(room, building.stock + perHour * milliseconds / 3'600'000);
    }
}

// --- Jobs

CityJob* Player::running(Kind kind, int subject, int target, int statType) {
    for (CityJob& job : my_.jobs)
        if (job.kind == kind && (subject == any || job.subject == subject) &&
            (target == any || job.target == target) && (statType == any || job.statType == statType))
            return &job;
    return nullptr;
}

CityJob Player::take(CityJob& job) {
    const CityJob taken = job;
    my_.jobs.erase(my_.jobs.begin() + (&job - my_.jobs.data()));
    return taken;
}

CityJob* Player::inTheWayOf(const CityJob& job) {
    const auto found = std::find_if(my_.jobs.begin(), my_.jobs.end(), [&](const CityJob& other) {
        if (other.kind != job.kind) return false;
        if (job.kind == Kind::towerClass) return other.subject == job.subject;
        return job.kind != Kind::stat || homeOf(other.statType) == homeOf(job.statType);
    });
    return found == my_.jobs.end() ? nullptr : &*found;
}

Player::Result Player::begin(CityJob job, double seconds, bool topOff, bool finishOngoing,
                             Result ifOccupied) {
    CityJob* const inTheWay = inTheWayOf(job);
    if (inTheWay && !finishOngoing) return ifOccupied;

    int gems = inTheWay ? StoreUtil::timeToHardCurrency(inTheWay->remaining / 1000) : 0;
    const double missing = std::max(0.0, job.price - std::floor(my_.gold));
    if (missing > 0 && !topOff) return ResultCodes::INSUFFICIENT_RESOURCES;
    gems += StoreUtil::resourceToHardCurrency(missing);
    if (gems > my_.gems) return ResultCodes::INSUFFICIENT_GEMS;

    if (inTheWay) complete(take(*inTheWay));
    my_.gold -= job.price - missing;
    my_.gems -= gems;
    tellGold();
    if (gems > 0) tellGems();
    job.remaining = seconds * 1000;
    my_.jobs.push_back(job);
    return success;
}

Player::Result Player::finish(CityJob* job, Result ifMissing) {
    if (!job) return ifMissing;
    const int gems = StoreUtil::timeToHardCurrency(job->remaining / 1000);
    if (gems > my_.gems) return ResultCodes::INSUFFICIENT_GEMS;
    my_.gems -= gems;
    tellGems();
    complete(take(*job));
    return success;
}

Player::Result Player::cancel(CityJob* job, Result ifMissing) {
    if (!job) return ifMissing;
    my_.gold =
        std::max(my_.gold, std::min(goldCapacity(), my_.gold + std::floor(take(*job).price * refundedPart)));
    tellGold();
    return success;
}

void Player::complete(const CityJob& job) {
    using wire::UpgradeEventType;
    switch (job.kind) {
        case Kind::building:
            return completeBuilding(job);
        case Kind::towerClass: {
            CityBuilding* tower = find(job.subject);
            if (!tower) return;
            tower->towerClass = job.target;
            wire::TowerClassChangedEventNotification notice;
            notice.instanceId = job.subject;
            notice.towerClassId = job.target;
            tell(MessageTypes::TYPE_TOWER_CLASS_CHANGED_EVENT_NOTIFICATION, notice);
            return advance(wire::AchievementFamilyType::BRIGHT_INVENTOR, 1);
        }
        case Kind::spell: {
            wire::SpellUpgradeEventNotification notice;
            notice.spellId = job.subject;
            notice.level = job.target;
            notice.type = UpgradeEventType::COMPLETED;
            return tell(MessageTypes::TYPE_SPELL_UPGRADE_EVENT_NOTIFICATION, notice);
        }
        case Kind::troop: {
            wire::TroopTrainingEventNotification notice;
            notice.troopId = job.subject;
            notice.level = job.target;
            notice.type = UpgradeEventType::COMPLETED;
            return tell(MessageTypes::TYPE_TROOP_TRAINING_EVENT_NOTIFICATION, notice);
        }
        case Kind::stat: {
            StatLevels* stats = statsOf(job.statType, job.subject);
            if (!stats) return;
            const int level = ++(*stats)[job.target];
            tellStat(job.statType, job.subject, job.target, UpgradeEventType::COMPLETED, level, 0);
            return advance(job.statType == StatOwnerType::SPELL ? wire::AchievementFamilyType::MYSTIC
                           : job.statType == StatOwnerType::TROOP
                               ? wire::AchievementFamilyType::DRILL_SERGEANT
                               : wire::AchievementFamilyType::SCHOLAR,
                           1);
        }
    }
}

void Player::completeBuilding(const CityJob& job) {
    CityBuilding* building = find(job.subject);
    const BuildingTypeDIO* type = building ? rules_.getBuilding(building->typeId) : nullptr;
    if (!type) return;
    building->level = job.target;
    // The building first: what it brings flies to the screen from where it stands.
    tellConstruction(*building, wire::UpgradeEventType::COMPLETED, 0);
    gainExperience(Experience::forWork(type->upgradeDurationsPerLevel[job.target]), building->instanceId);
    openWhatALevelBrings(*building);
    advance(wire::AchievementFamilyType::EPIC_BUILDER, 1);
}

// --- The city

CityBuilding* Player::find(int instanceId) {
    const auto found =
        std::find_if(my_.buildings.begin(), my_.buildings.end(),
                     [=](const CityBuilding& building) { return building.instanceId == instanceId; });
    return found == my_.buildings.end() ? nullptr : &*found;
}
int Player::highestLevelOf(int typeId) const {
    int level = 0;
    for (const CityBuilding& building : my_.buildings)
        if (building.typeId == typeId) level = std::max(level, building.level);
    return level;
}
int Player::countOf(int typeId) const {
    return static_cast<int>(
        std::count_if(my_.buildings.begin(), my_.buildings.end(),
                      [=](const CityBuilding& building) { return building.typeId == typeId; }));
}
bool Player::meets(const Prerequisites& prerequisites) const {
    return std::all_of(prerequisites.begin(), prerequisites.end(), [this](const PrerequisiteDIO& needed) {
        return highestLevelOf(needed.id) >= needed.level;
    });
}

// Each list of the type that holds something allows one building. Those that stand already have used theirs.
bool Player::mayBuildAnother(const BuildingTypeDIO& type) const {
    int standing = countOf(type.id);
    for (const Prerequisites& entry : type.buildingPrerequisitesPerInstance) {
        if (entry.empty()) continue;
        if (standing-- > 0) continue;
        return meets(entry) &&
               (type.buildingPrerequisitesPerLevel.empty() || meets(type.buildingPrerequisitesPerLevel[0]));
    }
    return false;
}

// Buildings keep a cell between them; a trap may lie close to anything, but not below it.
Player::Result Player::checkPlace(int instanceId, const BuildingTypeDIO& type, int x, int y) const {
    const int size = type.baseSize;
    const int last = cityEdge - size + 1;
    if (x < -cityEdge || y < -cityEdge || x > last || y > last)
        return ResultCodes::CONST_AREA_NOT_WITHIN_CITY;
    for (const CityBuilding& other : my_.buildings) {
        const BuildingTypeDIO* otherType = rules_.getBuilding(other.typeId);
        if (other.instanceId == instanceId || !otherType) continue;
        const int gap = isTrap(type.id) || isTrap(other.typeId) ? 0 : 1;
        const int otherSize = otherType->baseSize;
        if (x < other.x + otherSize + gap && other.x < x + size + gap && y < other.y + otherSize + gap &&
            other.y < y + size + gap)
            return ResultCodes::CONST_AREA_ALREADY_OCCUPIED;
    }
    return success;
}

double Player::goldCapacity() const {
    double capacity = 0;
    for (const CityBuilding& building : my_.buildings) {
        if (building.typeId != BuildingTypeInfo::CITY_CENTER &&
            building.typeId != BuildingTypeInfo::STOCKPILE)
            continue;
        if (const BuildingTypeDIO* type = rules_.getBuilding(building.typeId))
            capacity +=
                type->buildingSpecificInfo[BuildingValue::RESOURCE_STORAGE_CAPACITIES][building.level];
    }
    return capacity;
}

Player::Result Player::construct(const wire::ConstructBuildingMessage& wish) {
    const BuildingTypeDIO* type = rules_.getBuilding(*wish.typeId);
    if (!type || type->buildMenuCategory == BuildMenuCategory::UNKNOWN)
        return ResultCodes::CONST_NO_SUCH_BUILDING;
    if (countOf(type->id) >= type->maxInstances)
        return ResultCodes::CONST_MAX_INSTANCE_CAPACITY_ALREADY_REACHED;
    if (!mayBuildAnother(*type)) return ResultCodes::CONST_BUILDING_PREREQUISITES_PER_INSTANCE_NOT_OK;
    if (!wish.position) return ResultCodes::CONST_AREA_NOT_WITHIN_CITY;
    if (const Result place = checkPlace(0, *type, wish.position->x, wish.position->y); place != success)
        return place;
    const std::optional<double> price = type->resourceCosts.exactly(1);
    if (!price) return ResultCodes::CONST_NO_SUCH_BUILDING;

    CityBuilding building;
    for (const CityBuilding& other : my_.buildings)
        building.instanceId = std::max(building.instanceId, other.instanceId);
    ++building.instanceId;
    building.typeId = type->id;
    building.x = wish.position->x;
    building.y = wish.position->y;
    if (type->id == BuildingTypeInfo::TOWER) building.towerClass = TowerTypeInfo::LONG_BOW;

    const double seconds = type->upgradeDurationsPerLevel[1];
    const Result result =
        begin({.kind = Kind::building, .subject = building.instanceId, .target = 1, .price = *price}, seconds,
              *wish.topOffResources, *wish.finishOngoingJob, ResultCodes::CONST_ONGOING_JOB_EXISTS);
    if (result != success) return result;
    my_.buildings.push_back(building);
    tellConstruction(building, wire::UpgradeEventType::UPGRADE_STARTED, seconds * 1000);
    return success;
}

Player::Result Player::upgrade(const wire::UpgradeBuildingMessage& wish) {
    CityBuilding* building = find(*wish.instanceId);
    const BuildingTypeDIO* type = building ? rules_.getBuilding(building->typeId) : nullptr;
    if (!type) return ResultCodes::CONST_NO_SUCH_BUILDING;
    if (running(Kind::building, building->instanceId)) return ResultCodes::CONST_ONGOING_JOB_EXISTS;
    const int next = building->level + 1;
    const std::optional<double> price = type->resourceCosts.exactly(next);
    if (next > type->maxLevel || !price) return ResultCodes::CONST_BUILDING_ALREADY_AT_MAX_LEVEL;
    const auto& perLevel = type->buildingPrerequisitesPerLevel;
    if (next < static_cast<int>(perLevel.size()) && !meets(perLevel[static_cast<std::size_t>(next)]))
        return ResultCodes::CONST_BUILDING_PREREQUISITES_PER_LEVEL_NOT_OK;
    const auto& values = type->buildingSpecificInfo;
    if (values.has(BuildingValue::REQUIRED_USER_LEVEL_PER_LEVEL) &&
        my_.level < values[BuildingValue::REQUIRED_USER_LEVEL_PER_LEVEL][next])
        return ResultCodes::CONST_BUILDING_PREREQUISITES_PER_LEVEL_NOT_OK;

    const double seconds = type->upgradeDurationsPerLevel[next];
    const Result result =
        begin({.kind = Kind::building, .subject = building->instanceId, .target = next, .price = *price},
              seconds, *wish.topOffResources, *wish.finishOngoingJob, ResultCodes::CONST_ONGOING_JOB_EXISTS);
    if (result == success)
        tellConstruction(*building, wire::UpgradeEventType::UPGRADE_STARTED, seconds * 1000);
    return result;
}

Player::Result Player::finishConstruction(int instanceId) {
    return finish(running(Kind::building, instanceId), ResultCodes::CONST_JOB_DOES_NOT_EXIST);
}
Player::Result Player::cancelConstruction(int instanceId) {
    const Result result = cancel(running(Kind::building, instanceId), ResultCodes::CONST_JOB_DOES_NOT_EXIST);
    if (result == success)
        std::erase_if(my_.buildings,
                      [=](const CityBuilding& b) { return b.instanceId == instanceId && b.level == 0; });
    return result;
}

Player::Result Player::move(int instanceId, const wire::ParcelPosition& to) {
    CityBuilding* building = find(instanceId);
    const BuildingTypeDIO* type = building ? rules_.getBuilding(building->typeId) : nullptr;
    if (!type) return ResultCodes::CONST_NO_SUCH_BUILDING;
    const Result place = checkPlace(instanceId, *type, to.x, to.y);
    if (place != success) return place;
    building->x = to.x;
    building->y = to.y;
    return success;
}

Player::Result Player::harvest(int instanceId) {
    CityBuilding* mine = find(instanceId);
    if (!mine || mine->typeId != BuildingTypeInfo::RESOURCE_PRODUCER)
        return ResultCodes::CONST_NO_SUCH_BUILDING;
    const double room = goldCapacity() - my_.gold;
    if (room <= 0) return ResultCodes::CONST_RESOURCE_CAPACITY_NOT_ENOUGH;
    const double moved = std::floor(std::min(mine->stock, room));
    mine->stock -= moved;
    my_.gold += moved;

    wire::ResourcesHarvestedEventNotification notice;
    notice.stocksByInstanceId.push_back({instanceId, static_cast<std::int64_t>(mine->stock), {}});
    tell(MessageTypes::TYPE_RESOURCES_HARVESTED_EVENT_NOTIFICATION, notice);
    tellGold();
    advance(wire::AchievementFamilyType::MASTER_MINER, static_cast<int>(moved));
    return success;
}

Player::Result Player::changeTowerClass(const wire::ChangeTowerClassMessage& wish) {
    CityBuilding* tower = find(*wish.instanceId);
    const TowerTypeDIO* wanted = rules_.getTowerType(*wish.towerClassId);
    if (!tower || tower->typeId != BuildingTypeInfo::TOWER) return ResultCodes::CONST_NO_SUCH_BUILDING;
    if (!wanted || wanted->id == tower->towerClass) return ResultCodes::CONST_NO_SUCH_TOWER_CLASS;
    if (!meets(wanted->buildingPrerequisites))
        return ResultCodes::CONST_BUILDING_PREREQUISITES_PER_LEVEL_NOT_OK;
    const auto& values = rules_.getBuilding(tower->typeId)->buildingSpecificInfo;
    const double seconds = values[BuildingValue::CHANGE_TOWER_CLASS_DURATIONS][tower->level];
    const double price = values[BuildingValue::CHANGE_TOWER_CLASS_COSTS][tower->level];
    const Result result =
        begin({.kind = Kind::towerClass, .subject = tower->instanceId, .target = wanted->id, .price = price},
              seconds, *wish.topOffResources, false, ResultCodes::CONST_ONGOING_JOB_EXISTS);
    if (result != success) return result;
    wire::TowerClassChangeStartedEventNotification notice;
    notice.instanceId = tower->instanceId;
    notice.towerClassId = wanted->id;
    notice.remainingDuration = whole(seconds * 1000);
    tell(MessageTypes::TYPE_TOWER_CLASS_CHANGE_STARTED_EVENT_NOTIFICATION, notice);
    return success;
}
Player::Result Player::finishTowerClass(int instanceId) {
    return finish(running(Kind::towerClass, instanceId), ResultCodes::CONST_JOB_DOES_NOT_EXIST);
}
Player::Result Player::cancelTowerClass(int instanceId) {
    const Result result =
        cancel(running(Kind::towerClass, instanceId), ResultCodes::CONST_JOB_DOES_NOT_EXIST);
    if (result != success) return result;
    wire::TowerClassChangeCanceledEventNotification notice;
    notice.instanceId = instanceId;
    tell(MessageTypes::TYPE_TOWER_CLASS_CHANGE_CANCELED_EVENT_NOTIFICATION, notice);
    return success;
}

// --- The army

StatLevels* Player::statsOf(int statType, int unitId) {
    std::map<int, StatLevels>* units[] = {&my_.spellStats, &my_.troopStats, &my_.abilityStats,
                                          &my_.heroStats};
    if (statType < 0 || statType > StatOwnerType::HERO) return nullptr;
    const auto found = units[statType]->find(unitId);
    return found == units[statType]->end() ? nullptr : &found->second;
}

Player::Result Player::upgradeStat(const wire::UpgradeStatMessage& wish) {
    const int statType = static_cast<int>(*wish.statType), unitId = *wish.unitId, statId = *wish.statId;
    const StatLevels* stats = statsOf(statType, unitId);
    const BaseStatDIO* stat = rules_.getStat(statType, statId);
    if (!stats || !stat || !stats->contains(statId)) return ResultCodes::NO_SUCH_STAT;
    const int next = stats->at(statId) + 1;
    const std::optional<double> price = stat->upgradeCostsPerLevel.exactly(next);
    if (next > stat->maxLevel || !price) return ResultCodes::STAT_ALREADY_AT_MAX_LEVEL;

    // Three levels of a stat for each level of the building that its owner belongs to.
    if (next > 3 * highestLevelOf(homeOf(statType))) return ResultCodes::STAT_UPGRADE_PREREQUISITES_NOT_OK;

    const double seconds = stat->upgradeDurationPerLevelInSecs[next];
    const Result result = begin(
        {.kind = Kind::stat, .subject = unitId, .target = statId, .statType = statType, .price = *price},
        seconds, *wish.topOffResources, *wish.finishOngoingJob, ResultCodes::STAT_ONGOING_JOB_EXISTS);
    if (result == success)
        tellStat(statType, unitId, statId, wire::UpgradeEventType::UPGRADE_STARTED, next, seconds * 1000);
    return result;
}
Player::Result Player::finishStat(int statType, int unitId, int statId) {
    return finish(running(Kind::stat, unitId, statId, statType), ResultCodes::STAT_UPG_JOB_DOES_NOT_EXIST);
}

Player::Result Player::trainTroop(int troopId, bool topOff) {
    const TroopTypeDIO* troop = rules_.getTroop(troopId);
    if (!troop) return ResultCodes::NO_SUCH_TROOP;
    if (!my_.troopStats.contains(troopId)) return ResultCodes::TROOP_NOT_UNLOCKED;
    const int next = highestLevelOf(BuildingTypeInfo::TROOP_ACADEMY) + 1;
    const std::optional<double> price = troop->trainingCostsPerLevel.exactly(next);
    if (next > troop->maxLevel || !price) return ResultCodes::TROOP_ALREADY_AT_MAX_LEVEL;
    const double seconds = troop->trainingDurationPerLevelInSecs[next];
    const Result result = begin({.kind = Kind::troop, .subject = troopId, .target = next, .price = *price},
                                seconds, topOff, false, ResultCodes::CONST_ONGOING_JOB_EXISTS);
    if (result != success) return result;
    wire::TroopTrainingEventNotification notice;
    notice.troopId = troopId;
    notice.level = next;
    notice.remainingDuration = whole(seconds * 1000);
    notice.type = wire::UpgradeEventType::UPGRADE_STARTED;
    tell(MessageTypes::TYPE_TROOP_TRAINING_EVENT_NOTIFICATION, notice);
    return success;
}
Player::Result Player::finishTroop(int troopId) {
    return finish(running(Kind::troop, troopId), ResultCodes::TROOP_TRN_JOB_DOES_NOT_EXIST);
}
Player::Result Player::cancelTroop(int troopId) {
    return cancel(running(Kind::troop, troopId), ResultCodes::TROOP_TRN_JOB_DOES_NOT_EXIST);
}

Player::Result Player::upgradeSpell(int spellId, bool topOff) {
    const SpellTypeDIO* spell = rules_.getSpell(spellId);
    if (!spell) return ResultCodes::NO_SUCH_SPELL;
    if (!my_.spellStats.contains(spellId)) return ResultCodes::SPELL_NOT_UNLOCKED;
    const int next = highestLevelOf(BuildingTypeInfo::SPELL_FACTORY) + 1;
    const std::optional<double> price = spell->upgradeCostsPerLevel.exactly(next);
    if (next > spell->maxLevel || !price) return ResultCodes::SPELL_ALREADY_AT_MAX_LEVEL;
    const double seconds = spell->upgradeDurationPerLevelInSecs[next];
    const Result result = begin({.kind = Kind::spell, .subject = spellId, .target = next, .price = *price},
                                seconds, topOff, false, ResultCodes::CONST_ONGOING_JOB_EXISTS);
    if (result != success) return result;
    wire::SpellUpgradeEventNotification notice;
    notice.spellId = spellId;
    notice.level = next;
    notice.remainingDuration = whole(seconds * 1000);
    notice.type = wire::UpgradeEventType::UPGRADE_STARTED;
    tell(MessageTypes::TYPE_SPELL_UPGRADE_EVENT_NOTIFICATION, notice);
    return success;
}
Player::Result Player::finishSpell(int spellId) {
    return finish(running(Kind::spell, spellId), ResultCodes::SPELL_UPG_JOB_DOES_NOT_EXIST);
}
Player::Result Player::cancelSpell(int spellId) {
    return cancel(running(Kind::spell, spellId), ResultCodes::SPELL_UPG_JOB_DOES_NOT_EXIST);
}

Player::Result Player::unlockHero(int heroId, bool isHiring) {
    const HeroTypeDIO* hero = rules_.getHero(heroId);
    if (!hero || !hero->available) return ResultCodes::NO_SUCH_HERO;
    const auto has = [=](const std::vector<int>& heroes) {
        return std::count(heroes.begin(), heroes.end(), heroId) > 0;
    };
    if (has(my_.ownedHeroes) || (isHiring && has(my_.hiredHeroes))) return ResultCodes::HERO_ALREADY_UNLOCKED;
    const int gems = isHiring ? hero->requiredHardCurrencyToHire : hero->requiredHardCurrencyToUnlock;
    if (gems > my_.gems) return ResultCodes::INSUFFICIENT_GEMS;
    my_.gems -= gems;
    tellGems();
    std::erase(my_.hiredHeroes, heroId);
    (isHiring ? my_.hiredHeroes : my_.ownedHeroes).push_back(heroId);
    my_.slots[heroId].resize(3);
    for (const int stat : rules_.getAvailableHeroStats()) my_.heroStats[heroId].try_emplace(stat, 1);
    for (const HeroAbilityTypeDIO* ability : hero->abilities)
        my_.abilityStats.try_emplace(ability->id, beginnerStats(ability->stats));
    return success;
}

Player::Result Player::activateHero(int heroId) {
    const auto has = [=](const std::vector<int>& heroes) {
        return std::count(heroes.begin(), heroes.end(), heroId) > 0;
    };
    if (!has(my_.ownedHeroes) && !has(my_.hiredHeroes)) return ResultCodes::HERO_NOT_UNLOCKED;
    if (my_.activeHero == heroId) return ResultCodes::HERO_ALREADY_ACTIVATED;
    my_.activeHero = heroId;
    wire::HeroActivatedEventNotification notice;
    notice.heroId = heroId;
    notice.snapshot = slotsOfActiveHero();
    tell(MessageTypes::TYPE_HERO_ACTIVATED_EVENT_NOTIFICATION, notice);
    return success;
}

Player::Result Player::changeHeroSlot(const wire::HeroSlot& wish, std::vector<wire::HeroSlot>& changed) {
    std::vector<SlotContent>& slots = my_.slots[my_.activeHero];
    const int index = *wish.index, type = static_cast<int>(*wish.slotType), id = *wish.id;
    if (index < 0 || index >= static_cast<int>(slots.size())) return ResultCodes::HERO_SLOT_INDEX_OVERFLOW;
    const bool exists = type == AbilityType::EMPTY ||
                        (type == AbilityType::TROOP && my_.troopStats.contains(id)) ||
                        (type == AbilityType::SPELL && my_.spellStats.contains(id));
    if (!exists)
        return type == AbilityType::SPELL ? ResultCodes::SPELL_NOT_UNLOCKED : ResultCodes::TROOP_NOT_UNLOCKED;

    const auto set = [&](int at, SlotContent content) {
        slots[static_cast<std::size_t>(at)] = content;
        changed.push_back({at, static_cast<wire::HeroSlotType>(content.type), content.id, {}});
    };
    for (int i = 0; i < static_cast<int>(slots.size()); ++i)
        if (i != index && type != AbilityType::EMPTY && slots[static_cast<std::size_t>(i)].type == type &&
            slots[static_cast<std::size_t>(i)].id == id)
            set(i, {});
    set(index, {type, type == AbilityType::EMPTY ? 0 : id});

    wire::HeroSlotsOfActiveHeroChangedEventNotification notice;
    notice.changedSlots = changed;
    tell(MessageTypes::TYPE_HERO_SLOTS_OF_ACTIVE_HERO_CHANGED_EVENT_NOTIFICATION, notice);
    return success;
}

Player::Result Player::restoreRest() {
    const int gems = StoreUtil::restRestoreCost(my_.rest);
    if (gems > my_.gems) return ResultCodes::INSUFFICIENT_GEMS;
    my_.gems -= gems;
    my_.rest = 0;
    tellGems();
    return success;
}

// --- The player

Player::Result Player::changeName(const std::string& name) {
    const std::string_view trimmed = trim(name);
    const int length = static_cast<int>(utf16Length(trimmed));
    if (length < rules_.playerNameMinCharacters() || length > rules_.playerNameMaxCharacters())
        return ResultCodes::NAME_LENGTH_NOT_OKAY;
    if (!isUtf8(trimmed)) return ResultCodes::NAME_INVOLVES_EMOJI;
    // Everything that takes two UTF-16 units is a symbol, not a letter of a language that the game speaks.
    for (const char byte : trimmed)
        if (static_cast<unsigned char>(byte) >= 0xF0) return ResultCodes::NAME_INVOLVES_EMOJI;
    my_.name = trimmed;
    return success;
}

void Player::gainExperience(int amount, int instanceId) {
    my_.experience += amount;
    my_.experienceInLevel += amount;
    const int before = my_.level;
    while (my_.experienceInLevel >= Experience::neededAt(my_.level))
        my_.experienceInLevel -= Experience::neededAt(my_.level++);

    wire::XPAmountChangedEventNotification notice;
    notice.xp = my_.experienceInLevel;
    notice.addedXpAmount = amount;
    notice.sourceBuildingInstanceId = instanceId;
    tell(MessageTypes::TYPE_XP_AMOUNT_CHANGED_EVENT_NOTIFICATION, notice);
    if (my_.level == before) return;
    wire::UserLevelIncreasedEventNotification level;
    level.newLevel = my_.level;
    level.requiredXpAmountBetweenLevels = Experience::neededAt(my_.level);
    tell(MessageTypes::TYPE_USER_LEVEL_INCREASED_EVENT_NOTIFICATION, level);
}

void Player::openFeature(wire::NewFeatureType kind, int id) {
    my_.newFeatures.emplace_back(static_cast<int>(kind), id);
    wire::NewFeatureUnlockedEventNotification notice;
    notice.snapshot = wire::NewFeatureEventSnapshot{kind, id, {}};
    tell(MessageTypes::TYPE_NEW_FEATURE_UNLOCKED_EVENT_NOTIFICATION, notice);
}

void Player::openWhatALevelBrings(const CityBuilding& building) {
    const auto announceStats = [&](int type, int unit, const StatLevels& stats) {
        for (const auto& [stat, level] : stats)
            tellStat(type, unit, stat, wire::UpgradeEventType::UNLOCKED, level, 0);
    };
    if (building.typeId == BuildingTypeInfo::TROOP_ACADEMY)
        for (const TroopTypeDIO* troop : rules_.getTroops()) {
            if (troop->requiredTroopAcademyLevelsPerLevel[1] > building.level ||
                my_.troopStats.contains(troop->id))
                continue;
            const StatLevels& stats = my_.troopStats[troop->id] = beginnerStats(*troop->stats);
            // The first troop of all takes the first place in battle by itself.
            std::vector<SlotContent>& slots = my_.slots[my_.activeHero];
            const auto isEmpty = [](const SlotContent& slot) { return slot.type == AbilityType::EMPTY; };
            if (!slots.empty() && std::all_of(slots.begin(), slots.end(), isEmpty)) {
                std::vector<wire::HeroSlot> changed;
                changeHeroSlot({0, wire::HeroSlotType(AbilityType::TROOP), troop->id, {}}, changed);
            }
            announceStats(StatOwnerType::TROOP, troop->id, stats);
            openFeature(wire::NewFeatureType::TROOP_UNLOCKED_FEATURE, troop->id);
        }
    if (building.typeId == BuildingTypeInfo::SPELL_FACTORY)
        for (const SpellTypeDIO* spell : rules_.getSpells()) {
            if (spell->requiredSpellFactoryLevelsPerLevel[1] > building.level ||
                my_.spellStats.contains(spell->id))
                continue;
            announceStats(StatOwnerType::SPELL, spell->id,
                          my_.spellStats[spell->id] = beginnerStats(*spell->stats));
            openFeature(wire::NewFeatureType::SPELL_UNLOCKED_FEATURE, spell->id);
        }
    if (building.typeId == BuildingTypeInfo::WORKSHOP)
        for (const TowerTypeDIO* tower : rules_.getTowerTypes())
            for (const PrerequisiteDIO& needed : tower->buildingPrerequisites)
                if (needed.id == building.typeId && needed.level == building.level)
                    openFeature(wire::NewFeatureType::TOWER_CLASS_UNLOCKED_FEATURE, tower->id);
}

// --- Achievements

wire::AchievementProgressSnapshot Player::achievementSnapshot(int family) const {
    const AchievementProgress& now = my_.achievements.at(family);
    return {now.id, static_cast<wire::AchievementFamilyType>(family), now.progress, {}};
}

void Player::advance(wire::AchievementFamilyType family, int amount) {
    const auto found = my_.achievements.find(static_cast<int>(family));
    if (found == my_.achievements.end() || found->second.id == 0 || amount <= 0) return;
    found->second.progress += amount;
    wire::AchievementProgressUpdatedEventNotification notice;
    notice.snapshot = achievementSnapshot(found->first);
    tell(MessageTypes::TYPE_ACHIEVEMENT_PROGRESS_UPDATED_EVENT_NOTIFICATION, notice);
}

Player::Result Player::claimAchievement(int achievementId) {
    const AchievementTypeDIO* achievement = rules_.getAchievement(achievementId);
    if (!achievement) return ResultCodes::NO_SUCH_ACHIEVEMENT;
    const auto found = my_.achievements.find(achievement->groupId);
    if (found == my_.achievements.end() || found->second.id != achievementId ||
        found->second.progress < achievement->maxProgress)
        return ResultCodes::ACH_PROGRESS_NOT_COMPLETE;
    AchievementProgress& now = found->second;

    for (const AchievementRewardDTO& reward : achievement->rewardVector) {
        if (reward.achievementRewardType == AchievementRewardType::ART_HARD_CURRENCY) {
            my_.gems += static_cast<std::int64_t>(reward.rewardAmount);
            tellGems();
        } else if (reward.achievementRewardType == AchievementRewardType::ART_SOFT_CURRENCY) {
            my_.gold += reward.rewardAmount;
            tellGold();
        }
    }
    my_.claimed.push_back(achievementId);
    now.id = 0;
    for (const AchievementTypeDIO* next : rules_.getAchievements())
        if (next->groupId == achievement->groupId && next->starLevel == achievement->starLevel + 1)
            now.id = next->id;
    if (now.id != 0) {
        wire::AchievementProgressUpdatedEventNotification notice;
        notice.snapshot = achievementSnapshot(achievement->groupId);
        tell(MessageTypes::TYPE_ACHIEVEMENT_PROGRESS_UPDATED_EVENT_NOTIFICATION, notice);
    }
    return success;
}
