/*
 * Builds the tables of the game's rules by joining entries of the domain, client, visual and
 * achievement files on their ids. readDomain() makes new tables and a DomainReader fills them in
 * place: checks come first, then one step for each kind of record, and sorting for display last.
 * Later steps look up what earlier ones stored, and some records keep pointers into the tables, so
 * the order of the steps matters. A building, troop, spell, ability, hero or tower class with no
 * client entry is left out, while one that lacks only its visual entry is still added.
 */
#include <algorithm>
#include <limits>

#include "base/BiMap.h"
#include "data/BuildingTypeInfo.h"
#include "data/CityRules.h"
#include "data/DataEntry.h"
#include "data/DomainTables.h"
#include "data/GameDataFiles.h"
#include "data/ReadSpecificInfo.h"
#include "data/ReadVisuals.h"
#include "data/SpecificInfo.h"

namespace {

using Tables = DomainInfo::Tables;

// Passed with 0 as the range for the levels of buildings, stats and spells. Troops and heroes take
// their highest level from a building, so it holds for them as well.
constexpr int mostLevels = 1000;

// Entries of one list by id, to be joined with those of another file. Of two with one id the first counts.
class EntriesById {
public:
    EntriesById(const DataEntry& file, std::string_view list) : file_(file), list_(list) {
        // try_emplace() leaves a key that is already there alone, and that lets the first of two
        // entries with one id win.
        for (const DataEntry& entry : file.list(list)) entries_.try_emplace(entry.integer("id"), entry);
    }
    // The result points into this object and lives no longer than it. Null comes with a warning on
    // the file that was searched; the caller decides whether the record is dropped or goes on
    // without that part.
    const DataEntry* partnerOf(const DataEntry& entry) const {
        const auto found = entries_.find(entry.integer("id"));
        if (found != entries_.end()) return &found->second;
        file_.warn("no entry in \"" + std::string(list_) + "\" belongs to " + entry.title());
        return nullptr;
    }

private:
    DataEntry file_;
    // Only a view: the name passed in must outlive the object, as the literals of the callers do.
    std::string_view list_;
    std::map<int, DataEntry> entries_;
};

// Good for one pass over the files. The tables belong to the caller and must outlive the reader,
// which writes into them directly; if a step throws, they stay half filled.
class DomainReader {
public:
    DomainReader(const GameDataFiles& files, Tables& tables)
        : domain_(files.domain, "Domain"),
          client_(files.client, "Client"),
          visual_(files.visual, "Visual"),
          achievement_(files.achievement, "Achievement"),
          tables_(tables) {}

    // Each step may use the records of those before.
    void read() {
        checkThatAllIsThere();
        checkThatNamesAreUnique();
        checkResources();
        const FilterSets filters(visual_);
        readPlayerAndBattle();
        // Before the troops and heroes, whose highest level is that of a building.
        readBuildings(filters);
        // Before the hero abilities, which look up their stats in the table filled here.
        readStats();
        readTroops(filters);
        readSpells();
        // Before the heroes, which keep pointers to the abilities read here.
        readHeroAbilities();
        readHeroes(filters);
        readTowerTypes(filters);
        tables_.terrain = readTerrain(visual_);
        readAchievements();
        sortForTheScreen();
    }

private:
    void checkThatAllIsThere() const;
    void checkThatNamesAreUnique() const;
    void checkResources() const;
    void readPlayerAndBattle();
    void readBuildings(const FilterSets& filters);
    void readStats();
    void readTroops(const FilterSets& filters);
    void readSpells();
    void readHeroAbilities();
    void readHeroes(const FilterSets& filters);
    void readTowerTypes(const FilterSets& filters);
    void readAchievements();
    void sortForTheScreen();

