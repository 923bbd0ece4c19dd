/*
 * Checks the game's clock: plain, recording and replaying, together with the timed jobs that
 * depend on it. A recording clock packs the length of each step into bytes and hands them out
 * through its notifier; a replay clock takes such packs and must give the same steps again.
 * record() runs that path once for several tests. Time is moved by hand on the scene's clock, so
 * the results are exact.
 */
#include "moraki/FpsSync.h"

#include <gtest/gtest.h>

#include "Scene.h"
#include "moraki/TimeOut.h"

namespace {

struct Step {
    std::int32_t deltaTime, currentGameTime, lastRealTime, frameNum;
    double precise, elapsed;
    // Compares the doubles bit for value, without tolerance, so a replay has to do the same
    // arithmetic as the recording.
    bool operator==(const Step&) const = default;
};

Step taken(const Root& root) {
    const FpsSync& sync = root.sync();
    return {sync.deltaTime, sync.currentGameTime, sync.lastRealTime,
            root.frameNum,  sync.precise,         sync.elapsed};
}

struct Recording {
    std::vector<Step> steps;
    std::vector<DeltaTimePack> packs;
};

// The uptime of the scene's clock, then these steps over and over.
Recording record(Scene& scene, const std::vector<int>& lengths, int count) {
    Recording recording;
    auto clock = std::make_shared<RecordedFpsSync>(60, *scene.root);
    clock->notifier.add(&recording, [&](int index, const Bytes& pack) {
        recording.packs.push_back({index, pack});
    });
    scene.root->useSync(clock);
    clock->init();
    for (int i = 0; i < count; ++i) {
        clock->update();
        recording.steps.push_back(taken(*scene.root));
        // Time moves on after the update, so the first step has no length from the list, and the
        // last advance is not recorded.
        scene.clock.advance(lengths[static_cast<std::size_t>(i) % lengths.size()]);
    }
    clock->deflateAndFlushCollectedData();
    return recording;
}

}  // namespace

TEST(FpsSync, aReplayRepeatsEveryStepOfTheRecord) {
    Scene scene;
    const Recording recorded = record(scene, {0, 1, 16, 17, 5000, 128}, 3000);
    ASSERT_GT(recorded.packs.size(), 2u);
    // A pack is handed out once it has passed 1024 bytes. The length that crosses the line takes
    // one to five bytes, hence 1025 to 1029. The last pack is what the flush left over and may be
    // shorter.
    for (std::size_t i = 0; i + 1 < recorded.packs.size(); ++i) {
        EXPECT_EQ(recorded.packs[i].index, static_cast<int>(i));
        EXPECT_GE(recorded.packs[i].pack.size(), 1025u);
        EXPECT_LE(recorded.packs[i].pack.size(), 1029u);
    }

    auto replay = std::make_shared<ReplayFpsSync>(60, *scene.root);
    scene.root->useSync(replay);
    // The recorded steps contain frame numbers, so the count has to start again from 0 before they
    // can match.
    scene.root->frameNum = 0;
    replay->setDeltaTimeVector({recorded.packs.rbegin(), recorded.packs.rend()});
    RecordedFpsSync copy(60, *scene.root);
    for (const Step& step : recorded.steps) {
        replay->update();
        ASSERT_EQ(taken(*scene.root), step) << "at frame " << step.frameNum;
    }
    replay->update();
    EXPECT_EQ(replay->deltaTime, 16) << "after the end of the record";
    // The length in frames: 16 ms * 60 / 1000 = 0.96.
    EXPECT_EQ(replay->precise, 0.96);
}

// The machine's clock has left 32 bits behind: at home before a battle, in its record and afterwards.
TEST(FpsSync, goesOnForMonths) {
    Scene scene;
    constexpr std::int64_t day = 24 * 60 * 60 * 1000;
    for (const int days : {13, 25, 37}) {
        // 13 days still fit a signed 32-bit count of milliseconds; 25 days are 2160000000 and
        // exceed its 2147483647. The run() below takes in this jump before the job is added.
        scene.clock.advance(days * day - scene.clock.now());
        int told = 0;
        scene.run();
        scene.root->timeOut->addJobToTime(100, [&] { ++told; });
        scene.run(8);  // one more than elsewhere: the first step of a new clock takes no time
        EXPECT_EQ(told, 1) << days;
        EXPECT_EQ(scene.root->sync().precise, 0.96) << days;
        for (const Step& step : record(scene, {16}, 3).steps) {
            EXPECT_GT(step.deltaTime, 0) << days;
            EXPECT_GT(step.lastRealTime, 0) << days;
        }
        scene.root->useSync(std::make_shared<FpsSync>(60, *scene.root));
    }
}

TEST(FpsSync, writesLengthsAsVarints) {
    Scene scene;
    // Seven bits to a byte, lowest first, with the high bit set while more follow: 300 is 0xAC
    // 0x02, 44 + 2 * 128. The first number is the uptime, 0x88 0x27 = 8 + 39 * 128 = 5000.
    const Recording recorded = record(scene, {16, 127, 128, 300}, 5);
    // The clock stands at 5000 at first.
    EXPECT_EQ(recorded.packs.at(0).pack, (Bytes{0x88, 0x27, 0x10, 0x7F, 0x80, 0x01, 0xAC, 0x02}));
}

