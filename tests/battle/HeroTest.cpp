/*
 * Leads single heroes through simulated battles and checks what their abilities, shots and rivals
 * do to health, energy and sprites. HeroBattle deploys the hero as it is built and refills the
 * energy before each ability, so a refusal there has another reason than the price. The tests then
 * let time pass, with step() in milliseconds or play() in seconds, and compare health before and
 * after. Exact damage and healing are read from the game rules through valueOf(), so a change of
 * balance does not break them.
 */
#include <algorithm>
#include <cmath>
#include <vector>

#include "Battle.h"
#include "battle/DeployManager.h"
#include "battle/EnergyManager.h"
#include "battle/StateEffect.h"
#include "battle/StunEffect.h"
#include "city/BaseUnitAI.h"
#include "data/SpecificInfo.h"

namespace {

// A hero in battle, with all the energy that he wants.
struct HeroBattle : Battle {
    HeroBattle(const Setting& setting, Point at) : Battle(setting) {
        // EXPECT and not ASSERT, since ASSERT returns from its function and does not compile in a
        // constructor. If the hero is refused, the test goes on without him.
        EXPECT_TRUE(deploy(setting.city.home.activeHero->heroId, at));
    }
    bool use(int abilityId, Point at = {}) {
        // Exactly 100 each time, so a test that still finds 100 after a refusal knows that nothing
        // was charged.
        energy().energy = 100;
        return deploy(abilityId, at);
    }
    // Relies on the hero that the constructor deployed, because energyManager can be null before
    // he lands.
    EnergyManager& energy() const { return *battle().deployManager->energyManager; }
};

// Of all that is seen of him.
std::vector<int> layersOf(const GameSprite& sprite) {
    // Goes depth first and keeps the order, so two results can be compared directly. A part
    // without a view adds nothing itself, but its children are still visited. The sprite's own
    // layer is not in the list.
    std::vector<int> layers;
    for (const GameSprite* part : sprite.gameSpriteChildren()) {
        if (part->view) layers.push_back(part->view->layerId());
        for (const int layer : layersOf(*part)) layers.push_back(layer);
    }
    return layers;
}

void stun(const Combatant& whom) {
    // 3000 milliseconds: an ability tried at once meets the stun, and one tried after play(3.1) no
    // longer does.
    whom.stateEffectManager().addStateEffect(std::make_shared<StunEffect>(3000, false));
}

double valueOf(int abilityId, AbilitySpecificInfoType kind) {
    // Takes the first entry of the list, which fits as long as a test leaves the hero's stat
    // levels as they are.
    return gameRules().getHeroAbility(abilityId)->specificInfo[kind][0];
}

}  // namespace

TEST(Grenade, hurtsFromAfarAndOnlyOnce) {
    HeroBattle battle(Setting().build(BuildingTypeInfo::CITY_CENTER, -2, -2), {16, 0});
    const Combatant& house = battle.building(1);
    const double whole = house.healthPoint;
    ASSERT_TRUE(battle.use(HeroAbilityTypeInfo::VARN_GRENADE));
    // Half a second is too short for the first grenade to land, so the second call replaces a
    // throw that has not hurt anybody yet.
    battle.play(0.5);
    ASSERT_TRUE(battle.use(HeroAbilityTypeInfo::VARN_GRENADE)) << "begins anew";
    // Stops in the first frame that costs the house any health, so the difference below is that of
    // one impact. Two grenades landing together would show up as twice the damage. If none lands
    // within 600 frames, about ten seconds, the check fails instead of hanging.
    for (int frame = 0; frame < 600 && house.healthPoint == whole; ++frame) battle.step(17);
    EXPECT_DOUBLE_EQ(whole - house.healthPoint,
                     valueOf(HeroAbilityTypeInfo::VARN_GRENADE, AbilitySpecificInfoType::DAMAGE_PER_LEVEL));
}

