/*
 * Plays battles and checks the rules around the fight: who may be deployed and at what price, how
 * targets at equal distance are picked, what stun, possession and collapse do to the rosters and
 * the field, and how a battle ends. The usual course is to deploy the hero first, since nothing
 * else is accepted before him, bring about one event, let play pass the time and compare. Where
 * taps or projected positions matter, a FoughtCity takes the place of the headless Battle.
 */
#include "battle/BattleFieldController.h"
#include "battle/BuildingCombatant.h"
#include "battle/FoughtCity.h"
#include "battle/PossessEffect.h"
#include "battle/StateEffect.h"
#include "battle/StunEffect.h"
#include "city/FieldManager.h"
#include "city/UnitAnimation.h"
#include "city/UnitViewManager.h"

// --- Coming into battle

TEST(Deployment, isRefusedWithoutPayingForIt) {
    Battle battle(Setting().build(BuildingTypeInfo::CITY_CENTER, -2, -2));
    EXPECT_FALSE(battle.deploy(UnitType::GRUNT, {8, 0})) << "nobody comes before the hero";
    EXPECT_FALSE(battle.deploy(UnitType::QUEEN_VESSARIA, {8, 0})) << "a hero who cannot fight starts nothing";
    EXPECT_FALSE(battle.deploy(UnitType::SEEKER, {19, 0})) << "outside of the city";
    EXPECT_FALSE(battle.battle().isRunning());
    // Between this accepted spot and the refused 19 lies the edge of the city.
    ASSERT_TRUE(battle.deploy(UnitType::SEEKER, {18.9, 0}));

    EnergyManager& energy = *battle.battle().deployManager->energyManager;
    const double price = gameRules().getTroop(UnitType::GRUNT)->energyCost;
    // Exactly one grunt can be paid, so the order of the cases matters: a refusal that cost
    // anything would spoil the fourth, which leaves zero for the fifth.
    energy.energy = price;
    struct Case {
        const char* what;
        int id;
        Point at;
        bool accepted;
    };
    const Case cases[] = {
        {"one hero is enough", UnitType::SEEKER, {8, 0}, false},
        {"outside of the city", UnitType::GRUNT, {8, -18}, false},
        {"no such thing", 777, {8, 0}, false},
        {"exactly what it costs", UnitType::GRUNT, {8, 0}, true},
        {"nothing is left", UnitType::GRUNT, {8, 0}, false},
    };
    for (const Case& c : cases) {
        const double before = energy.energy;
        EXPECT_EQ(battle.deploy(c.id, c.at), c.accepted) << c.what;
        EXPECT_EQ(energy.energy, c.accepted ? before - price : before) << c.what;
    }
    EXPECT_EQ(battle.record().deployments.size(), 2u);
    EXPECT_EQ(*battle.record().deployments[0].frameNum, 1);
}

TEST(Deployment, waitsForTheHeroAlsoWhenTimeHasBegunTheBattle) {
    Battle battle(Setting().build(BuildingTypeInfo::CITY_CENTER, -2, -2));
    // The battle runs from here on, yet troops and spells stay barred until a hero has come.
    battle.battle().startBattle();
    battle.play(1);
    EXPECT_FALSE(battle.deploy(UnitType::GRUNT, {8, 0}));
    EXPECT_FALSE(battle.deploy(SpellTypeInfo::HEAL, {}));
    EXPECT_TRUE(battle.deploy(UnitType::SEEKER, {8, 0}));
    EXPECT_TRUE(battle.deploy(UnitType::GRUNT, {8, 0}));
}

TEST(Deployment, beginsWithTheHeroWhateverIsChosen) {
    Battle battle(Setting().build(BuildingTypeInfo::CITY_CENTER, -2, -2));
    battle.battle().startBattle();  // the time to look around was up
    battle.battle().setDeployTargetId(UnitType::GRUNT);
    // The first tap sends the hero although the grunt is chosen, the second sends the grunt with
    // no new choice in between.
    for (int tap = 0; tap < 2; ++tap) battle.battle().deployByUser({12, 0});
    ASSERT_EQ(battle.record().deployments.size(), 2u);
    EXPECT_EQ(*battle.record().deployments[0].deployType, UnitType::SEEKER);
    EXPECT_EQ(*battle.record().deployments[1].deployType, UnitType::GRUNT) << "he has stayed chosen";
}

