#include <cstdlib>
#include <set>

#include "city/TutorialLimits.h"
#include "game/session/EnterNameWindow.h"
#include "game/tutorial/TutorialManager.h"
#include "journey/HomeCity.h"
#include "ui/layers/RootScreen.h"

namespace {

// Somebody who has never seen the game, and does only what the screen says.
class FirstEvening : public HomeCity {
protected:
    FirstEvening() : HomeCity({.isNewcomer = true}) {}

    int step() {
        const TutorialStep* now = seesCity() ? get<TutorialManager>().currentStep() : nullptr;
        return now ? now->id : 0;
    }
    bool isOver() { return seesCity() && get<TutorialLimits>().mandatoryTutorialCompleted; }
    RootScreen& root() {
        return dynamic_cast<RootScreen&>(*velum::theVelum().stage().find(
            [](auto& part) { return dynamic_cast<RootScreen*>(&part) != nullptr; }));
    }

    // None: there is only something to watch.
    std::function<void()> whatTheScreenAsksFor() {
        const TutorialPoseLayer& pose = root().tutorialLayer().poseLayer();
        if (pose.isAnimating()) return {};
        if (pose.isVisible() || root().isCelebrating()) return [this] { pilot->tap(Point{568, 600}); };
        if (dynamic_cast<EnterNameWindow*>(root().windowLayer().topWindow()))
            return [this] {
                pilot->type("Ada");
                pilot->tap("Okay");
            };
        if (!pilot->sees("arrow")) return {};
        return [this] {
            const Rect arrow = pilot->find("arrow").bounds(nullptr);
            pilot->tap(Point{arrow.x + arrow.width / 2, arrow.bottom() + 25});
        };
    }

    void learn(const std::function<bool()>& isLearned) {
        for (double second = 0; second < 600 && !isLearned(); second += 0.5) {
            const auto act = whatTheScreenAsksFor();
            takePicture(act != nullptr);
            if (act) act();
            pilot->play(0.5);
        }
        ASSERT_TRUE(isLearned()) << "stands at step " << step();
    }

private:
    // A picture of each step, best of the moment in which there is something to do.
    void takePicture(bool isBest) {
        static const bool isWanted = std::getenv("VARN_SCREENS");
        if (isWanted && (seen_.insert(step()).second || (isBest && best_.insert(step()).second)))
            pilot->save("tutorial-" + std::to_string(step()));
    }

    std::set<int> seen_, best_;
};

}  // namespace

TEST_F(FirstEvening, isLearnedByFollowingTheArrow) {
    pilot->waitFor([&] { return seesCity(); });
    learn([&] { return isOver(); });
    EXPECT_EQ(theConstants().playerName, "Ada");
    EXPECT_EQ(firstOf(BuildingTypeInfo::TROOP_ACADEMY)->level, 1);
    pilot->play(3);
    EXPECT_TRUE(pilot->sees("war") && pilot->sees("inbox")) << "everything is there from now on";

    get<TutorialManager>().towerClassUnlocked();
    EXPECT_NE(step(), 0);
    learn([&] { return step() == 0; });
}
