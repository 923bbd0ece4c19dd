#include "server/Player.h"

#include <algorithm>
#include <cmath>
#include <functional>
#include <iterator>
#include <limits>

#include "data/SpecificInfo.h"
#include "data/StoreUtil.h"
#include "data/TypeIds.h"
#include "server/Experience.h"
#include "wire/BuildingMessages.h"
#include "wire/ProgressMessages.h"
#include "wire/RankingMessages.h"
#include "wire/TrainingMessages.h"

// What a player does with buildings, from the wish to what a new level brings. The army, progress and the
// whole picture for the client have files of their own.

using wire::ResultCodes;
using wire::UpgradeEventType;
using Kind = CityJob::Kind;
using BuildingValue = BuildingSpecificInfoType;
using CityRules::Need;

namespace {

constexpr auto success = ResultCodes::RESULT_SUCCESS;
constexpr double refundedPart = 0.5;  // of the price of a job that is cancelled

}  // namespace

// --- Wishes

Player::Result Player::upgrade(const wire::UpgradeBuildingMessage& wish) {
    CityBuilding* building = find(*wish.instanceId);
    const BuildingTypeDIO* type = building ? rules_.getBuilding(building->typeId) : nullptr;
    if (!type) return ResultCodes::CONST_NO_SUCH_BUILDING;
    const Result allowed =
        codeOf(CityRules::upgradeRequirements(city(), building->instanceId, rules_),
               {{Need::building, ResultCodes::CONST_BUILDING_PREREQUISITES_PER_LEVEL_NOT_OK}});
    if (allowed != success) return allowed;

    const int next = building->level + 1;
    return begin({.kind = Kind::building,
                  .subject = building->instanceId,
                  .target = next,
                  .remaining = type->upgradeDurationsPerLevel[next] * 1000,
                  .price = type->resourceCosts[next]},
                 {*wish.topOffResources, *wish.finishOngoingJob}, ResultCodes::CONST_ONGOING_JOB_EXISTS);
}

Player::Result Player::construct(const wire::ConstructBuildingMessage& wish) {
    const BuildingTypeDIO* type = rules_.getBuilding(*wish.typeId);
    if (!type || type->buildMenuCategory == BuildMenuCategory::UNKNOWN)
        return ResultCodes::CONST_NO_SUCH_BUILDING;
    const Result allowed =
        codeOf(CityRules::constructionRequirements(city(), *type, rules_),
               {{Need::building, ResultCodes::CONST_BUILDING_PREREQUISITES_PER_INSTANCE_NOT_OK}});
    if (allowed != success) return allowed;
    if (!wish.position) return ResultCodes::CONST_AREA_NOT_WITHIN_CITY;
    if (const Result place = checkPlace(0, *type, *wish.position); place != success) return place;

    const int newest = std::ranges::max(my_.buildings, {}, &CityBuilding::instanceId).instanceId;
    my_.buildings.push_back(
        {.instanceId = newest + 1,
         .typeId = type->id,
         .x = wish.position->x,
         .y = wish.position->y,
         .towerClass = type->id == BuildingTypeInfo::TOWER ? TowerTypeInfo::LONG_BOW : 0});
    const Result result =
        begin({.kind = Kind::building,
               .subject = newest + 1,
               .target = 1,
               .remaining = type->upgradeDurationsPerLevel[1] * 1000,
               .price = type->resourceCosts[1]},
              {*wish.topOffResources, *wish.finishOngoingJob}, ResultCodes::CONST_ONGOING_JOB_EXISTS);
    if (result != success) my_.buildings.pop_back();
    return result;
}

Player::Result Player::changeTowerClass(const wire::ChangeTowerClassMessage& wish) {
    const CityBuilding* tower = find(*wish.instanceId);
    const TowerTypeDIO* wanted = rules_.getTowerType(*wish.towerClassId);
    if (!tower || tower->typeId != BuildingTypeInfo::TOWER) return ResultCodes::CONST_NO_SUCH_BUILDING;
    if (!wanted || wanted->id == tower->towerClass) return ResultCodes::CONST_NO_SUCH_TOWER_CLASS;
    if (tower->level == 0) return ResultCodes::CONST_ONGOING_JOB_EXISTS;  // it may yet be cancelled
    if (!CityRules::meets(city().buildings, wanted->buildingPrerequisites))
        return ResultCodes::CONST_BUILDING_PREREQUISITES_PER_LEVEL_NOT_OK;
    const auto& values = rules_.getBuilding(tower->typeId)->buildingSpecificInfo;
    return begin({.kind = Kind::towerClass,
                  .subject = tower->instanceId,
                  .target = wanted->id,
                  .remaining = values[BuildingValue::CHANGE_TOWER_CLASS_DURATIONS][tower->level] * 1000,
                  .price = values[BuildingValue::CHANGE_TOWER_CLASS_COSTS][tower->level]},
                 {*wish.topOffResources, false}, ResultCodes::CONST_ONGOING_JOB_EXISTS);
}

