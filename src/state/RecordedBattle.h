#pragma once

#include <optional>
#include <vector>

#include "wire/BattleFragments.h"

class DomainInfo;

// What makes a battle again, with the same city and the same army: how long each of its frames took, and who
// was deployed when and where.
struct RecordedBattle {
    std::vector<wire::BattleDeltaTimePack> deltaTimes = {};
    std::vector<wire::DeploymentMessage> deployments = {};

    // As it is sent and kept. Nothing if some of it cannot be read or makes no sense in this game.
    [[nodiscard]] static std::optional<RecordedBattle> fromFragment(const wire::BattleFragment& fragment,
                                                                    const DomainInfo& domain);
    wire::BattleFragment toFragment() const;

    // As much of it as can have happened in this time, in no more frames and deployments than a game shows.
    RecordedBattle within(double milliseconds) const;
    // Whose last part nobody has told of any more: it goes on without the player, in frames like those
    // before.
    RecordedBattle playedOnFor(double milliseconds) const;

    // The frames' lengths in milliseconds. The first one is the time before the battle. Throws an Error if a
    // pack is damaged.
    std::vector<int> steps() const;
    // Whether it was kept from the first frame to the last: no pack is missing, and the last one is there.
    bool isComplete() const;
    static bool isLast(const wire::BattleDeltaTimePack& pack);
};
