#pragma once

// The building types, and how many buildings of one type a city has.
struct BuildingTypeInfo {
    static constexpr int CITY_CENTER = 0;
    static constexpr int RESOURCE_PRODUCER = 1;
    static constexpr int STOCKPILE = 2;
    static constexpr int HALL_OF_HEROES = 3;
    static constexpr int TROOP_ACADEMY = 5;
    static constexpr int SPELL_FACTORY = 6;
    static constexpr int TOWER = 7;
    static constexpr int WORKSHOP = 8;
    static constexpr int ALLIANCE_BUILDING = 9;
    static constexpr int VAULT = 10;
    static constexpr int STUN_TRAP = 11;
    static constexpr int ENERGY_TRAP = 12;

    int constructTypeId = 0;
    int currentInstanceCount = 0;
    int maxInstanceCount = 0;  // allowed at present

    bool operator==(const BuildingTypeInfo&) const = default;
};
