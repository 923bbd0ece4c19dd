/*
 * Tests which cells of the ground buildings and units occupy, and what follows from it for
 * collisions, taps, doors and path weights. Ground is a city that is shown while still empty; its
 * put makes a record and adds the building at once. That way tests can lay buildings over each
 * other, which checkCollision would report as a collision.
 */
#include "City.h"
#include "city/BattleParts.h"
#include "moraki/ComponentProvider.h"

namespace {

constexpr int TRAP = BuildingTypeInfo::STUN_TRAP, TOWER = BuildingTypeInfo::TOWER;

struct Ground : City {
    Ground() { show(); }
    FieldManager& ground() { return *root->fieldManager(); }

    GameSprite& put(int typeId, int x, int y) {
        core.addBuilding(record(typeId, x, y));
        return building(state.basic.buildings.back());
    }
};

}  // namespace

TEST(FieldManager, keepsBuildingsApart) {
    Ground city;
    city.put(TOWER, 0, 0);
    const int size = city.domain.getBuilding(TOWER)->baseSize;
    city.put(TRAP, -6, -6);

    struct Case {
        const char* what;
        int typeId, x, y;
        bool collides;
    };
    // Towers need a free cell between them: at a distance of size their edges touch and they
    // collide, at size + 1 they do not. With a trap, touching is allowed and sharing a cell is
    // not.
    const Case cases[] = {
        {"on top of it", TOWER, 0, 0, true},
        {"side by side", TOWER, size, 0, true},
        {"corner to corner", TOWER, size, size, true},
        {"with a cell between", TOWER, size + 1, 0, false},
        {"a trap beside a tower", TRAP, size, 0, false},
        {"a trap below a tower", TRAP, size - 1, 0, true},
        {"a tower beside a trap", TOWER, -6 - size, -6, false},
        {"far out, where there is no ground", TOWER, 40, 40, false},
    };
    for (const Case& c : cases) {
        // The other building stands at (12, 12) and is merely asked about (x, y). It is removed
        // after each case, so that the next one meets the same two buildings.
        GameSprite& other = city.put(c.typeId, 12, 12);
        EXPECT_EQ(city.ground().checkCollision(c.x, c.y, *other.get<BuildingData>()), c.collides) << c.what;
        city.core.removeBuilding(other.get<BuildingData>()->info->instanceId);
    }
}

TEST(FieldManager, knowsTheCitysEdge) {
    struct Case {
        int x, y, size;
        bool isOut;
    };
    // Cells run from -18 to 18. Size 3 at 16 covers 16, 17 and 18 and fits; at 17 it would need
    // 19.
    for (const Case& c :
         {Case{16, 0, 3, false}, Case{17, 0, 3, true}, Case{-18, -18, 3, false}, Case{0, -19, 1, true}})
        EXPECT_EQ(FieldManager::checkOutOfCity(c.x, c.y, c.size), c.isOut) << c.x << "," << c.y;
    // For points, -18.0 itself is out already, while 18.9 is still in.
    for (const auto& [x, isOut] : {std::pair{-18.0, true}, {-17.5, false}, {18.9, false}, {19.0, true}})
        EXPECT_EQ(FieldManager::checkPointIsOutOfCity({x, 0}), isOut) << x;
}

// Two buildings on the same cells: the later one is meant by a tap, and nothing of either is left when both
// are gone.
TEST(FieldManager, remembersWhatLiesBelow) {
    Ground city;
    GameSprite& below = city.put(TOWER, 4, 4);
    GameSprite& above = city.put(TOWER, 5, 4);
    const Field& shared = *city.ground().field({5.5, 4.5});
    EXPECT_EQ(shared.building, &below);
    EXPECT_EQ(city.ground().buildingSeenAt({5.5, 4.5}), &above);
    EXPECT_EQ(city.root->pathGrid->weight(PathGrid::cellId(4, 4)), FieldManager::OBSTACLE);
    EXPECT_EQ(city.ground().buildingSeenAt({3.5, 4.5}), &below) << "its picture rises over the cells behind";

    city.core.removeBuilding(below.get<BuildingData>()->info->instanceId);
    // The one above does not move up into building; it stays in colidedBuilding.
    EXPECT_EQ(shared.building, nullptr);
    EXPECT_EQ(shared.colidedBuilding, &above);
    city.core.removeBuilding(above.get<BuildingData>()->info->instanceId);
    for (int x = 2; x < 10; ++x)
        for (int y = 2; y < 10; ++y) {
            const Field& field = *city.ground().field(x, y);
            EXPECT_FALSE(field.building || field.colidedBuilding);
            EXPECT_EQ(city.root->pathGrid->weight(PathGrid::cellId(x, y)), FieldManager::EMPTY);
        }
}