TEST(Abilities, darkenTheSceneAroundTheHeroUntilTheyAreThrownOrAStunEndsThem) {
    for (const int heroId : {UnitType::SEEKER, UnitType::KETHERAN_DA_DORVALE})
        for (const bool isStunned : {false, true}) {
            HeroBattle battle(Setting(heroId).build(BuildingTypeInfo::CITY_CENTER, -2, -2), {16, 0});
            // How much of the scene is covered, in front of everybody but the hero: 0 to 255.
            const auto darkness = [&] {
                // The cover is recognized by its depth, below -1000, and the lowest byte of its
                // tint tells how dense it is. Without such a sprite the answer is 0, so the end of
                // the darkness may be a faded cover or none at all.
                for (const GameSprite* sprite :
                     battle.root().layers[CanvasGameRoot::LAYER_AIR]->allChildren())
                    if (sprite->position->point->z < -1000) return sprite->filter->currentTint() & 0xFF;
                return 0u;
            };
            unsigned most = 0;
            const auto play = [&](int frames) {
                // The maximum is taken after each step, because the darkness rises and falls
                // between the moments at which the test looks.
                for (int frame = 0; frame < frames; ++frame, most = std::max(most, darkness()))
                    battle.step(17);
            };
            battle.unit().applyHit(500);  // so that his health bar shows
            // Taken before the ability begins. Whatever is lifted in front of the darkness has to
            // be back in its own layer, in the same order, once the ability is over.
            const std::vector<int> layers = layersOf(*battle.unit().sprite());
            EXPECT_TRUE(battle.use(heroId == UnitType::SEEKER ? HeroAbilityTypeInfo::VARN_GRENADE
                                                              : HeroAbilityTypeInfo::GREEK_FIRE));
            // 20 frames of 17 ms are 340 ms, which is in the middle of the throw. A stun then gets
            // 15 more frames, 255 ms, to clear the darkness, while an undisturbed throw gets 100,
            // or 1.7 s.
            play(20);
            if (isStunned) stun(battle.unit());
            play(isStunned ? 15 : 100);
            // A stun cuts the fading in short, so less darkness is asked for in that case.
            EXPECT_GT(most, isStunned ? 50u : 200u) << heroId;
            EXPECT_EQ(darkness(), 0u) << heroId << ", stunned: " << isStunned;
            if (!isStunned) {
                EXPECT_EQ(layersOf(*battle.unit().sprite()), layers) << heroId;
            }
        }
}

TEST(Abilities, areRefusedDuringAStunAndCostNothing) {
    for (const int heroId : {UnitType::SEEKER, UnitType::KETHERAN_DA_DORVALE}) {
        HeroBattle battle(Setting(heroId).build(BuildingTypeInfo::CITY_CENTER, -2, -2), {16, 0});
        const int ability =
            heroId == UnitType::SEEKER ? HeroAbilityTypeInfo::VARN_GRENADE : HeroAbilityTypeInfo::GREEK_FIRE;
        stun(battle.unit());
        EXPECT_FALSE(battle.use(ability)) << heroId;
        // use() has set 100 just before the refusal, so any charge would show here.
        EXPECT_EQ(battle.energy().energy, 100);
        // A little longer than the 3000 ms of the stun. The same ability has to work then, which
        // shows that the stun alone was the obstacle.
        battle.play(3.1);
        EXPECT_TRUE(battle.use(ability)) << heroId;
    }
}

// Whoever is possessed is a friend at once, whatever has been begun.
TEST(Heroes, spareWhoeverHasComeOverToThem) {
    struct Case {
        const char* what;
        // An abilityId of 0 stands for his ordinary attack; no ability is used then.
        int heroId, abilityId;
        int victim;       // who comes over: 1 is what he attacks, 2 stands beside it
        double seconds;   // until then
        double rest = 0;  // what flies already still lands
    };
    constexpr int seeker = UnitType::SEEKER, ketheran = UnitType::KETHERAN_DA_DORVALE;
    // The three fire bomb cases differ only in time: after 0.4 s he still holds it, after 0.8 s it
    // flies, after 5 s it burns. Only the rockets get a rest, since those in the air may still
    // land. Everything else has to stop at once.
    const Case cases[] = {
        {"a grenade in his hand", seeker, HeroAbilityTypeInfo::VARN_GRENADE, 1, 0.5},
        {"rockets", ketheran, 0, 2, 1, 1},
        {"a fire bomb in his hand", ketheran, HeroAbilityTypeInfo::GREEK_FIRE, 1, 0.4},
        {"a fire bomb on its way", ketheran, HeroAbilityTypeInfo::GREEK_FIRE, 1, 0.8},
        {"a fire", ketheran, HeroAbilityTypeInfo::GREEK_FIRE, 1, 5},
    };
    for (const Case& c : cases) {
        HeroBattle battle(Setting(c.heroId)
                              .build(BuildingTypeInfo::CITY_CENTER, -2, -2)
                              .build(BuildingTypeInfo::STOCKPILE, 4, -2)
                              .build(BuildingTypeInfo::STOCKPILE, -17, -17),
                          {0.5, 8});
        battle.building(1).attackPoints.base = 0;
        if (c.abilityId != 0) {
            // With an ability under test his ordinary shots must not cost health, or they would be
            // taken for its damage. The rockets are such shots, so there he keeps his strength.
            battle.unit().attackPoints.base = 0;
            battle.play(0.1);
            ASSERT_TRUE(battle.use(c.abilityId, {0, 0})) << c.what;
        }
        battle.play(c.seconds);
        BuildingCombatant& friendly = battle.building(c.victim);
        // From here on the building is on the hero's side.
        friendly.poses();
        battle.play(c.rest);
        // Measured after the rest, so rockets that were already flying are not held against him.
        const double before = friendly.healthPoint;
        // Long enough for a further throw, salvo or burn to show. The comparison below is exact,
        // as even a single point would be an attack on a friend.
        battle.play(8);
        EXPECT_EQ(friendly.healthPoint, before) << c.what;
    }
}

