#pragma once

#include "state/LoadSnapshot.h"

// How far the tutorial has come, and what it allows in the scene at present. The tutorial writes it.
struct TutorialLimits : TutorialProgress {
    bool buildingInteractiveEnabled = true;  // taps select buildings
    bool deploymentEnabled = true;
};