TEST(FpsSync, theGameMayRunFasterThanRealTime) {
    Scene scene;
    scene.root->TIME_FACTOR = 2;
    const int before = scene.root->sync().currentGameTime;
    scene.run();
    EXPECT_EQ(scene.root->sync().currentGameTime - before, 32);
    EXPECT_EQ(scene.root->sync().precise, 1.92);
    EXPECT_EQ(scene.root->sync().deltaTime, 16);
}

TEST(FpsSync, aDamagedPackLosesOnlyItsRest) {
    Scene scene;
    ReplayFpsSync replay(60, *scene.root);
    const Bytes endless(12, 0xFF);
    // The packs are played by index, not by place. Pack 0 gives 10 and breaks off inside a number,
    // pack 1 has no number that ends, pack 2 gives 30, and the empty one leaves the default of 16.
    replay.setDeltaTimeVector({{2, {30}}, {0, {10, 0x80}}, {1, endless}, {3, {}}});
    std::vector<int> steps;
    for (int i = 0; i < 3; ++i) {
        replay.update();
        steps.push_back(replay.deltaTime);
    }
    EXPECT_EQ(steps, (std::vector<int>{10, 30, 16}));
}

TEST(FpsSync, aReplayTellsItsEndOnceAfterThePassAndMayBeReplacedThen) {
    Scene scene;
    auto replay = std::make_shared<ReplayFpsSync>(60, *scene.root);
    replay->setDeltaTimeVector({{0, {20, 20}}});
    int ends = 0;
    replay->replayEnded.add(&ends, [&] {
        ++ends;
        scene.root->useSync(std::make_shared<FpsSync>(60, *scene.root));
    });
    scene.root->useSync(std::move(replay));
    for (int i = 0; i < 4; ++i) scene.run();
    EXPECT_EQ(ends, 1);
    EXPECT_EQ(dynamic_cast<ReplayFpsSync*>(&scene.root->sync()), nullptr);
}

TEST(FpsSync, aReplayKeepsPaceWithRealTime) {
    Scene scene;
    auto replay = std::make_shared<ReplayFpsSync>(60, *scene.root);
    replay->setDeltaTimeVector({{0, Bytes(100, 16)}});
    scene.root->useSync(replay);
    scene.root->update();

    const auto before = scene.clock.now();
    scene.root->update();
    scene.root->update();
    EXPECT_EQ(scene.clock.now() - before, 32) << "it waits when it is ahead";

    const int frame = scene.root->frameNum;
    // 80 ms behind are 80 / 16 = 5 steps. The 1000 ms below would need 62, but an update stops
    // after ten.
    scene.clock.advance(80);
    scene.root->update();
    EXPECT_EQ(scene.root->frameNum - frame, 5) << "and catches up when it lags, in passes that do not draw";
    scene.clock.advance(1000);
    scene.root->update();
    EXPECT_EQ(scene.root->frameNum - frame, 15) << "but at most ten at a time";
    scene.clock.advance(30000);
    scene.root->update();
    EXPECT_EQ(scene.root->frameNum - frame, 16) << "and after a long pause it goes on where it was";
}

TEST(TimeOut, runsJobsInTheOrderOfTheirTime) {
    Scene scene;
    std::string log;
    TimeOut& timeOut = *scene.root->timeOut;
    timeOut.addJobToTime(100, [&] { log += "b"; });
    timeOut.addJobToTime(50, [&] {
        log += "a";
        timeOut.addJobToTime(0, [&] { log += "n"; });
    });
    // Due at the same time as b, so it must run after it, in the order of adding.
    timeOut.addJobToTime(100, [&] { log += "c"; });
    timeOut.addJobToFrame(3, [&] { log += "f"; });
    scene.run(1, 50);
    EXPECT_EQ(log, "") << "the moment itself is too early";
    scene.run(1, 1);
    EXPECT_EQ(log, "a") << "a job added by a job waits for the next pass";
    scene.run(1, 1);
    EXPECT_EQ(log, "afn") << "frames come before times";
    scene.run(1, 100);
    EXPECT_EQ(log, "afnbc");
}

TEST(TimeOut, keepsWaitingAsLongAsBeforeWhenTheClockIsReplaced) {
    Scene scene;
    int done = 0;
    scene.root->timeOut->addJobToTime(100, [&] { ++done; });
    auto replay = std::make_shared<ReplayFpsSync>(60, *scene.root);
    // The first three bytes are 64 + 68 * 128 + 7 * 16384 = 123456. Against that uptime the old
    // deadline would have passed at once, so the job keeps its remaining 100 ms: 60 are too few,
    // 120 enough.
    replay->setDeltaTimeVector({{0, {0xC0, 0xC4, 0x07, 60, 60}}});  // another device, up for 123456 ms
    scene.root->useSync(replay);
    replay->update();
    replay->update();
    scene.root->timeOut->update();
    EXPECT_EQ(done, 0);
    replay->update();
    scene.root->timeOut->update();
    EXPECT_EQ(done, 1);
}
