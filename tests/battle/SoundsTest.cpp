/*
 * Listens to short battles and checks that the expected sounds were played. Ears stands in for the
 * sound output and writes down the ids it is asked for, reaching the city through a SoundPlayer
 * installed on its root. A Case is fought by attackWith or defendWith, each of which builds a
 * fresh city, sends the units in, lets time pass and returns what was heard. The last test brings
 * down the headquarters and then the defending hero, and listens to each fall separately.
 */
#include "battle/FoughtCity.h"
#include "city/SoundPlayer.h"
#include "state/LoadBattle.h"

namespace {

struct Ears : CanvasSound {
    std::shared_ptr<Channel> play(std::string_view id, double volume, bool) override {
        // Silent sounds do not count. Each id gets a space in front, so the whole string can be
        // printed when a check fails.
        if (volume > 0) heard += " " + std::string(id);
        return nullptr;
    }
    std::string heard;
};

// The last two fields have defaults, and each serves one side: towerClass is read by defendWith,
// heroId by attackWith.
struct Case {
    const char* who;
    int id;  // of a unit, spell or ability, or of a defender's building
    std::vector<const char*> sounds;
    int towerClass = 0;
    int heroId = UnitType::SEEKER;
};

// Everybody who can be sent, against a storehouse and a tower that cannot harm him much.
std::string attackWith(const Case& attacker) {
    Setting setting(attacker.heroId);
    setting.build(BuildingTypeInfo::CITY_CENTER, -12, -12, 3)
        .build(BuildingTypeInfo::STOCKPILE, 0, 0)
        .buildTower(TowerTypeInfo::LONG_BOW, -1, 6);
    // The slot must be filled before the city is made from the setting, since the hero goes into
    // battle with what he carries there.
    if (attacker.id == SpellTypeInfo::BLITZ)
        setting.city.home.activeHero->slotsOfHero = {{0, wire::HeroSlotType::SPELL, attacker.id, {}}};
    FoughtCity city(setting);
    Ears ears;
    city.root->soundManager = &city.root->install<SoundPlayer>(ears);
    city.send(attacker.heroId, {{6, 6}});
    // When the hero himself is the case, he is already on the field and must not be sent twice.
    // Everybody else follows him half a second later.
    if (attacker.id != attacker.heroId) {
        city.play(0.5);
        city.woundAttackers();
        // Ids below HEAL go to (5, 2), close to the hero and the storehouse. HEAL and the ids
        // above it go to (0, 7), right beside the tower at (-1, 6).
        city.send(attacker.id, {attacker.id < SpellTypeInfo::HEAL ? Point{5, 2} : Point{0, 7}});
    }
    city.play(7);
    return ears.heard;
}

std::string defendWith(const Case& defender) {
    Setting setting;
    setting.build(BuildingTypeInfo::CITY_CENTER, -12, -12, 3)
        .build(BuildingTypeInfo::STOCKPILE, -8, -1, 3)
        .build(defender.id, 0, 0, 5);
    // The defender has to be the last one built, because back() is what receives the tower type.
    // For the traps towerClass is still 0.
    setting.city.basic.buildings.back()->towerType = gameRules().getTowerType(defender.towerClass);
    FoughtCity city(setting);
    Ears ears;
    city.root->soundManager = &city.root->install<SoundPlayer>(ears);
    city.send(UnitType::SEEKER, {{8, 2}});
    city.send(UnitType::GRUNT, {{6, 1}, {7, -1}, {9, 0.5}});
    city.play(12);
    return ears.heard;
}

}  // namespace

