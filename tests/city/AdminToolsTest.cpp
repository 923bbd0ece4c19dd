/*
 * Presses the keys of the admin tools in a shown town and checks what they change: sprites on the
 * screen, the selected building, the speed of the game and a demo unit. Workbench installs the
 * tools and counts the sprites once the town is drawn. The tools start switched off, so a test has
 * to press the toggle key before other keys have an effect.
 */
#include "city/AdminTools.h"

#include "City.h"
#include "city/UnitAnimation.h"
#include "moraki/AnimationEffects.h"

namespace {

struct Workbench : City {
    Workbench() {
        buildTown();
        show();
        count = spritesSeen();
    }
    // Hides City::press, which takes a point on the map. A test that wants that one has to write
    // city.City::press.
    void press(int code, bool shift = false) { tools.keyPressed({.code = code, .shift = shift}); }

    static constexpr int toggle = 123, keypad = 96;
    AdminTools& tools = root->install<AdminTools>(toggle);
    std::size_t count = 0;
};

}  // namespace

TEST(AdminTools, showNothingUnlessTheyAreOn) {
    Workbench city;
    for (int code : {'W', 'P', 'D'}) {
        city.press(code);
        EXPECT_EQ(city.spritesSeen(), city.count);
        city.press(Workbench::toggle);
        city.press(code);
        // Not everything appears at once, so up to 30 seconds are played, ending with the first
        // new sprite.
        for (int i = 0; i < 100 && city.spritesSeen() == city.count; ++i) city.play(0.3);
        EXPECT_GT(city.spritesSeen(), city.count) << static_cast<char>(code);
        city.press(Workbench::toggle);
        EXPECT_EQ(city.spritesSeen(), city.count) << static_cast<char>(code);
    }
}

TEST(AdminTools, changeTheSelectedBuildingWithinItsLevels) {
    Workbench city;
    city.press(Workbench::toggle);
    city.press('S');
    const auto mine = city.state.basic.buildings[1];
    city.core.selectBuilding(mine->instanceId);
    city.press('A');
    // Level 1 is the lowest, so 'A' has nothing to take away.
    EXPECT_EQ(mine->level, 1);
    for (int i = 0; i < 50; ++i) city.press('S');
    EXPECT_EQ(mine->level, city.domain.getBuilding(mine->buildingTypeId)->maxLevel);

    const FilterManager& look = *city.building(mine).filter;
    city.press('Q');
    EXPECT_EQ(look.currentTint(), 0xFFFFFF33u);
    city.core.unselectBuilding();
    // The second 'Q' must take the tint off again even though the building is no longer selected.
    city.press('Q');
    EXPECT_EQ(look.currentTint(), 0xFFFFFFFFu);
}

TEST(AdminTools, changeTheSpeedOfTheGame) {
    Workbench city;
    city.press(Workbench::toggle);
    const auto after = [&](int code, int times) {
        while (times-- > 0) city.press(code);
        return city.root->TIME_FACTOR;
    };
    // Twenty presses, but the speed stops after 8 steps down, at about 0.168, and after 10 steps
    // up, at about 9.31. 'C' goes back to 1 in between, so 'X' counts from there.
    EXPECT_NEAR(after('Z', 20), std::pow(1.25, -8), 1e-9);
    EXPECT_EQ(after('C', 1), 1);
    EXPECT_NEAR(after('X', 20), std::pow(1.25, 10), 1e-9);
}

TEST(AdminTools, leadADemoUnit) {
    Workbench city;
    city.press(Workbench::toggle);
    const auto& units = city.root->cityComponent()->units;
    // Demo units are appended, so this is also the index of the first of them, the hero.
    const std::size_t before = units.size();
    city.press('D');
    ASSERT_GT(units.size(), before + city.domain.getTroops().size());
    city.press(Workbench::keypad);
    city.press(Workbench::keypad);
    city.City::press({-15, 15});
    EXPECT_EQ(units[before]->get<UnitAnimation>()->actionName(), "Hit") << "the hero, while he is pressed";
    city.release();
    const std::size_t seen = city.spritesSeen();
    city.press(' ');
    EXPECT_EQ(city.spritesSeen(), seen + 1) << "the flash of his grenade";
    city.play(0.5);
    EXPECT_EQ(city.spritesSeen(), seen);
    city.press(Workbench::keypad);
    // Two keypad keys choose a unit: the first key twice stands for units[before], the first and
    // the second for the one after it.
    city.press(Workbench::keypad + 1);
    const GameSprite& second = *units[before + 1];
    city.tap({-14.5, 14.5});
    // He has up to 60 seconds to walk there.
    for (int i = 0; i < 600 && City::cell(second) != IntPoint{-14, 14}; ++i) city.play(0.1);
    EXPECT_EQ(City::cell(second), (IntPoint{-14, 14}));
}
