#pragma once

#include <cstdint>
#include <map>
#include <string>

#include "wire/ClientSettings.h"

// The account by which the game server knows the player.
struct GameProfile {
    std::string gameId;
    std::string gameToken;  // a credential: never logged

    bool operator==(const GameProfile&) const = default;
};

// Kept on the web server.
struct Settings {
    Settings();

    bool soundEnabled = true;
    bool musicEnabled = true;
    wire::ClientMiscData clientMiscData;
};

// Milliseconds that run down. Reading does not move it on: update() first.
class RemainingDurationHolder {
public:
    explicit RemainingDurationHolder(double milliseconds = 0) { setRemainingDuration(milliseconds); }

    double remainingDuration() const { return remainingDuration_; }
    void setRemainingDuration(double milliseconds);
    void update();

private:
    double remainingDuration_ = 0;
    std::int64_t lastUpdated_ = 0;
};

class SeasonDurationHolder : public RemainingDurationHolder {
public:
    explicit SeasonDurationHolder(double milliseconds = 0, bool seasonRuns = false)
        : RemainingDurationHolder(milliseconds), inSeason(seasonRuns) {}

    bool inSeason;  // else the countdown runs to the next one
};

enum class AchievementStateType { IN_PROGRESS, UNCLAIMED, COMPLETED };

// The player's current step in one family of achievements.
struct AchievementInfo {
    int id = 0;
    int groupId = 0;  // the family
    int progress = 0;
    int starLevel = 0;
    AchievementStateType state = AchievementStateType::IN_PROGRESS;
};

// The player, as the server last said. Their name outlives a restart, so it is theConstants().playerName.
struct UserInfo {
    GameProfile gameProfile;

    int gemAmount = 0;
    int starAmount = 0;
    std::int64_t fame = 0;
    int titleId = 0;
    bool hasTitleUnlockAnimation = false;   // a new title still waits to be celebrated
    std::map<int, double> resourceAmounts;  // by resource; gold is 0
    double totalResourceCapacity = 0;

    int level = 0;
    bool hasUntoldLevel = false;  // still waits to be celebrated
    double experiencePoints = 0;  // within the level
    double cumulativeExperiencePoints = 0;
    double totalXPForLevel = 0;
    int hqLevel = 0;

    double remainingDurationToRest = 0;            // ms until the hero is at full strength
    double remainingBattleProtectionDuration = 0;  // ms, counted from battleProtectionStartTime
    double battleProtectionStartTime = 0;          // wall clock
    SeasonDurationHolder seasonRemainingDurationHolder;

    Settings userSettings;
    std::map<int, AchievementInfo> achievements;   // by family
    double registrationTime = 0;                   // server time, ms
    double currentTimeInMillisWhenUserStatus = 0;  // server time, ms
    double userStatusCameAt = 0;                   // by the device's clock, which also runs in its sleep, ms
    int webServerTimestamp = 0;                    // s
    std::string newName;                           // sent, but not yet accepted

    double gold() const;
    int getPrimaryResourceAmount() const;  // gold in whole coins
    double serverTime() const;             // now, in ms, whatever the device's own clock says
};