Player::Result Player::finishConstruction(int instanceId) {
    return finish(running(Kind::building, instanceId), ResultCodes::CONST_JOB_DOES_NOT_EXIST);
}
Player::Result Player::finishTowerClass(int instanceId) {
    return finish(running(Kind::towerClass, instanceId), ResultCodes::CONST_JOB_DOES_NOT_EXIST);
}
Player::Result Player::cancelConstruction(int instanceId) {
    const Result result = cancel(running(Kind::building, instanceId), ResultCodes::CONST_JOB_DOES_NOT_EXIST);
    if (result == success)
        std::erase_if(my_.buildings,
                      [=](const CityBuilding& b) { return b.instanceId == instanceId && b.level == 0; });
    return result;
}
Player::Result Player::cancelTowerClass(int instanceId) {
    const Result result =
        cancel(running(Kind::towerClass, instanceId), ResultCodes::CONST_JOB_DOES_NOT_EXIST);
    if (result != success) return result;
    wire::TowerClassChangeCanceledEventNotification notice;
    notice.instanceId = instanceId;
    tell(notice);
    return success;
}

Player::Result Player::move(int instanceId, const wire::ParcelPosition& to) {
    CityBuilding* building = find(instanceId);
    const BuildingTypeDIO* type = building ? rules_.getBuilding(building->typeId) : nullptr;
    if (!type) return ResultCodes::CONST_NO_SUCH_BUILDING;
    if (const Result place = checkPlace(instanceId, *type, to); place != success) return place;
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
    tell(notice);
    tellGold();
    advance(wire::AchievementFamilyType::MASTER_MINER, static_cast<int>(moved));
    return success;
}

// --- What stands

CityBuilding* Player::find(int instanceId) {
    const auto found = std::ranges::find(my_.buildings, instanceId, &CityBuilding::instanceId);
    return found == my_.buildings.end() ? nullptr : &*found;
}

// --- What the rules say

CityRules::Building Player::viewOf(const CityBuilding& building) const {
    const bool isWorkedOn = std::ranges::any_of(my_.jobs, [&](const CityJob& job) {
        return job.kind == Kind::building && job.subject == building.instanceId;
    });
    return {building.typeId, building.level, building.instanceId, building.x, building.y, isWorkedOn};
}
CityRules::City Player::city() const {
    CityRules::City city{.playerLevel = my_.level, .gold = my_.gold, .ownHeroes = my_.ownedHeroes};
    for (const CityBuilding& building : my_.buildings) city.buildings.push_back(viewOf(building));
    for (const CityJob& job : my_.jobs)
        if (job.kind == Kind::stat) city.busySchools.push_back(CityRules::schoolOf(job.statType));
    return city;
}

// What gems can buy off is begin()'s to settle.
Player::Result Player::codeOf(const CityRules::Requirements& requirements,
                              std::initializer_list<std::pair<Need, Result>> ownCodes) {
    const auto missing = CityRules::firstObstacle(requirements);
    if (!missing) return success;
    for (const auto& [need, code] : ownCodes)
        if (need == missing->need) return code;
    switch (missing->need) {
        case Need::idle:
            return ResultCodes::CONST_ONGOING_JOB_EXISTS;
        case Need::lessonsOver:
            return ResultCodes::STAT_ONGOING_JOB_EXISTS;
        case Need::nextLevel:
            return ResultCodes::CONST_BUILDING_ALREADY_AT_MAX_LEVEL;
        case Need::site:
            return ResultCodes::CONST_MAX_INSTANCE_CAPACITY_ALREADY_REACHED;
        case Need::goldCapacity:
            return ResultCodes::CONST_RESOURCE_CAPACITY_NOT_ENOUGH;
        case Need::owner:
            return ResultCodes::HERO_NOT_UNLOCKED;
        default:
            return ResultCodes::CONST_BUILDING_PREREQUISITES_PER_LEVEL_NOT_OK;
    }
}

Player::Result Player::checkPlace(int instanceId, const BuildingTypeDIO& type,
                                  const wire::ParcelPosition& at) const {
    const CityRules::Building there{.typeId = type.id, .instanceId = instanceId, .x = at.x, .y = at.y};
    switch (CityRules::checkPlace(city().buildings, there, rules_)) {
        case CityRules::Place::outsideTheCity:
            return ResultCodes::CONST_AREA_NOT_WITHIN_CITY;
        case CityRules::Place::occupied:
            return ResultCodes::CONST_AREA_ALREADY_OCCUPIED;
        default:
            return success;
    }
}

// --- Works