TEST(Deployment, meansATapAndNoTurnOfTheWheel) {
    FoughtCity city(Setting().build(BuildingTypeInfo::CITY_CENTER, -2, -2));
    const BattleManager* battle = BattleManager::of(*city.root);
    // A pinch between press and release makes the gesture a zoom, so the release must not count as
    // a tap and start the battle.
    city.press({12, 0});
    city.root->userInteract->pinchMoved({500, 300}, 1.1, true);
    city.root->userInteract->pinchEnded();
    city.release();
    EXPECT_FALSE(battle->isRunning());
    city.tap({12, 0});
    EXPECT_TRUE(battle->isRunning());
}

TEST(Deployment, showsHeroesAsTheyAreFromTheirFirstPictureOn) {
    for (const int heroId : {UnitType::SEEKER, UnitType::KETHERAN_DA_DORVALE}) {
        Battle battle(Setting(heroId).build(BuildingTypeInfo::CITY_CENTER, -2, -2));
        battle.play(1);
        ASSERT_TRUE(battle.deploy(heroId, {12.5, 3}));
        const GameSprite& hero = *battle.unit().sprite();
        // The values after the first frame are compared with those after the second: a hero first
        // shown in a wrong pose would turn or jump between them.
        battle.step(17);
        const int direction = hero.get<UnitAnimation>()->direction();
        const double height = hero.position->point->z;
        battle.step(17);
        EXPECT_EQ(hero.get<UnitAnimation>()->direction(), direction) << heroId;
        EXPECT_NEAR(hero.position->point->z, height, 0.02) << heroId;
    }
}

// However wide its pictures are.
TEST(Deployment, putsTheMiddleOfABodyOnItsPlace) {
    FoughtCity city(Setting().build(BuildingTypeInfo::CITY_CENTER, -2, -2));
    city.send(UnitType::SEEKER, {{16, 0}});
    const GameSprite& unit = *BattleManager::of(*city.root)->bec->attackingHero;
    const double place = city.root->projectionCalculator->transform(*unit.position->point).x;
    int parts = 0;
    for (const GameSprite* part : unit.get<UnitViewManager>()->mainSpriteHolder->gameSpriteChildren()) {
        const AtlasReference& picture = *part->view->reference();
        if (picture.name.find("-d") == std::string::npos) continue;  // a shadow
        ++parts;
        // The projected position is taken as the left edge of the picture, so half its width more
        // gives the middle, which may miss the place by one at most.
        EXPECT_NEAR(part->position->projected->x + picture.width / 2, place, 1) << picture.name;
    }
    // Guards the loop: had no picture matched, its checks would pass without having run.
    EXPECT_GT(parts, 0);
}

TEST(Energy, growsOnceASecondAndIsCutOnlyThen) {
    Battle battle(Setting().build(BuildingTypeInfo::CITY_CENTER, -2, -2));
    battle.deploy(UnitType::SEEKER, {15, 15});
    EnergyManager& energy = *battle.battle().deployManager->energyManager;
    energy.energy = 95;
    // Adding may go over the top, 95 + 10 = 105, and the surplus stays until the next growth, a
    // second after the last, cuts it to 100.
    energy.addEnergy(10);
    battle.play(0.9);
    EXPECT_EQ(energy.energy, 105);
    battle.play(0.2);
    EXPECT_EQ(energy.energy, 100);
}

// --- Who is near whom

TEST(Targets, ofEqualOnesTheRosterDecides) {
    Battle battle(Setting()
                      .build(BuildingTypeInfo::CITY_CENTER, -2, 12)
                      .build(BuildingTypeInfo::STOCKPILE, 4, -2)
                      .build(BuildingTypeInfo::STOCKPILE, -4 - 4, -2));
    battle.deploy(UnitType::SEEKER, {0, 0});
    const BuildingCombatant &right = battle.building(2), &left = battle.building(3);
    UnitCombatant& hero = battle.unit();
    // Exactly halfway between the stockpiles, so both distances are the same number and only the
    // tie rule decides.
    battle.root().cityComponent()->hero->position->move(
        (right.positionMiddleIsoPoint->x + left.positionMiddleIsoPoint->x) / 2,
        right.positionMiddleIsoPoint->y);
    const double distance = right.distanceFrom(*hero.positionMiddleIsoPoint);
    ASSERT_EQ(distance, left.distanceFrom(*hero.positionMiddleIsoPoint));

    using Near = BattleFieldController;
    // The searches differ at their edges: this one keeps the first of equals and excludes its
    // limit, the one by priority takes the last and includes it. Making them alike would change
    // who is chosen in a tie.
    EXPECT_EQ(Near::getNearestOppositeCombatant(hero).get(), &right) << "the first";
    EXPECT_EQ(Near::getNearestOppositeCombatant(hero, distance), nullptr) << "below the limit";
    EXPECT_EQ(Near::getNearestOppositeCombatantByPriority(hero, {.range = distance}).get(), &left)
        << "the last, and up to the limit";
    const Near& field = *battle.battle().bfc;
    // The range query excludes its limit as well: at the distance itself it finds none, 0.01
    // farther both.
    EXPECT_EQ(field.getAllCombatantEntitiesInRange(*hero.positionMiddleIsoPoint, distance, SIDE_HOST).size(),
              0u);
    EXPECT_EQ(
        field.getAllCombatantEntitiesInRange(*hero.positionMiddleIsoPoint, distance + 0.01, SIDE_HOST).size(),
        2u);
}

