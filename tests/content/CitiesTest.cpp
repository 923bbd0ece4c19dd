#include <gmock/gmock.h>

#include <map>
#include <set>

#include "GameFiles.h"
#include "data/BuildingTypeInfo.h"
#include "data/CityRules.h"

using namespace game_files;

namespace {

struct Building {
    int instance, type, level, x, y, towerClass;
};

struct City {
    int id = 0;
    std::vector<Building> buildings;
    Json properties;

    int levelOf(int type) const {
        int level = 0;
        for (const Building& building : buildings)
            if (building.type == type) level = std::max(level, building.level);
        return level;
    }
};

std::vector<City> cities() {
    std::vector<City> all;
    for (const Json& entry : read("NPC-Cities")) {
        City& city = all.emplace_back();
        city.id = entry.at("id");
        city.properties = Json::parse(entry.at("cityProperties").get<std::string>());
        for (const auto& [list, content] : entry.at("buildings").items())
            for (const Json& b : content.is_array() ? content : Json::array({content}))
                city.buildings.push_back({b.at("instanceId"), b.at("typeId"), b.at("level"),
                                          b.at("position").at("x"), b.at("position").at("y"),
                                          b.value("towerType", 0)});
    }
    return all;
}

bool isTrap(int type) {
    return type == BuildingTypeInfo::STUN_TRAP || type == BuildingTypeInfo::ENERGY_TRAP;
}

bool areTooClose(const Building& a, const Building& b) {
    const int gap = isTrap(a.type) || isTrap(b.type) ? 0 : 1;
    const int sizeA = rules().getBuilding(a.type)->baseSize, sizeB = rules().getBuilding(b.type)->baseSize;
    return a.x < b.x + sizeB + gap && b.x < a.x + sizeA + gap && a.y < b.y + sizeB + gap &&
           b.y < a.y + sizeA + gap;
}

}  // namespace

TEST(Cities, obeyTheRulesOfPlacement) {
    constexpr int edge = 18;
    for (const City& city : cities())
        for (const Building& building : city.buildings) {
            const int last = rules().getBuilding(building.type)->baseSize - 1;
            EXPECT_TRUE(std::min(building.x, building.y) >= -edge &&
                        std::max(building.x, building.y) + last <= edge)
                << "city " << city.id << ": building " << building.instance << " stands outside";
            for (const Building& other : city.buildings) {
                if (other.instance >= building.instance) continue;
                EXPECT_FALSE(areTooClose(building, other)) << "city " << city.id << ": " << building.instance
                                                           << " is too close to " << other.instance;
            }
        }
}

// Nobody should meet a city that they could not build themselves.
TEST(Cities, obeyTheRulesOfGrowth) {
    for (const City& city : cities()) {
        CityRules::Buildings buildings;
        std::map<int, int> counts;
        std::set<int> instances;
        for (const Building& building : city.buildings) {
            buildings.push_back({building.type, building.level});
            ++counts[building.type];
            instances.insert(building.instance);
        }
        EXPECT_EQ(instances.size(), city.buildings.size()) << "city " << city.id;
        EXPECT_EQ(counts[BuildingTypeInfo::CITY_CENTER], 1);

        for (const Building& building : city.buildings) {
            const auto& perLevel = rules().getBuilding(building.type)->buildingPrerequisitesPerLevel;
            ASSERT_TRUE(building.level >= 1 && building.level < static_cast<int>(perLevel.size()));
            for (int level = 1; level <= building.level; ++level)
                EXPECT_TRUE(CityRules::meets(buildings, perLevel[static_cast<std::size_t>(level)]))
                    << "city " << city.id << ": building " << building.instance << " of type "
                    << building.type << " may not have level " << level;
            if (building.type != BuildingTypeInfo::TOWER) continue;
            const TowerTypeDIO* tower = rules().getTowerType(building.towerClass);
            ASSERT_TRUE(tower) << "city " << city.id;
            EXPECT_TRUE(CityRules::meets(buildings, tower->buildingPrerequisites))
                << "city " << city.id << " has no workshop for class " << building.towerClass;
        }
        for (const auto& [type, count] : counts) {
            const auto& perInstance = rules().getBuilding(type)->buildingPrerequisitesPerInstance;
            if (perInstance.size() < 2) continue;  // not for sale
            ASSERT_LT(count, static_cast<int>(perInstance.size())) << "city " << city.id << " type " << type;
            EXPECT_TRUE(CityRules::meets(buildings, perInstance[static_cast<std::size_t>(count)]))
                << "city " << city.id << " has too many of type " << type;
        }
    }
}

TEST(Cities, growFromACampToFortresses) {
    const std::vector<City> all = cities();
    EXPECT_GE(all.size(), 30u);
    EXPECT_EQ(all.front().levelOf(BuildingTypeInfo::CITY_CENTER), 1);
    EXPECT_EQ(all.back().levelOf(BuildingTypeInfo::CITY_CENTER), 10);
    int before = 0;
    std::set<int> ids;
    for (const City& city : all) {
        ids.insert(city.id);
        EXPECT_GE(city.levelOf(BuildingTypeInfo::CITY_CENTER), before) << "city " << city.id;
        before = city.levelOf(BuildingTypeInfo::CITY_CENTER);
        EXPECT_GT(city.properties.at("totalAvailableLoot"), 0) << "city " << city.id;
        const int hero = city.properties.value("defendingHeroId", 0);
        EXPECT_TRUE(hero == 0 || rules().getHero(hero)) << "city " << city.id;
    }
    EXPECT_EQ(ids.size(), all.size());
}
