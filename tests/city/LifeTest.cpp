/*
 * Lets whole cities live for seconds or minutes and checks that people, turrets and buildings keep
 * going, that a rebuild leaves nothing behind and that extreme numbers are survived. Town records
 * the full town but does not show it; the tests do that themselves. They choose buildings by place
 * in buildTown's list, counted from 0, or by instance number, counted from 1, so a change of that
 * order changes what they test. Fight, Mover and Fights share one log that reveals the order in
 * which a battle ends.
 */
#include <limits>
#include <set>

#include "City.h"
#include "city/DefenceViewManager.h"
#include "city/SpellFactoryViewManager.h"
#include "city/TurretAnimation.h"
#include "city/UnitAnimation.h"
#include "city/UnitViewManager.h"
#include "city/WarehouseManager.h"
#include "data/SpecificInfo.h"

namespace {

struct Town : City {
    Town() { buildTown(); }
    // The list belongs to the current city component, so ask again after a new city.
    const std::vector<std::shared_ptr<GameSprite>>& people() { return root->cityComponent()->units; }
    template <class View>
    View& view(int typeId) {
        return *core.getBuildingByTypeId(typeId)->get<View>();
    }
};

}  // namespace

TEST(City, livesByItself) {
    Town city;
    // People are placed anew with each city; twenty rounds give a bad start inside a building a
    // chance to show.
    for (int times = 0; times < 20; ++times) {
        city.core.createCity();
        city.core.addBuildings(city.state.basic.buildings);
        for (const auto& person : city.people())
            EXPECT_FALSE(city.root->fieldManager()->field(*person->position->point)->building);
    }
    // The counts are taken after a minute, when the town has got going, so that they can be
    // compared exactly with those at the end.
    city.play(60);
    const std::size_t sprites = city.spritesSeen(), entities = city.root->children().size();
    std::vector<std::set<std::pair<int, int>>> visited(city.people().size());
    std::set<int> archer, turret;
    const GameSprite& mortar = city.building(city.state.basic.buildings[9]);
    for (int second = 0; second < 180; ++second) {
        city.play(1);
        for (std::size_t i = 0; i < visited.size(); ++i) {
            // People are followed by whole cells; more than 20 different ones in three minutes
            // means that somebody really walks.
            const IntPoint at = City::cell(*city.people()[i]);
            visited[i].insert({at.x, at.y});
            EXPECT_LE(std::max(std::abs(at.x), std::abs(at.y)), 20);
        }
        archer.insert(city.view<DefenceViewManager>(BuildingTypeInfo::CITY_CENTER).archer()->direction());
        turret.insert(mortar.get<TurretAnimation>()->direction());
    }
    EXPECT_EQ(visited.size(), 1u + 3u) << "the hero, and the headquarters' level + 2 citizens";
    for (const auto& cells : visited) EXPECT_GT(cells.size(), 20u);
    EXPECT_GT(archer.size(), 3u);
    EXPECT_GT(turret.size(), 8u);
    EXPECT_EQ(city.spritesSeen(), sprites) << "nobody leaves anything behind";
    EXPECT_EQ(city.root->children().size(), entities);
}

// A turret is built anew while it turns, and a building is put down on the hero.
TEST(City, goesOnWhenItIsRebuilt) {
    Town city;
    city.show();
    GameSprite& mortar = city.building(city.state.basic.buildings[9]);
    while (!mortar.get<TurretAnimation>()->isEnabled()) city.run();
    // The loop before waits until the turret is turning, so the update strikes in the middle of a
    // turn. The sprite itself has to survive, as mortar is used further on.
    city.core.updateBuilding(city.state.basic.buildings[9]->instanceId);
    std::set<int> seen;
    for (int second = 0; second < 60; ++second) {
        city.play(1);
        seen.insert(mortar.get<TurretAnimation>()->direction());
    }
    EXPECT_GT(seen.size(), 3u);

    GameSprite& hero = *city.root->cityComponent()->defendingHero;
    while (hero.get<UnitAnimation>()->actionName() != "Stand") city.run();
    // The hall begins 2 cells before the standing hero on both axes, so he ends up inside it. He
    // has to be on his way within 0.2 seconds, 12 passes.
    const Point under = *hero.position->point;
    city.core.addBuilding(
        city.record(BuildingTypeInfo::HALL_OF_HEROES, toInt32(under.x) - 2, toInt32(under.y) - 2));
    city.play(0.2);
    EXPECT_EQ(hero.get<UnitAnimation>()->actionName(), "Move");
}

