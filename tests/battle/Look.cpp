// Saves pictures of battles, as a player sees them, with the name of each moment: battle_look <folder>
#include "../city/City.h"
#include "../city/Eyes.h"
#include "Battle.h"
#include "battle/ArmedBattleParts.h"
#include "battle/DeployManager.h"
#include "battle/EnergyManager.h"

namespace {

struct BattleOnScreen : City {
    BattleOnScreen(const Eyes& eyes, const Setting& setting, Point middle)
        : City(eyes.options(), std::make_shared<ArmedBattleParts>()) {
        state = setting.city;
        context.get<AttackInfo>() = setting.attack;
        show(CanvasMode::VISIT);
        core.zoomToCityCenter();
        play(2);
        Eyes::lookAt(*root, middle, 1.6);
        run();
    }
    void send(int unitId, std::initializer_list<Point> places) {
        for (const Point at : places) {
            if (unitId >= UnitType::RANGER)
                BattleManager::of(*root)->deployManager->energyManager->energy = 100;
            core.setDeployTargetId(unitId);
            tap(at);
        }
    }
};

void attack(const Eyes& eyes, const std::string& name, int heroId, int abilityId) {
    BattleOnScreen battle(eyes,
                          Setting(heroId)
                              .build(BuildingTypeInfo::CITY_CENTER, -2, -2, 3)
                              .buildTower(TowerTypeInfo::LONG_BOW, 6, 4, 3)
                              .build(BuildingTypeInfo::STOCKPILE, 1, 8, 3),
                          {6, 6});
    battle.send(heroId, {{12, 6}});
    battle.play(0.2);
    eyes.save(name + "-1-comes");
    for (int troop = UnitType::RANGER; troop <= UnitType::HAMMER; ++troop)
        battle.send(troop, {{11, 2. * (troop - UnitType::RANGER)}});
    battle.play(2);
    eyes.save(name + "-2-on-the-way");
    battle.send(abilityId, {{7, 5}});
    for (int moment = 1; moment <= 5; ++moment) {
        battle.play(0.5);
        eyes.save(name + "-3-ability-" + std::to_string(moment));
    }
    for (int second = 3; second <= 24; second += 3) {
        battle.play(3);
        eyes.save(name + "-" + std::to_string(second) + "-seconds");
    }
}

// Each defender when he strikes.
void defend(const Eyes& eyes) {
    struct Moment {
        const char* name;
        int typeId, towerClass;
        double after;  // seconds
    };
    const Moment moments[] = {
        {"stun-trap", BuildingTypeInfo::STUN_TRAP, 0, 3},
        {"energy-trap", BuildingTypeInfo::ENERGY_TRAP, 0, 3.4},
        {"mortar", BuildingTypeInfo::TOWER, TowerTypeInfo::QUAKE, 4.1},
        {"lightning", BuildingTypeInfo::TOWER, TowerTypeInfo::QUORIN_COIL, 2.7},
        {"flames", BuildingTypeInfo::TOWER, TowerTypeInfo::FLAMER, 16},
        {"beam", BuildingTypeInfo::TOWER, TowerTypeInfo::DEATH_RAY, 4.75},
        {"curse", BuildingTypeInfo::TOWER, TowerTypeInfo::VIPER, 3.37},
    };
    for (const Moment& moment : moments) {
        Setting setting;
        setting.build(BuildingTypeInfo::CITY_CENTER, -12, -12, 3)
            .build(BuildingTypeInfo::STOCKPILE, -8, -1, 3)
            .build(moment.typeId, 0, 0, 5);
        if (moment.towerClass)
            setting.city.basic.buildings.back()->towerType = gameRules().getTowerType(moment.towerClass);
        BattleOnScreen battle(eyes, setting, {2, 1});
        battle.send(UnitType::SEEKER, {{8, 2}});
        battle.send(UnitType::GRUNT, {{6, 1}, {7, -1}, {9, 0.5}});
        battle.play(moment.after);
        eyes.save(moment.name);
    }
}

}  // namespace

int main(int count, char** arguments) {
    const Eyes eyes(count > 1 ? arguments[1] : "pictures");
    attack(eyes, "seeker", UnitType::SEEKER, HeroAbilityTypeInfo::VARN_GRENADE);
    attack(eyes, "ketheran", UnitType::KETHERAN_DA_DORVALE, HeroAbilityTypeInfo::GREEK_FIRE);
    defend(eyes);
}
