/*
 * Checks which recorded battles are accepted and how a record is cut to the length of a battle. A
 * record is a list of time steps, packed here as varints: the first is the time at which the
 * battle began, the others are its frames.
 */
#include "state/RecordedBattle.h"

#include <gtest/gtest.h>

#include "SmallCity.h"
#include "base/Pace.h"
#include "base/VarInt.h"

class Records : public testing::Test, protected SmallCity {
protected:
    static RecordedBattle of(const std::vector<int>& steps) {
        ByteBuffer bytes;
        for (const int step : steps) generateVarint(bytes, step);
        return {.deltaTimes = {{.index = 0, .pack = bytes.takeBytes()}}};
    }
};

// Where a battle's moments run over, towers wait for ever.
TEST_F(Records, endBeforeTheirTimeRunsOver) {
    constexpr int most = Pace::longestCount;
    struct Case {
        const char* what;
        std::vector<int> steps;
        bool isTaken;
    } const cases[] = {
        {"a game that was open for twelve days", {most - 1, 16, 17}, true},
        {"one that stood still for an hour", {5000, 16, 3'600'000, 16}, true},
        {"longer than any game is open", {most + 1, 16, 17}, false},
        {"one frame that never ends", {5000, most + 1}, false},
        {"many frames that never end", {5000, most / 2, most / 2, 16}, false},
        {"back in time", {5000, -16}, false},
    };
    for (const Case& c : cases)
        EXPECT_EQ(RecordedBattle::fromFragment(of(c.steps).toFragment(), domain).has_value(), c.isTaken)
            << c.what;
}

// However often the display shows a frame, all of them count.
TEST_F(Records, holdEachFrameThatAGameShows) {
    constexpr int battle = 180'000;
    for (const int perSecond : {30, 60, 85, 90}) {
        std::vector<int> steps{5000};
        // Rounds the moment and not the step, so nothing is lost over time: 60 frames per second
        // give 16, 17, 17.
        for (int frame = 0, time = 0; time < battle; time += steps.back())
            steps.push_back(++frame * 1000 / perSecond - time);
        EXPECT_EQ(of(steps).within(battle).steps(), steps) << perSecond;
        // Nobody keeps the judge busy with frames that take no time.
        steps.insert(steps.end(), 10'000, 0);
        EXPECT_LT(of(steps).within(battle).steps().size(), battle / Pace::shortestFrame + 2u);
        steps.insert(steps.begin() + 100, 10'000, 0);
        // One huge frame must not earn room for thousands of empty ones. At 30 per second some
        // 2600 real frames would still fit behind them, so fewer than 1000 means that the record
        // ends among the empty ones.
        steps[99] = battle / 2;
        EXPECT_LT(of(steps).within(battle).steps().size(), 1000u);
    }
}