TEST(Battle, canBeFollowedWithClosedEyes) {
    constexpr int ketheran = UnitType::KETHERAN_DA_DORVALE, tower = BuildingTypeInfo::TOWER;
    // Ketheran and his fire bomb spell out a towerClass of 0 only to reach heroId, the field
    // behind it.
    const Case cases[] = {
        {"Seeker", UnitType::SEEKER, {"s_troop_deploy", "s_magic_sphere"}},
        {"Ketheran", ketheran, {"s_rocket", "s_hit_explosive"}, 0, ketheran},
        {"archer", UnitType::RANGER, {"s_troop_deploy", "s_arrow_launch"}},
        {"brawler", UnitType::GRUNT, {"s_punch"}},
        {"swordswoman", UnitType::BLADE, {"s_sword_swing", "s_hit_normal"}},
        {"lancer", UnitType::VALKYRIE, {"s_short_lightning"}},
        {"medic", UnitType::DOC, {"s_healing_beam"}},
        {"mortar troop", UnitType::HAMMER, {"s_light_artillery", "s_hit_explosive"}},
        {"heal", SpellTypeInfo::HEAL, {"s_heal_effect"}},
        {"fire", SpellTypeInfo::PYROBLAST, {"s_hurling_air", "s_pyroblast_hit"}},
        {"lightning aura", SpellTypeInfo::BLITZ, {"s_lightning"}},
        {"ice", SpellTypeInfo::CRYOBLAST, {"s_hurling_air", "s_freeze", "s_stun"}},
        {"possession", SpellTypeInfo::POSSESS, {"s_possess_launch", "s_possess_effect"}},
        {"bomb", HeroAbilityTypeInfo::VARN_GRENADE, {"s_varn_blast_prepare", "s_blast_launch"}},
        {"recovery", HeroAbilityTypeInfo::RECOVER, {"s_recover_effect"}},
        {"fire bomb",
         HeroAbilityTypeInfo::GREEK_FIRE,
         {"s_ketheran_blackout", "s_ketheran_ignite", "s_ketheran_launch", "s_ketheran_burning"},
         0,
         ketheran},
        {"stun trap", BuildingTypeInfo::STUN_TRAP, {"s_traps_explode", "s_stun"}},
        {"energy trap", BuildingTypeInfo::ENERGY_TRAP, {"s_traps_explode"}},
        {"archer tower", tower, {"s_arrow_launch", "s_troop_death"}, TowerTypeInfo::LONG_BOW},
        {"mortar", tower, {"s_heavy_artillery", "s_hit_explosive"}, TowerTypeInfo::QUAKE},
        {"lightning tower", tower, {"s_long_lightning"}, TowerTypeInfo::QUORIN_COIL},
        {"flame tower", tower, {"s_flame"}, TowerTypeInfo::FLAMER},
        {"beam tower", tower, {"s_beam_fire"}, TowerTypeInfo::DEATH_RAY},
        {"curse tower", tower, {"s_curse_launch", "s_curse_impact"}, TowerTypeInfo::VIPER},
    };
    for (const Case& each : cases) {
        // All towers share one building id and differ in towerClass, so a single comparison covers
        // the six of them.
        const bool defends = each.id == tower || each.id == BuildingTypeInfo::STUN_TRAP ||
                             each.id == BuildingTypeInfo::ENERGY_TRAP;
        const std::string heard = defends ? defendWith(each) : attackWith(each);
        // The sounds may come in any order and among others; only a missing one fails.
        for (const char* sound : each.sounds)
            EXPECT_NE(heard.find(sound), std::string::npos) << each.who << ": " << sound << " in" << heard;
    }
}

TEST(Battle, soundsLikeAVictoryInTheEnd) {
    Setting setting;
    setting.build(BuildingTypeInfo::CITY_CENTER, 0, 0);
    // The defending hero belongs to the attack data, so he has to be loaded before the city is
    // made. Further down he is struck through defendingHeroCombatant.
    loadComputerHero(setting.attack, UnitType::SEEKER, 3);
    FoughtCity city(setting);
    Ears ears;
    city.root->soundManager = &city.root->install<SoundPlayer>(ears);
    city.send(UnitType::SEEKER, {{8, 8}});
    const BattleEntityController& fight = *BattleManager::of(*city.root)->bec;
    // Clearing first means that the result holds only what this fall and the 1.5 seconds after it
    // brought. The parameter is generic because a building and a hero are passed in.
    const auto hear = [&](const auto& fallen) {
        ears.heard.clear();
        fallen->applyHit(1e9);
        city.play(1.5);
        return ears.heard;
    };
    const std::string headquarters = hear(Roster(fight.damageCountCombatants).front());
    for (const char* sound : {"s_building_explosion", "s_teleport_effect", "s_pyroblast_hit"})
        EXPECT_NE(headquarters.find(sound), std::string::npos) << sound << " in" << headquarters;
    // The hero falls second, in the same battle, and the closing sound is looked for only now that
    // both are down.
    const std::string defender = hear(fight.defendingHeroCombatant);
    EXPECT_NE(defender.find("s_city_job_finished"), std::string::npos) << defender;
}
