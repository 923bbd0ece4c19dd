/*
 * Turns one JSON entry of a city plan into a wire::CityLayout. readCityLayout() fills id, version
 * and properties, then passes the buildings to the templates above it, which read the fields
 * common to them and let a small lambda add what only one kind has. Instance, type, level and
 * position are required of every building and throw if absent, while a whole kind of building may
 * be absent.
 */
#include "state/ReadCityLayout.h"

#include "base/JsonRead.h"

namespace {

template <class Snapshot>
Snapshot building(const Json& json) {
    Snapshot snapshot;
    snapshot.instanceId = json.at("instanceId").get<int>();
    snapshot.typeId = json.at("typeId").get<int>();
    snapshot.level = json.at("level").get<int>();
    wire::ParcelPosition& position = snapshot.position.edit();
    position.x = json.at("position").at("x").get<int>();
    position.y = json.at("position").at("y").get<int>();
    return snapshot;
}

template <class Snapshot>
std::vector<Snapshot> buildings(const Json& plan, const char* kind, auto addRest) {
    std::vector<Snapshot> all;
    // On a const Json, operator[] must not be asked for a key that is not there, so contains()
    // comes first. A missing kind gives an empty vector.
    if (plan.contains(kind))
        for (const Json& json : plan[kind]) {
            all.push_back(building<Snapshot>(json));
            // Works on the element inside the vector. The reference serves for this call only,
            // since the next push_back may move the elements.
            addRest(all.back(), json);
        }
    return all;
}
template <class Snapshot>
std::vector<Snapshot> buildings(const Json& plan, const char* kind) {
    return buildings<Snapshot>(plan, kind, [](Snapshot&, const Json&) {});
}

}  // namespace

wire::CityLayout readCityLayout(int id, const Json& entry) {
    wire::CityLayout layout;
    layout.id = id;
    layout.version = jsonInt64(entry, "version");
    layout.cityProperties = entry.value("cityProperties", "");
    const Json& plan = entry.at("buildings");
    wire::UserConstructionsSnapshot& city = layout.buildings.edit();
    if (plan.contains("mainBuilding"))
        city.mainBuilding = building<wire::DefaultBuildingSnapshot>(plan["mainBuilding"]);
    // value() covers only an absent key: without "stock" the result is 0.0, but a stock of the
    // wrong type still throws.
    city.resourceProducers = buildings<wire::ResourceProducerSnapshot>(
        plan, "resourceProducers",
        [](auto& mine, const Json& json) { mine.stock = json.value("stock", 0.0); });
    city.resourceStorages = buildings<wire::DefaultBuildingSnapshot>(plan, "resourceStorages");
    city.towers = buildings<wire::TowerSnapshot>(
        plan, "towers", [](auto& tower, const Json& json) { tower.towerType = json.value("towerType", 0); });
    city.utilityBuildings = buildings<wire::DefaultBuildingSnapshot>(plan, "utilityBuildings");
    city.traps = buildings<wire::TrapSnapshot>(
        plan, "traps", [](auto& trap, const Json& json) { trap.rearmed = json.value("rearmed", false); });
    return layout;
}
