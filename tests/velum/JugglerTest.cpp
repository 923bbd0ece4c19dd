/*
 * Drives a Juggler by hand with advance() and checks what its tweens and delayed calls have
 * written or called by then. No real time passes, so the values are exact. The cases cover the
 * curves, delays and repeats, the order within one step, how long objects and callbacks live, and
 * errors in a callback.
 */
#include <gtest/gtest.h>

#include "velum/Juggler.h"
#include "velum/Quad.h"

using namespace velum;

namespace {

// Can be tweened by reference, as enable_shared_from_this lets the juggler reach its owner. It
// counts the writes, so that a test can tell one tween from two.
struct Meter : std::enable_shared_from_this<Meter> {
    double value() const { return value_; }
    void setValue(double value) {
        value_ = value;
        ++writes;
    }
    int whole() const { return whole_; }
    void setWhole(int whole) { whole_ = whole; }
    int writes = 0;

private:
    double value_ = 0;
    int whole_ = 0;
};

class JugglerTest : public testing::Test {
protected:
    // Takes the meter that the fixture holds at this moment; a test may put another in its place
    // between two calls.
    Tweening<Meter> tween(double to, double seconds) {
        auto tweening = juggler.tween(*meter, seconds);
        tweening.to<&Meter::value, &Meter::setValue>(to);
        return tweening;
    }
    Juggler juggler;
    std::shared_ptr<Meter> meter = std::make_shared<Meter>();
};

}  // namespace

TEST(Curve, goesFromStartToEnd) {
    struct Case {
        const char* name;
        Curve curve;
        double half;
    };
    // The middle values follow from the formulas: easeIn is a cube, 0.5³ = 0.125, and easeOut its
    // mirror image, 0.875. easeInBack is below zero there, because it first swings back.
    const Case cases[] = {{"linear", linear, 0.5},
                          {"easeIn", easeIn, 0.125},
                          {"easeOut", easeOut, 0.875},
                          {"easeInOut", easeInOut, 0.5},
                          {"easeInBack", easeInBack, -0.0876975},
                          {"easeOutBounce", easeOutBounce, 0.765625}};
    for (const Case& c : cases) {
        EXPECT_NEAR(c.curve(0), 0, 1e-9) << c.name;
        EXPECT_NEAR(c.curve(0.5), c.half, 1e-9) << c.name;
        EXPECT_NEAR(c.curve(1), 1, 1e-9) << c.name;
    }
}

// After 1 second in all, the tween is half done: from 10 to 110 that is 60. Had it read its start
// when it was made, at 0, it would be 55.
TEST_F(JugglerTest, aTweenReadsItsStartWhenTheDelayIsOver) {
    tween(110, 1).after(0.5);
    EXPECT_TRUE(juggler.hasTweens(*meter));
    juggler.advance(0.25);
    meter->setValue(10);
    juggler.advance(0.75);
    EXPECT_DOUBLE_EQ(meter->value(), 60);
    juggler.advance(7);
    EXPECT_EQ(meter->value(), 110);
    EXPECT_FALSE(juggler.hasTweens(*meter));
}

// The way back retraces the same curve: at 1.5 seconds the value is 12.5 again, where a freshly
// eased return would give 87.5.
TEST_F(JugglerTest, runsForthAndBack) {
    tween(100, 1).repeat(2, true).ease(easeIn);
    juggler.advance(0.5);
    EXPECT_DOUBLE_EQ(meter->value(), 12.5);
    juggler.advance(1);
    EXPECT_DOUBLE_EQ(meter->value(), 12.5);
    juggler.advance(0.5);
    EXPECT_EQ(meter->value(), 0);
    EXPECT_FALSE(juggler.hasTweens(*meter));
}

// A second tween of the same property doesn't replace the first. Both write, in the order they
// were made.
TEST_F(JugglerTest, theLaterTweenWritesLast) {
    tween(100, 1);
    tween(-100, 1);
    juggler.advance(1);
    EXPECT_EQ(meter->value(), -100);
    EXPECT_EQ(meter->writes, 2);
}

TEST_F(JugglerTest, wholeNumbersAreCut) {
    juggler.tween(*meter, 1).to<&Meter::whole, &Meter::setWhole>(10);
    // Gives 5.9, which is cut to 5 and not rounded to 6.
    juggler.advance(0.59);
    EXPECT_EQ(meter->whole(), 5);
}

