#pragma once

class BuildingCombatant;
class BuildingData;
class DomainInfo;
class UnitCombatant;
class UnitData;

// How strong somebody is by the game's data, at the levels that the owner has reached.
void readValues(UnitCombatant& combatant, const UnitData& unit, const DomainInfo& domain);
void readValues(BuildingCombatant& combatant, const BuildingData& building);
