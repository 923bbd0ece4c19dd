#include "data/CityRules.h"

#include <algorithm>

#include "data/BuildingTypeInfo.h"
#include "data/DomainInfo.h"
#include "data/SpecificInfo.h"
#include "data/StatIdentity.h"
#include "data/StatMapUtil.h"
#include "data/TypeIds.h"

namespace {

using namespace CityRules;
using BuildingValue = BuildingSpecificInfoType;

void add(Requirements& all, const City& city, const Prerequisites& prerequisites) {
    for (const PrerequisiteDIO& needed : prerequisites)
        all.push_back({Need::building, meets(city.buildings, {needed}), needed.id, needed.level});
}

void addCapacity(Requirements& all, const City& city, double price, const DomainInfo& rules) {
    all.push_back(
        {Need::goldCapacity, goldCapacity(city.buildings, rules) >= price, BuildingTypeInfo::STOCKPILE});
}

void addBuilderAndGold(Requirements& all, const City& city, double price) {
    all.push_back({Need::freeBuilder, std::ranges::none_of(city.buildings, &Building::isWorkedOn)});
    all.push_back({Need::gold, city.gold >= price});
}

bool holds(const std::vector<int>& ids, int id) {
    return std::ranges::count(ids, id) > 0;
}

const Prerequisites& entryOf(const std::vector<Prerequisites>& lists, std::size_t index) {
    static const Prerequisites none;
    return index < lists.size() ? lists[index] : none;
}

}  // namespace

// --- Requirements

bool CityRules::canBegin(const Requirements& requirements) {
    return std::ranges::all_of(requirements, &Requirement::isMet);
}
std::optional<Requirement> CityRules::firstObstacle(const Requirements& requirements) {
    const auto found = std::ranges::find(requirements, false, &Requirement::isMet);
    if (found == requirements.end() || found->need >= Need::freeBuilder) return {};
    return *found;
}

Requirements CityRules::upgradeRequirements(const City& city, int instanceId, const DomainInfo& rules) {
    const auto building = std::ranges::find(city.buildings, instanceId, &Building::instanceId);
    if (building == city.buildings.end()) return {{Need::nextLevel, false}};
    const BuildingTypeDIO* type = rules.getBuilding(building->typeId);
    const bool isHighest = !type || building->level >= type->maxLevel;
    const int next = isHighest ? building->level : building->level + 1;
    const std::optional<double> price = isHighest ? std::nullopt : type->resourceCosts.exactly(next);
    Requirements all{{Need::idle, !building->isWorkedOn}, {Need::nextLevel, price.has_value()}};
    if (!price) return all;

    add(all, city, entryOf(type->buildingPrerequisitesPerLevel, static_cast<std::size_t>(next)));
    if (const SpecificInfo* level =
            type->buildingSpecificInfo.find(BuildingValue::REQUIRED_USER_LEVEL_PER_LEVEL)) {
        const int needed = static_cast<int>(level->value[next]);
        all.push_back({Need::playerLevel, city.playerLevel >= needed, 0, needed});
    }
    addCapacity(all, city, *price, rules);
    all.push_back({Need::lessonsOver, !holds(city.busySchools, type->id), type->id});
    addBuilderAndGold(all, city, *price);
    return all;
}

Requirements CityRules::constructionRequirements(const City& city, const BuildingTypeDIO& type,
                                                 const DomainInfo& rules) {
    const auto standing = std::ranges::count(city.buildings, type.id, &Building::typeId);
    // Each list that holds something allows one building. Without any list, nothing has to stand first.
    const auto& lists = type.buildingPrerequisitesPerInstance;
    std::vector<Prerequisites> sites;
    std::ranges::copy_if(lists, std::back_inserter(sites),
                         [](const Prerequisites& entry) { return !entry.empty(); });
    const std::optional<double> price = type.resourceCosts.exactly(1);
    const bool hasSite = standing < type.maxInstances && (lists.empty() || standing < std::ssize(sites)) &&
                         price && type.buildMenuCategory != BuildMenuCategory::UNKNOWN;
    Requirements all{{Need::site, hasSite, type.id}};
    if (!hasSite) return all;

    add(all, city, entryOf(type.buildingPrerequisitesPerLevel, 0));
    add(all, city, entryOf(sites, static_cast<std::size_t>(standing)));
    addCapacity(all, city, *price, rules);
    addBuilderAndGold(all, city, *price);
    return all;
}