    // Entries name one another, so no name and no number may stand twice in its list.
    using Names = BiMap<std::string, int>;
    // Gives the number for each name. `number` is the key to take it from, so one list can serve
    // twice: by "id" and, for achievement families, by "order".
    static Names namesIn(const DataEntry& file, std::string_view list, std::string_view number = "id") {
        Names names;
        for (const DataEntry& entry : file.list(list)) {
            // Caught inside the loop, so that the failure is reported on the very entry at which
            // the list breaks the rule.
            try {
                names.put(entry.text("name"), entry.integer(number));
            } catch (const Error& error) {
                entry.fail(std::string(error.what()) + ": name or " + std::string(number) + " stands twice");
            }
        }
        return names;
    }
    // An unknown name costs a line in the log and reads as `otherwise`.
    static int idOf(const Names& names, const DataEntry& entry, std::string_view key, int otherwise = 0) {
        const std::string name = entry.text(key);
        if (const std::optional<int> id = names.getValue(name)) return *id;
        entry.warnOfName(key, name);
        return otherwise;
    }
    // Of a list of names; unknown ones cost a line and are left out.
    static std::vector<int> idsOf(const Names& names, const DataEntry& entry, std::string_view key) {
        // The ids keep the order of the names in the file, and a name written twice gives its id
        // twice.
        std::vector<int> ids;
        for (const std::string& name : entry.texts(key))
            if (const std::optional<int> id = names.getValue(name))
                ids.push_back(*id);
            else
                entry.warnOfName(key, name);
        return ids;
    }

    // An unknown building does not drop the condition: it stays in the list with building 0 and
    // the level from the file.
    static Prerequisites prerequisites(const std::vector<DataEntry>& list, const Names& buildings) {
        Prerequisites all;
        for (const DataEntry& entry : list)
            all.push_back({idOf(buildings, entry, "building"), entry.integer("level")});
        return all;
    }
    // The place in the outer list is the instance or the level that the conditions belong to. A
    // step without conditions still adds an empty list, or all later steps would move down by one.
    static std::vector<Prerequisites> prerequisiteLists(const DataEntry& entry, std::string_view key,
                                                        const Names& buildings) {
        std::vector<Prerequisites> all;
        for (const DataEntry& step : entry.list(key)) all.push_back(prerequisites(step.items(), buildings));
        return all;
    }
    // Rows keep the order of the file. An unknown name costs a warning and its row, not the whole
    // window.
    static std::vector<BuildingSpecificInfoType> windowContent(const DataEntry& entry) {
        std::vector<BuildingSpecificInfoType> rows;
        for (const std::string& name : entry.texts("windowcontent"))
            if (const auto row = determineBuildingSpecificInfoType(name))
                rows.push_back(*row);
            else
                entry.warn("\"windowcontent\" names \"" + name + "\", which no window can show");
        return rows;
    }
    // No return follows fail(): the code counts on it not coming back. Unlike most unknown names,
    // this one has no fallback.
    static AbilityUsageType usageType(const DataEntry& entry) {
        const std::string name = entry.text("usageType");
        if (const auto type = determineAbilityUsageTypeByName(name)) return *type;
        entry.fail("\"usageType\" cannot be \"" + name + '"');
    }
    static void readUnit(GenericUnitTypeDIO& unit, const DataEntry& domain, const DataEntry& client);

