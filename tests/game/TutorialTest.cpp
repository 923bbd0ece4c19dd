/*
 * Starts the lessons from many situations and checks at which step the player goes on. Each
 * Beginning holds the records that the server has kept and a function that prepares the state of
 * the game. The test applies both, creates the lessons, sends the default trigger and compares the
 * current step. It also checks whether the mandatory part counts as completed.
 */
#include <functional>
#include <optional>

#include "city/TutorialLimits.h"
#include "data/BuildingTypeInfo.h"
#include "game/OwnCity.h"
#include "game/tutorial/TutorialEvents.h"
#include "game/tutorial/TutorialManager.h"
#include "state/AttackInfo.h"

namespace {

// What the server has kept of a lesson.
Bytes record(const char* lesson, int step, std::optional<bool> completed = false) {
    wire::Tutorial tutorial;
    tutorial.id = lesson;
    tutorial.currentStepId = step;
    // An absent value leaves the field unset, which is not the same as false: one case below
    // expects such a record to count as done.
    if (completed) tutorial.completed = *completed;
    return wire::encode(tutorial);
}

// In the second battle, as far as it has come.
std::vector<Bytes> atWar(int step) {
    // The first three lessons are completed and the fourth stands at the given step, so only that
    // one decides where the player goes on.
    return {record("fw", 10, true), record("gn", 13, true), record("bta", 22, true), record("sw", step)};
}
void inBattle(Context& context, bool isOver) {
    context.get<GlobalInfo>().gameMode = GameModeType::BATTLE;
    // The game mode is BATTLE either way, and only the stage tells a battle that goes on from one
    // that is over.
    context.get<AttackInfo>().stage = isOver ? AttackInfo::Stage::booked : AttackInfo::Stage::fighting;
}

// The records are what create() receives, and given, which may be empty, runs before it. A step of
// 0 stands for no lesson at all.
struct Beginning {
    const char* what;
    std::vector<Bytes> stored;
    std::function<void(Context&)> given;
    int step;
};

class Lessons : public OwnCity, public testing::WithParamInterface<Beginning> {};

UserInfo& user(Context& context) {
    return context.get<UserInfo>();
}
wire::ClientMiscDataTutorial& marks(Context& context) {
    return user(context).userSettings.clientMiscData.tutorialMisc.edit();
}
// Only the distance between the two times varies, as both start from the same 1e12. The cases use
// 20,000 and 20,001 ms; a player without records begins at step 1 with either, while one with a
// record gets no lesson at 20,001.
void registeredBefore(Context& context, double milliseconds) {
    context.get<TutorialManager>().isNewUser = true;
    user(context).registrationTime = 1e12;
    user(context).currentTimeInMillisWhenUserStatus = 1e12 + milliseconds;
}

}  // namespace

TEST_P(Lessons, goOnWhereThePlayerIs) {
    const Beginning& begins = GetParam();
    TutorialLimits& limits = get<TutorialLimits>();
    TutorialManager& lessons = get<TutorialManager>();
    user(context).gameProfile.gameId = "7";
    // It starts as false so that a true at the end comes from the lessons, unless the case itself
    // sets it just below.
    limits.mandatoryTutorialCompleted = false;
    if (begins.given) begins.given(context);

    wire::Optional<wire::UserTutorialSnapshot> snapshot;
    // Without records the snapshot stays absent altogether, instead of holding an empty list.
    if (!begins.stored.empty()) snapshot.edit().tutorialProgress = begins.stored;
    lessons.create(snapshot);
    get<EventBus>().dispatch(TutorialTriggerEvent::DEFAULT);
    const TutorialStep* step = lessons.currentStep();
    EXPECT_EQ(step ? step->id : 0, begins.step) << begins.what;
    // Step 38 closes the last mandatory lesson. Step 36 therefore still expects false, while step
    // 39, or no step at all, expects true.
    EXPECT_EQ(limits.mandatoryTutorialCompleted, begins.step == 0 || begins.step > 38) << begins.what;
}
// A step inside the second battle only holds while that battle runs: from 30 the player stays at
// 30 in a fight, but goes back to 25 without one. If the battle is over already, 33 moves on to
// 36.
INSTANTIATE_TEST_SUITE_P(
    All, Lessons,
    testing::Values(
        Beginning{"a newcomer", {}, {}, 1},
        Beginning{"the login took its time", {}, [](auto& run) { registeredBefore(run, 20'000); }, 1},
        Beginning{"the first answer was lost", {}, [](auto& run) { registeredBefore(run, 20'001); }, 1},
        Beginning{"new here, but not in the game",
                  {record("fw", 2)},
                  [](auto& run) { registeredBefore(run, 20'001); },
                  0},
        Beginning{"has learned by another table", {}, [](auto& run) { marks(run).version = 2; }, 0},
        Beginning{"has fought, and the line ended before the result",
                  {},
                  [](auto& run) { user(run).cumulativeExperiencePoints = 1; },
                  11},
        Beginning{"has fought, and built since",
                  {},
                  [](auto& run) {
                      // Experience alone would mean step 11, as in the case above. The academy
                      // shows that the player has built since, so no lesson is left.
                      user(run).cumulativeExperiencePoints = 1;
                      auto academy = std::make_shared<BuildingInfo>();
                      academy->buildingTypeId = BuildingTypeInfo::TROOP_ACADEMY;
                      run.template get<CityInfo>().basic.buildings.push_back(academy);
                  },
                  0},
        Beginning{"named and gone", {record("fw", 10, true), record("gn", 13, true)}, {}, 14},
        Beginning{"a record without a word is done", {record("fw", 10, {})}, {}, 11},
        Beginning{"has learned all, but the server never heard of it",
                  {record("fw", 10, true), record("gn", 13, true), record("bta", 22, true),
                   record("sw", 36, true), record("fin", 38, true)},
                  {},
                  0},
        Beginning{"an unknown step", {record("fw", 10, true), record("gn", 3)}, {}, 11},
        Beginning{"unknown lessons and nonsense", {record("?", 1, true), Bytes(9, 0xFF)}, {}, 1},
        Beginning{"nobody to attack was found", atWar(26), {}, 25},
        Beginning{"the battle was refused", atWar(30), {}, 25},
        Beginning{"the battle goes on", atWar(30), [](auto& run) { inBattle(run, false); }, 30},
        Beginning{"it ended before the lesson did", atWar(33), [](auto& run) { inBattle(run, true); }, 36},
        Beginning{"a new kind of tower",
                  {},
                  [](auto& run) {
                      // With the mandatory part done beforehand, the mark for the tower class is
                      // what brings up step 39.
                      run.template get<TutorialLimits>().mandatoryTutorialCompleted = true;
                      marks(run).towerClassUnlocked = true;
                  },
                  39}));
