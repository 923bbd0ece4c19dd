/*
 * Turns the picture descriptions in the data into structures that hold, for each level of a type,
 * its layers and their tints. FilterSets is built first, and the readers of buildings, towers and
 * units then ask it for the filters that an entry names. They make one slot for each level from 0
 * to the highest, so that a level serves directly as an index, and copy every layer into the slots
 * where it appears. A building layer picks its filter by place in its level list, a troop by band
 * of levels, a hero by levels since the layer appeared. Terrain has neither levels nor filters.
 */
#include "data/ReadVisuals.h"

#include <algorithm>
#include <optional>

namespace {
constexpr int mostFrames = 1000;  // of one animation
}

// Names are resolved in three passes that must keep this order: type names to numbers, filter
// names to type and colour, then set names to lists of finished filters. Only the last result is
// kept, so later lookups need a single step.
FilterSets::FilterSets(const DataEntry& visualFile) {
    std::map<std::string, int> types;
    for (const DataEntry& type : visualFile.list("filter_type"))
        types[type.text("name")] = type.integer("id");

    std::map<std::string, VisualFilter> filters;
    for (const DataEntry& filter : visualFile.list("filters")) {
        const auto type = types.find(filter.text("type"));
        // An unknown type costs only the type, which becomes 0; the filter keeps its colour.
        if (type == types.end()) filter.warnOfName("type", filter.text("type"));
        filters[filter.text("name")] = {type == types.end() ? 0 : type->second, filter.color("color")};
    }

    for (const DataEntry& set : visualFile.list("filter_set")) {
        // Two sets of the same name are joined: the filters of the second follow those of the
        // first.
        std::vector<VisualFilter>& members = sets_[set.text("name")];
        for (const std::string& name : set.texts("filters")) {
            if (!filters.contains(name)) set.warnOfName("filters", name);
            // For an unknown name, [] adds an untinted filter and pushes that. The gap must be
            // filled, since filters are chosen by their place in the set and the later ones would
            // otherwise move down. It also means that a second use of the same unknown name brings
            // no second warning.
            members.push_back(filters[name]);
        }
    }
}

// The reference points into this object or to a shared empty list, so it must not outlive the
// FilterSets.
const std::vector<VisualFilter>& FilterSets::of(const DataEntry& entry) const {
    static const std::vector<VisualFilter> none;
    if (!entry.hasValue("filter_set")) return none;
    const auto set = sets_.find(entry.text("filter_set"));
    if (set != sets_.end()) return set->second;
    entry.warnOfName("filter_set", entry.text("filter_set"));
    return none;
}

