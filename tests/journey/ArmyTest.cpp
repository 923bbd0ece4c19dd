#include "game/army/StatManager.h"
#include "journey/HomeCity.h"

namespace {

class Army : public HomeCity {
protected:
    // Taps the building and then one of its options.
    void choose(int buildingTypeId, const char* option) {
        pilot->tap(placeOf(*firstOf(buildingTypeId)));
        pilot->play(1);
        pilot->tap(option);
        pilot->play(1);
    }
};

}  // namespace

TEST_F(Army, heroesAreTrainedInTheirHall) {
    pilot->waitFor([&] { return seesCity(); });
    pilot->play(3);
    choose(BuildingTypeInfo::HALL_OF_HEROES, "HallOfHeroesEnter");
    pilot->save("heroes");
    pilot->tap("Seeker");
    pilot->play(1);
    pilot->save("hero");
    pilot->tap("train");
    pilot->play(1);
    pilot->save("train");
    pilot->tap("upgrade");
    const auto job = [&] { return get<StatManager>().jobIn(BuildingTypeInfo::HALL_OF_HEROES); };
    pilot->waitFor([&] { return job() != nullptr; });
    const StatIdentity stat = job()->statIdentity;
    const int before = get<StatManager>().getStatLevel(stat);
    pilot->play(1);
    pilot->save("training");
    pilot->waitFor([&] { return get<StatManager>().getStatLevel(stat) > before; }, 60);
}

TEST_F(Army, towersChangeTheirClass) {
    pilot->waitFor([&] { return seesCity(); });
    pilot->play(3);
    choose(BuildingTypeInfo::TOWER, "ChangeTowerEnter");
    pilot->save("classes");
}
