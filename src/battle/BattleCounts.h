#pragma once

// What a battle counts for achievements, beside its result. Each is counted where it happens, and all of them
// go together from there to Player::endAttack().
struct BattleCounts {
    int spellsCast = 0;  // and abilities
};
