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
        EXPECT_TRUE(deploy(setting.city.home.activeHero->heroId, at));
    }
    bool use(int abilityId, Point at = {}) {
        energy().energy = 100;
        return deploy(abilityId, at);
    }
    EnergyManager& energy() const { return *battle().deployManager->energyManager; }
};

// Of all that is seen of him.
std::vector<int> layersOf(const GameSprite& sprite) {
    std::vector<int> layers;
    for (const GameSprite* part : sprite.gameSpriteChildren()) {
        if (part->view) layers.push_back(part->view->layerId());
        for (const int layer : layersOf(*part)) layers.push_back(layer);
    }
    return layers;
}

double valueOf(int abilityId, AbilitySpecificInfoType kind) {
    return gameRules().getHeroAbility(abilityId)->specificInfo[kind][0];
}

}  // namespace

TEST(Grenade, hurtsFromAfarAndOnlyOnce) {
    HeroBattle battle(Setting().build(BuildingTypeInfo::CITY_CENTER, -2, -2), {16, 0});
    const Combatant& house = battle.building(1);
    const double whole = house.healthPoint;
    ASSERT_TRUE(battle.use(HeroAbilityTypeInfo::VARN_GRENADE));
    battle.play(0.5);
    ASSERT_TRUE(battle.use(HeroAbilityTypeInfo::VARN_GRENADE)) << "begins anew";
    for (int frame = 0; frame < 600 && house.healthPoint == whole; ++frame) battle.step(17);
    EXPECT_DOUBLE_EQ(whole - house.healthPoint,
                     valueOf(HeroAbilityTypeInfo::VARN_GRENADE, AbilitySpecificInfoType::DAMAGE_PER_LEVEL));
}

TEST(Abilities, darkenTheSceneAroundTheHeroUntilTheyAreThrownOrAStunEndsThem) {
    enum Stun { none, before, meanwhile };
    for (const int heroId : {UnitType::SEEKER, UnitType::KETHERAN_DA_DORVALE})
        for (const Stun stun : {none, before, meanwhile}) {
            HeroBattle battle(Setting(heroId).build(BuildingTypeInfo::CITY_CENTER, -2, -2), {16, 0});
            // How much of the scene is covered, in front of everybody but the hero: 0 to 255.
            const auto darkness = [&] {
                for (const GameSprite* sprite :
                     battle.root().layers[CanvasGameRoot::LAYER_AIR]->allChildren())
                    if (sprite->position->point->z < -1000) return sprite->filter->currentTint() & 0xFF;
                return 0u;
            };
            unsigned most = 0;
            const auto play = [&](int frames) {
                for (int frame = 0; frame < frames; ++frame, most = std::max(most, darkness()))
                    battle.step(17);
            };
            const auto stunFor = [&](double milliseconds) {
                battle.unit().stateEffectManager().addStateEffect(
                    std::make_shared<StunEffect>(milliseconds, false));
            };
            battle.unit().applyHit(500);  // so that his health bar shows
            const std::vector<int> layers = layersOf(*battle.unit().sprite());
            if (stun == before) stunFor(300);
            EXPECT_TRUE(battle.use(heroId == UnitType::SEEKER ? HeroAbilityTypeInfo::VARN_GRENADE
                                                              : HeroAbilityTypeInfo::GREEK_FIRE));
            play(20);
            if (stun == meanwhile) stunFor(3000);
            play(stun == meanwhile ? 15 : 100);
            EXPECT_GT(most, stun == none ? 200u : 50u) << heroId;
            EXPECT_EQ(darkness(), 0u) << heroId << ", stun " << stun;
            if (stun != meanwhile) {
                EXPECT_EQ(layersOf(*battle.unit().sprite()), layers) << heroId;
            }
        }
}

TEST(Recover, costsNothingInTheBestOfHealth) {
    HeroBattle battle(Setting().build(BuildingTypeInfo::CITY_CENTER, -2, -2), {16, 0});
    Combatant& hero = battle.unit();
    EXPECT_FALSE(battle.use(HeroAbilityTypeInfo::RECOVER));
    EXPECT_EQ(battle.energy().energy, 100);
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
    const double quarter = battle.unit().attackPoints.value() / 4;
    std::vector<double> whole;
    for (int i = 1; i <= 3; ++i) whole.push_back(battle.building(i).healthPoint);
    std::vector<int> hits(3);
    for (int frame = 0; frame < 900 && hits[0] + hits[1] + hits[2] < 4; ++frame) {
        battle.step(17);
        for (int i = 0; i < 3; ++i)
            hits[i] =
                static_cast<int>(std::lround((whole[i] - battle.building(i + 1).healthPoint) / quarter));
    }
    std::sort(hits.begin(), hits.end());
    EXPECT_EQ(hits, (std::vector{1, 1, 2}));
}

TEST(FireBomb, burnsOneEnemyAtATimeAsLongAsItsHeroLives) {
    HeroBattle battle(Setting(UnitType::KETHERAN_DA_DORVALE)
                          .build(BuildingTypeInfo::CITY_CENTER, -2, -2, 5)
                          .build(BuildingTypeInfo::STOCKPILE, -17, -17),
                      {16, 0});
    Combatant &hero = battle.unit(), &house = battle.building(1);
    const std::shared_ptr<GameSprite> sprite = battle.rosters().attackingHero;
    hero.attackPoints.base = 0;
    EXPECT_FALSE(battle.use(HeroAbilityTypeInfo::GREEK_FIRE, {10, 10})) << "nobody is there";
    ASSERT_TRUE(battle.use(HeroAbilityTypeInfo::GREEK_FIRE, {3, 0}));
    EXPECT_FALSE(battle.use(HeroAbilityTypeInfo::GREEK_FIRE, {-15, -15})) << "one at a time";
    battle.play(5);
    const double before = house.healthPoint;
    battle.play(5);
    const double each =
        valueOf(HeroAbilityTypeInfo::GREEK_FIRE, AbilitySpecificInfoType::DAMAGE_PER_SECOND_PER_LEVEL);
    EXPECT_NEAR((before - house.healthPoint) / each, 5, 1);

    hero.applyHit(1e9);
    const double left = house.healthPoint;
    EXPECT_FALSE(sprite->isBeingDestroyed()) << "he falls";
    battle.play(2);
    EXPECT_TRUE(sprite->isBeingDestroyed());
    EXPECT_EQ(house.healthPoint, left);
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
        const std::shared_ptr<Combatant> rival = battle.rosters().defendingHeroCombatant;
        ASSERT_TRUE(rival);
        battle.play(8);
        EXPECT_LT(hero.healthPoint, hero.maxHealthPoint) << heroId;
        EXPECT_LT(rival->healthPoint, rival->maxHealthPoint) << "the attacker has turned on him";
    }
}
