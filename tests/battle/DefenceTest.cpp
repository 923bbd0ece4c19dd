/*
 * Pits single traps and towers against attackers placed at exact offsets, and checks whom they
 * hit, when and how hard. A Siege brings the hero in first, because nobody else can be deployed
 * before him, and then puts grunts around the defender, stunned and with plenty of health, so that
 * they neither walk off nor die. Tower and Trap supply the city and must build the defender
 * second, right after the headquarters. Damage is read as lost health and compared with the
 * defender's base attack points.
 */
#include <algorithm>
#include <map>

#include "Battle.h"
#include "battle/BuildingCombatant.h"
#include "battle/DeployManager.h"
#include "battle/EnergyManager.h"
#include "battle/StunEffect.h"
#include "battle/UnitCombatant.h"
#include "battle/ViperCurse.h"
#include "city/TurretAnimation.h"
#include "data/SpecificInfo.h"

namespace {

// One defender of a city whose headquarters lie far away. Attackers stand where they are put.
struct Siege : Battle {
    explicit Siege(const Setting& setting) : Battle(setting) {
        deploy(UnitType::SEEKER, {});
        hero = hold(&unit());
        place(*hero, {-15, 9});
    }
    // Seen from the middle of the defender.
    UnitCombatant& put(double x, double y) {
        // Refilled for each grunt, since a deployment that costs more than the energy left is
        // refused.
        battle().deployManager->energyManager->energy = 100;
        EXPECT_TRUE(deploy(UnitType::GRUNT, {-17, 17}));
        // The stun lasts a million milliseconds, far longer than a test, so the grunt stays where
        // it is put.
        unit().stateEffectManager().addStateEffect(std::make_shared<StunEffect>(1e6));
        unit().healthPoint = unit().maxHealthPoint = 10'000;  // to live through the test
        place(unit(), {x, y});
        return unit();
    }
    void place(UnitCombatant& whom, Point at) const {
        // Moves the sprite directly, past the checks of a deployment, so a unit can also stand
        // right on top of the defender, as the trap tests need.
        whom.sprite()->position->movePoint(*defender().positionMiddleIsoPoint + at);
    }
    BuildingCombatant& defender() const { return building(2); }
    double strength() const { return defender().attackPoints.base; }

    std::shared_ptr<UnitCombatant> hero;
};

struct Tower : Siege {
    explicit Tower(int towerClass, int level = 1)
        : Siege(
              Setting().build(BuildingTypeInfo::CITY_CENTER, 13, 13).buildTower(towerClass, -1, -1, level)) {
        // The hero is kept out of the fight too; Trap leaves him free, because its tests ask
        // whether he is stunned.
        hero->stateEffectManager().addStateEffect(std::make_shared<StunEffect>(1e6));
    }
};
struct Trap : Siege {
    explicit Trap(int typeId)
        : Siege(Setting().build(BuildingTypeInfo::CITY_CENTER, 13, 13).build(typeId, 0, 0)) {}
};

double lost(const Combatant& combatant) {
    return combatant.maxHealthPoint - combatant.healthPoint;
}

}  // namespace

// --- Traps

TEST(StunTrap, stunsAllAroundItOnce) {
    Trap trap(BuildingTypeInfo::STUN_TRAP);
    const double range = trap.defender().range, splash = trap.defender().splashRange;
    EXPECT_TRUE(trap.defender().invisible && trap.defender().invulnerable);
    const auto isStunned = [](const Combatant& who) { return who.owner()->has(StunEffect::key); };

    trap.place(*trap.hero, {range, 0});
    trap.step();
    EXPECT_FALSE(isStunned(*trap.hero)) << "not near enough";
    trap.place(*trap.hero, {range - 0.1, 0});
    trap.step();
    EXPECT_TRUE(isStunned(*trap.hero));
    EXPECT_TRUE(trap.defender().invulnerable) << "it can be seen now, but not hit";

    trap.play(trap.defender().secondsOfStun + 0.1);
    EXPECT_FALSE(isStunned(*trap.hero));
    // Half of the smaller radius lies well inside both, so if no second stun comes, distance
    // cannot be the reason.
    trap.place(*trap.hero, {0, std::min(range, splash) / 2});
    trap.play(0.1);
    EXPECT_FALSE(isStunned(*trap.hero)) << "it is spent";
}

TEST(EnergyTrap, waitsForTheHero) {
    Trap trap(BuildingTypeInfo::ENERGY_TRAP);
    trap.put(0.5, 0);
    EnergyManager& energy = *trap.battle().deployManager->energyManager;
    const double drain = trap.strength();
    energy.energy = drain + 1;
    trap.step();
    EXPECT_EQ(energy.energy, drain + 1);
    trap.place(*trap.hero, {0.5, 0});
    trap.step();
    EXPECT_EQ(energy.energy, 1);
    trap.play(0.1);
    EXPECT_EQ(energy.energy, 1) << "it is spent";
}

