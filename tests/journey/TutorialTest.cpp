#include <cstdlib>
#include <set>

#include "city/TutorialLimits.h"
#include "game/attack/AttackEvents.h"
#include "game/session/EnterNameWindow.h"
#include "game/tutorial/TutorialManager.h"
#include "journey/HomeCity.h"
#include "journey/Relay.h"
#include "net/ServerConnection.h"
#include "platform/Alert.h"
#include "platform/NativeStage.h"
#include "services/StartUpEvents.h"
#include "state/AttackInfo.h"
#include "ui/layers/RootScreen.h"
#include "wire/Disturbance.h"

namespace {

// Somebody who has never seen the game, and does only what the screen says.
class FirstEvening : public HomeCity {
protected:
    FirstEvening() : HomeCity({.host = Relay::host, .isNewcomer = true}) {
        relay.open(server->webPort(), Relay::Traffic::web);
        relay.open(server->gamePort(), Relay::Traffic::game);
        connections += platform::theLoop().onPoll([this] { relay.poll(); });
    }

    int step() {
        const TutorialStep* now = seesCity() ? get<TutorialManager>().currentStep() : nullptr;
        return now ? now->id : 0;
    }
    bool isOver() { return seesCity() && get<TutorialLimits>().mandatoryTutorialCompleted; }
    RootScreen& root() {
        return dynamic_cast<RootScreen&>(*velum::theVelum().stage().find(
            [](auto& part) { return dynamic_cast<RootScreen*>(&part) != nullptr; }));
    }

    static constexpr Point somewhere{568, 600};
    // None: there is only something to watch.
    std::function<void()> whatTheScreenAsksFor() {
        const TutorialPoseLayer& pose = root().tutorialLayer().poseLayer();
        if (pose.isAnimating()) return {};
        if (pose.isVisible()) return [this] { pilot->tap(somewhere); };
        // Asked a second time, nobody would answer.
        const auto* question = dynamic_cast<EnterNameWindow*>(root().windowLayer().topWindow());
        if (question && question->alpha() == 1 && theConstants().playerName.empty())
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

    Relay relay;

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

}  // namespace

TEST_F(FirstEvening, isLearnedByFollowingTheArrow) {
    always = [this] { takePicture(); };
    learn([&] { return isOver(); });
    pilot->play(3);
    EXPECT_TRUE(pilot->sees("war") && pilot->sees("inbox")) << "everything is there from now on";

    wire::NewFeatureUnlockedEventNotification news;
    news.snapshot = wire::NewFeatureEventSnapshot{
        wire::NewFeatureType::TOWER_CLASS_UNLOCKED_FEATURE, TowerTypeInfo::QUAKE, {}};
    get<GameServerConnection>().deliver(wire::inEnvelope(news));
    EXPECT_NE(step(), 0) << "there is a lesson about it";
    learn([&] { return step() == 0; });
}

// Whatever comes between: nobody gets stuck, and nothing is asked twice.
class TroubledEvening : public FirstEvening {
protected:
    void goesWell() {
        learn([&] { return isOver(); });
        EXPECT_EQ(theConstants().playerName, "Ada");
        EXPECT_EQ(firstOf(BuildingTypeInfo::TROOP_ACADEMY)->level, 1);
    }
};

// In the middle of something, each time: a search, a battle, a question, a building that is placed or built.
constexpr int whileSomethingIsUnderWay[] = {2, 9, 13, 19, 21, 33, 36};

TEST_F(TroubledEvening, isClosedAndBegunAgain) {
    mishaps = {std::begin(whileSomethingIsUnderWay), std::end(whileSomethingIsUnderWay)};
    mishap = [this] {
        get<EventBus>().dispatch(ApplicationEvent::RESTART);
        pilot->waitFor([&] { return !seesCity(); });
    };
    goesWell();
}

TEST_F(TroubledEvening, losesTheLine) {
    mishaps = {std::begin(whileSomethingIsUnderWay), std::end(whileSomethingIsUnderWay)};
    mishap = [this] { relay.breakAll(); };
    goesWell();
}

TEST_F(TroubledEvening, tapsAnywhereAtAnyMoment) {
    static unsigned round = 0;  // a repeated test taps elsewhere
    Disturbance random(++round);
    const auto anywhere = [&] {
        return Point{static_cast<double>(random.upTo(1136)), static_cast<double>(random.upTo(640))};
    };
    always = [&] {
        for (int taps = 0; taps < 3; ++taps) pilot->tap(anywhere());
        if (random.upTo(4) == 0) pilot->drag(anywhere(), anywhere());
        // Closes the build menu and stops placing. Elsewhere it offers to end the game, and a tap may accept.
        const bool isBuilding = step() == 18 || step() == 19;
        if (isBuilding && random.upTo(4) != 0) get<EventBus>().dispatch(BackEvent::PRESSED);
    };
    goesWell();
}

TEST_F(TroubledEvening, findsNobodyAtFirstAndLosesBothBattles) {
    std::set<int> refused;
    relay.change = [&](wire::GenericMessage& envelope) {
        if (*envelope.type != wire::NextTargetResponseMessage::messageType) return;
        if (!refused.insert(step()).second) return;
        wire::NextTargetResponseMessage answer;
        answer.resultCode = wire::ResultCodes::NO_OPPONENT_FOUND;
        envelope.data = wire::encode(answer);
    };
    always = [this] {
        if (get<AttackInfo>().inBattle && !get<AttackInfo>().battleResult)
            get<EventBus>().dispatch(LeaveBattleEvent::END_BATTLE);
    };
    goesWell();
    EXPECT_EQ(refused.size(), 2);
}
