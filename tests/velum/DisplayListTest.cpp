/*
 * Checks the display tree: where objects lie, which one a point hits, in what order children
 * stand, and who hears of views and touches. The tests build small trees of quads below the stage
 * and change them directly. Touches are fed in with `velum.touch`, one phase at a time, and what
 * they did is read straight afterwards, with no time having to pass.
 */
#include <gtest/gtest.h>

#include <numbers>

#include "velum/Quad.h"
#include "velum/Velum.h"

using namespace velum;

namespace {

class DisplayListTest : public testing::Test {
protected:
    std::shared_ptr<Quad> quad(Container& parent, double x, double y, double width = 10, double height = 10) {
        auto made = parent.add<Quad>(width, height);
        made->setPosition(x, y);
        return made;
    }
    Velum velum;
    // Refers into `velum`, which therefore has to be declared before it.
    Stage& stage = velum.stage();
};

struct Screenful : Container, View {
    explicit Screenful(std::string name) { setName(std::move(name)); }
};

}  // namespace

TEST_F(DisplayListTest, boundsFollowTheWayToTheParent) {
    auto panel = stage.add<Container>();
    panel->setPosition(100, 50);
    panel->setScale(2);
    auto box = quad(*panel, 5, 5, 20, 10);
    struct Case {
        const char* what;
        std::function<void()> change;
        Rect inPanel;
    };
    // The cases build on each other, so their order matters. Mirrored, the box runs from 5 - 20 =
    // -15 to 5; the pivot at 20 then fixes its other end at 5, which brings it back to 5 to 25.
    const Case cases[] = {
        {"as it is", [] {}, {5, 5, 20, 10}},
        {"a negative scale mirrors", [&] { box->setScaleX(-1); }, {-15, 5, 20, 10}},
        {"the pivot stays in place", [&] { box->setPivotX(20); }, {5, 5, 20, 10}},
        {"a written width scales",
         [&] { box->setScaleX(1), box->setPivotX(0), box->setWidth(40); },
         {5, 5, 40, 10}},
        {"a quarter turn is clockwise",
         [&] { box->setWidth(20), box->setRotation(std::numbers::pi / 2); },
         {-5, 5, 10, 20}},
        {"what is clipped away does not count",
         [&] {
             // The clip is in the box's own coordinates: 2 to 7 across, and 2 to 102 down, of
             // which the box fills only the part up to 10. That leaves 5 x 8 at 5 + 2 = 7.
             box->setRotation(0), box->setClipRect(Rect{2, 2, 5, 100});
         },
         {7, 7, 5, 8}},
    };
    for (const Case& c : cases) {
        c.change();
        // Without an argument the bounds are those in the parent, with null those on the stage.
        // There the panel doubles them and adds its place: x = 5 becomes 100 + 2 * 5 = 110.
        const Rect seen = box->bounds(), onStage = box->bounds(nullptr);
        EXPECT_NEAR(seen.x, c.inPanel.x, 1e-9) << c.what;
        EXPECT_NEAR(seen.y, c.inPanel.y, 1e-9) << c.what;
        EXPECT_NEAR(seen.width, c.inPanel.width, 1e-9) << c.what;
        EXPECT_NEAR(seen.height, c.inPanel.height, 1e-9) << c.what;
        EXPECT_NEAR(onStage.x, 100 + 2 * c.inPanel.x, 1e-9) << c.what;
        EXPECT_NEAR(onStage.height, 2 * c.inPanel.height, 1e-9) << c.what;
    }
}

TEST_F(DisplayListTest, aTouchHitsWhatThePlayerSees) {
    auto back = quad(stage, 0, 0, 100, 100);
    auto panel = stage.add<Container>();
    auto front = quad(*panel, 10, 10, 50, 50);
    struct Case {
        const char* what;
        std::function<void()> change;
        Point at;
        const DisplayObject* hit;
    };
    // The front quad covers 10 to 60, so 10 hits it and 60 already belongs to the one behind.
    // These cases build on each other, too: the clip to 15 is still in force when 14 hits and when
    // the scale goes to 0.
    const Case cases[] = {
        {"the topmost", [] {}, {20, 20}, front.get()},
        {"left and top edges belong to it", [] {}, {10, 10}, front.get()},
        {"right and bottom edges do not", [] {}, {60, 20}, back.get()},
        {"a container is hit only through a child", [] {}, {5, 5}, back.get()},
        {"the stage is behind everything", [] {}, {500, 500}, &stage},
        {"transparent, but there", [&] { front->setAlpha(0); }, {20, 20}, front.get()},
        {"invisible", [&] { front->setVisible(false); }, {20, 20}, back.get()},
        {"an untouchable container takes all with it",
         [&] { front->setVisible(true), panel->setTouchable(false); },
         {20, 20},
         back.get()},
        {"outside of a clip",
         [&] {
             panel->setTouchable(true), panel->setClipRect(Rect{0, 0, 15, 15});
         },
         {20, 20},
         back.get()},
        {"inside of it", [] {}, {14, 14}, front.get()},
        {"as thin as nothing", [&] { front->setScaleX(0); }, {14, 14}, back.get()},
        {"an untouchable stage", [&] { stage.setTouchable(false); }, {20, 20}, nullptr},
    };
    for (const Case& c : cases) {
        c.change();
        EXPECT_EQ(stage.hitTest(c.at, true), c.hit) << c.what;
    }
}

