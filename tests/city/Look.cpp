// Saves pictures of a city, as a player sees it: city_look <folder>
#include "City.h"
#include "Eyes.h"
#include "city/Emissions.h"
#include "city/Trails.h"

int main(int count, char** arguments) {
    const Eyes eyes(count > 1 ? arguments[1] : "pictures");
    City city(eyes.options());
    const auto save = [&](const std::string& name) { eyes.save(name); };
    const auto lookAt = [&](double x, double y, double scale) {
        Eyes::lookAt(*city.root, {x, y}, scale);
        city.run(2);
    };

    city.buildTown();
    city.state.home.buildingUpgradeJobs.push_back({2, 2, {60000, 60000}});
    city.show();
    city.play(40);
    save("1-far");
    lookAt(-9, 20, 2.6);
    city.play(1);
    save("1-waterfall");
    city.core.zoomToCityCenter();
    city.play(20);
    save("2-start");
    lookAt(0, 0, 1);
    city.play(5);
    save("3-near");
    lookAt(0, 12, 1.6);
    city.tap({-5.5, 12.5});
    city.play(1);
    save("4-towers");
    city.core.unselectBuilding();
    lookAt(-8, -4, 1.6);
    save("5-halls");

    lookAt(2, 2, 2);
    city.tap({6.5, 4.5});
    city.play(1);
    save("6-selected");
    city.press({6.5, 4.5});
    city.drag({10.5, 8.5});
    city.play(0.5);
    save("7-lifted-free");
    city.drag({1.5, 1.5});
    city.play(0.5);
    save("8-lifted-taken");
    city.release();
    city.core.unselectBuilding();
    city.core.startBuildMode(BuildingTypeInfo::TOWER);
    city.play(1);
    save("9-new-tower");
    city.core.exitBuildMode();
    city.state.basic.buildings[2]->unharvestedResource = 1000;
    city.user().totalResourceCapacity = 5000;
    city.core.screenLayout().resourceBarPoint = {0.9, 0.05};
    city.core.harvestResources(3);
    city.core.buildingRelatedJobFinished(1, true);
    city.play(0.6);
    save("10-rewards");

    lookAt(0, -1, 2.3);
    city.user().resourceAmounts[0] = 1e6;
    city.state.basic.buildings[0]->level = 5;
    city.core.updateBuilding(1);
    city.state.home.buildingUpgradeJobs.clear();
    city.core.updateAllBuildingUpgradeRelatedViews();
    city.play(1);
    save("11-signs");
    city.state.home.buildingUpgradeJobs.push_back({1, 2, {60000, 60000}});
    city.state.home.statUpgradeJobs.push_back({{5, 201, StatOwnerType::SPELL}, {9000, 9000}});
    city.core.updateAllBuildingUpgradeRelatedViews();
    city.core.spellUpgradeStarted();
    city.play(1);
    save("12-at-work");
    for (const auto& building : city.state.basic.buildings) {
        building->level = city.domain.getBuilding(building->buildingTypeId)->maxLevel;
        city.core.updateBuilding(building->instanceId);
    }
    city.play(1);
    save("13-highest-level");

    city.root->cityComponent()->boundWarning();
    city.core.zoomOutMax();
    city.play(0.5);
    save("14-bound");
    city.show(CanvasMode::VISIT);
    save("15-visited");

    lookAt(0, 0, 2.2);
    const auto canvas = [&](double x, double y) {
        return Point3(static_cast<Point>(city.root->projectionCalculator->transform({x, y})));
    };
    ParticleEmitterSystem& effects = *city.root->emitter;
    constexpr int main = CanvasGameRoot::LAYER_MAIN;
    effects.emit(Emissions::grenadeWindUp(main), {-2, 9});
    effects.emit(Emissions::burning(3), {6.5, 4.5});
    effects.emit(Emissions::burning(1), {9, 9});
    effects.emit(Emissions::flameJet(0.5, 1), {3, 0});
    effects.emit(Emissions::flameJet(0.5, 0), {3, 3});
    effects.emit(Emissions::buildingHit(), canvas(-6, 0));
    effects.emit(Emissions::buildingSmoke(), canvas(-6, 0));
    effects.emit(Emissions::buildingDestroyed(3, 8000), canvas(-7, 6));
    effects.emit(Emissions::heal(), {}, city.root->cityComponent()->units.front().get());
    auto bomb = effects.emit(Emissions::fireBombTrail(main), {});
    for (int i = 0; i < 30; ++i) {
        const double way = i / 3.0;
        bomb->location = {way - 4, -8 + way / 2, 2};
        for (int trail = 1; trail <= 5; ++trail)
            city.root->trails->newTrace(static_cast<Trail>(trail), {way - 6, 1.5 * trail - 4, 2}, 0.3);
        city.run();
    }
    save("16-effects");
}
