#pragma once

#include "data/DataEntry.h"
#include "data/SpecificInfoMap.h"

// The typed values of an entry: which of them its kind may have, and how windows show them.

BuildingSpecificInfoMap readBuildingInfos(const DataEntry& domain, const DataEntry& client);
BuildingSpecificInfoMap readTowerInfos(const DataEntry& client);

AbilitySpecificInfoMap readUnitInfos(const DataEntry& client);  // of troops and heroes
AbilitySpecificInfoMap readSpellInfos(const DataEntry& client);
AbilitySpecificInfoMap readHeroAbilityInfos(const DataEntry& client);
