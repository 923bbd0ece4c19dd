#pragma once

// The key of one upgradable stat. statId is the id of an AbilitySpecificInfoType.
struct StatIdentity {
    int statId = 0;
    int ownerId = 0;    // type id of the spell, troop, ability or hero
    int ownerType = 0;  // StatOwnerType

    bool operator==(const StatIdentity&) const = default;
};
