#include "game/army/AbilityWindow.h"
#include "game/army/AcademyWindow.h"
#include "game/army/HeadquartersWindow.h"
#include "game/army/TowerWindows.h"
#include "game/buildings/BuildingInfoWindow.h"
#include "game/buildings/StoreWindow.h"
#include "journey/HomeCity.h"

namespace {

// Every window, over a real city, on both shapes of screen. The pictures of docs/pictures/ui come from here.
class WindowGallery : public HomeCity, public testing::WithParamInterface<Pilot::Options> {
protected:
    WindowGallery() : HomeCity("127.0.0.1", GetParam()) {
        pilot->waitFor([&] { return seesCity(); });
        pilot->play(3);
    }
    template <class Params, class... Args>
    void show(const std::string& name, Args&&... args) {
        showWindow<Params>(get<EventBus>(), std::forward<Args>(args)...);
        pilot->play(1);
        picture(name);
        get<EventBus>().dispatch(WindowCloseEvent::CLOSE_ALL);
        pilot->play(0.1);
    }
    void picture(const std::string& name) {
        pilot->save("ui-" + name + "-" + std::to_string(GetParam().width));
    }
};
INSTANTIATE_TEST_SUITE_P(Screens, WindowGallery,
                         testing::Values(Pilot::Options{852, 639}, Pilot::Options{1136, 640}),
                         [](const auto& screen) { return std::to_string(screen.param.width); });

}  // namespace

TEST_P(WindowGallery, showsBuildings) {
    const auto tower = firstOf(BuildingTypeInfo::TOWER);
    show<StoreWindowParams>("store");
    for (const auto& building : get<CityInfo>().basic.buildings) {
        const std::string type = std::to_string(building->buildingTypeId);
        show<BuildingInfoWindowParams>("info-" + type, building->instanceId, false, false);
        show<BuildingInfoWindowParams>("upgrade-" + type, building->instanceId, true, true);
    }
    show<TowerSelectWindowParams>("classes", tower->instanceId);
    for (const int type : {2, 6})
        show<ChangeTowerWindowParams>("class-" + std::to_string(type), tower->instanceId, type);
}

TEST_P(WindowGallery, showsTheArmy) {
    show<HeadquartersWindowParams>("headquarters");
    show<HallOfHeroesWindowParams>("heroes");
    for (const int hero : {1, 6}) show<HeroDetailsWindowParams>("hero-" + std::to_string(hero), hero);
    show<AcademyWindowParams>("troops", StatOwnerType::TROOP);
    show<AcademyWindowParams>("spells", StatOwnerType::SPELL);
}
