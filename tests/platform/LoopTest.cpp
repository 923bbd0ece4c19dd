/*
 * Checks the loop's turns, its timers and its background work. Work is queued by injecting input,
 * starting timers or posting notices, and a turn then hands it out in a fixed order, with the
 * frame handlers last. In the tests with a Driven, time is that of its clock, which a test moves
 * on itself or leaves to play() and run(), so an hour passes without waiting. Background work runs
 * on other threads, but its results come back in a turn.
 */
#include "platform/Loop.h"

#include <gmock/gmock.h>

#include "Allocations.h"
#include "base/Error.h"
#include "base/Pace.h"
#include "platform/Driven.h"
#include "platform/NativeStage.h"

using namespace platform;
using testing::ElementsAre;
using testing::HasSubstr;

TEST(Loop, aTurnAlwaysHasTheSameOrder) {
    Driven driven;
    std::vector<std::string> heard;
    Connections connections;
    connections += theLoop().onFrame([&] { heard.push_back("frame"); });
    connections += theStage().mouseDown.add([&](Point) { heard.push_back("input"); });
    Timer late(20, 1), early(10, 1), earlyToo(10, 1);
    late.tick.add([&] { heard.push_back("late timer"); });
    early.tick.add([&] { heard.push_back("early timer"); });
    earlyToo.tick.add([&] { heard.push_back("early timer, started later"); });
    late.start(), early.start(), earlyToo.start();
    theLoop().post([&] {
        heard.push_back("notice");
        theLoop().post([&] { heard.push_back("notice of a notice"); });
    });
    theStage().injectMouse(Touch::Phase::began, {1, 1});
    theStage().injectMouse(Touch::Phase::ended, {1, 1});

    // All three timers are due after 30 ms. They tick by the time they were due, 10 before 20, and
    // those due together in the order they were started.
    driven.clock.advance(30);
    theLoop().turn();
    EXPECT_THAT(heard, ElementsAre("input", "early timer", "early timer, started later", "late timer",
                                   "notice", "frame"));
    heard.clear();
    // What a notice posts waits for the next turn, so a notice that posts again cannot hold up the
    // frame.
    theLoop().turn();
    EXPECT_THAT(heard, ElementsAre("notice of a notice", "frame"));
}

TEST(Loop, framesGoOnWhileThereIsMuchToDo) {
    Driven driven;
    std::string heard;
    Connections connections;
    connections += theLoop().onFrame([&] { heard += '|'; });
    const auto work = [&](char name, int milliseconds) {
        theLoop().post([&heard, &driven, name, milliseconds] {
            heard += name;
            driven.clock.advance(milliseconds);
        });
    };
    // The first turn runs a and b, and with 8 ms gone leaves c for later. Then c alone fills the
    // second turn with its 50 ms, and e, posted after d, keeps its place behind it in the third.
    work('a', 2), work('b', 6), work('c', 50), work('d', 0);
    theLoop().turn();
    work('e', 0);
    for (int i = 0; i < 2; ++i) theLoop().turn();
    EXPECT_EQ(heard, "ab|c|de|");
}

TEST(Loop, anErrorEndsOnlyTheCallbackThatItLeaves) {
    std::vector<std::string> heard;
    Connections connections;
    connections += theLoop().uncaughtError.add([&](const UncaughtError& error) {
        heard.push_back(error.className + " " + std::to_string(error.id) + " " + error.message);
        EXPECT_THAT(error.stack, HasSubstr("[LoopTest.cpp:"));
    });
    connections += theLoop().onFrame([] { throw Error("no city", 7); });
    connections += theLoop().onFrame([&] { heard.push_back("next handler"); });
    theLoop().turn();
    EXPECT_THAT(heard, ElementsAre("Error 7 no city", "next handler"));
}

TEST(Loop, frameHandlersComeAndGoDuringAFrame) {
    std::string heard;
    Connection second;
    Connections connections;
    connections += theLoop().onFrame([&] {
        heard += 'a';
        // Disconnected in the same frame, before its turn comes, so b is not heard.
        second.disconnect();
        theLoop().onNextFrame([&] { heard += 'n'; });
    });
    second = theLoop().onFrame([&] { heard += 'b'; });
    theLoop().turn();
    connections.disconnectAll();
    theLoop().turn();
    theLoop().turn();
    EXPECT_EQ(heard, "an");
}

TEST(Timer, ticks) {
    struct Case {
        const char* what;
        int repeats;
        std::vector<int> turnsAt;  // ms
        int ticks;
    };
    // Ticks are due at multiples of 100 ms from the start. At 1000 ten are due but one comes, and
    // the next is due at 1100, so 1050 brings none. After a turn at 150 the next is still due at
    // 200, not 250. Repeats of 0 mean no end.
    const Case cases[] = {
        {"the first tick takes a whole interval", 0, {99}, 0},
        {"one tick for each interval", 0, {100, 200, 300}, 3},
        {"missed ticks are not made up", 0, {1000, 1050}, 1},
        {"a slow turn does not change the beat", 0, {150, 200}, 2},
        {"it ends by itself", 2, {100, 200, 300, 400}, 2},
    };
    for (const Case& c : cases) {
        Driven driven;
        const std::int64_t start = driven.clock.now();
        Timer timer(100, c.repeats);
        int ticks = 0;
        timer.tick.add([&] { ++ticks; });
        timer.start();
        for (int at : c.turnsAt) {
            driven.clock.advance(start + at - driven.clock.now());
            theLoop().turn();
        }
        EXPECT_EQ(ticks, c.ticks) << c.what;
    }
}

