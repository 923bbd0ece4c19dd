#pragma once

#include <map>
#include <memory>
#include <vector>

#include "data/AchievementTypeDIO.h"
#include "data/BuildingTypeDIO.h"
#include "data/UnitTypeDIO.h"

// What somebody of so much fame is called.
struct TitleTypeDIO {
    int id = 0;  // the next title is id + 1
    int requiredFame = 0;
    int reward = 0;  // gems
};

struct GameDataFiles;

// The rules of the game. Look-ups give null for an unknown id; records never change.
class DomainInfo {
public:
    DomainInfo();
    ~DomainInfo();

    // Reads everything anew, at each login. Throws an Error that names file, key and entry if the game cannot
    // be played with these files; then all stays as it was. Records handed out before stay valid.
    void init(const GameDataFiles& files);

    template <class Record>
    using Map = std::map<int, const Record*>;  // by id
    template <class Record>
    using List = std::vector<const Record*>;

    // Buildings and towers.
    const BuildingTypeDIO* getBuilding(int id) const;
    const List<BuildingTypeDIO>& getBuildings() const;  // by visualOrder
    List<BuildingTypeDIO> getBuildingsByBuildMenuCategory(BuildMenuCategory category) const;
    const ConstructableKindTypeDIO* getConstructableKind(int id) const;
    const List<ConstructableKindTypeDIO>& getBuildingKinds() const;
    const TowerTypeDIO* getTowerType(int id) const;
    const List<TowerTypeDIO>& getTowerTypes() const;

    // The army. Lists are in the order in which they are shown.
    const TroopTypeDIO* getTroop(int id) const;
    const List<TroopTypeDIO>& getTroops() const;
    const Map<TroopTypeDIO>& getTroopMap() const;
    const SpellTypeDIO* getSpell(int id) const;
    const List<SpellTypeDIO>& getSpells() const;
    const Map<SpellTypeDIO>& getSpellMap() const;
    const HeroTypeDIO* getHero(int id) const;
    const List<HeroTypeDIO>& getHeroVector() const;
    const Map<HeroTypeDIO>& getHeroMap() const;
    const HeroAbilityTypeDIO* getHeroAbility(int id) const;
    // A hero uses what he was born with, also where the data files leave it out. Then it does nothing.
    const AbilitySpecificInfoMap& heroAbilityValues(int id) const;
    const List<HeroAbilityTypeDIO>& getHeroAbilities() const;

    const HeroStatDIO* getHeroStat(int statId) const;
    const TroopStatDIO* getTroopStat(int statId) const;
    const SpellStatDIO* getSpellStat(int statId) const;
    const HeroAbilityStatDIO* getHeroAbilityStat(int statId) const;
    // The same by StatOwnerType.
    const BaseStatDIO* getStat(int ownerType, int statId) const;
    // The stats that every hero has.
    const std::vector<int>& getAvailableHeroStats() const;

    // The player.
    const TitleTypeDIO* getTitle(int id) const;
    const List<TitleTypeDIO>& titleVector() const;
    const AchievementTypeDIO* getAchievement(int id) const;
    const List<AchievementTypeDIO>& getAchievements() const;
    int playerNameMinCharacters() const;
    int playerNameMaxCharacters() const;

    // Battles. Durations are in milliseconds.
    int getStarReward(double damage) const;  // damage is the fraction of the city that was destroyed
    double getPreBattleDuration() const;
    // At most, if the attacking hero has rested so far, 0 to 1.
    double getBattleDuration(double restRatio = 1) const;

    const TerrainVisualDIO& terrainVisualDIO() const;

    struct Tables;  // for whoever reads the files

private:
    // The last one counts. Earlier ones stay for those who still hold a record.
    std::vector<std::unique_ptr<const Tables>> tables_;
    const Tables& now() const { return *tables_.back(); }
};
