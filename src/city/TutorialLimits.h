#pragma once

#include "state/LoadSnapshot.h"

// How far the tutorial has come, and what it allows at present. The tutorial writes it.
struct TutorialLimits : TutorialProgress {
    bool buildingInteractiveEnabled = true;  // taps select buildings
    bool deploymentEnabled = true;
    bool buildButtonEnabled = true;
    bool buildingOptionsStay = false;  // whatever is tapped

    // The very first one: no stakes, no result.
    bool isInFirstBattle() const { return !mandatoryTutorialCompleted && !firstBattleCompleted; }
};