// Nine traps side by side, and a tower right before them that came later.
TEST(FieldManager, letsEverybodyBeTapped) {
    Ground city;
    std::vector<GameSprite*> all;
    for (int x = 0; x < 3; ++x)
        for (int y = 0; y < 3; ++y) all.push_back(&city.put(TRAP, x, y));
    all.push_back(&city.put(TOWER, 3, 0));
    for (const GameSprite* building : all) {
        // Half a cell in from the corner, so the tap falls on a cell of this very building.
        city.tap(*building->position->point + Point{0.5, 0.5});
        EXPECT_EQ(city.core.getSelectedBuilding(), building)
            << building->position->point->x << "," << building->position->point->y;
    }
}

TEST(FieldManager, leadsToTheDoor) {
    Ground city;
    city.put(TOWER, 4, 6);
    const int size = city.domain.getBuilding(TOWER)->baseSize;
    // The door is in the middle of the side with the greatest y: a size of 3 would give (5.5, 9).
    // Empty ground leads to the point itself.
    EXPECT_EQ(city.ground().getDoorPosition({4.5, 6.5}), (Point{4 + size / 2.0, 6.0 + size}));
    EXPECT_EQ(city.ground().getDoorPosition({-4.5, 6.5}), (Point{-4.5, 6.5}));

    city.put(BuildingTypeInfo::CITY_CENTER, 4, 6);
    const int wide = city.domain.getBuilding(BuildingTypeInfo::CITY_CENTER)->baseSize;
    EXPECT_EQ(city.root->cityComponent()->hqDoor, (Point{4 + wide / 2.0, 6.0 + wide}))
        << "its own, whatever lies below it";
}

namespace {

struct Soldier : BaseCombatant {
    double movementSpeed() const override { return 0; }
};

}  // namespace

TEST(RegisteredPosition, listsWhoStandsWhere) {
    Ground city;
    auto sprite = ComponentProvider::createParentGameSprite(
        *city.root, {.projection = ComponentProvider::PROJECTION_ISO,
                     .position = std::make_shared<RegisteredPosition>(hold(&city.ground()))});
    auto& soldier = sprite->add<Soldier>();
    soldier.currentSide = SIDE_GUEST;
    sprite->init();

    const auto isListed = [&](Point at, Side side) {
        const auto& list = city.ground().field(at)->content[side];
        // Counts, so that a unit listed twice would show as 2.
        return std::count(list.begin(), list.end(), sprite.get());
    };
    // -0.5 lies in cell -1: cells go by rounding down, not toward zero.
    sprite->position->move(-0.5, 2.3);
    EXPECT_EQ(isListed({-1, 2}, SIDE_GUEST), 1);
    soldier.currentSide = SIDE_HOST;
    // Still the same cell: the change of side alone has to bring him into the other list.
    sprite->position->move(-0.4, 2.3);
    EXPECT_EQ(isListed({-1, 2}, SIDE_GUEST), 0) << "he has changed sides";
    EXPECT_EQ(isListed({-1, 2}, SIDE_HOST), 1);
    sprite->position->move(100, 0);
    EXPECT_EQ(isListed({-1, 2}, SIDE_HOST), 0);
    sprite->position->move(3, 3);
    sprite->destroy();
    EXPECT_TRUE(city.ground().field({3, 3})->content[SIDE_HOST].empty());
}
