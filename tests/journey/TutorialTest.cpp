/*
 * Plays through the lessons of a new player, first undisturbed and then with restarts, broken
 * connections, lost answers, stray taps and lost battles. learn follows the arrow until its
 * condition holds, while the always hook, the mishap set for certain steps and the relay's change
 * function act in between. These have to be in place before learning starts. The troubled tests
 * all end in goesWell, which asks for the same result whatever has happened on the way.
 */
#include "data/TypeIds.h"
#include "game/attack/AttackEvents.h"
#include "journey/FirstEvening.h"
#include "net/ServerConnection.h"
#include "services/StartUpEvents.h"
#include "state/AttackInfo.h"
#include "state/UserInfo.h"
#include "wire/Disturbance.h"

TEST_F(FirstEvening, isLearnedByFollowingTheArrow) {
    bool hasTriedToEscape = false;
    always = [&] {
        takePicture();
        const BaseScreen& screen = *root().currentScreen();
        // The order of the two conditions matters: the flag is set only at the first busy moment,
        // and from then on exchange returns true and the attempt is not repeated. The check after
        // the lessons proves that there was such a moment.
        if (!screen.isBusy() || std::exchange(hasTriedToEscape, true)) return;
        for (int i = 0; i < 2; ++i) {  // asks whether to leave, and closes the question
            pilot->press(platform::Key::back);
            pilot->play(0.5);
            EXPECT_TRUE(screen.isBusy()) << "what is being placed stays in hand";
        }
    };
    learn([&] { return isOver(); });
    EXPECT_TRUE(hasTriedToEscape);
    always = [this] { takePicture(); };
    pilot->play(3);
    EXPECT_TRUE(pilot->sees("war") && pilot->sees("inbox")) << "everything is there from now on";
    const auto& battles = get<UserInfo>().userSettings.clientMiscData.tutorialMisc;
    // An id other than 0 shows that the first battle was recorded, and a greater one for the
    // second that it is a battle of its own and came later.
    EXPECT_NE(*battles->firstBattleDetailId, 0);
    EXPECT_GT(*battles->secondBattleDetailId, *battles->firstBattleDetailId);

    wire::NewFeatureUnlockedEventNotification news;
    news.snapshot = wire::NewFeatureEventSnapshot{
        wire::NewFeatureType::TOWER_CLASS_UNLOCKED_FEATURE, TowerTypeInfo::QUAKE, {}};
    get<GameServerConnection>().deliver(wire::inEnvelope(news));
    // Step 0 means that no lesson is running. The unlocked tower class must lead away from it
    // although the first evening is over.
    EXPECT_NE(step(), 0) << "there is a lesson about it";

    const auto tower = firstOf(BuildingTypeInfo::TOWER);
    // Sent twice: first as the start of the works, then with only the event type changed as their
    // end, so both messages speak of the same tower.
    wire::ConstructionEventNotification works{.instanceId = tower->instanceId,
                                              .buildingId = tower->buildingTypeId,
                                              .level = tower->level,
                                              .remainingDuration = 3'600'000,
                                              .eventType = wire::UpgradeEventType::UPGRADE_STARTED};
    get<GameServerConnection>().deliver(wire::inEnvelope(works));
    // The lesson is followed to the step that needs the tower. There the arrow has to vanish
    // instead of pointing at something closed, and come back to lead to step 0 once the works are
    // completed.
    learn([&] { return step() == 40; });
    pilot->play(2);
    EXPECT_FALSE(pilot->sees("arrow")) << "nobody can enter the tower now";
    works.eventType = wire::UpgradeEventType::COMPLETED;
    get<GameServerConnection>().deliver(wire::inEnvelope(works));
    learn([&] { return step() == 0; });
}

TEST_F(FirstEvening, beginsAlsoForWhoeverGoesOnTapping) {
    pilot->waitFor([&] { return seesCity(); });
    // Each round counts as 0.3, so there are about 200 taps at most. The loop ends early as soon
    // as step 7 is reached.
    for (double second = 0; second < 60 && step() <= 6; second += 0.3) {
        pilot->tap(somewhere);
        pilot->play(0.2);
    }
    EXPECT_GT(step(), 6) << "the first words have been read";
}

// Whatever comes between: nobody gets stuck, and nothing is asked twice.
class TroubledEvening : public FirstEvening {
protected:
    // The common measure of all troubles: the lessons reach their end, and what the player did in
    // them, the name and the academy at level 1, is still there.
    void goesWell() {
        learn([&] { return isOver(); });
        EXPECT_EQ(theConstants().playerName, "Ada");
        EXPECT_EQ(firstOf(BuildingTypeInfo::TROOP_ACADEMY)->level, 1);
    }
};

// In the middle of something, each time: a search, a battle, a question, a building that is placed or built.
constexpr int whileSomethingIsUnderWay[] = {2, 9, 13, 19, 21, 33, 36};