Requirements CityRules::trainingRequirements(const City& city, const StatIdentity& stat, int level,
                                             const DomainInfo& rules) {
    const BaseStatDIO* type = rules.getStat(stat.ownerType, stat.statId);
    const int next = level + 1;
    const std::optional<double> price =
        type && next <= type->maxLevel ? type->upgradeCostsPerLevel.exactly(next) : std::nullopt;
    const PerLevel* values = StatMapUtil::getStatValues(rules, stat);
    const bool hasNext = price && values && !values->isSteady();
    Requirements all{{Need::nextLevel, hasNext}};
    if (!hasNext) return all;

    const int school = schoolOf(stat.ownerType), schoolLevel = highestLevelOf(city.buildings, school);
    if (school == BuildingTypeInfo::HALL_OF_HEROES) {
        const HeroAbilityTypeDIO* ability =
            stat.ownerType == StatOwnerType::HERO_ABILITY ? rules.getHeroAbility(stat.ownerId) : nullptr;
        all.push_back({Need::owner, std::ranges::any_of(city.ownHeroes, [&](int id) {
                           const HeroTypeDIO* hero = rules.getHero(id);
                           return ability ? hero && std::ranges::count(hero->abilities, ability) > 0
                                          : id == stat.ownerId;
                       })});
        if (ability)
            all.push_back({Need::building, schoolLevel >= ability->requiredHeroLevel, school,
                           ability->requiredHeroLevel});
    }
    const int neededLevel = (next + highestStat(1) - 1) / highestStat(1);
    all.push_back({Need::building, schoolLevel >= neededLevel, school, neededLevel});
    all.push_back({Need::freeSchool, !holds(city.busySchools, school), school});
    all.push_back({Need::gold, city.gold >= *price});
    return all;
}

// --- Buildings

bool CityRules::isTrap(int typeId) {
    return typeId == BuildingTypeInfo::STUN_TRAP || typeId == BuildingTypeInfo::ENERGY_TRAP;
}

int CityRules::highestLevelOf(const Buildings& city, int typeId) {
    int level = 0;
    for (const Building& building : city)
        if (building.typeId == typeId) level = std::max(level, building.level);
    return level;
}

bool CityRules::meets(const Buildings& city, const Prerequisites& prerequisites) {
    return std::ranges::all_of(prerequisites, [&](const PrerequisiteDIO& needed) {
        return highestLevelOf(city, needed.id) >= needed.level;
    });
}

// Those that stand have used the first lists.
int CityRules::allowedInstances(const Buildings& city, const BuildingTypeDIO& type) {
    auto unclaimed = std::ranges::count(city, type.id, &Building::typeId);
    const bool mayBePlaced = meets(city, entryOf(type.buildingPrerequisitesPerLevel, 0));
    int allowed = 0;
    for (const Prerequisites& entry : type.buildingPrerequisitesPerInstance) {
        if (entry.empty()) continue;
        if (unclaimed-- <= 0 && !(mayBePlaced && meets(city, entry))) break;
        ++allowed;
    }
    return allowed;
}

bool CityRules::isInCity(int x, int y, int baseSize) {
    const int last = cityExtent - baseSize + 1;
    return std::min(x, y) >= -cityExtent && std::max(x, y) <= last;
}

// Traps may lie close to anything, but not below it.
int CityRules::gapBetween(int typeId, int otherTypeId) {
    return isTrap(typeId) || isTrap(otherTypeId) ? 0 : 1;
}

CityRules::Place CityRules::checkPlace(const Buildings& city, const Building& building,
                                       const DomainInfo& rules) {
    const BuildingTypeDIO* type = rules.getBuilding(building.typeId);
    if (!type || !isInCity(building.x, building.y, type->baseSize)) return Place::outsideTheCity;
    for (const Building& other : city) {
        const BuildingTypeDIO* otherType = rules.getBuilding(other.typeId);
        if (other.instanceId == building.instanceId || !otherType) continue;
        const int gap = gapBetween(type->id, otherType->id);
        const auto overlap = [&](int from, int otherFrom) {
            return from < otherFrom + otherType->baseSize + gap && otherFrom < from + type->baseSize + gap;
        };
        if (overlap(building.x, other.x) && overlap(building.y, other.y)) return Place::occupied;
    }
    return Place::free;
}

// --- Gold

double CityRules::goldCapacity(const Buildings& city, const DomainInfo& rules) {
    double capacity = 0;
    for (const Building& building : city) {
        if (building.typeId != BuildingTypeInfo::CITY_CENTER &&
            building.typeId != BuildingTypeInfo::STOCKPILE)
            continue;
        if (const BuildingTypeDIO* type = rules.getBuilding(building.typeId))
            capacity +=
                type->buildingSpecificInfo[BuildingValue::RESOURCE_STORAGE_CAPACITIES][building.level];
    }
    return capacity;
}

double CityRules::dug(const BuildingTypeDIO& mine, int level, double stock, double milliseconds) {
    if (level < 1) return stock;
    const auto& values = mine.buildingSpecificInfo;
    const double perHour = values[BuildingValue::PRODUCTION_AMOUNTS_PER_HOUR_PER_LEVEL][level];
    const double room = values[BuildingValue::PRODUCER_STORAGE_CAPACITIES_PER_LEVEL][level];
    return std::max(stock, std::min(room, stock + perHour * milliseconds / 3'600'000));
}

// --- Learning

int CityRules::schoolOf(int ownerType) {
    switch (ownerType) {
        case StatOwnerType::SPELL:
            return BuildingTypeInfo::SPELL_FACTORY;
        case StatOwnerType::TROOP:
            return BuildingTypeInfo::TROOP_ACADEMY;
        default:
            return BuildingTypeInfo::HALL_OF_HEROES;
    }
}