// --- What can happen to somebody

TEST(Building, freesItsGroundWhenItFalls) {
    Battle battle(
        Setting().build(BuildingTypeInfo::CITY_CENTER, -2, -2).build(BuildingTypeInfo::WORKSHOP, 8, 8));
    battle.deploy(UnitType::SEEKER, {-17, -17});
    BuildingCombatant& workshop = battle.building(2);
    const double life = workshop.maxHealthPoint, all = life + battle.building(1).maxHealthPoint;
    // One point of health is left, which shows that the ratio does not follow single hits.
    workshop.applyHit(life - 1);
    EXPECT_EQ(battle.rosters().cityHealthRatio, 1) << "counted when something falls";
    EXPECT_NE(battle.root().fieldManager()->field(9, 9)->building, nullptr);
    workshop.applyHit(1);
    EXPECT_TRUE(workshop.died);
    EXPECT_EQ(battle.root().fieldManager()->field(9, 9)->building, nullptr);
    // The ratio goes by health, not by the number of buildings: had the fallen one held 400 of
    // 1000 points, 0.6 would remain.
    EXPECT_DOUBLE_EQ(battle.rosters().cityHealthRatio, 1 - life / all);
    EXPECT_EQ(battle.rosters().hostCombatants().size(), 1u);
}

TEST(Possession, changesWhomABuildingFightsFor) {
    Battle battle(
        Setting().build(BuildingTypeInfo::CITY_CENTER, -2, -2).buildTower(TowerTypeInfo::LONG_BOW, 4, 4));
    battle.deploy(UnitType::SEEKER, {-17, -17});
    BuildingCombatant& tower = battle.building(2);
    const Field& cell = *battle.root().fieldManager()->field(5, 5);
    tower.poses();
    // The repeated call must change nothing: the guests are the hero and the tower, the cell holds
    // the tower once, and a single disablePoses undoes both.
    tower.poses();
    EXPECT_EQ(battle.rosters().guestCombatants().size(), 2u);
    EXPECT_EQ(cell.content[SIDE_GUEST].size(), 1u);
    EXPECT_EQ(tower.targetCombatants().size(), 1u) << "the headquarters";
    tower.disablePoses();
    EXPECT_EQ(battle.rosters().guestCombatants().size(), 1u);
    EXPECT_EQ(cell.content[SIDE_GUEST].size(), 0u);
    EXPECT_EQ(cell.content[SIDE_HOST].size(), 1u);
}