// --- Towers

TEST(Tower, strikesMoreRarelyUnderACurse) {
    for (const int towerClass :
         {TowerTypeInfo::QUAKE, TowerTypeInfo::QUORIN_COIL, TowerTypeInfo::DEATH_RAY}) {
        // Fights a fresh siege for 40 seconds and counts the hits as lost health divided by the
        // damage of one.
        const auto hits = [&](double speed) {
            Tower tower(towerClass);
            const UnitCombatant& target = tower.put(4, 0);
            tower.defender().attackSpeed.apply(speed);
            tower.play(40);
            return lost(target) / tower.strength();
        };
        // More than four hits at full speed are needed for the halving to mean anything, as the
        // comparison below allows one hit of difference.
        EXPECT_GT(hits(1), 4) << towerClass;
        EXPECT_NEAR(hits(0.5), hits(1) / 2, 1) << towerClass;
    }
}

TEST(Archer, shootsInEveryRoundOfHisMovement) {
    for (const int instanceId : {1, 2}) {  // on the headquarters, on a tower
        Tower tower(TowerTypeInfo::LONG_BOW);
        BuildingCombatant& building = tower.building(instanceId);
        building.attackSpeed.apply(0.5);
        UnitCombatant& target = tower.put(0, 0);
        // The offset of put is measured from the tower, so for the archer on the headquarters the
        // target is moved once more, to 5 left of the building under test.
        target.sprite()->position->movePoint(*building.positionMiddleIsoPoint - Point{5, 0});

        std::vector<int> hits;
        double before = 0;
        // The last clause runs after the body, so before holds the loss up to the previous step
        // and a rise is a new hit, timed to 10 ms.
        for (int ms = 0; ms < 5000; ms += 10, before = lost(target)) {
            tower.step(10);
            if (lost(target) > before) hits.push_back(ms);
        }
        ASSERT_GE(hits.size(), 3u);
        const double firstDecision = building.attackPeriod * 1000;
        EXPECT_GT(hits[0], firstDecision + 650);
        EXPECT_NEAR(hits[1] - hits[0], 1000, 20) << "though he decides more rarely";
        EXPECT_NEAR(hits[2] - hits[1], 1000, 20);
        EXPECT_EQ(lost(target), static_cast<double>(hits.size()) * building.attackPoints.base);
    }
}

TEST(Mortar, hitsWhereItsTargetStood) {
    Tower mortar(TowerTypeInfo::QUAKE);
    UnitCombatant& near = mortar.put(2.9, 0);
    mortar.play(1);
    // Around the landing point (5, 0), the flier stands 1 away and the grunt beside it about 1.41,
    // so distance cannot be what spares the flier.
    UnitCombatant &target = mortar.put(5, 0), &beside = mortar.put(6, 1), &above = mortar.put(6, 0);
    above.isFlying = true;

    bool hasFired = false;
    mortar.defender().owner()->get<TurretAnimation>()->turnFinished.add(&mortar, [&] { hasFired = true; });
    while (!hasFired && !mortar.isOver()) mortar.step();
    // Moved after the shot and before the landing: the target ends up 5 away from where the ball
    // comes down.
    mortar.place(target, {5, 5});
    EXPECT_EQ(lost(beside), 0) << "the ball still flies";
    mortar.play(1);
    EXPECT_EQ(lost(target), 0);
    EXPECT_EQ(lost(beside), mortar.strength());
    EXPECT_EQ(lost(above), 0) << "who flies is safe";
    EXPECT_EQ(lost(near), 0) << "so is who stands too near";
}

TEST(LightningTower, strikesOneAfterAnother) {
    Tower tower(TowerTypeInfo::QUORIN_COIL, 4);
    const UnitCombatant* const inOrder[] = {&tower.put(-3, 0), &tower.put(0, 3), &tower.put(0, -3)};
    const UnitCombatant& fourth = tower.put(3.5, 0);
    std::vector<int> moments;
    for (int ms = 0; moments.size() < 3 && ms < 1900; ms += 10) {
        tower.step(10);
        // Watching only the next victim in the list checks the order too: one struck too early
        // would be noted a single step after its predecessor, not 100 ms.
        if (lost(*inOrder[moments.size()]) > 0) moments.push_back(ms);
    }
    ASSERT_EQ(moments.size(), 3u);
    EXPECT_NEAR(moments[1] - moments[0], 100, 10);
    EXPECT_NEAR(moments[2] - moments[1], 100, 10);
    for (const UnitCombatant* each : inOrder) EXPECT_EQ(lost(*each), tower.strength());
    EXPECT_EQ(lost(fourth), 0) << "the nearest three, at this level";
}

