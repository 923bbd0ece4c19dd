#pragma once

#include "base/Clock.h"

// Why the game server has ended a session, by its numbers.
enum class DisconnectionReasonType {
    INVALID = -1,  // it has not
    UNKNOWN_REASON,
    IDLE,
    MULTIPLE_SESSION,
    INVALID_COMBAT
};
constexpr DisconnectionReasonType determineDisconnectionReason(int id) {
    const auto reason = static_cast<DisconnectionReasonType>(id);
    const bool isKnown =
        reason >= DisconnectionReasonType::INVALID && reason <= DisconnectionReasonType::INVALID_COMBAT;
    return isKnown ? reason : DisconnectionReasonType::UNKNOWN_REASON;
}

// What the scene shows. UNKNOWN until the first user status.
enum class GameModeType { UNKNOWN, NORMAL, BATTLE, VISIT, REPLAY };

enum class ScreenType { UNKNOWN = 0, LOADING = 1, CITY = 2, INITIAL = 3, FOREIGN_HARDCORE = 98 };

// ms before the monotonic clock. It changes when somebody sets the watch, and when the machine has slept.
inline double watchAhead() {
    return theClock().wallTime() - static_cast<double>(theClock().now());
}

// Where the program is, whoever plays.
struct GlobalInfo {
    GameModeType gameMode = GameModeType::UNKNOWN;
    ScreenType currentScreen = ScreenType::UNKNOWN;
    double lastGameTickUpdateTime = theClock().wallTime();
    double watchAheadAtStatus = watchAhead();   // when the user status came, or was asked for again
    double lastBuildingOverlaysUpdateTime = 0;  // monotonic; 0: look at all buildings at the next tick
    bool authResponseReceived = false;
    DisconnectionReasonType disconnectionReason = DisconnectionReasonType::INVALID;  // nobody sets it
};