CityJob* Player::running(Kind kind, int subject, int target, int statType) {
    for (CityJob& job : my_.jobs)
        if (job.kind == kind && job.subject == subject && (target == any || job.target == target) &&
            (statType == any || job.statType == statType))
            return &job;
    return nullptr;
}

// There is one builder, and one place to learn for each kind of unit. Towers change their class by
// themselves.
CityJob* Player::inTheWayOf(const CityJob& job) {
    const auto found = std::ranges::find_if(my_.jobs, [&](const CityJob& other) {
        if (other.kind != job.kind) return false;
        if (job.kind == Kind::towerClass) return other.subject == job.subject;
        return job.kind != Kind::stat ||
               CityRules::schoolOf(other.statType) == CityRules::schoolOf(job.statType);
    });
    return found == my_.jobs.end() ? nullptr : &*found;
}

Player::Result Player::begin(const CityJob& job, const Payment& payment, Result ifOccupied) {
    CityJob* const inTheWay = inTheWayOf(job);
    if (inTheWay && !payment.finishOngoing) return ifOccupied;

    int gems = inTheWay ? StoreUtil::timeToHardCurrency(inTheWay->remaining / 1000) : 0;
    const double missing = std::max(0.0, job.price - std::floor(my_.gold));
    if (missing > 0 && !payment.topOff) return ResultCodes::INSUFFICIENT_RESOURCES;
    gems += StoreUtil::resourceToHardCurrency(missing);
    if (gems > my_.gems) return ResultCodes::INSUFFICIENT_GEMS;

    if (inTheWay) complete(take(*inTheWay));
    answerHere();
    my_.gold -= job.price - missing;
    my_.gems -= gems;
    tellGold();
    if (gems > 0) tellGems();
    my_.jobs.push_back(job);
    tellJob(job, UpgradeEventType::UPGRADE_STARTED);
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
    my_.gold += std::floor(take(*job).price * refundedPart);  // it was promised, however full the stores are
    tellGold();
    return success;
}

double Player::storeGold(double amount) {
    const double stored = std::clamp(goldCapacity() - my_.gold, 0.0, amount);
    my_.gold += stored;
    tellGold();
    return stored;
}

CityJob Player::take(CityJob& job) {
    const CityJob taken = job;
    my_.jobs.erase(my_.jobs.begin() + (&job - my_.jobs.data()));
    return taken;
}

// --- Time

double Player::nextEvent() const {
    double next = std::numeric_limits<double>::infinity();
    for (const CityJob& job : my_.jobs) next = std::min(next, my_.asOf + job.remaining);
    return next;
}

// From one job's end to the next, since a finished mine digs faster from that moment on.
void Player::passTime(double now) {
    my_.asOf = std::min(my_.asOf, now);              // a clock that was set back must not hold up the jobs
    my_.registered = std::min(my_.registered, now);  // nor protect the city until it has caught up
    while (now > my_.asOf) {
        const double step = std::min(now, nextEvent()) - my_.asOf;
        digGold(step);
        shorten(step);
        my_.asOf += step;
        while (CityJob* job = due()) complete(take(*job));
    }
}
CityJob* Player::due() {
    const auto found = std::ranges::find_if(my_.jobs, [](const CityJob& job) { return job.remaining < 0.5; });
    return found == my_.jobs.end() ? nullptr : &*found;
}

void Player::shorten(double milliseconds) {
    for (CityJob& job : my_.jobs) job.remaining = std::max(0.0, job.remaining - milliseconds);
    my_.rest = std::max(0.0, my_.rest - milliseconds);
    my_.protection = std::max(0.0, my_.protection - milliseconds);
}

void Player::digGold(double milliseconds) {
    const BuildingTypeDIO* mine = rules_.getBuilding(BuildingTypeInfo::RESOURCE_PRODUCER);
    for (CityBuilding& building : my_.buildings)
        if (mine && building.typeId == mine->id)
            building.stock = CityRules::dug(*mine, building.level, building.stock, milliseconds);
}

// --- The end of a work

void Player::complete(const CityJob& job) {
    using wire::AchievementFamilyType;
    if (job.kind == Kind::building) {
        if (CityBuilding* building = find(job.subject)) building->level = job.target;
    } else if (job.kind == Kind::towerClass) {
        if (CityBuilding* tower = find(job.subject)) tower->towerClass = job.target;
    } else if (job.kind == Kind::stat) {
        if (LevelByStat* stats = statsOf(job.statType, job.subject)) ++(*stats)[job.target];
    }
    // The building first: what it brings flies to the screen from where it stands.
    tellJob(job, UpgradeEventType::COMPLETED);

    if (job.kind == Kind::building) {
        if (const CityBuilding* building = find(job.subject)) enjoy(*building);
        advance(AchievementFamilyType::EPIC_BUILDER, 1);
    } else if (job.kind == Kind::towerClass) {
        advance(AchievementFamilyType::BRIGHT_INVENTOR, 1);
    } else if (job.kind == Kind::stat) {
        advance(job.statType == StatOwnerType::SPELL   ? AchievementFamilyType::MYSTIC
                : job.statType == StatOwnerType::TROOP ? AchievementFamilyType::DRILL_SERGEANT
                                                       : AchievementFamilyType::SCHOLAR,
                1);
    }
}

