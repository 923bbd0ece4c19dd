#pragma once

#include <vector>

#include "data/Enumerations.h"

struct AchievementRewardDTO {
    AchievementRewardType achievementRewardType = AchievementRewardType::ART_UNKNOWN;
    double rewardAmount = 0;
};

// One step of a family of achievements.
struct AchievementTypeDIO {
    int id = 0;
    int groupId = 0;      // the family
    int maxProgress = 0;  // completes it
    std::vector<AchievementRewardDTO> rewardVector;
    int order = 0;        // of the family on the screen
    int starLevel = 0;    // place within the family, from 0
    bool isLast = false;  // of its family
};