TEST_F(TroubledEvening, isClosedAndBegunAgain) {
    // The test after this one uses the same seven steps, so a restart and a broken connection are
    // tried in the same situations.
    mishaps = {std::begin(whileSomethingIsUnderWay), std::end(whileSomethingIsUnderWay)};
    mishap = [this] { startAgain(); };
    goesWell();
}

TEST_F(TroubledEvening, losesTheLine) {
    mishaps = {std::begin(whileSomethingIsUnderWay), std::end(whileSomethingIsUnderWay)};
    mishap = [this] { relay.breakAll(); };
    goesWell();
}

// Each battle is fought once, and no lesson is left out.
TEST_F(TroubledEvening, neverHearsHowTheBattlesEnded) {
    int battles = 0, lost = 0;
    relay.change = [&](const wire::GenericMessage& envelope) {
        // Adds 1 for a response that starts a battle and 0 for other messages. A battle that was
        // fought again because its end was never heard would bring the sum above 2.
        battles += *envelope.type == wire::StartBattleResponseMessage::messageType;
    };
    always = [&] {
        // A new break is ordered only when the last one has struck. lost counts the orders, not
        // the breaks, so after the second order nothing more is arranged and later answers get
        // through.
        if (relay.isStillToLose() || lost == 2) return;
        relay.breakAt(wire::EndBattleResponseMessage::messageType);
        ++lost;
    };
    goesWell();
    EXPECT_EQ(battles, 2);
}

TEST_F(TroubledEvening, losesSightOfWhatTheArrowsPointAt) {
    mishaps = {7, 19, 30, 33};
    mishap = [this] {
        pilot->wheel({60, 60}, 7);
        pilot->play(1);
    };
    goesWell();
}

TEST_F(TroubledEvening, dragsTheAcademyToWhereItCannotStand) {
    mishaps = {19};
    mishap = [this] {
        BuildingInfo academy;
        // A building that is still being placed goes by the id -1, so an otherwise empty
        // BuildingInfo is enough for placeOf to find it.
        academy.instanceId = -1;
        constexpr Point insideIt{0, 30};
        pilot->drag(placeOf(academy) + insideIt, placeOf(*firstOf(BuildingTypeInfo::CITY_CENTER)) + insideIt);
        pilot->play(1);
        EXPECT_FALSE(pilot->sees("arrow")) << "it lies on the headquarters";
    };
    goesWell();
}

TEST_F(TroubledEvening, tapsAnywhereAtAnyMoment) {
    static unsigned round = 0;  // a repeated test taps elsewhere
    // The seeds are 1, 2, 3 and so on within one process, so the first run taps the same places
    // each time and a failure can be repeated.
    Disturbance random(++round);
    const auto anywhere = [&] {
        return Point{static_cast<double>(random.upTo(1136)), static_cast<double>(random.upTo(640))};
    };
    always = [&] {
        for (int taps = 0; taps < 3; ++taps) pilot->tap(anywhere());
        if (random.upTo(4) == 0) pilot->drag(anywhere(), anywhere());
        // Closes the build menu and stops placing. Elsewhere it offers to end the game, and a tap may accept.
        const bool isBuilding = step() == 18 || step() == 19;
        // The event is left out now and then, so that the lesson about building also gets moments
        // in which it can go on.
        if (isBuilding && random.upTo(4) != 0) get<EventBus>().dispatch(BackEvent::PRESSED);
    };
    goesWell();
}

TEST_F(TroubledEvening, findsNobodyAtFirstAndLosesBothBattles) {
    std::set<int> refused;
    relay.change = [&](wire::GenericMessage& envelope) {
        if (*envelope.type == wire::UserStatusResponseMessage::messageType) {
            // The envelope holds its message encoded, so it has to be decoded, changed and encoded
            // again.
            auto status = wire::decode<wire::UserStatusResponseMessage>(*envelope.data);
            auto& basics = status.snapshot.edit().basics.edit();
            if (basics.name->empty()) basics.name = "Guest";  // some servers call newcomers so
            envelope.data = wire::encode(status);
        }
        if (*envelope.type != wire::NextTargetResponseMessage::messageType) return;
        // insert tells whether the step is new. The first search at a step is refused, and the
        // next one at the same step gets its real answer. Two steps in the set at the end mean
        // that this happened before both battles.
        if (!refused.insert(step()).second) return;
        wire::NextTargetResponseMessage answer;
        answer.resultCode = wire::ResultCodes::NO_OPPONENT_FOUND;
        // Only the content is exchanged. The envelope keeps its type, so the game takes this for
        // the answer to its search.
        envelope.data = wire::encode(answer);
    };
    // Gives up each battle as soon as there is fighting, so the lessons have to go on without a
    // victory.
    always = [this] {
        if (get<AttackInfo>().stage == AttackInfo::Stage::fighting)
            get<EventBus>().dispatch(LeaveBattleEvent::END_BATTLE);
    };
    goesWell();
    EXPECT_EQ(refused.size(), 2);
}