TEST(City, withoutHeadquartersIsStrolledThrough) {
    Town city;
    city.show();
    city.play(5);  // some have set out with their boxes
    // Number 1 is the city center, the first one recorded. With it gone, each person must still be
    // somewhere else after a minute.
    city.core.removeBuilding(1);
    const auto whereTheyAre = [&] {
        std::vector<Point> all;
        for (const auto& person : city.people()) all.push_back(*person->position->point);
        return all;
    };
    const std::vector<Point> before = whereTheyAre();
    city.play(60);
    const std::vector<Point> after = whereTheyAre();
    for (std::size_t i = 0; i < before.size(); ++i) EXPECT_NE(before[i], after[i]) << i;
}

TEST(City, leavesNothingToTheNext) {
    Town city;
    city.show();
    const std::size_t sprites = city.spritesSeen(), entities = city.root->children().size();
    // Starts things that could outlast a city: a selection, a build mode, experience in flight and
    // a warning. The next city comes 0.4 seconds later and has to drop them all.
    city.core.selectBuilding(2);
    city.core.startBuildMode(BuildingTypeInfo::TOWER);
    city.core.harvestExperience(1, 5);
    city.root->cityComponent()->boundWarning();
    city.play(0.4);
    city.show();
    city.play(5);
    EXPECT_FALSE(city.core.hasSelectedBuilding());
    EXPECT_EQ(city.spritesSeen(), sprites);
    EXPECT_EQ(city.root->children().size(), entities);
}

namespace {

// A battle that notes what it still finds at its end.
struct Fight : BaseBattleManager {
    explicit Fight(std::string& l) : log(l) {}
    void deployByUser(Point) override {}
    void setDeployTargetId(int) override {}
    void destroy() override {
        const auto& scene = static_cast<CanvasGameRoot&>(*owner()->root());
        // Writes before the base class goes on, while it can still be seen whether the field
        // manager and the city component are there. A call during the destruction adds nothing.
        if (!isBeingDestroyed())
            log += scene.fieldManager() && scene.cityComponent() ? "in its city" : "lost";
        BaseBattleManager::destroy();
    }
    std::string& log;
};
struct Mover : Behavior {
    explicit Mover(std::string& l) : log(l) {}
    void reset() override { log += " landed "; }
    std::string& log;
};
// Both parts it makes write to its log by reference, so it has to outlive the scene; the test
// holds it in a pointer declared before the city.
struct Fights : BattleParts {
    void prepare(SceneOptions& options) override {
        options.makeParticleManager = [this] { return std::make_shared<Mover>(log); };
    }
    std::shared_ptr<BaseBattleManager> makeBattleManager(bool) override {
        return std::make_shared<Fight>(log);
    }
    std::string log;
};

}  // namespace