// What the new level of a building brings.
void Player::enjoy(const CityBuilding& building) {
    const BuildingTypeDIO* type = rules_.getBuilding(building.typeId);
    if (type && !CityRules::isTrap(type->id))
        gainExperience(Experience::forWork(type->upgradeDurationsPerLevel[building.level]),
                       building.instanceId);
    if (building.typeId == BuildingTypeInfo::TROOP_ACADEMY) welcomeTroops(building.level);
    if (building.typeId == BuildingTypeInfo::SPELL_FACTORY) discoverSpells(building.level);
    if (building.typeId == BuildingTypeInfo::HALL_OF_HEROES) equipGuests();
    if (building.typeId == BuildingTypeInfo::WORKSHOP)
        for (const TowerTypeDIO* tower : rules_.getTowerTypes())
            if (std::ranges::count(tower->buildingPrerequisites,
                                   PrerequisiteDIO{building.typeId, building.level}))
                openFeature(wire::NewFeatureType::TOWER_CLASS_UNLOCKED_FEATURE, tower->id);
}

// --- What the client is told of it

void Player::tellJob(const CityJob& job, UpgradeEventType event) {
    const bool begins = event == UpgradeEventType::UPGRADE_STARTED;
    const auto tellWith = [&](auto notice) {
        if (begins) notice.remainingDuration = std::llround(job.remaining);
        tell(notice, !begins);
    };
    switch (job.kind) {
        case Kind::building: {
            const CityBuilding* building = find(job.subject);
            if (!building) return;
            wire::ConstructionEventNotification notice;
            notice.instanceId = building->instanceId;
            notice.buildingId = building->typeId;
            notice.level = building->level;  // still the old one at the start
            notice.position = wire::ParcelPosition{building->x, building->y, {}};
            notice.eventType = event;
            return tellWith(notice);
        }
        case Kind::towerClass: {
            if (begins) {
                wire::TowerClassChangeStartedEventNotification notice;
                notice.instanceId = job.subject;
                notice.towerClassId = job.target;
                return tellWith(notice);
            }
            wire::TowerClassChangedEventNotification notice;
            notice.instanceId = job.subject;
            notice.towerClassId = job.target;
            return tell(notice, true);
        }
        case Kind::spell: {
            wire::SpellUpgradeEventNotification notice;
            notice.spellId = job.subject;
            notice.level = job.target;
            notice.type = event;
            return tellWith(notice);
        }
        case Kind::troop: {
            wire::TroopTrainingEventNotification notice;
            notice.troopId = job.subject;
            notice.level = job.target;
            notice.type = event;
            return tellWith(notice);
        }
        case Kind::stat: {
            const LevelByStat* stats = statsOf(job.statType, job.subject);
            if (!stats) return;
            auto notice = statNotice(job.statType, job.subject, job.target, stats->at(job.target) + begins);
            notice.upgradeEventType = event;
            return tellWith(notice);
        }
    }
}
void Player::tellGold() {
    wire::ResourceAmountsChangedEventNotification notice;
    notice.resources = goldAmount();
    tell(notice);
}
void Player::tellGems() {
    wire::HardCurrencyAmountChangedEventNotification notice;
    notice.amountOfHardCurrency = my_.gems;
    tell(notice);
}

std::vector<Notice> Player::takeNotices(std::optional<Notice> answer) {
    if (isAtHome_) {
        my_.newFeatures.clear();
        my_.raids = 0;
    }
    std::vector<Notice> all = std::exchange(notices_, {});
    if (answer) all.insert(all.begin() + static_cast<std::ptrdiff_t>(answerAt_), std::move(*answer));
    answerAt_ = 0;
    if (!isAtHome_) setNewsAside(all);  // their client would pass over them, or be closed before it tells
    return all;
}
void Player::setNewsAside() {
    setNewsAside(notices_);
    notices_.clear();
}
void Player::setNewsAside(std::vector<Notice>& notices) {
    for (const Notice& notice : notices)
        if (notice.isNews) my_.untoldWorks.emplace_back(static_cast<int>(notice.type), notice.data);
    std::erase_if(notices, std::mem_fn(&Notice::isNews));
}
void Player::takeNewsBack() {
    my_.untoldWorks.insert(my_.untoldWorks.begin(), toldWorks_.begin(), toldWorks_.end());
    my_.newFeatures.insert(my_.newFeatures.begin(), toldFeatures_.begin(), toldFeatures_.end());
}
