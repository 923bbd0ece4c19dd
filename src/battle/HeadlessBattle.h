#pragma once

#include <cstdint>
#include <functional>

#include "base/Clock.h"
#include "base/Geometry.h"
#include "battle/BattleCounts.h"
#include "context/Context.h"
#include "state/AttackInfo.h"
#include "state/CityInfo.h"
#include "state/RecordedBattle.h"

class BattleManager;
class CanvasGameRoot;
class DomainInfo;

// Who attacks whom. LoadBattle.h fills it from what the server and the client tell each other.
struct BattleSetting {
    CityInfo city;      // `basic` is the city under attack, `home` the attacker's army and its active hero
    AttackInfo attack;  // the defending hero, and how long the battle may last
};

// How it ended.
struct BattleOutcome {
    BattleResultInfo result;
    int stars = 0;
    BattleCounts counts = {};

    // Of a battle that was played again:
    bool isComplete = false;   // its record has a beginning and an end
    bool wasAccepted = false;  // each of its deployments could be made, and was paid
    std::uint64_t hash = 0;    // of everything at the end: see BattleHash.h
};

// A battle that nobody watches, the very same as on a screen: for the server, which looks into what players
// report, for tests and for tuning. Any number of them can go on side by side, on any threads, as long as
// each stays on its own; the rules are shared and must outlive them.
//
//     const BattleOutcome outcome = HeadlessBattle::replay(rules, setting, record);
class HeadlessBattle {
public:
    // The same battle again. A record that breaks off ends there, as if the player had left.
    using Watcher = std::function<void(const BattleManager&)>;
    static BattleOutcome replay(const DomainInfo& rules, const BattleSetting& setting,
                                const RecordedBattle& record, const Watcher& afterEachFrame = {});

    // One that is yet to be fought. It waits for the first hero.
    HeadlessBattle(const DomainInfo& rules, const BattleSetting& setting);
    ~HeadlessBattle();

    // By the ids of heroes, troops, spells and abilities. False if it was refused.
    bool deploy(int id, Point at);
    // One frame that lasts so long.
    void step(int milliseconds = 16);
    bool isOver() const;
    // Ends it, if it still goes on.
    BattleOutcome end();

    const RecordedBattle& record() const { return record_; }
    BattleManager& battle() const;

private:
    HeadlessBattle(const DomainInfo& rules, const BattleSetting& setting, bool isReplay);

    DrivenClock clock_;
    Context context_;
    CanvasGameRoot* scene_ = nullptr;
    RecordedBattle record_;
};