TEST_F(DisplayListTest, childrenKeepTheirOrder) {
    auto a = quad(stage, 0, 0), b = quad(stage, 0, 0), c = quad(stage, 0, 0);
    const auto order = [&] {
        std::string names;
        // Whatever is neither a nor b counts as c, so this fits only while the stage holds just
        // these three.
        for (auto& child : stage.children()) names += child == a ? 'a' : child == b ? 'b' : 'c';
        return names;
    };
    stage.setChildIndex(*a, 2);
    EXPECT_EQ(order(), "bca");
    stage.setChildIndex(*a, 0);
    EXPECT_EQ(order(), "abc");
    stage.addChildAt(a, 99);  // its own child moves
    EXPECT_EQ(order(), "bca");
    auto panel = stage.addChildAt(std::make_shared<Container>(), 0);
    panel->addChild(b);
    EXPECT_EQ(b->parent(), panel.get());
    // Taking b over has removed it from the stage, which leaves the panel, c and a.
    EXPECT_EQ(stage.numChildren(), 3);
    EXPECT_THROW(panel->addChild(panel), std::exception);
}

// Mediators come and go inside of addChild and removeChild, and build their views while those are announced.
TEST_F(DisplayListTest, viewsComeWithTheirChildrenAndLeaveBeforeTheyAreGone) {
    std::string events;
    stage.viewCame.add([&](View& view) {
        auto& screenful = dynamic_cast<Screenful&>(view);
        events += "+" + screenful.name();
        // Adds a child while `outer` is still being announced. The child is told at once, before
        // `inner`, and must not be told again when its turn among the children comes.
        if (screenful.name() == "outer") screenful.add<Screenful>("built");
        // Leaves again within its own announcement; it is still told as leaving, and the stage
        // ends up empty.
        if (screenful.name() == "fleeting") screenful.removeFromParent();
    });
    stage.viewLeaves.add([&](View& view) {
        auto& screenful = dynamic_cast<Screenful&>(view);
        // A view is told before it is cut off, so its listeners can still reach the stage.
        EXPECT_TRUE(screenful.stage());
        events += "-" + screenful.name();
    });

    auto outer = std::make_shared<Screenful>("outer");
    outer->add<Screenful>("inner");
    stage.addChild(outer);
    EXPECT_EQ(events, "+outer+built+inner");
    EXPECT_EQ(outer->numChildren(), 2);

    events.clear();
    outer->removeFromParent();
    EXPECT_EQ(events, "-outer-inner-built");
    EXPECT_FALSE(outer->childAt(0).stage());

    events.clear();
    stage.add<Screenful>("fleeting");
    EXPECT_EQ(events, "+fleeting-fleeting");
    EXPECT_EQ(stage.numChildren(), 0);
}

TEST_F(DisplayListTest, aTouchStaysWithWhatItBeganOn) {
    auto panel = stage.add<Container>();
    auto button = quad(*panel, 0, 0, 50, 50);
    auto other = quad(stage, 100, 0, 50, 50);
    std::string events;
    panel->touched().add([&](const TouchEvent& event) {
        // Indexed by the phase, so the order has to be that of `TouchPhase`.
        const char* const phases[] = {"began", "moved", "ended", "unchanged"};
        events += std::to_string(event.first().id) + phases[static_cast<int>(event.first().phase)] + " ";
    });
    velum.touch(1, TouchPhase::began, {10, 10});
    velum.touch(2, TouchPhase::began, {120, 10});
    // The finger is over `other` now, but the panel it began on still hears of it.
    velum.touch(1, TouchPhase::moved, {130, 10});
    button->touched().add([&](const TouchEvent& event) {
        ASSERT_EQ(event.touches.size(), 2u);
        EXPECT_EQ(event.touches[1].phase, TouchPhase::unchanged);
        EXPECT_EQ(event.touchOn(*other), &event.touches[1]);
        EXPECT_EQ(event.first().previous, (Point{130, 10}));
        // Gone before the event has climbed from the button to the panel, whose own listener then
        // writes no `1ended`.
        panel->removeFromParent(true);  // a tap closes the window that holds the button
    });
    velum.touch(1, TouchPhase::ended, {300, 300});
    EXPECT_EQ(events, "1began 1moved ");
    EXPECT_TRUE(panel->isDisposed());
    velum.touch(2, TouchPhase::ended, {0, 0});
}