    DataEntry domain_, client_, visual_, achievement_;
    Tables& tables_;
    // Declared after domain_ because members are initialised in the order of declaration and this
    // one reads from it. The names of buildings are therefore checked for doubles during
    // construction, before read() begins.
    Names buildingNames_ = namesIn(domain_, "buildings");
};

// Goes through a table of lists, each with a key that its entries must have, so that a gap in the
// files shows before any record is built. A new list that the reader cannot do without belongs in
// this table.
void DomainReader::checkThatAllIsThere() const {
    struct Needed {
        const DataEntry& file;
        std::string_view list;
        // Empty when it is enough that the list exists.
        std::string_view keyOfEachEntry = {};
    };
    const Needed needed[] = {
        {domain_, "buildings", "resourceCosts"},
        {domain_, "troops", "trainingCostsPerLevel"},
        {domain_, "spells", "upgradeCostsPerLevel"},
        {domain_, "heroes"},
        {domain_, "abilities", "upgradableStatNames"},
        {domain_, "towerClasses"},
        {domain_, "heroStats"},
        {domain_, "troopStats"},
        {domain_, "spellStats"},
        {domain_, "abilityStats"},
        {client_, "buildings"},
        {client_, "spells", "usageType"},
        {client_, "heroAbilities", "usageType"},
        {client_, "heroes", "abilities"},
        {visual_, "filters"},
        {visual_, "filter_set", "filters"},
        {visual_, "buildings", "assets"},
        {visual_, "towers", "base"},
        {visual_, "troops"},
        {visual_, "heroes"},
        {achievement_, "achievementDefinitions"},
    };
    for (const auto& [file, list, key] : needed) {
        file.needList(list);
        if (key.empty()) continue;
        for (const DataEntry& entry : file.list(list)) entry.need(key);
    }
    // "assets" lies one level deeper, inside "base", which the table cannot express. The loop
    // above has already asked for "base" in each tower.
    for (const DataEntry& tower : visual_.list("towers")) tower.object("base").need("assets");
    // These client lists are needed only if the domain file has entries to join with them; a game
    // without troops may leave the list out.
    for (const char* list : {"troops", "towerClasses"})
        if (!domain_.list(list).empty()) client_.needList(list);
    // readPlayerAndBattle() reads both durations without asking whether they are there.
    client_.need("preBattleDuration");
    client_.need("battleDuration");
}

// namesIn() is called for its check alone and the maps are thrown away. The steps that need one
// build it again.
void DomainReader::checkThatNamesAreUnique() const {
    for (const char* list : {"resources", "buildings", "troops", "spells", "heroes", "abilityStats"})
        namesIn(domain_, list);
    for (const char* list :
         {"buildingKinds", "buildMenuCategories", "heroAbilities", "achievementFamilyNames"})
        namesIn(client_, list);
    // The order is looked up by family name just like the id, so it is held to the same rule.
    namesIn(client_, "achievementFamilyNames", "order");
    for (const char* list : {"filters", "filter_set", "filter_type", "floor_type"}) namesIn(visual_, list);
}

// Everything is paid in gold, whatever stands there.
void DomainReader::checkResources() const {
    const Names resources = namesIn(domain_, "resources");
    const std::pair<const char*, const char*> prices[] = {
        {"buildings", "resourceCosts"},
        {"buildings", "resourceStorageCapacity"},
        {"troops", "trainingCostsPerLevel"},
        {"spells", "upgradeCostsPerLevel"},
    };
    // The id is not used: idOf() is called for the line it logs about an unknown resource. Such a
    // price does not stop the reading.
    for (const auto& [list, key] : prices)
        for (const DataEntry& entry : domain_.list(list))
            for (const DataEntry& price : entry.list(key)) idOf(resources, price, "type");
}

void DomainReader::readPlayerAndBattle() {
    for (const DataEntry& entry : domain_.list("titles"))
        tables_.titles.add(
            {entry.integer("id"), entry.integer("requiredFame"), entry.integer("hardCurrencyReward")});

    for (const DataEntry& entry : domain_.list("starRewardCalculationDamageThresholds")) {
        // A negative amount turns into a huge number here and so fails the next check.
        const auto stars = static_cast<std::size_t>(entry.integer("starAmount"));
        // The amount is the index. Amounts 0, 1, 2 grow the list to three thresholds; 0 followed
        // by 2 fails, since 2 is more than the size of 1. An amount that comes again replaces its
        // earlier threshold.
        if (stars > tables_.starThresholds.size()) entry.fail("the star amounts must rise by one, from 0");
        if (stars == tables_.starThresholds.size()) tables_.starThresholds.emplace_back();
        tables_.starThresholds[stars] = entry.real("damageThreshold");
    }
    tables_.preBattleDuration = client_.real("preBattleDuration");
    tables_.battleDuration = client_.real("battleDuration");

    const DataEntry name = visual_.object("player_name");
    // A limit that the file leaves out keeps the value that readDomain() put in before.
    if (name.has("min")) tables_.playerNameMinCharacters = name.integer("min");
    if (name.has("max")) tables_.playerNameMaxCharacters = name.integer("max");
}

void DomainReader::readBuildings(const FilterSets& filters) {
    // The kinds come first because each building keeps what find() gives for its kind. Colour and
    // outline are set only where the file has them; otherwise the defaults of the record stay.
    for (const DataEntry& entry : client_.list("building_kinds")) {
        ConstructableKindTypeDIO kind{.id = entry.integer("id")};
        if (entry.has("color")) kind.color = entry.integer("color");
        if (entry.has("outline")) kind.outline = entry.integer("outline");
        tables_.buildingKinds.add(kind);
    }

    // Two lists work together: "building_kinds" has the colours by id, and "buildingKinds" turns
    // the name in a building's entry into such an id.
    const Names kinds = namesIn(client_, "buildingKinds");
    const Names categories = namesIn(client_, "buildMenuCategories");
    const EntriesById clients(client_, "buildings"), visuals(visual_, "buildings");
    domain_.forEach("buildings", [&](const DataEntry& entry) {
        BuildingTypeDIO building;
        building.id = entry.integer("id");
        const DataEntry* client = clients.partnerOf(entry);
        // Leaves only the lambda: this building is skipped and the next one is read.
        if (!client) return;
        // With the usual fallback of 0, an unknown name would pick the kind with id 0 if there is
        // one, so -1 is looked up instead.
        if (entry.has("kind")) building.kind = tables_.buildingKinds.find(idOf(kinds, entry, "kind", -1));
        building.baseSize = entry.integer("baseSize", 0, 2 * CityRules::cityExtent);
        building.maxLevel = entry.integer("maxLevel", 0, mostLevels);
        building.maxInstances = entry.integer("maxInstances", 0, std::numeric_limits<int>::max());
        building.resourceCosts = entry.gold("resourceCosts");
        building.upgradeDurationsPerLevel = entry.perLevel("upgradeDurationsPerLevelInSecs");
        building.buildingPrerequisitesPerInstance =
            prerequisiteLists(entry, "buildingPrerequisitesPerInstance", buildingNames_);
        building.buildingPrerequisitesPerLevel =
            prerequisiteLists(entry, "buildingPrerequisitesPerLevel", buildingNames_);
        building.buildingSpecificInfo = readBuildingInfos(entry, *client);
        building.healthPointsPerLevel = client->perLevel("lifePerLevel");
        building.infoWindowContent = windowContent(*client);
        // A number that getCategory() does not know ends as UNKNOWN: the building is loaded all
        // the same but not offered in the menu.
        if (client->has("buildMenuCategory"))
            building.buildMenuCategory = getCategory(idOf(categories, *client, "buildMenuCategory"))
                                             .value_or(BuildMenuCategory::UNKNOWN);
        building.visualOrder = client->integer("visualOrder");
        // Needs maxLevel from above. Without a visual entry the building is still added.
        if (const DataEntry* visual = visuals.partnerOf(entry))
            building.buildingVisualTypeDIO = readBuildingVisual(*visual, building.maxLevel, filters);
        tables_.buildings.add(std::move(building));
    });
    // Asks the finished table and not the file, so a headquarters that was skipped for want of a
    // client entry is noticed too.
    if (!tables_.buildings.find(BuildingTypeInfo::CITY_CENTER)) domain_.fail("there is no headquarters");
}

// The four stat lists have the same shape. They differ only in the key for the required building
// levels and in the table they go to, and a row of `sources` holds just that.
void DomainReader::readStats() {
    struct Source {
        std::string_view list;
        std::string_view requiredLevels;
        RecordTable<BaseStatDIO>& table;
    };
    const Source sources[] = {
        {"heroStats", "requiredHallOfHeroesLevelsPerLevel", tables_.heroStats},
        {"troopStats", "requiredTroopAcademyLevelsPerLevel", tables_.troopStats},
        {"spellStats", "requiredSpellFactoryLevelsPerLevel", tables_.spellStats},
        {"abilityStats", "requiredHallOfHeroesLevelsPerLevel", tables_.heroAbilityStats},
    };
    for (const Source& source : sources)
        domain_.forEach(source.list, [&](const DataEntry& entry) {
            // The values are matched to the fields of BaseStatDIO by position. The first three are
            // all whole numbers, so a changed order there would mix them up without an error from
            // the compiler.
            source.table.add({entry.integer("id"), entry.integer("minLevel", 0, mostLevels),
                              entry.integer("maxLevel", 0, mostLevels), entry.gold("upgradeCosts"),
                              entry.perLevel("upgradeDurations"), entry.perLevel(source.requiredLevels)});
        });
    tables_.availableHeroStats = client_.integers("availableHeroStats");
}

// What troops and heroes have in common.
void DomainReader::readUnit(GenericUnitTypeDIO& unit, const DataEntry& domain, const DataEntry& client) {
    unit.id = domain.integer("id");
    // Asked here and not in checkThatAllIsThere(), so only client entries that belong to a domain
    // entry must have these lists.
    for (const char* key : {"damagePerLevelv2", "lifePerLevelv2"}) client.need(key);
    unit.damagePerLevel = client.perLevel("damagePerLevelv2");
    unit.lifePerLevel = client.perLevel("lifePerLevelv2");
    unit.attackPeriod = client.real("attackPeriod");
    unit.range = client.real("range");
    unit.speed = client.real("speed");
    unit.towerPriority = client.real("towerPriority");
    unit.portraitVisual = client.text("portraitVisual");
    unit.avatarVisual = client.text("avatarVisual");
    unit.specificInfo = readUnitInfos(client);
}

void DomainReader::readTroops(const FilterSets& filters) {
    // Stays null if the building is missing, which matters only once a troop is read. The pointer
    // holds through this step because no building is added any more.
    const BuildingTypeDIO* academy = tables_.buildings.find(BuildingTypeInfo::TROOP_ACADEMY);
    const EntriesById clients(client_, "troops"), visuals(visual_, "troops");
    domain_.forEach("troops", [&](const DataEntry& entry) {
        const DataEntry* client = clients.partnerOf(entry);
        if (!client) return;
        // Comes after the search for the partner: a troop that is skipped anyway does not need the
        // academy.
        if (!academy) entry.fail("troops need building 5");
        TroopTypeDIO troop;
        readUnit(troop, entry, *client);
        // Troops have no highest level of their own: if the academy goes up to 10, so does each
        // troop. It must be set before the visuals are read, which take it as an argument.
        troop.maxLevel = academy->maxLevel;
        // All troops share the one table of troop stats. Its address is stored, not a copy, so the
        // tables must stay where they are.
        troop.stats = &tables_.troopStats.byId;
        troop.trainingCostsPerLevel = entry.gold("trainingCostsPerLevel");
        troop.trainingDurationPerLevelInSecs = entry.perLevel("trainingDurationsPerLevelInSecs");
        troop.requiredTroopAcademyLevelsPerLevel = entry.perLevel("requiredTroopAcademyLevelsPerLevel");
        troop.energyCost = client->real("energyCost");
        troop.troopOrder = client->integer("troopOrder");
        // Each element is a per-level list in itself, and their order is kept.
        for (const DataEntry& target : client->list("extraTargetDamagesPerLevelv2"))
            troop.extraTargetDamagesPerLevel.push_back(target.asPerLevel("extraTargetDamagesPerLevelv2"));
        if (const DataEntry* visual = visuals.partnerOf(entry))
            troop.unitVisualTypeDIO = readTroopVisual(*visual, troop.maxLevel, filters);
        tables_.troops.add(std::move(troop));
    });
}

void DomainReader::readSpells() {
    const EntriesById clients(client_, "spells");
    domain_.forEach("spells", [&](const DataEntry& entry) {
        SpellTypeDIO spell;
        spell.id = entry.integer("id");
        const DataEntry* client = clients.partnerOf(entry);
        if (!client) return;
        // Unlike troops and heroes, a spell has its own lowest and highest level in its entry.
        spell.minLevel = entry.integer("minLevel", 0, mostLevels);
        spell.maxLevel = entry.integer("maxLevel", 0, mostLevels);
        spell.upgradeCostsPerLevel = entry.gold("upgradeCostsPerLevel");
        spell.upgradeDurationPerLevelInSecs = entry.perLevel("upgradeDurationsPerLevelInSecs");
        spell.requiredSpellFactoryLevelsPerLevel = entry.perLevel("requiredSpellFactoryLevelsPerLevel");
        spell.stats = &tables_.spellStats.byId;
        spell.usageType = usageType(*client);
        spell.specificInfo = readSpellInfos(*client);
        spell.portraitVisual = client->text("visualPortrait");
        spell.avatarVisual = client->text("visualAvatar");
        spell.spellOrder = client->integer("spellOrder");
        tables_.spells.add(std::move(spell));
    });
}

void DomainReader::readHeroAbilities() {
    const Names statNames = namesIn(domain_, "abilityStats");
    const EntriesById clients(client_, "heroAbilities");
    // The list is called "abilities" in the domain file and "heroAbilities" in the client file;
    // the id joins them.
    domain_.forEach("abilities", [&](const DataEntry& entry) {
        HeroAbilityTypeDIO ability;
        ability.id = entry.integer("id");
        const DataEntry* client = clients.partnerOf(entry);
        if (!client) return;
        ability.requiredHeroLevel = client->integer("level");
        ability.usageType = usageType(*client);
        ability.specificInfo = readHeroAbilityInfos(*client);
        ability.avatarVisual = client->text("visualAvatar");
        ability.portraitVisual = client->text("visualPortrait");
        // Each ability gets its own choice of stats by id, where troops, spells and heroes point
        // to a whole table. The pointers lead into heroAbilityStats, so readStats() must have run.
        for (const int stat : idsOf(statNames, entry, "upgradableStatNames"))
            if (const auto* known = tables_.heroAbilityStats.find(stat)) ability.stats[stat] = known;
        tables_.heroAbilities.add(std::move(ability));
    });
}

void DomainReader::readHeroes(const FilterSets& filters) {
    const BuildingTypeDIO* hall = tables_.buildings.find(BuildingTypeInfo::HALL_OF_HEROES);
    // Heroes name their abilities as the client file does, so the names come from there and only
    // the records from the table.
    const Names abilityNames = namesIn(client_, "heroAbilities");
    const EntriesById clients(client_, "heroes"), visuals(visual_, "heroes");
    domain_.forEach("heroes", [&](const DataEntry& entry) {
        const DataEntry* client = clients.partnerOf(entry);
        if (!client) return;
        // As with the troops, the building is asked for only when there is a hero to read, and it
        // sets the highest level of each hero.
        if (!hall) entry.fail("heroes need building 3");
        for (const char* key : {"startingEnergyPerLevelv2", "energyRegenPerLevelv2"}) client->need(key);
        HeroTypeDIO hero;
        readUnit(hero, entry, *client);
        hero.maxLevel = hall->maxLevel;
        hero.stats = &tables_.heroStats.byId;
        hero.requiredHardCurrencyToUnlock = entry.integer("requiredHardCurrencyToUnlock");
        hero.requiredHardCurrencyToHire = entry.integer("hireCost");
        hero.available = entry.flag("available");
        hero.lifeRegen = client->real("lifeRegen");
        hero.startingEnergyPerLevel = client->perLevel("startingEnergyPerLevelv2");
        hero.energyRegenPerLevel = client->perLevel("energyRegenPerLevelv2");
        hero.profileVisual = client->text("profileVisual");
        hero.heroOrder = client->integer("heroOrder");
        // The name may be known to the client file while the table has no such ability, because
        // that holds only those with a domain entry. Then the hero goes without it.
        for (const int id : idsOf(abilityNames, *client, "abilities"))
            if (const auto* ability = tables_.heroAbilities.find(id)) hero.abilities.push_back(ability);
        // Sorts the pointers by the level that unlocks the ability; equal levels keep the order of
        // the file. Levels 5, 1, 5 become 1, 5, 5 with the first 5 still ahead of the other.
        std::ranges::stable_sort(hero.abilities, {}, &HeroAbilityTypeDIO::requiredHeroLevel);
        if (const DataEntry* visual = visuals.partnerOf(entry))
            hero.unitVisualTypeDIO = readHeroVisual(*visual, hero.maxLevel, filters);
        tables_.heroes.add(std::move(hero));
    });
}

void DomainReader::readTowerTypes(const FilterSets& filters) {
    const EntriesById clients(client_, "towerClasses"), visuals(visual_, "towers");
    domain_.forEach("towerClasses", [&](const DataEntry& entry) {
        TowerTypeDIO tower;
        tower.id = entry.integer("id");
        const DataEntry* client = clients.partnerOf(entry);
        if (!client) return;
        // One list for the tower class as a whole, not one per level or instance as with
        // buildings.
        tower.buildingPrerequisites = prerequisites(entry.list("buildingPrerequisites"), buildingNames_);
        tower.damagePerLevel = client->perLevel("damagePerLevel");
        tower.attackPeriodPerLevel = client->perLevel("attackPeriodPerLevel");
        tower.rangePerLevel = client->perLevel("rangePerLevel");
        // An unknown target is logged and left out, and the tower keeps the others.
        for (const std::string& name : client->texts("applicableTargets"))
            if (const auto target = determineTargetTypeByName(name))
                tower.applicableTargets.push_back(*target);
            else
                client->warnOfName("applicableTargets", name);
        tower.infoWindowContent = windowContent(*client);
        tower.specificInfo = readTowerInfos(*client);
        if (const DataEntry* visual = visuals.partnerOf(entry)) {
            // The base is drawn for as many levels as the damage has.
            client->need("damagePerLevel");
            // The first value stands for level 0, so a list of 11 values gives 10 levels. An empty
            // list would give -1.
            tower.towerTypeVisualTypeDIO =
                readTowerVisual(*visual, tower.damagePerLevel.highestLevel(), filters);
        }
        tables_.towerTypes.add(std::move(tower));
    });
}

void DomainReader::readAchievements() {
    const Names families = namesIn(client_, "achievementFamilyNames");
    const Names orders = namesIn(client_, "achievementFamilyNames", "order");
    // Gathered first and stored later: whether an achievement is the last of its family is known
    // only when all have been read.
    std::vector<AchievementTypeDIO> all;
    achievement_.forEach("achievementDefinitions", [&](const DataEntry& entry) {
        AchievementTypeDIO achievement;
        achievement.id = entry.integer("id");
        achievement.groupId = idOf(families, entry, "family");
        // Asks the map directly and not through idOf(), which has already logged an unknown family
        // one line above. Both numbers are then 0.
        achievement.order = orders.getValue(entry.text("family")).value_or(0);
        achievement.maxProgress = entry.integer("maxValue");
        for (const DataEntry& reward : entry.list("rewards")) {
            const std::string type = reward.text("rewardType");
            // The reward is kept even when its type is unknown; the warning below is all that
            // follows from it.
            achievement.rewardVector.push_back({determineRewardType(type), reward.real("amount")});
            if (determineRewardType(type) == AchievementRewardType::ART_UNKNOWN)
                entry.warn("Quest Reward id to be determined is invalid: " + type);
        }
        all.push_back(std::move(achievement));
    });
    // The place in the file is the place in the family.
    std::map<int, int> steps;
    // Counts up for each family: three achievements get the levels 0, 1 and 2, and the count ends
    // at 3.
    for (AchievementTypeDIO& achievement : all) achievement.starLevel = steps[achievement.groupId]++;
    for (AchievementTypeDIO& achievement : all) {
        // Needs the final counts, hence a second loop. With a count of 3 the achievement at level
        // 2 is the last one.
        achievement.isLast = achievement.starLevel == steps[achievement.groupId] - 1;
        tables_.achievements.add(std::move(achievement));
    }
}

// Stable sorting keeps entries with the same order number as they were, so the screen does not
// change from one start to the next. Tower classes and achievements are not sorted here.
void DomainReader::sortForTheScreen() {
    std::ranges::stable_sort(tables_.buildings.list, {}, &BuildingTypeDIO::visualOrder);
    std::ranges::stable_sort(tables_.troops.list, {}, &TroopTypeDIO::troopOrder);
    std::ranges::stable_sort(tables_.spells.list, {}, &SpellTypeDIO::spellOrder);
    std::ranges::stable_sort(tables_.heroes.list, {}, &HeroTypeDIO::heroOrder);
}

}  // namespace

std::unique_ptr<Tables> readDomain(const GameDataFiles& files, const Tables& before) {
    // Made on the heap and filled in place: records hold addresses inside this object, which stay
    // good when the unique_ptr is handed on but would not if the tables were copied elsewhere.
    auto tables = std::make_unique<Tables>();
    // Carried over because the files may name only one limit or none. With 3 and 16 before and
    // only a "max" of 12 in the file, the result is 3 and 12. Nothing else is taken from `before`.
    tables->playerNameMinCharacters = before.playerNameMinCharacters;
    tables->playerNameMaxCharacters = before.playerNameMaxCharacters;
    // If a step throws, the half-filled tables go away with the unique_ptr, and `before` is
    // unchanged.
    DomainReader(files, *tables).read();
    return tables;
}
