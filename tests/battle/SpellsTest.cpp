/*
 * Casts spells in small battles and checks whom they reach, what they cost and how long they last.
 * Most tests start from Casting, which sends the hero into a corner and fills up his energy, so
 * that a refused spell is refused for its aim and not for its price. Blitz and Absorb need another
 * hero or town, so they take only the setting from Casting::town and build a Battle themselves.
 */
#include "Battle.h"
#include "battle/DeployManager.h"
#include "battle/EnergyManager.h"
#include "battle/UnitCombatant.h"

namespace {

// Two defenders far apart, and a hero out of their reach with energy for everything.
struct Casting : Battle {
    Casting() : Battle(town()) {
        deploy(UnitType::SEEKER, {15, 15});
        battle().deployManager->energyManager->addEnergy(1000);
    }
    // Static, because the base class needs the setting before there is a Casting object.
    static Setting town() {
        Setting setting;
        setting.build(BuildingTypeInfo::CITY_CENTER, -15, -15).build(BuildingTypeInfo::WORKSHOP, -15, 5);
        return setting;
    }
    // Buildings are numbered from 1 in the order in which they were built, so one added to town()
    // by a test is number 3.
    Combatant& home() const { return building(1); }
    Combatant& workshop() const { return building(2); }
    static double life(const Combatant& of) { return of.healthPoint / of.maxHealthPoint; }
};

}  // namespace

TEST(Spells, landWhereTheyWereSentAndNowhereElse) {
    Casting battle;
    ASSERT_TRUE(battle.deploy(SpellTypeInfo::PYROBLAST, {-13, 7}));
    battle.play(0.9);
    EXPECT_EQ(battle.life(battle.workshop()), 1) << "it is still in the air";
    // The spell must land between 0.9 and 1.2 seconds after it was sent.
    battle.play(0.3);
    EXPECT_LT(battle.life(battle.workshop()), 1);
    EXPECT_EQ(battle.life(battle.home()), 1);
}

TEST(Spells, aimedAtNobodyCostNothing) {
    Casting battle;
    const double before = battle.battle().energy();
    EXPECT_FALSE(battle.deploy(SpellTypeInfo::CRYOBLAST, {0, 0}));
    EXPECT_FALSE(battle.deploy(SpellTypeInfo::POSSESS, {0, 0}));
    EXPECT_EQ(battle.battle().energy(), before);
}

TEST(Spells, possessADefenderForAWhile) {
    Casting battle;
    ASSERT_TRUE(battle.deploy(SpellTypeInfo::POSSESS, {-13, 7}));
    battle.play(1);
    // The change of sides must have happened within the first second and be over after 31.
    EXPECT_EQ(battle.workshop().currentSide, SIDE_GUEST);
    EXPECT_FALSE(battle.deploy(SpellTypeInfo::CRYOBLAST, {-13, 7})) << "it fights for the attacker now";
    battle.play(30);
    EXPECT_EQ(battle.workshop().currentSide, SIDE_HOST);
}

// The archer on the headquarters stands still, so whoever is in his reach lives longer.
TEST(Spells, freezeADefender) {
    const auto lifeAfterAWhile = [](bool isFrozen) {
        Casting battle;
        battle.deploy(UnitType::GRUNT, {-9, -9});
        const auto grunt = hold(&battle.unit());
        if (isFrozen) {
            EXPECT_TRUE(battle.deploy(SpellTypeInfo::CRYOBLAST, {-13, -13}));
        }
        battle.play(4);
        return grunt->healthPoint;
    };
    // Both runs are alike except for the spell, so the difference in life comes from it alone.
    EXPECT_GT(lifeAfterAWhile(true), lifeAfterAWhile(false));
}

TEST(Blitz, strikesWhoeverIsNearTheHero) {
    Setting setting = Casting::town();
    // The only building near the hero: it is 4.5 away from him on each axis, the others much
    // farther.
    setting.build(BuildingTypeInfo::WORKSHOP, 8, 8);
    setting.city.home.activeHero->slotsOfHero = {{0, wire::HeroSlotType::SPELL, SpellTypeInfo::BLITZ, {}}};
    Battle battle(setting);
    battle.deploy(UnitType::SEEKER, {12.5, 12.5});
    battle.rosters().attackingHero->get<UnitCombatant>()->stun();  // only the cloud strikes
    battle.play(12);
    EXPECT_LT(battle.building(3).healthPoint, battle.building(3).maxHealthPoint);
}

TEST(Absorb, givesEnergyBackForEachBuildingThatFalls) {
    for (const int level : {2, 3}) {
        Setting setting = Casting::town();
        setting.city.home.activeHero->level = level;
        Battle battle(setting);
        battle.deploy(UnitType::SEEKER, {15, 15});
        const double before = battle.battle().energy();
        // No frame is played between the two readings of energy, so nothing gained by the passing
        // of time gets into the comparison.
        battle.building(2).applyHit(1e6);
        EXPECT_EQ(battle.battle().energy() > before, level == 3) << "learnt with level 3, now " << level;
    }
}
