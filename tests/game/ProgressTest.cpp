/*
 * Feeds achievement news into the AchievementManager and reads what it leaves in UserInfo. The
 * fixture fills DomainInfo from the game's content, so goals and steps are the real ones. One test
 * sends whole snapshots, the other sends single updates and claims; both look at the first stored
 * entry through builder().
 */
#include <gtest/gtest.h>

#include "data/GameContent.h"
#include "game/progress/AchievementManager.h"

using enum AchievementStateType;

// With the achievements that the game has: 1 to 5 are the steps of a family, 61 is the first of another.
class Achievements : public testing::Test {
protected:
    Achievements() { context.get<DomainInfo>().init(gameContent()); }
    static wire::AchievementProgressSnapshot progress(int id, int amount) {
        wire::AchievementProgressSnapshot snapshot;
        snapshot.id = id;
        snapshot.family = wire::AchievementFamilyType::EPIC_BUILDER;
        snapshot.progress = amount;
        return snapshot;
    }
    // The lookup uses at, so it throws instead of reading astray when no entry has been stored.
    const AchievementInfo& builder() { return context.get<UserInfo>().achievements.at(0); }

    Context context;
    // Members are initialised before the constructor body runs, so the manager is fetched before
    // DomainInfo is filled. It has to come after context, which it is taken from.
    AchievementManager& achievements = context.get<AchievementManager>();
};

TEST_F(Achievements, areReadFromThreeListsThatBuildOnOneAnother) {
    struct Case {
        const char* what;
        std::vector<int> completed, unclaimed;
        int id, stars;
        AchievementStateType state;
    };
    const Case cases[] = {
        {"on the way", {1}, {}, 2, 1, IN_PROGRESS},
        {"reached, and not yet claimed", {1}, {2}, 2, 1, UNCLAIMED},
        {"the step before was never claimed", {}, {1}, 1, 0, UNCLAIMED},
        {"a later step counts for more than the progress", {1, 2, 3, 4, 5}, {}, 5, 4, COMPLETED},
    };
    for (const Case& c : cases) {
        // Without this the entry of the case before would still be the first, and builder() could
        // report an old result.
        context.get<UserInfo>().achievements.clear();
        wire::UserAchievementsSnapshot snapshot;
        snapshot.achievements = {progress(2, 7)};
        snapshot.completedAchievements = c.completed;
        snapshot.unclaimedAchievements = c.unclaimed;
        achievements.initializeAchievements(snapshot);
        EXPECT_EQ(builder().id, c.id) << c.what;
        EXPECT_EQ(builder().starLevel, c.stars) << c.what;
        EXPECT_EQ(builder().state, c.state) << c.what;
    }
}

TEST_F(Achievements, followTheNews) {
    // Amount 4 leaves step 1 in progress and amount 5 reaches it, so the two updates stand on
    // either side of the goal.
    achievements.updateAchievementInfo(progress(1, 4));
    EXPECT_EQ(builder().state, IN_PROGRESS);
    achievements.updateAchievementInfo(progress(1, 5));
    EXPECT_EQ(builder().state, UNCLAIMED);
    achievements.claimed(1);
    EXPECT_EQ(builder().state, UNCLAIMED) << "the next step comes as news of its own";
    achievements.updateAchievementInfo(progress(5, 200));
    achievements.claimed(5);
    EXPECT_EQ(builder().state, COMPLETED) << "there is no next step";
    achievements.updateAchievementInfo(progress(999, 1));
    EXPECT_EQ(builder().id, 5) << "one that nobody knows";
}
