#pragma once

#include <cstdint>

class BattleManager;

// One number for all that decides how a running battle goes on: who stands where with how much life, the
// energy, and the random numbers to come. A battle and its replay have the same one after every frame, on
// every machine.
std::uint64_t hashOf(const BattleManager& battle);