TEST_F(DisplayListTest, aTapEndsWhereItBegan) {
    auto panel = stage.add<Container>();
    quad(*panel, 0, 0, 100, 100);
    int taps = 0;
    panel->touched().add([&](const TouchEvent& event) { taps += event.isTapOn(*panel); });
    struct Case {
        const char* what;
        std::vector<Point> road;
        int taps;
    };
    // The road counts and not just its end: a tremble of 3 and 2 units passes, a drag of 80 does
    // not, even if the finger returns to where it began.
    const Case cases[] = {
        {"a finger that rests", {{50, 50}}, 1},
        {"one that trembles", {{50, 50}, {53, 48}}, 1},
        {"one that leaves by a little", {{95, 50}, {104, 50}}, 0},
        {"a drag that stays inside", {{10, 50}, {90, 50}}, 0},
        {"one that comes back", {{10, 50}, {90, 50}, {10, 50}}, 0},
    };
    for (const Case& c : cases) {
        taps = 0;
        velum.touch(0, TouchPhase::began, c.road.front());
        for (const Point at : c.road) velum.touch(0, TouchPhase::moved, at);
        velum.touch(0, TouchPhase::ended, c.road.back());
        EXPECT_EQ(taps, c.taps) << c.what;
    }

    taps = 0;
    velum.touch(0, TouchPhase::began, {50, 50});
    // Switching touches off ends the one under way, and switching them on again does not revive
    // it.
    stage.setTouchable(false);  // the scene zooms with this finger and another one
    stage.setTouchable(true);
    velum.touch(0, TouchPhase::ended, {50, 50});
    EXPECT_EQ(taps, 0);

    velum.touch(0, TouchPhase::began, {50, 50});
    panel->removeFromParent();
    velum.touch(0, TouchPhase::ended, {50, 50});
    EXPECT_EQ(taps, 0) << "a window that has closed under the finger";
}

TEST_F(DisplayListTest, aNewTouchMakesOneHitTest) {
    struct Counting : Quad {
        Counting() : Quad(50, 50) {}
        DisplayObject* hitTest(Point local, bool forTouch) override {
            ++tests;
            return Quad::hitTest(local, forTouch);
        }
        int tests = 0;
    };
    auto object = stage.add<Counting>();
    // The answer is kept for the touch that begins at the same point, so that the object is tested
    // once for both.
    EXPECT_EQ(stage.touchTarget({10, 10}), object.get());  // as the scene asks
    velum.touch(1, TouchPhase::began, {10, 10});
    EXPECT_EQ(object->tests, 1);
    velum.touch(1, TouchPhase::ended, {10, 10});

    // The scene keeps the rest of the interface from reacting while it is touched.
    stage.touchTarget({10, 10});
    // The kept answer must not outlive this, or the touch would still reach the object.
    stage.setTouchable(false);
    int touches = 0;
    object->touched().add([&](const TouchEvent&) { ++touches; });
    velum.touch(1, TouchPhase::began, {10, 10});
    velum.touch(1, TouchPhase::ended, {10, 10});
    EXPECT_EQ(touches, 0);
}

TEST_F(DisplayListTest, tapsOnlyWhatCanBeReached) {
    auto button = quad(stage, 0, 0, 50, 50);
    int taps = 0;
    button->touched().add([&](const TouchEvent& event) { taps += event.first().phase == TouchPhase::ended; });
    EXPECT_TRUE(velum.tap(*button));
    EXPECT_EQ(taps, 1);
    // The larger quad now lies on top, so `tap` returns false and the button hears nothing.
    quad(stage, 0, 0, 100, 100);
    EXPECT_FALSE(velum.tap(*button));
    EXPECT_EQ(taps, 1);
}