// Every door, with whatever a server may send at a bad moment.
TEST(City, holdsAgainstAnyNotice) {
    constexpr int most = std::numeric_limits<int>::max(), least = std::numeric_limits<int>::min();
    City city;
    // Calls the core with numbers from the smallest int to the greatest. The removal comes last,
    // so that a building numbered 1, 2 or 3 is there for the calls before it. Nothing is compared:
    // it is enough that each call returns.
    const auto knockEverywhere = [&] {
        for (int number : {least, -1, 0, 1, 2, 3, most}) {
            CoreManager& core = city.core;
            core.addBuildings(city.state.basic.buildings);
            core.updateBuilding(number), core.moveBuilding(number), core.selectBuilding(number);
            core.getBuildingByTypeId(number), core.buildingPoint(number), core.overlayPoint(number);
            core.startBuildMode(number), core.confirmCanvasOperation(), core.cancelCanvasOperation();
            core.exitBuildMode(), core.updateAllBuildingUpgradeRelatedViews();
            core.updateBuildingUpgradeRelatedViews(number), core.updateWarehouses(),
                core.updateSpellFactory();
            core.spellUpgradeStarted(), core.changeWanderingHero(), core.supplyComplete();
            core.harvestResources(number), core.harvestExperience(number, number), core.gainResource(number);
            core.buildingRelatedJobFinished(number, true), core.upgradeJobScheduled(), core.toggleSound(true);
            core.zoomToCityCenter(), core.zoomOutMax(), core.setOverlay({}), core.setDeployTargetId(number);
            core.startBattle(), core.endBattle(), core.unselectBuilding(), core.removeBuilding(number);
        }
    };
    const auto end = [&] { city.context.get<GameRootHolder>().destroy(); };
    // The first round has no scene at all, and createCity too is called without one.
    end();
    knockEverywhere();
    city.core.createCity();
    city.context.get<GameRootHolder>().init();
    // The old root went with destroy, so the test's pointer has to be renewed. The second round
    // meets a fresh scene, before the town is recorded.
    city.root = city.context.get<GameRootHolder>().gameRoot();
    knockEverywhere();

    city.buildTown();
    // The inner loop walks a copy, as record appends to the list itself. Each of the three rounds
    // doubles the list.
    for (int number : {most, 1'000'000, least})
        for (const auto& building : SharedList<BuildingInfo>(city.state.basic.buildings)) {
            auto odd = city.record(building->buildingTypeId, 0, 0, number);
            // Odd type ids also get a place far off the ground, while the others lie together at
            // (0, 0). The factor 1.0 makes a double first; as an int, the negative of the smallest
            // value would overflow.
            if (building->buildingTypeId % 2) odd->position = {1.0 * number, -1.0 * number};
        }
    city.state.basic.buildings.front()->level = most;
    city.state.basic.buildings.front()->unharvestedResource = most;
    city.user().resourceAmounts[0] = least;
    city.user().totalResourceCapacity = most;
    for (CanvasMode mode : {CanvasMode::NORMAL, CanvasMode::VISIT}) {
        city.show(mode);
        // The record moves under a building that is already shown, and the calls after it have to
        // cope.
        city.state.basic.buildings[1]->position = {1.0 * most, 1.0 * least};  // the answer to a move
        knockEverywhere();
        city.play(1);
    }
    // The rule of level + 2 citizens cannot hold for the greatest level: the sum does not fit an
    // int. The crowd has to stay small all the same.
    EXPECT_LT(city.root->cityComponent()->units.size(), 40u);
}

TEST(City, ofTheNextAttackEndsTheOldOneInOrder) {
    auto fights = std::make_shared<Fights>();
    City city({}, fights);
    city.record(BuildingTypeInfo::RESOURCE_PRODUCER, 2, 2);
    city.record(BuildingTypeInfo::CITY_CENTER, -4, -4);
    // The list now begins with number 2. The sprites still have to be made by number, so that
    // number 1 has the lower id.
    std::swap(city.state.basic.buildings[0], city.state.basic.buildings[1]);
    city.show(CanvasMode::VISIT);
    EXPECT_LT(city.core.getBuilding(1)->id(), city.core.getBuilding(2)->id())
        << "whatever the server's order";
    // Forgets what the first city wrote, so that just the change to the second is read: the battle
    // ends with its city still standing, and then the particle manager is reset.
    fights->log.clear();
    city.show(CanvasMode::VISIT);
    EXPECT_EQ(fights->log, "in its city landed ");
}

TEST(City, ofSomebodyElseHidesItsTraps) {
    Town city;
    // A hidden building is still in the city but has nothing in its main sprite holder.
    const auto shown = [&](int index) {
        const auto& holder = city.building(city.state.basic.buildings[static_cast<std::size_t>(index)]);
        return !holder.get<BuildingViewManager>()->mainSpriteHolder->children().empty();
    };
    // Places in buildTown's list: the towers of type 4 and 5, and the stun trap.
    constexpr int flamer = 11, beam = 12, trap = 14;
    struct Case {
        CanvasMode mode;
        bool flamerShown, trapShown;
    };
    // A visitor sees neither flamer nor trap, a replay shows the trap but not the flamer, and the
    // beam is seen in all three modes.
    for (const Case& c : {Case{CanvasMode::NORMAL, true, true}, Case{CanvasMode::VISIT, false, false},
                          Case{CanvasMode::REPLAY, false, true}}) {
        city.show(c.mode);
        EXPECT_EQ(shown(flamer), c.flamerShown);
        EXPECT_EQ(shown(trap), c.trapShown);
        EXPECT_TRUE(shown(beam));
    }
    city.tap({0.5, 0.5});
    EXPECT_FALSE(city.core.hasSelectedBuilding());
}

