#include "journey/HomeCity.h"

TEST_F(HomeCity, isReachedFromTheStart) {
    pilot->waitFor([&] { return seesCity(); });
    pilot->play(4);
    EXPECT_GE(get<CityInfo>().basic.buildings.size(), 4u);
    pilot->save("city");
}

TEST_F(HomeCity, growsByABuildingThatIsThenMoved) {
    pilot->waitFor([&] { return seesCity(); });
    pilot->play(3);
    ASSERT_FALSE(firstOf(BuildingTypeInfo::TROOP_ACADEMY));
    pilot->tap("store");
    pilot->play(1);
    pilot->save("store");
    pilot->tap("Troop Academy");
    pilot->play(2);
    pilot->save("placing");
    pilot->tap("overlayCheck");
    pilot->waitFor([&] { return firstOf(BuildingTypeInfo::TROOP_ACADEMY) != nullptr; });
    const auto academy = firstOf(BuildingTypeInfo::TROOP_ACADEMY);
    EXPECT_EQ(academy->level, 0);
    pilot->play(3);
    pilot->save("building");
    pilot->waitFor([&] { return academy->level == 1; }, 60);
    pilot->play(1);
    pilot->save("built");

    const Point before = academy->position;
    const Point from = placeOf(*academy);
    pilot->tap(from);
    pilot->play(1);
    EXPECT_TRUE(pilot->sees("Up")) << "its options are shown";
    pilot->drag(from, {from.x, from.y + 150});
    pilot->save("moved");
    pilot->waitFor([&] { return academy->position != before; });
    pilot->play(1);
    EXPECT_NEAR(placeOf(*academy).y, from.y + 150, 20);
}

TEST_F(HomeCity, explainsItself) {
    pilot->waitFor([&] { return seesCity(); });
    pilot->play(3);
    pilot->tap("settings");
    pilot->play(1);
    EXPECT_TRUE(pilot->sees("Music"));
    pilot->save("settings");
    pilot->tap("WindowCloseButton");
    pilot->play(1);

    pilot->tap(placeOf(*firstOf(BuildingTypeInfo::CITY_CENTER)));
    pilot->play(1);
    pilot->save("selected");
    pilot->tap("Up");
    pilot->play(1);
    EXPECT_TRUE(pilot->sees("Headquarters to level 2"));
    pilot->save("upgrade");
    pilot->tap("WindowCloseButton");
    pilot->play(1);
    EXPECT_FALSE(pilot->sees("Headquarters to level 2"));
}