TEST(Recover, costsNothingInTheBestOfHealth) {
    HeroBattle battle(Setting().build(BuildingTypeInfo::CITY_CENTER, -2, -2), {16, 0});
    Combatant& hero = battle.unit();
    EXPECT_FALSE(battle.use(HeroAbilityTypeInfo::RECOVER));
    EXPECT_EQ(battle.energy().energy, 100);
    // Leaves exactly one point: with a maximum of 500 the hit is 499. No frame runs before the
    // check, so the health afterwards is that one point plus the healing.
    hero.applyHit(hero.maxHealthPoint - 1);
    EXPECT_TRUE(battle.use(HeroAbilityTypeInfo::RECOVER));
    EXPECT_LT(battle.energy().energy, 100);
    EXPECT_DOUBLE_EQ(hero.healthPoint,
                     1 + valueOf(HeroAbilityTypeInfo::RECOVER, AbilitySpecificInfoType::HEAL_PER_LEVEL));
}

TEST(Rockets, goToTheTargetAndToThoseAroundIt) {
    HeroBattle battle(Setting(UnitType::KETHERAN_DA_DORVALE)
                          .build(BuildingTypeInfo::CITY_CENTER, -2, -2)
                          .build(BuildingTypeInfo::STOCKPILE, 4, -2)
                          .build(BuildingTypeInfo::STOCKPILE, 4, 3),
                      {12, 0});
    // A salvo is four rockets, each with a quarter of the attack value.
    const double quarter = battle.unit().attackPoints.value() / 4;
    std::vector<double> whole;
    for (int i = 1; i <= 3; ++i) whole.push_back(battle.building(i).healthPoint);
    std::vector<int> hits(3);
    // Ends once four hits are counted, before a second salvo can blur the result. The limit of 900
    // frames is about 15 seconds.
    for (int frame = 0; frame < 900 && hits[0] + hits[1] + hits[2] < 4; ++frame) {
        battle.step(17);
        // Hits are worked out from the total health lost. With an attack value of 40 a rocket
        // takes 10, so a loss of 20 counts as two. Rounding absorbs floating-point remainders.
        // Buildings are numbered from 1 and hits from 0.
        for (int i = 0; i < 3; ++i)
            hits[i] =
                static_cast<int>(std::lround((whole[i] - battle.building(i + 1).healthPoint) / quarter));
    }
    // Sorted, so that it does not matter which building gets the second rocket.
    std::sort(hits.begin(), hits.end());
    EXPECT_EQ(hits, (std::vector{1, 1, 2}));
}

TEST(FireBomb, burnsOneEnemyAtATimeAsLongAsItsHeroLives) {
    HeroBattle battle(Setting(UnitType::KETHERAN_DA_DORVALE)
                          .build(BuildingTypeInfo::CITY_CENTER, -2, -2, 5)
                          .build(BuildingTypeInfo::STOCKPILE, -17, -17),
                      {16, 0});
    Combatant &hero = battle.unit(), &house = battle.building(1);
    // Shares ownership, so the sprite can still be asked about its end after the battle has let go
    // of it.
    const std::shared_ptr<GameSprite> sprite = battle.rosters().attackingHero;
    // Leaves the fire as his only way to hurt the house.
    hero.attackPoints.base = 0;
    EXPECT_FALSE(battle.use(HeroAbilityTypeInfo::GREEK_FIRE, {10, 10})) << "nobody is there";
    ASSERT_TRUE(battle.use(HeroAbilityTypeInfo::GREEK_FIRE, {3, 0}));
    EXPECT_FALSE(battle.use(HeroAbilityTypeInfo::GREEK_FIRE, {-15, -15})) << "one at a time";
    // The throw and the flight pass before the first measurement, so only steady burning is
    // measured.
    battle.play(5);
    const double before = house.healthPoint;
    battle.play(5);
    const double each =
        valueOf(HeroAbilityTypeInfo::GREEK_FIRE, AbilitySpecificInfoType::DAMAGE_PER_SECOND_PER_LEVEL);
    // Five seconds should bring five times the damage per second. One more or less is allowed for
    // a tick at either edge: at 20 per second, a loss of 80 to 120 passes.
    EXPECT_NEAR((before - house.healthPoint) / each, 5, 1);

    hero.applyHit(1e9);
    const double left = house.healthPoint;
    // His sprite outlives him for his fall and is given up within the next two seconds. The fire
    // ends with his life, not with the sprite, so the house must not lose another point.
    EXPECT_FALSE(sprite->isBeingDestroyed()) << "he falls";
    battle.play(2);
    EXPECT_TRUE(sprite->isBeingDestroyed());
    EXPECT_EQ(house.healthPoint, left);
}

