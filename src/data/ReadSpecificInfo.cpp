#include "data/ReadSpecificInfo.h"

#include "data/SpecificInfoTable.h"

using namespace SpecificInfoTable;

namespace {

// A value that does not grow from level 1 to the last is a plain label, one that grows has a bar.
SpecificInfoViewType viewOf(const PerLevel& values) {
    return values.isSteady() ? SpecificInfoViewType::SHORT_LABEL : SpecificInfoViewType::PROGRESS;
}

// What the entry has of the values that such an owner may have.
template <class Type, std::size_t count>
void read(SpecificInfoMap<Type>& infos, const DataEntry& entry, const Row<Type> (&rows)[count], Owner owner) {
    for (const Row<Type>& row : rows) {
        if (!(row.owners & owner)) continue;
        SpecificInfo info;
        switch (row.shape) {
            case perLevel:
                if (!entry.has(row.key)) continue;
                info.value = entry.perLevel(row.key);
                info.viewType = viewOf(info.value);
                break;
            case number:
                if (!entry.hasValue(row.key)) continue;
                info = {SpecificInfoViewType::SHORT_LABEL, PerLevel({entry.real(row.key)}, row.key)};
                break;
            case gold:
                if (entry.list(row.key).empty()) continue;
                info = {SpecificInfoViewType::PROGRESS, entry.gold(row.key)};
                break;
        }
        if (row.hiddenFor & owner) info.viewType = SpecificInfoViewType::NONE;
        infos.put(row.type, std::move(info));
    }
}

AbilitySpecificInfoMap readAbilityInfos(const DataEntry& client, Owner owner) {
    AbilitySpecificInfoMap infos;
    read(infos, client, abilities, owner);
    return infos;
}

}  // namespace

// Each value stands in one of the two files.
BuildingSpecificInfoMap readBuildingInfos(const DataEntry& domain, const DataEntry& client) {
    BuildingSpecificInfoMap infos;
    for (const DataEntry& entry : {domain, client}) read(infos, entry, buildings, building);
    return infos;
}
BuildingSpecificInfoMap readTowerInfos(const DataEntry& client) {
    BuildingSpecificInfoMap infos;
    read(infos, client, buildings, tower);
    return infos;
}

AbilitySpecificInfoMap readUnitInfos(const DataEntry& client) {
    return readAbilityInfos(client, unit);
}
AbilitySpecificInfoMap readSpellInfos(const DataEntry& client) {
    return readAbilityInfos(client, spell);
}
AbilitySpecificInfoMap readHeroAbilityInfos(const DataEntry& client) {
    return readAbilityInfos(client, ability);
}
