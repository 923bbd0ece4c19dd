// Saves pictures of battles, as a player sees them: battle_look <folder>. Each shows one of those who fight,
// or one of their arts, at its decisive moment. docs/pictures.py lays them side by side.
#include "BattleOnScreen.h"
#include "battle/BuildingCombatant.h"
#include "data/TypeIds.h"
#include "state/LoadBattle.h"

namespace {

// A storehouse is what everybody goes for; the headquarters lie far away.
Setting someCity(int heroId = UnitType::SEEKER) {
    Setting setting(heroId);
    setting.build(BuildingTypeInfo::CITY_CENTER, -12, -12, 3).build(BuildingTypeInfo::STOCKPILE, 0, 0, 3);
    return setting;
}

struct Moment {
    const char* name;
    int id;        // of the unit, spell, ability or class of tower
    // Counted from the last deployment, not from the start of the battle.
    double after;  // seconds
    // Matters for the arts, where id is already taken by the art. For pictures of heroes, id
    // itself is the hero.
    int heroId = UnitType::SEEKER;
};

void showTroops(const Eyes& eyes) {
    for (const Moment& moment : {Moment{"ranger", UnitType::RANGER, 1.8},
                                 {"grunt", UnitType::GRUNT, 3},
                                 {"blade", UnitType::BLADE, 1.8},
                                 {"valkyrie", UnitType::VALKYRIE, 2.1},
                                 {"doc", UnitType::DOC, 2.1},
                                 {"hammer", UnitType::HAMMER, 1.5}}) {
        BattleOnScreen battle(eyes, someCity(), {2, 0.8});
        // The hero goes first, since the energy for the troops comes with him.
        battle.send(UnitType::SEEKER, {{5, 5}});
        battle.send(moment.id, {{7, 1}, {6, 3}});
        // A doc has nothing to do among healthy troops. The wounds come after everybody has been
        // sent, so the grunt is sure to have one.
        if (moment.id == UnitType::DOC) {
            battle.send(UnitType::GRUNT, {{5, 1}});
            battle.woundAttackers();
        }
        battle.play(moment.after);
        eyes.save(std::string("troop-") + moment.name);
    }
}

void showHeroes(const Eyes& eyes) {
    for (const Moment& moment :
         {Moment{"seeker", UnitType::SEEKER, 1.7}, {"ketheran", UnitType::KETHERAN_DA_DORVALE, 3.1}}) {
        // The city gets the same hero that is sent below, as a player can only send the active
        // one.
        BattleOnScreen battle(eyes, someCity(moment.id), {2, 0.8});
        battle.send(moment.id, {{6, 2}});
        battle.play(moment.after);
        eyes.save(std::string("hero-") + moment.name);
    }
}

// He comes when the headquarters fall.
void showDefendingHeroes(const Eyes& eyes) {
    for (const Moment& moment : {Moment{"defends-seeker", UnitType::SEEKER, 3.2},
                                 {"defends-ketheran", UnitType::KETHERAN_DA_DORVALE, 3.2}}) {
        Setting setting;
        setting.build(BuildingTypeInfo::CITY_CENTER, -2, -2).build(BuildingTypeInfo::STOCKPILE, -12, -12);
        // Has to be in the setting before the battle is made from it.
        loadComputerHero(setting.attack, moment.id, 3);
        BattleOnScreen battle(eyes, setting, {-1, -2.2});
        battle.send(UnitType::SEEKER, {{7, 5}});
        battle.send(UnitType::GRUNT, {{5, 1}, {1, 5}, {5, 4}});
        // One point is left, so the first hit brings down the headquarters and the defending hero
        // appears while the attackers are close by. Buildings are numbered from 1 in the order in
        // which they were built.
        battle.core.getBuilding(1)->get<BuildingCombatant>()->healthPoint = 1;
        battle.play(moment.after);
        eyes.save(std::string("hero-") + moment.name);
    }
}

void showArts(const Eyes& eyes) {
    constexpr int ketheran = UnitType::KETHERAN_DA_DORVALE;
    for (const Moment& moment : {Moment{"spell-heal", SpellTypeInfo::HEAL, 0.5},
                                 {"spell-pyroblast", SpellTypeInfo::PYROBLAST, 1.3},
                                 {"spell-blitz", SpellTypeInfo::BLITZ, 3.4},
                                 {"spell-cryoblast", SpellTypeInfo::CRYOBLAST, 1.3},
                                 {"spell-possess", SpellTypeInfo::POSSESS, 0.5},
                                 {"ability-grenade", HeroAbilityTypeInfo::VARN_GRENADE, 1.5},
                                 {"ability-recover", HeroAbilityTypeInfo::RECOVER, 0.5},
                                 {"ability-greek-fire", HeroAbilityTypeInfo::GREEK_FIRE, 1.5, ketheran},
                                 {"ability-multi-shot", HeroAbilityTypeInfo::MULTI_SHOT, 0.6, ketheran}}) {
        Setting setting = someCity(moment.heroId).buildTower(TowerTypeInfo::LONG_BOW, -1, 6, 3);
        // Replaces all his slots, so nothing else that he carries shows up in this picture. It
        // must happen before the battle is built from the setting.
        if (moment.id == SpellTypeInfo::BLITZ)  // which works by itself for who has it along
            setting.city.home.activeHero->slotsOfHero = {{0, wire::HeroSlotType::SPELL, moment.id, {}}};
        BattleOnScreen battle(eyes, setting, {2, 4});
        battle.send(moment.heroId, {{7, 6}});
        battle.send(UnitType::GRUNT, {{6, 1}, {6, 3}, {5, 6}});
        // Lets the fight get going first, so the art meets troops and targets in action. A moment
        // with 1.5 seconds is thus taken about four seconds into the battle.
        battle.play(2.5);
        // Heal and recover need wounds: recover is refused at full health.
        battle.woundAttackers();
        battle.send(moment.id, {{0, 7}});
        battle.play(moment.after);
        eyes.save(moment.name);
    }
}

void showDefenders(const Eyes& eyes) {
    // The type decides what is built, and the id of the moment decides the class of a tower. The
    // traps pass 0, as they have no class.
    const auto show = [&](const Moment& moment, int typeId) {
        Setting setting;
        setting.build(BuildingTypeInfo::CITY_CENTER, -12, -12, 3)
            .build(BuildingTypeInfo::STOCKPILE, -8, -1, 3)
            .build(typeId, 0, 0, 5);
        // back() is the building under test only because it was built last in the chain above.
        // Another build() after it would give the class to the wrong one.
        setting.city.basic.buildings.back()->towerType = gameRules().getTowerType(moment.id);
        BattleOnScreen battle(eyes, setting, {3, 1});
        battle.send(UnitType::SEEKER, {{8, 2}});
        battle.send(UnitType::GRUNT, {{6, 1}, {7, -1}, {9, 0.5}});
        battle.play(moment.after);
        eyes.save(moment.name);
    };
    // Each defender has its own delay, since the pictures have to catch the moment when it
    // strikes.
    show({"trap-stun", 0, 3.1}, BuildingTypeInfo::STUN_TRAP);
    show({"trap-energy", 0, 3.4}, BuildingTypeInfo::ENERGY_TRAP);
    for (const Moment& moment : {Moment{"tower-archer", TowerTypeInfo::LONG_BOW, 1.75},
                                 {"tower-mortar", TowerTypeInfo::QUAKE, 4.1},
                                 {"tower-lightning", TowerTypeInfo::QUORIN_COIL, 2.7},
                                 {"tower-flames", TowerTypeInfo::FLAMER, 4},
                                 {"tower-beam", TowerTypeInfo::DEATH_RAY, 4.75},
                                 {"tower-curse", TowerTypeInfo::VIPER, 3.6}})
        show(moment, BuildingTypeInfo::TOWER);
}

}  // namespace

int main(int count, char** arguments) {
    // Without an argument the pictures go to a folder named pictures, relative to where the
    // program is started. Each picture comes from a battle of its own, so the calls below can be
    // reordered or left out freely.
    const Eyes eyes(count > 1 ? arguments[1] : "pictures");
    showTroops(eyes);
    showHeroes(eyes);
    showDefendingHeroes(eyes);
    showArts(eyes);
    showDefenders(eyes);
}
