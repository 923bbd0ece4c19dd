// Saves pictures of a battle, as a player sees it, with the name of each moment: battle_look <folder>
#include "../city/City.h"
#include "../city/Eyes.h"
#include "Battle.h"
#include "battle/ArmedBattleParts.h"
#include "battle/DeployManager.h"
#include "battle/EnergyManager.h"

int main(int count, char** arguments) {
    const Eyes eyes(count > 1 ? arguments[1] : "pictures");
    City city(eyes.options(), std::make_shared<ArmedBattleParts>());
    Setting setting;
    setting.build(BuildingTypeInfo::CITY_CENTER, -2, -2, 3)
        .buildTower(TowerTypeInfo::LONG_BOW, 6, 4, 3)
        .build(BuildingTypeInfo::STOCKPILE, 1, 8, 3);
    city.state = setting.city;
    city.context.get<AttackInfo>() = setting.attack;
    city.show(CanvasMode::VISIT);
    city.core.zoomToCityCenter();
    city.play(2);

    Eyes::lookAt(*city.root, {6, 6}, 2);
    city.tap({12, 6});
    city.play(0.2);
    eyes.save("1-the-hero-comes");
    for (int troop = UnitType::RANGER; troop <= UnitType::HAMMER; ++troop) {
        BattleManager::of(*city.root)->deployManager->energyManager->energy = 100;
        city.core.setDeployTargetId(troop);
        city.tap({11, 2. * (troop - UnitType::RANGER)});
    }
    city.play(2);
    eyes.save("2-on-the-way");
    for (int second = 3; second <= 24; second += 3) {
        city.play(3);
        eyes.save(std::to_string(second) + "-seconds");
    }
}
