#pragma once

#include "context/Context.h"
#include "net/ServerMessages.h"
#include "state/UserInfo.h"
#include "wire/ProgressMessages.h"

// The long goals. They stand in families of rising steps; the player works on one step of each family at a
// time, and claims its reward when it is reached. The server counts.
class AchievementManager : public Service {
public:
    using Service::Service;

    // The current step of each family, in the order in which families are shown.
    std::vector<AchievementInfo> getAchievementInfoVector() const;
    void claimAchievement(int achievementId);

    // --- What the server says. Families that a snapshot does not mention stay as they are.
    void initializeAchievements(const wire::UserAchievementsSnapshot& snapshot);
    void updateAchievementInfo(const wire::AchievementProgressSnapshot& progress);
    // The reward of that step is the player's. The last step of a family is its end; else the next one
    // follows as news.
    void claimed(int achievementId);

private:
    void add(int achievementId, int progress, AchievementStateType state);
    AchievementInfo* currentOf(int family);

    Needs<UserInfo> user{this};
    Needs<class DomainInfo> domain{this};
    Needs<EventBus> bus{this};
    Needs<ServerMessages> server{this};
};

void bindAchievements(ServerMessages& messages);
