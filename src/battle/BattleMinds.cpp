/*
 * Chooses which mind steers a unit or a building, by looking up its id in constant tables of maker
 * functions. Units are found by id and side together, buildings by tower class or else by building
 * type. An id without a row gets no mind, and the caller receives null. To give somebody a mind,
 * add a row here.
 */
#include "battle/BattleMinds.h"

#include <algorithm>
#include <iterator>

#include "battle/ArcherAIBattle.h"
#include "battle/BladeAI.h"
#include "battle/DeathRayAIBattle.h"
#include "battle/DocAI.h"
#include "battle/FlamerTowerAIBattle.h"
#include "battle/FluxAIBattle.h"
#include "battle/GruntAI.h"
#include "battle/HammerAI.h"
#include "battle/KetheranAI.h"
#include "battle/QuakeTowerAIBattle.h"
#include "battle/RangerAI.h"
#include "battle/SeekerAI.h"
#include "battle/TrapAI.h"
#include "battle/ValkyrieAI.h"
#include "battle/ViperAIBattle.h"
#include "data/TypeIds.h"
#include "state/CityInfo.h"

namespace BattleMinds {
namespace {

// A plain function pointer, so that the tables can be constant and no mind is made before it is
// asked for.
template <class Base>
using Maker = std::shared_ptr<Base> (*)();
template <class Base, class Mind>
std::shared_ptr<Base> make() {
    return std::make_shared<Mind>();
}

struct UnitRow {
    int unitId;
    Side side;
    Maker<BaseUnitAI> make;
};
// A row holds for one side only. SEEKER has one for each of the two sides, while BLADE has just
// the guests' row, so asking for it as a host gives null.
constexpr UnitRow units[] = {
    {UnitType::SEEKER, SIDE_GUEST, make<BaseUnitAI, SeekerAI>},
    {UnitType::SEEKER, SIDE_HOST, make<BaseUnitAI, SeekerAI>},
    {UnitType::KETHERAN_DA_DORVALE, SIDE_GUEST, make<BaseUnitAI, KetheranAI>},
    {UnitType::KETHERAN_DA_DORVALE, SIDE_HOST, make<BaseUnitAI, KetheranAI>},
    {UnitType::RANGER, SIDE_GUEST, make<BaseUnitAI, RangerAI>},
    {UnitType::GRUNT, SIDE_GUEST, make<BaseUnitAI, GruntAI>},
    {UnitType::BLADE, SIDE_GUEST, make<BaseUnitAI, BladeAI>},
    {UnitType::VALKYRIE, SIDE_GUEST, make<BaseUnitAI, ValkyrieAI>},
    {UnitType::DOC, SIDE_GUEST, make<BaseUnitAI, DocAI>},
    {UnitType::HAMMER, SIDE_GUEST, make<BaseUnitAI, HammerAI>},
};

struct BuildingRow {
    int id;  // of the tower's class, or of the building's type
    Maker<BuildingAI> make;
};
// Searched by the id of the tower's class, the table after it by the building's type. These are
// different sets of ids, so the rows must not be mixed.
constexpr BuildingRow towers[] = {
    {TowerTypeInfo::LONG_BOW, make<BuildingAI, ArcherAIBattle>},
    {TowerTypeInfo::QUAKE, make<BuildingAI, QuakeTowerAIBattle>},
    {TowerTypeInfo::QUORIN_COIL, make<BuildingAI, FluxAIBattle>},
    {TowerTypeInfo::FLAMER, make<BuildingAI, FlamerTowerAIBattle>},
    {TowerTypeInfo::DEATH_RAY, make<BuildingAI, DeathRayAIBattle>},
    {TowerTypeInfo::VIPER, make<BuildingAI, ViperAIBattle>},
};
constexpr BuildingRow others[] = {
    {BuildingTypeInfo::CITY_CENTER, make<BuildingAI, ArcherAIBattle>},
    {BuildingTypeInfo::STUN_TRAP, make<BuildingAI, StunTrapAI>},
    {BuildingTypeInfo::ENERGY_TRAP, make<BuildingAI, EnergyTrapAI>},
};

const UnitRow* rowOf(int unitId, Side side) {
    // Both id and side must match, and the first such row wins; a second row for the same pair
    // would never be reached.
    const auto row = std::find_if(std::begin(units), std::end(units),
                                  [&](const UnitRow& r) { return r.unitId == unitId && r.side == side; });
    return row == std::end(units) ? nullptr : row;
}

// The length comes from the array's type, so a new row needs no count to be changed.
template <std::size_t size>
std::shared_ptr<BuildingAI> makeFrom(const BuildingRow (&rows)[size], int id) {
    const auto row =
        std::find_if(std::begin(rows), std::end(rows), [&](const BuildingRow& r) { return r.id == id; });
    return row == std::end(rows) ? nullptr : row->make();
}

}  // namespace

bool has(int unitId, Side side) {
    // Only looks for the row and makes nothing, so it is cheap to ask beforehand.
    return rowOf(unitId, side) != nullptr;
}

std::shared_ptr<BaseUnitAI> makeFor(int unitId, Side side) {
    // Each call makes a new mind, so no two units share one.
    const UnitRow* row = rowOf(unitId, side);
    return row ? row->make() : nullptr;
}

std::shared_ptr<BuildingAI> makeFor(const BuildingInfo& building) {
    // A building with a tower class is sought only among the towers. If its class has no row
    // there, the answer is null, and its building type is not tried.
    return building.towerType ? makeFrom(towers, building.towerType->id)
                              : makeFrom(others, building.buildingTypeId);
}

}  // namespace BattleMinds
