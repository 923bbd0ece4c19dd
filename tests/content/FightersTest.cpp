/*
 * Holds the shipped game data against the tables in the code, so that a record added to the one
 * without the other fails here by its id. The test walks the lists of rules() and asks for what
 * each sort of record needs: a mind, a body, pictures, or a known spell. Troops and heroes go
 * through expectFighter, which also sends them into a battle.
 */
#include <gtest/gtest.h>

#include "GameFiles.h"
#include "battle/Battle.h"
#include "battle/BattleEntityController.h"
#include "battle/BattleMinds.h"
#include "battle/BattleSpellController.h"
#include "city/BuildingAI.h"
#include "city/UnitKinds.h"
#include "data/SpecificInfo.h"
#include "data/TypeIds.h"
#include "state/CityInfo.h"

using namespace game_files;

namespace {

void expectFighter(const GenericUnitTypeDIO& unit, Side side) {
    SCOPED_TRACE((isHero(unit.id) ? "hero " : "troop ") + std::to_string(unit.id));
    EXPECT_TRUE(BattleMinds::has(unit.id, side)) << "has no mind: no row in BattleMinds.cpp";
    EXPECT_TRUE(UnitKind::of(unit.id)) << "has no body: no row in UnitKinds.cpp";
    EXPECT_TRUE(unit.unitVisualTypeDIO) << "has no pictures: not in pictures.py";
    // ASSERT leaves only this function: the battle is skipped for a unit that cannot fight, and
    // the test goes on with the next one.
    ASSERT_TRUE(BattleEntityController::canFight(&unit, side));

    // Now his mind looks for the pictures of his blows.
    const int hero = isHero(unit.id) ? unit.id : UnitType::SEEKER;
    // A troop gets SEEKER as its hero, who is deployed first. A hero is tried with himself as the
    // setting and goes in once.
    Battle battle(Setting(hero, rules()).build(BuildingTypeInfo::CITY_CENTER, -2, -2));
    EXPECT_TRUE(battle.deploy(hero, {8, 0}));
    if (unit.id != hero) {
        EXPECT_TRUE(battle.deploy(unit.id, {8, 0}));
    }
}

}  // namespace

// Whoever stands in the game's data is sold, trained and taken along. Without his other half he never comes.
TEST(Fighters, areWhole) {
    for (const TroopTypeDIO* troop : rules().getTroops()) expectFighter(*troop, SIDE_GUEST);
    // Troops are tried as guests only, heroes on both sides.
    for (const HeroTypeDIO* hero : rules().getHeroVector())
        for (const Side side : {SIDE_GUEST, SIDE_HOST}) expectFighter(*hero, side);
    for (const SpellTypeDIO* spell : rules().getSpells())
        EXPECT_TRUE(BattleSpellController::isKnown(spell->id))
            << "spell " << spell->id << " does nothing: no row in BattleSpellController.cpp";
    for (const TowerTypeDIO* tower : rules().getTowerTypes()) {
        EXPECT_TRUE(BattleMinds::makeFor(BuildingInfo{.towerType = tower}))
            << "tower class " << tower->id << " has no mind: no row in BattleMinds.cpp";
        EXPECT_TRUE(tower->towerTypeVisualTypeDIO)
            << "tower class " << tower->id << " has no pictures: not in pictures.py";
    }
    for (const BuildingTypeDIO* building : rules().getBuildings()) {
        // A building without a range per level is not asked for a mind.
        if (!building->buildingSpecificInfo.has(BuildingSpecificInfoType::RANGE_PER_LEVEL)) continue;
        EXPECT_TRUE(BattleMinds::makeFor(BuildingInfo{.buildingTypeId = building->id}))
            << "building " << building->id << " reaches out, but has no mind: no row in BattleMinds.cpp";
    }
}
