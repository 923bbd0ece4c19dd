#pragma once

#include <functional>

#include "battle/BattleCounts.h"
#include "server/BattleArchive.h"
#include "server/Content.h"

// What the record of a battle shows, whatever the client has said of it.
struct BattleVerdict {
    double damage = 0;  // the share of the city that has fallen
    int secondsLeft = 0;
    BattleCounts counts = {};
};

// Battles that are fought on the server. Each takes a while, and may be done on any thread.
struct BattleJudges {
    // Fights it again, from its record.
    std::function<BattleVerdict(const FoughtBattle&)> judge;
    // A neighbour storms the city in `battle`, with an army that fits a headquarters of this level. Army and
    // record are filled in.
    std::function<BattleVerdict(FoughtBattle& battle, int level, unsigned seed)> storm;
};
BattleJudges judgesBy(const Content& content);

// Who stands against whom there, for whoever wants to fight it.
struct BattleSetting;
BattleSetting settingOf(const Content& content, const FoughtBattle& battle);
