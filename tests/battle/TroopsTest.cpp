/*
 * Sends single troops against small towns and measures what they do through the health of
 * buildings and units. Other influences are switched off first: the hero is stunned in most tests,
 * and where it matters attack strength or regeneration is set to zero, so that each change of
 * health has one cause. Where the moment of a hit counts, the battle is stepped frame by frame
 * until the health changes.
 */
#include "Battle.h"
#include "battle/DeployManager.h"
#include "battle/EnergyManager.h"
#include "battle/StateEffect.h"
#include "battle/StunEffect.h"
#include "battle/UnitCombatant.h"
#include "city/BaseUnitAI.h"

namespace {

// Sends a unit in, whatever it costs.
UnitCombatant& send(Battle& battle, int unitId, Point at) {
    // Energy is set, not added, so what earlier units cost does not matter. While the battle is
    // not running yet, it is left as it is.
    if (battle.battle().isRunning()) battle.battle().deployManager->energyManager->energy = 100;
    EXPECT_TRUE(battle.deploy(unitId, at)) << unitId;
    return battle.unit();
}

}  // namespace

TEST(Troops, eachStrikesInItsOwnWay) {
    struct Case {
        int troop;
        Point at;
        double share;    // of its strength in each hit
        double seconds;  // in which the first one lands
    };
    const Case cases[] = {
        {UnitType::RANGER, {6, 0}, 1, 6},      {UnitType::GRUNT, {4, 0}, 1, 6},
        {UnitType::BLADE, {4, 0}, 1, 6},       {UnitType::VALKYRIE, {6, 0}, 1, 6},
        {UnitType::HAMMER, {6, 0}, 1. / 3, 6},
    };
    for (const Case& c : cases) {
        Battle battle(Setting().build(BuildingTypeInfo::CITY_CENTER, -2, -2));
        // Without the stun the hero could strike the house as well, and the first loss would not
        // be the troop's.
        send(battle, UnitType::SEEKER, {-17, -17})
            .stateEffectManager()
            .addStateEffect(std::make_shared<StunEffect>(1e6));
        const double strength = send(battle, c.troop, c.at).attackPoints.value();
        const Combatant& house = battle.building(1);
        const double whole = house.healthPoint;
        // Six seconds make 360 steps of 17 ms. The loop ends with the first loss, so exactly one
        // hit is measured; if none lands the difference stays 0 and the check fails.
        for (int frame = 0; frame < c.seconds * 60 && house.healthPoint == whole; ++frame) battle.step(17);
        EXPECT_NEAR(whole - house.healthPoint, strength * c.share, 1e-9) << c.troop;
    }
}

TEST(Hammer, firesMoreRarelyUnderACurse) {
    const auto damage = [](double speed) {
        Battle battle(Setting().build(BuildingTypeInfo::CITY_CENTER, -2, -2, 9));
        send(battle, UnitType::SEEKER, {-17, -17})
            .stateEffectManager()
            .addStateEffect(std::make_shared<StunEffect>(1e6));
        // The building must not strike back, or the troop might not last the 42 seconds.
        battle.building(1).attackPoints.base = 0;
        send(battle, UnitType::HAMMER, {6, 0}).attackSpeed.apply(speed);
        battle.play(42);
        return battle.building(1).maxHealthPoint - battle.building(1).healthPoint;
    };
    // Half the speed should do half the damage. The tolerance allows 0.4 to 0.6, since a shot more
    // or less may fall into the time.
    EXPECT_NEAR(damage(0.5) / damage(1), 0.5, 0.1);
}