// Within a step, what is due runs in the order it was made, not by time: the tween ends at 3
// seconds, yet comes before the call due at 2. Its three runs report a single start and end.
TEST_F(JugglerTest, oneLargeStepEndsWhatIsDueButNotWhatThatStarts) {
    std::string events;
    tween(1, 1).repeat(3).onStart(*meter, [&] { events += "start "; }).onEnd(*meter, [&] {
        events += "end ";
        tween(50, 1);
        juggler.call(0, *meter, [&] { events += "late "; });
    });
    juggler.call(2, *meter, [&] { events += "call "; });
    auto endlessOne = std::make_shared<Meter>();
    juggler.tween(*endlessOne, 1).to<&Meter::value, &Meter::setValue>(1).repeat(endless, true);
    juggler.advance(100);
    EXPECT_EQ(events, "start end call ");
    EXPECT_EQ(meter->value(), 1);
    // What onEnd began has waited for this step. The new tween is half way from 1 to 50, at 25.5.
    juggler.advance(0.5);
    EXPECT_EQ(events, "start end call late ");
    EXPECT_DOUBLE_EQ(meter->value(), 25.5);
    EXPECT_TRUE(juggler.hasTweens(*endlessOne));
}

// A finite tween keeps its object alive up to the end, although the test holds only a weak pointer
// by then.
TEST_F(JugglerTest, anObjectLivesUntilItsTweenEnds) {
    const std::weak_ptr<Meter> finite = meter;
    bool ended = false;
    tween(1, 1).onEnd(*meter, [&] { ended = true; });
    meter = std::make_shared<Meter>();
    const std::weak_ptr<Meter> pulsing = meter;
    tween(1, 1).repeat(endless, true);
    meter.reset();
    EXPECT_TRUE(pulsing.expired());  // an endless one would hold it for ever
    juggler.advance(1);
    EXPECT_TRUE(ended);
    EXPECT_TRUE(finite.expired());
}

// An owner is either an object, which goes, or a Connections, which is disconnected. Only the
// callbacks fall silent; the tween itself runs on to 1.
TEST_F(JugglerTest, aCallbackIsSilentOnceItsOwnerHasGone) {
    std::string events;
    auto view = std::make_shared<Meter>();
    Connections mediator;
    tween(1, 1).onStep(*view, [&] { events += "step "; }).onEnd(mediator, [&] { events += "end "; });
    juggler.call(1, *view, [&] { events += "view "; });
    juggler.call(1, mediator, [&] { events += "mediator "; });
    juggler.advance(0.5);
    view.reset();
    mediator.disconnectAll();
    // A disconnected owner can be used again: what is added afterwards does run.
    juggler.call(0, mediator, [&] { events += "what it begins anew"; });
    juggler.advance(0.5);
    EXPECT_EQ(events, "step what it begins anew");
    EXPECT_EQ(meter->value(), 1);
}

// Quad is the second base, so a reference to it usually has another address than the whole object.
// Tweens must be found through either.
TEST_F(JugglerTest, removesTweensWhicheverClassAsks) {
    struct Both : Meter, Quad {
        Both() : Quad(1, 1) {}
        using Quad::shared_from_this;
    };
    auto both = std::make_shared<Both>();
    juggler.tween(both, 1).x(5);
    EXPECT_TRUE(juggler.hasTweens(static_cast<const DisplayObject&>(*both)));
    juggler.removeTweens(static_cast<const Quad&>(*both));
    juggler.advance(1);
    EXPECT_EQ(both->x(), 0);
}

// An idle call waits for start(), and starting it again drops the time gone by: 0.9 and 0.9 don't
// add up, but another 0.1 completes the second.
TEST_F(JugglerTest, aDelayedCallCanBeStartedAgain) {
    int calls = 0;
    auto call = juggler.idleCall(1, *meter, [&] { ++calls; });
    juggler.advance(5);
    EXPECT_EQ(calls, 0);
    call->start();
    juggler.advance(0.9);
    call->start();  // from zero
    juggler.advance(0.9);
    EXPECT_EQ(calls, 0);
    juggler.advance(0.1);
    EXPECT_EQ(calls, 1);
    call->start();
    call->cancel();
    juggler.advance(5);
    EXPECT_EQ(calls, 1);
}

// The step throws, yet the tween has written its end value and the later call still runs.
TEST_F(JugglerTest, anErrorEndsOnlyItsCallback) {
    tween(1, 1).onStep([] { throw std::runtime_error("a slip on purpose"); });
    bool called = false;
    juggler.call(1, *meter, [&] { called = true; });
    juggler.advance(1);
    EXPECT_TRUE(called);
    EXPECT_EQ(meter->value(), 1);
}