namespace {

// Past the end the last one; no tint if there are none.
VisualFilter filterAt(const std::vector<VisualFilter>& filters, int index) {
    if (filters.empty()) return {};
    // With three filters, index 5 gives the third and index -1 the first. The check for an empty
    // list has to come before this, as size() - 1 would wrap round.
    return filters[std::min(static_cast<std::size_t>(std::max(index, 0)), filters.size() - 1)];
}

// --- Buildings.

// Calls `set` for each level that the entry lists. One above the highest ends the list.
template <class Set>
void forLevels(const DataEntry& entry, std::string_view key, int maxLevel, Set set) {
    // The list has to ascend, because the first level above the highest stops the walk. A negative
    // level is skipped but still takes a place: with a highest level of 5, the list -1, 2, 7, 3
    // leads to one call, for level 2 at place 1, and 3 is not reached.
    int place = 0;
    for (int level : entry.integers(key)) {
        if (level > maxLevel) return;
        if (level >= 0) set(static_cast<std::size_t>(level), place);
        ++place;
    }
}

// Gives exactly one duration for each frame, with 0 for those the data leaves out. For three
// frames, a list of just 2 becomes 2, 0, 0, while an empty list becomes 1, 1, 1.
std::vector<double> frameDurations(const DataEntry& animation, std::string_view key, int frameCount) {
    std::vector<double> durations = animation.perLevel(key).values();
    const auto frames = static_cast<std::size_t>(frameCount);
    if (durations.size() > frames) animation.warn("more frame durations than frames");
    durations.resize(frames);
    for (double& duration : durations) duration = std::max(duration, 0.0);
    // A loop in which no frame lasts would never get past its first step.
    if (std::all_of(durations.begin(), durations.end(), [](double d) { return d == 0; }))
        std::fill(durations.begin(), durations.end(), 1.0);
    return durations;
}

// Fills in what all levels of the layer share. Durations that belong to single levels go into the
// map instead, because the layer is copied to its levels only later.
void readAnimation(BuildingAssetTypeDIO& layer, const DataEntry& animation,
                   std::map<std::size_t, std::vector<double>>& durationsByLevel) {
    layer.isAnimation = true;
    layer.rootName = animation.text("root_name");
    layer.startIndex = animation.integer("start_index", 0, mostFrames);
    // A last index below the first is raised to it, so there is at least one frame. Both ends
    // count: 4 to 9 makes six frames.
    layer.lastIndex = std::max(animation.integer("last_index", 0, mostFrames), layer.startIndex);
    const int frameCount = layer.lastIndex - layer.startIndex + 1;
    layer.frameDurations = frameDurations(animation, "default_frame_durations", frameCount);
    for (const DataEntry& own : animation.list("level_frame_durations"))
        for (int level : own.integers("levels"))
            durationsByLevel[static_cast<std::size_t>(level)] = frameDurations(own, "durations", frameCount);
}

// Builds the layer once and then copies it into each level it lists, changing only tint and
// durations in the copy. The level vector must already have its full size, since levels index it
// unchecked.
void readBuildingAsset(BuildingVisualTypeDIO& visual, const DataEntry& asset, int maxLevel,
                       const FilterSets& filterSets) {
    if (!asset.has("level")) return asset.warn("a layer without \"level\" is never shown");

    BuildingAssetTypeDIO layer;
    layer.name = asset.text("name");
    layer.zOrder = asset.integer("z_order");
    layer.offset = asset.point("offset");
    std::map<std::size_t, std::vector<double>> durationsByLevel;
    if (asset.hasValue("animation")) readAnimation(layer, asset.object("animation"), durationsByLevel);

    const std::vector<VisualFilter>& filters = filterSets.of(asset);
    // The test is for equality so that the warning comes once. With two filters and four levels it
    // fires at place 2, and places 2 and 3 both get the second filter.
    forLevels(asset, "level", maxLevel, [&](std::size_t level, int place) {
        // The filter follows the place in the list, not the level.
        if (!filters.empty() && place == static_cast<int>(filters.size()))
            asset.warn("more levels than filters");
        const VisualFilter filter = filterAt(filters, place);
        BuildingAssetTypeDIO& shown =
            visual.buildingVisualLevelVector[level].buildingAssetVector.emplace_back(layer);
        shown.filterType = filter.filterType;
        shown.filterColor = filter.color;
        if (const auto own = durationsByLevel.find(level); own != durationsByLevel.end())
            shown.frameDurations = own->second;
    });
}

}  // namespace

BuildingVisualTypeDIO readBuildingVisual(const DataEntry& entry, int maxLevel, const FilterSets& filters) {
    BuildingVisualTypeDIO visual;
    visual.floorAssetId = entry.object("floor").text("type");
    visual.shadowAssetId = entry.object("shadow").text("type");
    for (const char* part : {"shadow", "overlay"})
        if (entry.hasValue(part) && !entry.object(part).has("offset"))
            entry.warn(std::string("\"") + part + "\" has no offset");
    visual.shadowOffset = entry.object("shadow").point("offset");
    visual.overlayOffset = entry.object("overlay").point("offset");

    auto& levels = visual.buildingVisualLevelVector;
    // One slot more than the highest level, as level 0 has its own. This must come before the
    // loops below, which write into the slots; where two entries name the same level, the later
    // one wins.
    levels.resize(static_cast<std::size_t>(std::max(maxLevel, 0)) + 1);
    for (const DataEntry& offset : entry.list("offsets"))
        forLevels(offset, "levels", maxLevel,
                  [&](std::size_t level, int) { levels[level].offset = offset.point(); });
    for (const DataEntry& point : entry.list("sort_point"))
        forLevels(point, "levels", maxLevel,
                  [&](std::size_t level, int) { levels[level].sortPoint = point.point(); });
    entry.forEach("assets",
                  [&](const DataEntry& asset) { readBuildingAsset(visual, asset, maxLevel, filters); });
    return visual;
}

TowerTypeVisualTypeDIO readTowerVisual(const DataEntry& entry, int maxLevel, const FilterSets& filters) {
    TowerTypeVisualTypeDIO visual;
    visual.frames = entry.integer("frames", 0, mostFrames);
    visual.buildingVisualTypeDIO = readBuildingVisual(entry.object("base"), maxLevel, filters);
    // Heads carry no level and no filter: the same ones serve the tower at all levels.
    for (const DataEntry& head : entry.list("head"))
        visual.towerTypeAssetVector.push_back(
            {head.text("root_name"), head.integer("z_order"), head.point("offset")});
    return visual;
}