TEST(FlameTower, hidesUntilSomebodyComesAndBurnsWorseEachTime) {
    Tower tower(TowerTypeInfo::FLAMER);
    tower.play(2);
    EXPECT_TRUE(tower.defender().invulnerable);
    // While hidden, the tower is missing from the list of hosts but still belongs to those whose
    // damage counts for the city.
    EXPECT_EQ(tower.rosters().hostCombatants().size(), 1u);
    EXPECT_EQ(tower.rosters().damageCountCombatants.size(), 2u) << "it is a part of the city";

    const UnitCombatant &target = tower.put(3, 0), &behind = tower.put(4, 0.5), &aside = tower.put(0, 4);
    std::vector<double> burns;
    for (double before = 0; burns.size() < 7 && !target.died; before = lost(target)) {
        tower.step();
        if (lost(target) > before) burns.push_back(lost(target) - before);
    }
    const BuildingSpecificInfoMap& values = gameRules().getTowerType(TowerTypeInfo::FLAMER)->specificInfo;
    const double step = values[BuildingSpecificInfoType::DAMAGE_INCREASE_PER_LEVEL][1];
    const double most = values[BuildingSpecificInfoType::MAX_DAMAGE_PER_LEVEL][1];
    std::vector<double> expected{tower.strength()};
    // A burn grows by the whole step as long as the last one was below the limit, so it may
    // overshoot: with a start of 10, a step of 4 and a limit of 15 it would go 10, 14, 18, 18.
    while (expected.size() < burns.size())
        expected.push_back(expected.back() + (expected.back() < most ? step : 0));
    EXPECT_EQ(burns, expected);
    EXPECT_GE(burns.back(), most);
    EXPECT_EQ(lost(behind), lost(target));
    EXPECT_EQ(lost(aside), 0);
    EXPECT_FALSE(tower.defender().invulnerable);
}

TEST(FlameTower, comesOutWhenNothingElseIsLeft) {
    Tower tower(TowerTypeInfo::FLAMER);
    tower.building(1).die();
    EXPECT_FALSE(tower.defender().invisible);
    EXPECT_EQ(tower.rosters().hostCombatants().size(), 1u);
}

TEST(BeamTower, hitsAllAlongItsBeam) {
    Tower tower(TowerTypeInfo::DEATH_RAY);
    const double range = tower.defender().range;
    struct Case {
        const char* what;
        Point at;
        bool isHit;
    };
    const Case cases[] = {
        {"the target", {3, 0}, true},           {"behind it, and a little aside", {6, 0.9}, true},
        {"too far aside", {6, -1.1}, false},    {"at the end of the range", {range - 0.1, 0}, true},
        {"beyond it", {range + 0.1, 0}, false}, {"on the other side of the tower", {-4, 0}, false},
    };
    std::map<const Case*, const UnitCombatant*> units;
    for (const Case& c : cases) units[&c] = &tower.put(c.at.x, c.at.y);
    // Time enough for one shot but not for two, as those hit must have lost exactly one strength.
    tower.play(5.5);
    for (const Case& c : cases) EXPECT_EQ(lost(*units[&c]), c.isHit ? tower.strength() : 0) << c.what;
}

TEST(CurseTower, weakensItsVictimForAWhile) {
    Tower tower(TowerTypeInfo::VIPER);
    UnitCombatant& victim = tower.put(4, 0);
    const double period = victim.secondsOfAttack(), speed = victim.speed.value();
    tower.play(7.5);  // the second one has come
    // Two curses on top of each other would leave 0.64 of the speed.
    EXPECT_DOUBLE_EQ(victim.speed.value(), 0.8 * speed) << "one curse at a time";
    EXPECT_DOUBLE_EQ(victim.secondsOfAttack(), period / 0.8);
    EXPECT_EQ(lost(victim), 3 * tower.strength()) << "once a second";

    tower.place(victim, {-17, 0});
    // That makes 12 seconds in all. Still cursed then and free at 13.5, the victim must have
    // received the second curse between 6 and 7.5 seconds.
    tower.play(4.5);
    EXPECT_TRUE(victim.owner()->has(ViperCurse::key)) << "it lasts six seconds from the second one on";
    tower.play(1.5);
    EXPECT_FALSE(victim.owner()->has(ViperCurse::key));
    EXPECT_DOUBLE_EQ(victim.speed.value(), speed);
    EXPECT_DOUBLE_EQ(victim.secondsOfAttack(), period);
}
