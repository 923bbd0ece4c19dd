#pragma once

#include <cstdlib>
#include <set>

#include "city/TutorialLimits.h"
#include "game/session/EnterNameWindow.h"
#include "game/tutorial/TutorialManager.h"
#include "journey/BadNetwork.h"
#include "platform/NativeStage.h"

// Somebody who has never seen the game, and does only what the screen says.
class FirstEvening : public BadNetwork {
protected:
    FirstEvening() : FirstEvening(World{.isNewcomer = true}) {}
    explicit FirstEvening(const World& world) : BadNetwork(world) {}

    int step() {
        const TutorialStep* now = seesCity() ? get<TutorialManager>().currentStep() : nullptr;
        return now ? now->id : 0;
    }
    bool isOver() { return seesCity() && get<TutorialLimits>().mandatoryTutorialCompleted; }

    static constexpr Point somewhere{568, 600};
    // None: there is only something to watch.
    std::function<void()> whatTheScreenAsksFor() {
        const TutorialPoseLayer& pose = root().tutorialLayer().poseLayer();
        if (pose.isAnimating()) return {};
        if (pose.isVisible()) return [this] { pilot->tap(somewhere); };
        auto* question = dynamic_cast<EnterNameWindow*>(root().windowLayer().topWindow());
        if (question && question->alpha() == 1 && question->enterNameButton().isEnabled())
            return [this] {
                pilot->type("Ada");
                pilot->press(platform::Key::enter);
            };
        if (!pilot->sees("arrow")) return {};
        return [this] {
            const Rect arrow = pilot->find("arrow").bounds(nullptr);
            pilot->tap(Point{arrow.x + arrow.width / 2, arrow.bottom() + 25});
        };
    }

    // What happens besides, every half second, and once at each of these steps.
    std::function<void()> always, mishap;
    std::set<int> mishaps;
    void learn(const std::function<bool()>& isLearned) {
        for (double second = 0; second < 1800 && !isLearned(); second += 0.5) {
            pilot->play(0.5);
            if (platform::shownAlert()) platform::pressAlertButton(0);
            if (!seesCity()) continue;
            if (mishaps.erase(step())) {
                mishap();
                continue;
            }
            if (always) always();
            if (!seesCity()) continue;
            if (root().isCelebrating()) {
                pilot->play(2);
                pilot->tap(somewhere);
            } else if (const auto act = whatTheScreenAsksFor()) {
                act();
            }
        }
        ASSERT_TRUE(isLearned()) << "stands at step " << step();
    }

    // Of each step, best of the moment in which there is something to do.
    void takePicture() {
        static const bool isWanted = std::getenv("VARN_SCREENS");
        const bool isBest = whatTheScreenAsksFor() != nullptr;
        const bool isFirst = seen_.insert(step()).second;
        const bool isFirstBest = isBest && best_.insert(step()).second;
        if (isWanted && (isFirst || isFirstBest)) pilot->save("tutorial-" + std::to_string(step()));
    }

private:
    std::set<int> seen_, best_;
};
