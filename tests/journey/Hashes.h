#pragma once

#include <map>
#include <memory>

#include "battle/BattleHash.h"
#include "battle/BattleManager.h"
#include "city/CanvasGameRoot.h"

// The state of the battle on the screen at the start of each frame. A replay that is watched from the start
// on deploys a moment later; one that is watched when it runs, a moment before.
using Hashes = std::map<int, std::uint64_t>;

// They grow until the scene ends.
inline const Hashes& watch(CanvasGameRoot& scene) {
    const auto hashes = std::make_shared<Hashes>();
    scene.passBegins.add(hashes.get(), [&scene, hashes] {
        const auto* battle = dynamic_cast<const BattleManager*>(scene.battleManager());
        if (battle && battle->isRunning()) (*hashes)[scene.frameNum] = hashOf(*battle);
    });
    return *hashes;
}
