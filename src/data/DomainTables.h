#pragma once

#include <deque>
#include <map>
#include <memory>
#include <vector>

#include "data/DomainInfo.h"

// All records of one kind. They stay where they are, so others may point to them.
template <class Record>
struct RecordTable {
    std::deque<Record> records;
    DomainInfo::Map<Record> byId;
    DomainInfo::List<Record> list;

    // Of two with one id, the later one is found.
    void add(Record record) {
        const Record& kept = records.emplace_back(std::move(record));
        byId[kept.id] = &kept;
        list.push_back(&kept);
    }
    const Record* find(int id) const {
        const auto found = byId.find(id);
        return found == byId.end() ? nullptr : found->second;
    }
};

struct DomainInfo::Tables {
    RecordTable<TitleTypeDIO> titles;
    RecordTable<ConstructableKindTypeDIO> buildingKinds;
    RecordTable<BuildingTypeDIO> buildings;
    RecordTable<TowerTypeDIO> towerTypes;
    RecordTable<HeroStatDIO> heroStats;
    RecordTable<TroopStatDIO> troopStats;
    RecordTable<SpellStatDIO> spellStats;
    RecordTable<HeroAbilityStatDIO> heroAbilityStats;
    RecordTable<TroopTypeDIO> troops;
    RecordTable<SpellTypeDIO> spells;
    RecordTable<HeroAbilityTypeDIO> heroAbilities;
    RecordTable<HeroTypeDIO> heroes;
    RecordTable<AchievementTypeDIO> achievements;

    std::vector<int> availableHeroStats;
    std::vector<double> starThresholds;  // damage needed, by number of stars
    double preBattleDuration = 0;
    double battleDuration = 0;
    TerrainVisualDIO terrain;
    int playerNameMinCharacters = 3;
    int playerNameMaxCharacters = 12;
};

// `before` gives the limits of the player's name where the files don't.
std::unique_ptr<DomainInfo::Tables> readDomain(const GameDataFiles& files, const DomainInfo::Tables& before);
