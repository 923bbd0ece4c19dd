#pragma once

// What the tutorial allows in the scene at present. The tutorial writes it.
struct TutorialLimits {
    bool mandatoryTutorialCompleted = true;
    bool buildingInteractiveEnabled = true;  // taps select buildings
    bool deploymentEnabled = true;
};