TEST(Valkyrie, herBoltJumpsToThreeDifferentEnemies) {
    Battle battle(Setting()
                      .build(BuildingTypeInfo::CITY_CENTER, -2, -2)
                      .build(BuildingTypeInfo::STOCKPILE, 4, -2)
                      .build(BuildingTypeInfo::STOCKPILE, 4, 2)
                      .build(BuildingTypeInfo::STOCKPILE, 4, -6));
    send(battle, UnitType::SEEKER, {-17, -17})
        .stateEffectManager()
        .addStateEffect(std::make_shared<StunEffect>(1e6));
    const double strength = send(battle, UnitType::VALKYRIE, {12, 0}).attackPoints.value();
    std::vector<double> hits;
    // Five places for four buildings, because they are numbered from 1; place 0 is not used.
    double before[5] = {};
    for (int i = 1; i <= 4; ++i) before[i] = battle.building(i).healthPoint;
    for (int frame = 0; frame < 900 && hits.size() < 3; ++frame) {
        battle.step(17);
        for (int i = 1; i <= 4; ++i) {
            const double now = battle.building(i).healthPoint;
            // Moving before[i] along keeps one hit from being counted again in the next step.
            if (now != before[i]) hits.push_back(before[i] - now), before[i] = now;
        }
    }
    ASSERT_EQ(hits.size(), 3u);
    EXPECT_DOUBLE_EQ(hits[0], strength);
    EXPECT_LT(hits[1], hits[0]);
    EXPECT_LT(hits[2], hits[1]);
}

TEST(Valkyrie, herBoltSparesHerOwnSideWhenItsVictimChangesOver) {
    // Returns the number of steps up to and including the hit. With possessedInFrame at -1 the
    // house never changes sides, as frames start at 0.
    const auto fight = [](int possessedInFrame, double& lost) {
        Battle battle(Setting().build(BuildingTypeInfo::CITY_CENTER, -2, -2));
        const auto friendly = hold(&send(battle, UnitType::SEEKER, {3.3, 0.5}));
        friendly->stateEffectManager().addStateEffect(std::make_shared<StunEffect>(1e6));
        send(battle, UnitType::VALKYRIE, {8, 0});
        BuildingCombatant& house = battle.building(1);
        // The house must not hurt the friend, and he must not recover, so whatever he has lost in
        // the end came from the bolt.
        house.attackPoints.base = friendly->lifeRegeneretion = 0;
        int frame = 0;
        for (; frame < 900 && house.healthPoint == house.maxHealthPoint; ++frame) {
            if (frame == possessedInFrame) house.poses();
            battle.step(17);
        }
        // Gives the bolt another second to jump on before the loss is read.
        battle.play(1);
        lost = friendly->maxHealthPoint - friendly->healthPoint;
        return frame;
    };
    double lost = 0;
    const int hit = fight(-1, lost);
    ASSERT_LT(hit, 900);
    // If the first run returns 300, the hit fell in step 299. The house then changes sides before
    // step 297, with the bolt on its way, and must still be hit in the same step.
    EXPECT_EQ(fight(hit - 3, lost), hit) << "it flies already";
    EXPECT_EQ(lost, 0);
}

TEST(Doc, theNearestOneHealsWhoeverIsHurt) {
    Battle battle(Setting().build(BuildingTypeInfo::CITY_CENTER, -2, -2));
    UnitCombatant& hero = send(battle, UnitType::SEEKER, {-17, -17});
    hero.stateEffectManager().addStateEffect(std::make_shared<StunEffect>(1e6));
    // Only a medic may bring his life back, or the gains below would prove nothing.
    hero.lifeRegeneretion = 0;
    UnitCombatant& far = send(battle, UnitType::DOC, {-4, -17});
    // A copy, so it keeps the old place when the medic walks.
    const Point rest = *far.positionMiddleIsoPoint;
    battle.play(2);
    EXPECT_EQ(rest, Point(*far.positionMiddleIsoPoint)) << "nobody is hurt";

    hero.applyHit(hero.maxHealthPoint / 2.);
    const double hurt = hero.healthPoint;
    battle.play(12);
    EXPECT_GT(hero.healthPoint, hurt);
    EXPECT_NE(rest, Point(*far.positionMiddleIsoPoint));

    // A nearer one takes over: never do both heal.
    send(battle, UnitType::DOC, {-16, -16});
    hero.applyHit(hero.healthPoint - 1);
    battle.play(5);
    const double amount = far.attackPoints.value();
    double before = hero.healthPoint;
    battle.play(5);
    // One medic heals about once a second, which makes 5 amounts in 5 seconds. Two at work would
    // make about 10, far outside the tolerance.
    EXPECT_NEAR((hero.healthPoint - before) / amount, 5, 1);
    battle.play(120);
    // Exactly equal: healing stops at the maximum and does not go beyond it.
    EXPECT_EQ(hero.healthPoint, hero.maxHealthPoint);
}
