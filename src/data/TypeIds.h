#pragma once

#include <cstdint>

// The small numbers by which data files, messages and records name the kinds of things.

// An id alone tells the kind of what is sent into battle.
constexpr bool isHero(int id) {
    return id <= 100;
}
constexpr bool isTroop(int id) {
    return id > 100 && id <= 200;
}
constexpr bool isSpell(int id) {
    return id > 200 && id <= 300;
}
constexpr bool isHeroAbility(int id) {
    return id > 300;
}

namespace UnitType {
inline constexpr int SEEKER = 1;
inline constexpr int QUEEN_VESSARIA = 2;
inline constexpr int GUY_ZEFFIRAK = 3;
inline constexpr int YORV_OSTRAK = 4;
inline constexpr int NYREL_QUORIN = 5;
inline constexpr int KETHERAN_DA_DORVALE = 6;
inline constexpr int GENERAL_GRENDACH = 7;
inline constexpr int RANGER = 101;
inline constexpr int GRUNT = 102;
inline constexpr int BLADE = 103;
inline constexpr int VALKYRIE = 104;
inline constexpr int DOC = 105;
inline constexpr int HAMMER = 106;
inline constexpr int CITIZEN = 150;  // walks about the city; has no data of its own
}  // namespace UnitType

namespace SpellTypeInfo {
inline constexpr int HEAL = 201;
inline constexpr int PYROBLAST = 202;
inline constexpr int BLITZ = 203;
inline constexpr int CRYOBLAST = 204;
inline constexpr int POSSESS = 205;
inline constexpr int TELEPORT = 206;
}  // namespace SpellTypeInfo

namespace HeroAbilityTypeInfo {
inline constexpr int VARN_GRENADE = 301;
inline constexpr int ABSORB = 302;
inline constexpr int HEALING_AURA = 303;
inline constexpr int INSPIRE = 304;
inline constexpr int STEALTH = 305;
inline constexpr int DASH = 306;
inline constexpr int DRAIN = 307;
inline constexpr int BLOODLUST = 308;
inline constexpr int REPAIR = 309;
inline constexpr int JAM = 310;
inline constexpr int GREEK_FIRE = 311;
inline constexpr int MULTI_SHOT = 312;
inline constexpr int BFL = 313;
inline constexpr int SALVAGE = 314;
inline constexpr int RECOVER = 315;
}  // namespace HeroAbilityTypeInfo

// The classes that a tower can take. Never mixed with unit ids.
namespace TowerTypeInfo {
inline constexpr int LONG_BOW = 1;
inline constexpr int QUAKE = 2;
inline constexpr int QUORIN_COIL = 3;
inline constexpr int FLAMER = 4;
inline constexpr int DEATH_RAY = 5;
inline constexpr int VIPER = 6;

constexpr bool hasTurningHead(int towerClass) {
    return towerClass == QUAKE || towerClass == FLAMER || towerClass == DEATH_RAY;
}
}  // namespace TowerTypeInfo

// What a battle slot or ability button holds. The first three are also the slot types of messages.
namespace AbilityType {
inline constexpr int SPELL = 0;
inline constexpr int TROOP = 1;
inline constexpr int EMPTY = 2;
inline constexpr int HERO_ABILITY = 3;
}  // namespace AbilityType

// Whose stat it is. Also the stat type of messages.
namespace StatOwnerType {
inline constexpr int SPELL = 0;
inline constexpr int TROOP = 1;
inline constexpr int HERO_ABILITY = 2;
inline constexpr int HERO = 3;
}  // namespace StatOwnerType
