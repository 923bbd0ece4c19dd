#pragma once

#include <map>
#include <string>

#include "ui/layers/TutorialLayer.h"
#include "wire/Messages.h"

// The lessons of the first session, as the interface needs them: what belongs to each step, and where the
// player is.
struct TutorialManager {
    std::map<int, wire::TutorialStep> steps;
    std::map<int, TutorialPoseLayer::Pose> poses;
    std::map<int, std::string> i18nDict;  // in the player's language

    std::string currentTutorialId;

    static constexpr const char* firstBattle = "fw";
};