TEST(Possession, whirlsOnTheGroundBelowWhoeverFlies) {
    Setting setting;
    setting.build(BuildingTypeInfo::CITY_CENTER, 0, 0);
    setting.attack.defendingHeroId = UnitType::KETHERAN_DA_DORVALE;
    FoughtCity city(setting);
    city.send(UnitType::SEEKER, {{-17, -17}});
    const BattleEntityController& fight = *BattleManager::of(*city.root)->bec;
    Roster(fight.damageCountCombatants).front()->applyHit(1e9);
    const Combatant& hero = *fight.defendingHeroCombatant;
    hero.stateEffectManager().addStateEffect(std::make_shared<PossessEffect>(20'000));
    city.play(2);
    // The detour through Point drops the height, so this is the spot on the ground right below the
    // flying hero.
    const Point ground =
        city.root->projectionCalculator->transform(Point3(Point(*hero.positionMiddleIsoPoint)));
    int whirls = 0;
    for (const GameSprite* sprite : city.root->layers[CanvasGameRoot::LAYER_FLOOR]->allChildren()) {
        if (!sprite->view->reference()->name.starts_with("possess_")) continue;
        ++whirls;
        EXPECT_NEAR(sprite->position->projected->x + 50, ground.x, 1);
        EXPECT_NEAR(sprite->position->projected->y + 50, ground.y, 1);
    }
    EXPECT_EQ(whirls, 1);
}

TEST(Stun, holdsAUnitUntilItIsOver) {
    Battle battle(Setting().build(BuildingTypeInfo::CITY_CENTER, -2, -2));
    battle.deploy(UnitType::SEEKER, {-17, -17});
    battle.play(2);
    // A reference that follows the hero, while before is a copy of where he stood.
    const Point3& hero = *battle.unit().positionMiddleIsoPoint;
    battle.unit().stateEffectManager().addStateEffect(std::make_shared<StunEffect>(5000));
    battle.play(0.1);
    Point before = hero;
    battle.unit().warn(battle.building(1));
    battle.play(1);
    EXPECT_EQ(before, Point(hero));
    // By the last check 3.5 seconds have passed since the first stun, which alone would have held
    // him for 5.
    battle.unit().stateEffectManager().addStateEffect(std::make_shared<StunEffect>(500));
    battle.play(0.4);
    EXPECT_EQ(before, Point(hero));
    battle.play(2);
    EXPECT_NE(before, Point(hero)) << "the newer one counts, also if it is the shorter";
}

// --- The end

TEST(Battle, endsThreeSecondsAfterItsHero) {
    Battle battle(Setting().build(BuildingTypeInfo::CITY_CENTER, -2, -2));
    battle.deploy(UnitType::SEEKER, {-17, -17});
    battle.play(1);
    battle.unit().die();
    // The two waits enclose the limit: 2.9 seconds after the death the battle still runs, at 3.1
    // it is over.
    battle.play(2.9);
    EXPECT_FALSE(battle.isOver());
    battle.play(0.2);
    EXPECT_TRUE(battle.isOver());
    EXPECT_FALSE(battle.deploy(UnitType::SEEKER, {-17, -17}));
}

TEST(Battle, countsWhatFallsWhileItEnds) {
    Battle battle(Setting()
                      .build(BuildingTypeInfo::CITY_CENTER, -2, -2)
                      .build(BuildingTypeInfo::WORKSHOP, 8, 8)
                      .buildTower(TowerTypeInfo::LONG_BOW, 4, 4));
    battle.deploy(UnitType::SEEKER, {-17, -17});
    battle.play(1);
    battle.unit().die();
    battle.play(2);
    // Read 2 seconds after the hero's death and compared with the final result: the remaining time
    // is frozen once the battle is decided, while damage still counts until the end.
    const int left = battle.battle().attack().battleResult->remainingDurationInSeconds;
    battle.building(1).applyHit(1e6);
    const double shown = 1 - battle.rosters().cityHealthRatio;
    EXPECT_GT(shown, 0);
    BuildingCombatant& tower = battle.building(3);
    // Possessing a tower at this point must leave the share of damage as it is, and the end of the
    // battle must lift the possession again.
    tower.stateEffectManager().addStateEffect(std::make_shared<PossessEffect>(20'000));
    EXPECT_EQ(tower.currentSide, SIDE_GUEST);
    battle.play(1.1);
    ASSERT_TRUE(battle.isOver());
    const BattleResultInfo result = battle.end().result;
    EXPECT_EQ(result.damagePercent, shown);
    EXPECT_TRUE(result.hqDemolished);
    EXPECT_EQ(result.remainingDurationInSeconds, left) << "that of the deciding moment";

    EXPECT_EQ(tower.currentSide, SIDE_HOST) << "it rests with all the others";
    battle.building(2).applyHit(1e6);
    EXPECT_FALSE(battle.building(2).died) << "the result stands";
}

// A server plays thousands of them.
TEST(Battle, isForgottenWithAllWhoFoughtInIt) {
    // Watches without keeping alive. If the combatant and its stun owned each other in a circle,
    // the pointer would not expire once the block has ended.
    std::weak_ptr<Combatant> stunned;
    {
        Battle battle(Setting().build(BuildingTypeInfo::CITY_CENTER, -2, -2));
        battle.deploy(UnitType::SEEKER, {-17, -17});
        battle.unit().stateEffectManager().addStateEffect(std::make_shared<StunEffect>(5000));
        battle.play(0.1);
        stunned = hold(static_cast<Combatant*>(&battle.unit()));
    }
    { const BurialRest all; }
    EXPECT_TRUE(stunned.expired());
}