// --- Units.

namespace {

// `firstLevelOf` says from which level on a layer is there, `filterFor` which filter of the set it has at a
// level; nothing leaves it untinted.
template <class FirstLevelOf, class FilterFor>
UnitVisualTypeDIO readUnitVisual(const DataEntry& entry, int maxLevel, const FilterSets& filterSets,
                                 FirstLevelOf firstLevelOf, FilterFor filterFor) {
    UnitVisualTypeDIO visual{
        entry.integer("directions", 0, mostFrames), entry.integer("frames", 0, mostFrames), {}};
    visual.unitVisualLevelVector.resize(static_cast<std::size_t>(std::max(maxLevel, 0)) + 1);
    // One set serves the whole unit, whereas each layer of a building names its own.
    const std::vector<VisualFilter>& filters = filterSets.of(entry);
    for (const DataEntry& asset : entry.list("assets")) {
        const int zOrder = asset.integer("z_order");
        const std::string rootName = asset.text("root_name");
        // Starting at 0 or above keeps a negative first level from becoming an index.
        for (int level = std::max(firstLevelOf(asset), 0); level <= maxLevel; ++level) {
            const std::optional<int> index = filterFor(asset, level, static_cast<int>(filters.size()));
            // Only what lies over the body is ever tinted.
            const VisualFilter filter = zOrder > 0 && index ? filterAt(filters, *index) : VisualFilter{};
            visual.unitVisualLevelVector[static_cast<std::size_t>(level)].unitAssetVector.push_back(
                {zOrder, rootName, filter.filterType, filter.color});
        }
    }
    return visual;
}

}  // namespace

// The levels of a troop fall into bands of equal length, one for each filter.
UnitVisualTypeDIO readTroopVisual(const DataEntry& entry, int maxLevel, const FilterSets& filters) {
    // Layers begin at level 1, so the slot of level 0 stays empty.
    const auto alwaysThere = [](const DataEntry&) { return 1; };
    return readUnitVisual(entry, maxLevel, filters, alwaysThere,
                          [&](const DataEntry&, int level, int filterCount) {
                              // With fewer levels than filters the band would be 0 long; all
                              // levels then take the first filter, and the division below is
                              // avoided.
                              const int band = filterCount == 0 ? 0 : maxLevel / filterCount;
                              // Rounds up to the band's number and counts from 0. With a highest
                              // level of 10 and three filters a band is 3 long: levels 1 to 3 give
                              // 0, 4 to 6 give 1, 7 to 9 give 2. Level 10 gives 3, which filterAt
                              // brings back to the last filter.
                              return std::optional<int>(band == 0 ? 0 : (level + band - 1) / band - 1);
                          });
}

// A hero's layer changes its filter with every level from the one on which it appears.
UnitVisualTypeDIO readHeroVisual(const DataEntry& entry, int maxLevel, const FilterSets& filters) {
    const auto firstLevelOf = [](const DataEntry& asset) {
        return asset.has("introduce_level") ? asset.integer("introduce_level") : 1;
    };
    return readUnitVisual(entry, maxLevel, filters, firstLevelOf,
                          [&](const DataEntry& asset, int level, int) {
                              const bool tinted = !asset.has("hasfilter") || asset.flag("hasfilter");
                              // A layer introduced at level 5 has the first filter there and the
                              // second at level 6; once the set is used up, the last one stays.
                              return tinted ? std::optional<int>(level - firstLevelOf(asset)) : std::nullopt;
                          });
}

TerrainVisualDIO readTerrain(const DataEntry& visualFile) {
    TerrainVisualDIO terrain;
    const DataEntry entry = visualFile.object("terrain");
    // Keys that are absent leave the defaults of TerrainVisualDIO in place.
    if (entry.has("height")) terrain.height = entry.real("height");
    if (entry.has("tiles_offset")) terrain.tilesOffset = entry.point("tiles_offset");
    for (const DataEntry& tile : entry.list("tiles")) {
        const std::string id = tile.text("id");
        if (id.empty() || id == "0") continue;
        terrain.tiles.push_back(
            {id, tile.flag("yreflect"), tile.has("scale") ? tile.real("scale") : 1, tile.point("offset")});
    }
    return terrain;
}