TEST(Citizens, runFromAFight) {
    Town city;
    city.show();
    city.play(10);
    city.root->cityComponent()->scareCitizens();
    city.play(25);
    int left = 0;
    // Those who have left stay in the list as destroyed sprites, so the others are counted.
    for (const auto& unit : city.people()) left += !unit->isDestroyed();
    EXPECT_EQ(left, 1) << "the hero stays";
}

TEST(IdleHero, isTheActiveOne) {
    Town city;
    city.show();
    EXPECT_EQ(city.root->cityComponent()->defendingHero->position->point->z, 0);
    // Swaps the active hero for one that flies. After changeWanderingHero he has to keep near a
    // height of 3, where the first hero was at 0.
    city.state.home.activeHero->heroId = UnitType::KETHERAN_DA_DORVALE;
    city.core.changeWanderingHero();
    std::set<std::pair<int, int>> visited;
    for (int i = 0; i < 120; ++i) {
        city.play(1);
        const GameSprite& hero = *city.root->cityComponent()->defendingHero;
        EXPECT_NEAR(hero.position->point->z, 3, 0.51) << "he flies";
        visited.insert({City::cell(hero).x, City::cell(hero).y});
    }
    EXPECT_GT(visited.size(), 20u);
    city.state.basic.buildings.erase(city.state.basic.buildings.begin() + 4);  // his hall
    city.core.changeWanderingHero();
    EXPECT_FALSE(city.root->cityComponent()->defendingHero);
}

// --- Buildings that show the player's state

TEST(Warehouses, fillOneAfterTheOther) {
    // At 0.05 a warehouse still looks empty, and at 0.9 it already looks full.
    for (const auto& [ratio, state] :
         {std::pair{0.05, 0}, {0.06, 1}, {0.3, 2}, {0.5, 3}, {0.7, 4}, {0.9, 5}, {1.0, 5}})
        EXPECT_EQ(WarehouseViewManager::fillState(ratio), state) << ratio;

    City city;
    city.record(BuildingTypeInfo::CITY_CENTER, -2, -2);
    const auto first = city.record(BuildingTypeInfo::STOCKPILE, 6, 0),
               second = city.record(BuildingTypeInfo::STOCKPILE, 6, 6);
    const auto capacityOf = [&](int typeId) {
        return city.domain.getBuilding(typeId)
            ->buildingSpecificInfo[BuildingSpecificInfoType::RESOURCE_STORAGE_CAPACITIES][1];
    };
    // What one stockpile holds by itself plus half of what the city center holds, as there are two
    // stockpiles. At 1.4 rooms the first is full and the second has 0.4, which gives state 2; at 9
    // rooms both stay at 5.
    const double room =
        capacityOf(BuildingTypeInfo::STOCKPILE) + capacityOf(BuildingTypeInfo::CITY_CENTER) / 2;
    const auto states = [&](double gold) {
        city.user().resourceAmounts[0] = gold;
        city.core.updateWarehouses();
        return std::pair{city.building(first).get<WarehouseViewManager>()->resourceState(),
                         city.building(second).get<WarehouseViewManager>()->resourceState()};
    };
    city.show();
    EXPECT_EQ(states(0), std::pair(0, 0));
    EXPECT_EQ(states(room * 0.6), std::pair(3, 0));
    EXPECT_EQ(states(room * 1.4), std::pair(5, 2));
    EXPECT_EQ(states(room * 9), std::pair(5, 5));
    std::set<double> depths;
    for (const GameSprite* part :
         city.building(first).get<BuildingViewManager>()->mainSpriteHolder->gameSpriteChildren())
        if (part->view->assetId.starts_with("warehouse_ore_")) depths.insert(part->position->projected->z);
    EXPECT_EQ(depths.size(), 4u) << "heaps of one depth would change places all the time";
    city.core.removeBuilding(first->instanceId);
    // Nothing is compared here: the update has to get by with one of the two gone.
    city.core.updateWarehouses();
}

