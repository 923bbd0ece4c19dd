#pragma once

#include "context/Command.h"
#include "data/DomainInfo.h"
#include "net/ServerMessages.h"
#include "state/CityInfo.h"
#include "state/Payment.h"

// Raise a troop or a spell as a whole by a level. No window offers it: works of that kind come from the
// server. The player can hurry them or call them off.
struct UpgradeUnitEvent {
    int typeId = 0;        // of the troop or spell
    Payment payment = {};  // of START_UPGRADE: what the player has agreed to

    static const EventType<UpgradeUnitEvent> START_UPGRADE;
    static const EventType<UpgradeUnitEvent> PROMPT_FINISH_UPGRADE;  // asks the player first
    static const EventType<UpgradeUnitEvent> FINISH_UPGRADE;
    static const EventType<UpgradeUnitEvent> CONFIRM_UPGRADE;  // nothing is left to ask: its window may go
};
inline constexpr EventType<UpgradeUnitEvent> UpgradeUnitEvent::START_UPGRADE{"startUpgradeUnit"};
inline constexpr EventType<UpgradeUnitEvent> UpgradeUnitEvent::PROMPT_FINISH_UPGRADE{
    "promptFinishUpgradeUnit"};
inline constexpr EventType<UpgradeUnitEvent> UpgradeUnitEvent::FINISH_UPGRADE{"finishUpgradeUnit"};
inline constexpr EventType<UpgradeUnitEvent> UpgradeUnitEvent::CONFIRM_UPGRADE{"confirmUpgradeUnit"};

// Troops that train and spells that are studied as a whole, in the academy and in the factory.
class UnitManager : public Service {
public:
    using Service::Service;

    // Null if nothing goes on.
    const UnitUpgradeJob* jobOf(int typeId) const;
    const UnitUpgradeJob* jobIn(int buildingTypeId) const;  // the first that began there
    // Gold for the next level. Nothing if there is none, or if the player has no such unit.
    std::optional<int> upgradeCost(int typeId) const;

    // --- Wishes.
    void upgrade(int typeId, bool topOffResources);
    void finishJob(int typeId);
    void cancelJob(int typeId);

private:
    template <class OfTroops, class OfSpells>
    void send(int typeId, bool topOffResources = false);

    Needs<CityInfo> city{this};
    Needs<DomainInfo> domain{this};
    Needs<ServerMessages> server{this};
};

void bindUnitUpgrades(CommandMap& commands, ServerMessages& messages);