TEST(Timer, mayBeStoppedStartedAndDestroyedByItsOwnTick) {
    Driven driven;
    auto timer = std::make_unique<Timer>(100);
    int ticks = 0;
    timer->tick.add([&] {
        if (++ticks == 2) timer.reset();
    });
    timer->start();
    driven.play(50);
    timer->stop();
    driven.play(100);
    EXPECT_EQ(ticks, 0);
    timer->start();  // again a whole interval
    // With the 50 ms from before the stop this would be 140, so a timer that kept them would tick
    // here.
    driven.play(90);
    EXPECT_EQ(ticks, 0);
    driven.play(500);
    EXPECT_EQ(ticks, 2);
}

TEST(Loop, aSteadyTurnAllocatesNothing) {
    Driven driven;
    Connections connections;
    int frames = 0;
    for (int i = 0; i < 5; ++i) connections += theLoop().onFrame([&] { ++frames; });
    connections += theStage().mouseMove.add([](Point) {});
    Timer timer(20);
    timer.start();
    // Lets lists and queues grow to their size before allocations are counted.
    driven.play(100);
    const int before = allocations;
    driven.play(1000);
    EXPECT_EQ(allocations, before);
    // Both plays make 1100 ms, and a turn each 10 ms gives 110 frames for five handlers.
    EXPECT_EQ(frames, 5 * 110);
}

TEST(Loop, playsAnHourWithoutSleeping) {
    Driven driven;
    Timer end(3'600'000, 1);
    end.tick.add([] { theLoop().stop(); });
    end.start();
    const auto start = std::chrono::steady_clock::now();
    theLoop().run();
    EXPECT_LT(std::chrono::steady_clock::now() - start, std::chrono::minutes(5));
}

TEST(Loop, turnsLessOftenWhenItMay) {
    Driven driven;
    int turns = 0;
    Connections connections;
    connections += theLoop().onFrame([&] {
        // The wish holds for one frame and must be repeated: ten turns take 100 ms each and the
        // next ten 16, 1160 ms together.
        if (++turns <= 10) theLoop().takeItEasy(100);
        if (turns == 20) theLoop().stop();
    });
    const std::int64_t start = theClock().now();
    theLoop().run();
    EXPECT_EQ(theClock().now() - start, 10 * 100 + 10 * 16);
}

// A battle's record has room for so many frames.
TEST(Loop, followsTheDisplayButNotFasterThanItsPace) {
    for (const int display : {7, 10, 11, 12}) {
        Driven driven;
        int turns = 0;
        Connections connections;
        connections += theLoop().onFrame([&] {
            // Stands for the wait for the display. A frame that took less than shortestFrame is
            // filled up to usualFrame, and a longer one gets no extra wait.
            driven.clock.advance(display);
            if (++turns == 100) theLoop().stop();
        });
        const std::int64_t start = theClock().now();
        theLoop().run();
        EXPECT_EQ(theClock().now() - start,
                  100 * (display < Pace::shortestFrame ? Pace::usualFrame : display));
    }
}

TEST(Loop, helpersHandTheirResultToTheLoop) {
    // A helper that ran on the loop's thread would give 0, and a result handed over elsewhere
    // would not be added, so only the right threads make 1 + 2 + ... + 10 = 55.
    const auto loopThread = std::this_thread::get_id();
    int sum = 0;
    for (int i = 1; i <= 10; ++i)
        theLoop().inBackground([i, loopThread] { return std::this_thread::get_id() == loopThread ? 0 : i; },
                               [&, loopThread](int result) {
                                   if (std::this_thread::get_id() == loopThread) sum += result;
                               });
    // Still ten, even if some helpers are done, because a result counts as awaited until a turn
    // hands it over.
    EXPECT_EQ(theLoop().awaited(), 10);
    EXPECT_TRUE(turnUntil([] { return theLoop().awaited() == 0; }));
    EXPECT_EQ(sum, 55);
}

// What is const is captured as such, and a lambda that is moved on can then only copy it.
TEST(Loop, whatBackgroundWorkHoldsEndsOnTheLoop) {
    static std::atomic<int> touchedElsewhere;
    static const auto loopThread = std::this_thread::get_id();
    struct Held {
        Held() = default;
        // Having its own copy constructor, the struct gets no move constructor, so moving it
        // copies and is noticed as well.
        Held(const Held&) { touch(); }
        ~Held() { touch(); }
        static void touch() { touchedElsewhere += std::this_thread::get_id() != loopThread; }
    };
    const Held held;
    theLoop().inBackground([held] { return 1; }, [held](int) {});
    EXPECT_TRUE(turnUntil([] { return theLoop().awaited() == 0; }));
    EXPECT_EQ(touchedElsewhere, 0);
}