TEST(UpgradeSign, showsWhatCouldBeOrderedNow) {
    // A change made to a city where nothing stands in the way of an upgrade, and whether the sign
    // is there afterwards.
    struct Case {
        const char* what;
        std::function<void(City&)> change;
        bool sign;
    };
    const Case cases[] = {
        {"all is there", [](City&) {}, true},
        {"no gold", [](City& c) { c.user().resourceAmounts[0] = 0; }, false},
        {"the builder is busy",
         [](City& c) {
             c.state.home.buildingUpgradeJobs.push_back({1, 2, {9000, 9000}});
         },
         false},
        {"the highest level",
         [](City& c) {
             c.state.basic.buildings[1]->level =
                 c.domain.getBuilding(BuildingTypeInfo::TROOP_ACADEMY)->maxLevel;
         },
         false},
        {"troops are learning there",
         [](City& c) {
             c.state.home.statUpgradeJobs.push_back({{1, 101, StatOwnerType::TROOP}, {9000, 9000}});
         },
         false},
        {"heroes are learning elsewhere",
         [](City& c) {
             c.state.home.statUpgradeJobs.push_back({{1, 1, StatOwnerType::HERO}, {9000, 9000}});
         },
         true},
        {"a city under attack", [](City& c) { c.root->canvasMode = CanvasMode::VISIT; }, false},
    };
    for (const Case& c : cases) {
        City city;
        // With the center at its highest level and a billion gold the first case shows the sign,
        // so in the others the change alone decides.
        city.record(BuildingTypeInfo::CITY_CENTER, -2, -2,
                    city.domain.getBuilding(BuildingTypeInfo::CITY_CENTER)->maxLevel);
        const auto academy = city.record(BuildingTypeInfo::TROOP_ACADEMY, 6, 0);
        city.user().resourceAmounts[0] = 1e9;
        city.show();
        c.change(city);
        city.core.updateAllBuildingUpgradeRelatedViews();
        const auto& parts = city.building(academy).gameSpriteChildren();
        const bool sign = std::any_of(parts.begin(), parts.end(),
                                      [](auto* p) { return p->view && p->view->assetId == "UpgradeSign"; });
        EXPECT_EQ(sign, c.sign) << c.what;
    }
}

TEST(SpellFactory, raisesTheDiskThatIsImproved) {
    Town city;
    city.show();
    // Searches anew each time, as an update may replace the sprites, and throws where there is no
    // disk, since it could not return a reference then.
    const auto disk = [&]() -> GameSprite& {
        for (GameSprite* part : city.view<SpellFactoryViewManager>(BuildingTypeInfo::SPELL_FACTORY)
                                    .mainSpriteHolder->gameSpriteChildren())
            if (part->view->assetId == "VarnLabDisk_201") return *part;
        throw std::runtime_error("no disk");
    };
    // Copies, not references: the disk has to come back to exactly these values when the job is
    // over.
    const Matrix atRest = disk().matrix->localMatrix();
    const double y = disk().position->point->y;
    city.state.home.statUpgradeJobs.push_back({{5, 201, StatOwnerType::SPELL}, {9000, 9000}});
    city.core.spellUpgradeStarted();
    city.play(1);
    EXPECT_NEAR(disk().matrix->localMatrix().a, 1, 1e-9);
    EXPECT_NE(disk().position->point->y, y) << "it floats";
    city.core.spellUpgradeStarted();
    city.play(1);
    EXPECT_NEAR(disk().matrix->localMatrix().a, 1, 1e-9) << "told twice, raised once";

    // Updates the factory while the job still runs. Five passes, some 83 ms, have to be enough to
    // find the disk off its place, without a slow rise from its rest.
    city.core.updateSpellFactory();
    city.run(5);
    EXPECT_NE(disk().position->point->y, y) << "one that has been up for long floats at once";
    city.play(1);
    EXPECT_NEAR(disk().matrix->localMatrix().a, 1, 1e-9);

    city.state.home.statUpgradeJobs.clear();
    city.core.spellUpgradeFinished();
    city.play(1);
    EXPECT_EQ(disk().matrix->localMatrix(), atRest);
    EXPECT_EQ(disk().position->point->y, y);

    // The same spell, but its job is now in unitUpgradeJobs; the disk rises for one in
    // statUpgradeJobs.
    city.state.home.unitUpgradeJobs.push_back({StatOwnerType::SPELL, 201, {9000, 9000}});
    city.core.spellUpgradeStarted();
    city.play(1);
    EXPECT_EQ(disk().matrix->localMatrix(), atRest) << "a spell that rises as a whole stays at its place";
}