TEST(DefendingHero, isLeftAloneAsLongAsHeIsPossessed) {
    Setting setting;
    setting.build(BuildingTypeInfo::CITY_CENTER, -2, -2).build(BuildingTypeInfo::STOCKPILE, 6, 6);
    setting.attack.defendingHeroId = UnitType::SEEKER;
    setting.attack.defendingHeroLevel = 1;
    HeroBattle battle(setting, {4, 0});
    // More than any health. The fall of the city center brings out the defending hero at once; he
    // is fetched in the next line without a frame between.
    battle.building(1).applyHit(1e9);
    Combatant& rival = *battle.rosters().defendingHeroCombatant;
    rival.poses();
    // He is possessed and also held still, so he is an easy target for anybody who still takes him
    // for an enemy.
    rival.stun();
    battle.play(12);
    EXPECT_EQ(rival.healthPoint, rival.maxHealthPoint);
    // The fighting has gone on meanwhile, so his full health is not just due to a battle that
    // stood still.
    EXPECT_LT(battle.building(2).healthPoint, battle.building(2).maxHealthPoint);
}

TEST(DefendingHero, reachesWhoeverWalksAway) {
    Setting setting;
    setting.build(BuildingTypeInfo::CITY_CENTER, -17, -17).build(BuildingTypeInfo::STOCKPILE, 15, 15);
    setting.attack.defendingHeroId = UnitType::KETHERAN_DA_DORVALE;
    setting.attack.defendingHeroLevel = 1;
    HeroBattle battle(setting, {17, -17});
    // Keeps the attacking hero out of the way, as the test is about the grunt. unit() still means
    // the hero here; after the next deployment it means the grunt.
    battle.unit().stun();
    // Needed because deploy() is called directly, without the refill in use().
    battle.energy().energy = 100;
    battle.deploy(UnitType::GRUNT, {-10, -10});
    UnitCombatant& grunt = battle.unit();
    // Both values rise, so he survives all 1500 frames and his health stays within its maximum.
    grunt.healthPoint = grunt.maxHealthPoint = 100'000;
    battle.building(1).applyHit(1e9);
    Combatant& hero = *battle.rosters().defendingHeroCombatant;
    int rockets = 0;  // that hit him; he burns, too
    for (int frame = 0; frame < 25 * 60; ++frame) {
        const double before = grunt.healthPoint;
        battle.step(17);
        // Adds one for a frame whose loss is exactly a quarter of the attack value. At 40, a loss
        // of 10 counts, but 20 from two rockets or 13 with some burning does not. The count can
        // therefore be too low, which is why only a minimum is asked for.
        rockets += std::abs(before - grunt.healthPoint - hero.attackPoints.value() / 4) < 1e-6;
    }
    EXPECT_GE(rockets, 8) << "he is only a little faster, and aims at others, too";
}

TEST(DefendingHero, comesOutOfTheRuinsAndFights) {
    for (const int heroId : {UnitType::SEEKER, UnitType::KETHERAN_DA_DORVALE}) {
        Setting setting;
        setting.build(BuildingTypeInfo::CITY_CENTER, -2, -2).build(BuildingTypeInfo::STOCKPILE, 12, 12);
        setting.attack.defendingHeroId = heroId;
        setting.attack.defendingHeroLevel = 1;
        HeroBattle battle(setting, {10, 0});
        const Combatant& hero = battle.unit();
        battle.building(1).applyHit(1e9);
        // A shared copy, so his health can be read even if he dies during the eight seconds.
        const std::shared_ptr<Combatant> rival = battle.rosters().defendingHeroCombatant;
        ASSERT_TRUE(rival);
        battle.play(8);
        EXPECT_LT(hero.healthPoint, hero.maxHealthPoint) << heroId;
        EXPECT_LT(rival->healthPoint, rival->maxHealthPoint) << "the attacker has turned on him";
    }
}
