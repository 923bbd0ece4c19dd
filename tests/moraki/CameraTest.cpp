/*
 * Drives a scene's viewport by simulated fingers, a wheel and queued flights, and checks where the
 * picture ends up. Camera wraps a Scene and hands out its viewport and pointer input. Most tests
 * set a known place with put(), feed in positions or flights, and call run(), whose passes carry
 * the movement out. The scale is in canvas units per screen px, so a smaller scale is a closer
 * view.
 */
#include <gtest/gtest.h>

#include "Scene.h"
#include "moraki/BaseInteract.h"
#include "moraki/ScreenPan.h"
#include "moraki/Viewport.h"
#include "moraki/ZoomAndPan.h"

namespace {

struct Camera : Scene {
    Camera() : Scene(SceneOptions{.oneDp = 640 / 639.0}) {}
    Viewport& viewport = *root->viewport;
    BaseInteract& fingers = *root->userInteract;

    // Works without a pass of the scene. The zoom is arranged before the centring because the
    // visible part depends on it: 1136 px show 2272 units at scale 2, but 1136 at scale 1.
    void put(double x, double y, double scale) {
        viewport.zoomFixed(scale);
        viewport.arrangeCanvasAndViewport();
        viewport.centerTo(x, y);
        viewport.arrangeCanvasAndViewport();
    }
};

}  // namespace

TEST(Viewport, keepsItsLimits) {
    Camera camera;
    Viewport& viewport = camera.viewport;
    EXPECT_NEAR(viewport.maxScaleFixed(), 5.5912, 1e-4);
    EXPECT_NEAR(viewport.minScale(), 0.5577, 1e-4);
    EXPECT_NEAR(viewport.stdScale(), 2.3195, 1e-4);
    EXPECT_NEAR(viewport.rect().width, 2634.9, 0.1);
    EXPECT_NEAR(viewport.centerX(), 0, 0.5);

    viewport.moveTo(-5000, 0);
    camera.run();
    EXPECT_EQ(viewport.rect().x, -2800);
    // The canvas sets the limit here, not maxScaleFixed(): 5.5912 * 1136 would show about 6352
    // units, more than the 5600 there are, so zooming out stops at about 4.93.
    viewport.zoomOutMax();
    camera.run();
    EXPECT_NEAR(viewport.scale(), 5600 / 1136.0, 1e-9);
    EXPECT_NEAR(viewport.rect().width, 5600, 1e-9);
}

TEST(Viewport, showsNothingBeyondTheCanvasOnTheLargestScreens) {
    for (const Size& screen : {Size{6016, 3384}, Size{7680, 4320}, Size{12000, 6000}}) {
        const Scene scene(SceneOptions{.screenPx = screen, .oneDp = screen.height / 639});
        Viewport& viewport = *scene.root->viewport;
        // Both wishes are out of range, so the limits decide. At 12000 x 6000 px the width binds
        // first: 5600 / 12000 allows about 0.467, the height 4200 / 6000 = 0.7.
        for (const double wish : {100.0, 0.01}) {
            viewport.zoomFixed(wish);
            viewport.arrangeCanvasAndViewport();
            EXPECT_LE(viewport.rect().width, 5600.001) << screen.width;
            EXPECT_LE(viewport.rect().height, 4200.001) << screen.width;
        }
    }
}

TEST(Viewport, whatLiesOverTheSceneGoesAlong) {
    Camera camera;
    Point place;
    double scale = 0;
    // The overlay gets an offset and a factor, which map a canvas point to the screen as offset +
    // point * factor. The centred point must land on half of 1136 x 640.
    camera.viewport.setOverlay([&](Point p, double s) { place = p, scale = s; });
    camera.put(100, 50, 2);
    EXPECT_NEAR(place.x + 100 * scale, 568, 1e-9) << "the canvas point in the middle of the screen";
    EXPECT_NEAR(place.y + 50 * scale, 320, 1e-9);
}

// What is heard of a finger that goes down at x = 100, moves to these places and goes up.
std::string signalsOf(BaseInteract& fingers, const std::vector<double>& xs) {
    std::string log;
    const std::pair<SimulationSignal<>&, const char*> signals[] = {{fingers.mouseDown, "down "},
                                                                   {fingers.dragStarted, "start "},
                                                                   {fingers.moveDrag, "move "},
                                                                   {fingers.mouseUp, "up "},
                                                                   {fingers.click, "click "}};
    // One shared log keeps the order between the signals. Its address is the key for removal;
    // listeners left behind would write to a string that is gone.
    for (const auto& [signal, name] : signals) signal.add(&log, [&log, name = name] { log += name; });
    fingers.pointerMoved({100, 100});
    fingers.pointerDown();
    for (double x : xs) fingers.pointerMoved({x, 100});
    fingers.pointerUp();
    for (const auto& [signal, name] : signals) signal.remove(&log);
    return log;
}

TEST(BaseInteract, tellsDragsFromTaps) {
    struct Case {
        const char* what;
        std::vector<double> xs;  // of the moves while it is held
        const char* signals;
    };
    // A start is heard even in a tap that ends in a click, so the distance from the place of
    // touching decides: 120 is 20 away and clicks, 121 is 21 away and does not. The single jump to
    // 150 gives a start without a move, and no click.
    const Case cases[] = {
        {"a tap", {}, "down up click "},
        {"a shaky tap", {100, 120}, "down start up click "},
        {"a drag", {100, 121, 130, 131}, "down start move move up "},
        {"a fast hand, or a slow screen", {150}, "down start up "},
    };
    for (const Case& c : cases) {
        Camera camera;
        EXPECT_EQ(signalsOf(camera.fingers, c.xs), c.signals) << c.what;
    }
}

TEST(BaseInteract, leavesToTheInterfaceWhatIsTheInterfaces) {
    Camera camera;
    BaseInteract& fingers = camera.fingers;
    using Meets = BaseInteract::Meets;
    int signals = 0;
    std::string touchable;
    fingers.mouseDown.add(&signals, [&] { ++signals; });
    fingers.mouseUp.add(&signals, [&] { ++signals; });
    // The place where a finger goes down settles whose it is. The first begins at x = 10 and stays
    // the interface's though it moves on to 100; the second begins at 100 and is the scene's.
    fingers.meets = [](Point p) { return p.x > 50 ? Meets::scene : Meets::interface; };
    fingers.setInterfaceTouchable = [&](bool on) { touchable += on ? '+' : '-'; };
    fingers.pointerMoved({10, 10});
    fingers.pointerDown();
    fingers.pointerMoved({100, 10});
    fingers.pointerUp();
    EXPECT_EQ(signals, 0);
    fingers.pointerDown();
    for (const double x : {100, 121}) fingers.pointerMoved({x, 10});
    EXPECT_EQ(touchable, "-");
    fingers.pointerUp();
    EXPECT_EQ(touchable, "-+");
}

TEST(BaseInteract, hearsTheOtherHandWhileAFingerRests) {
    Camera camera;
    BaseInteract& fingers = camera.fingers;
    std::vector<double> clicks, touchable;
    // The position is read inside the handler because a further tap reports its own place: 300 for
    // the other hand, then 100 again for the finger that rested.
    fingers.click.add(&clicks, [&] { clicks.push_back(fingers.stagePosition().x); });
    fingers.setInterfaceTouchable = [&](bool on) { touchable.push_back(on); };
    fingers.pointerMoved({100, 100});
    fingers.pointerDown();
    EXPECT_TRUE(touchable.empty()) << "the other hand may choose a troop";
    fingers.furtherTap({300, 100});
    EXPECT_EQ(clicks, std::vector{300.0});
    fingers.pointerUp();
    EXPECT_EQ(clicks, (std::vector{300.0, 100.0}));

    fingers.pointerDown();
    fingers.pointerLost();
    fingers.pointerUp();
    EXPECT_EQ(clicks.size(), 2U) << "the system has taken the finger away";
}

TEST(BaseInteract, dragsAndTheWheelGoThroughASign) {
    struct Case {
        const char* what;
        std::vector<double> xs;
        const char* signals;
    };
    // Over a sign even the down is held back until the finger has gone further than a tap may.
    // Then the scene hears the same sequence as on free ground, with the down delivered late.
    const Case cases[] = {
        {"a shaky tap is the sign's", {100, 120}, ""},
        {"a drag is the scene's", {100, 121, 130, 131}, "down start move move up "},
    };
    for (const Case& c : cases) {
        Camera camera;
        BaseInteract& fingers = camera.fingers;
        fingers.meets = [](Point) { return BaseInteract::Meets::sign; };
        EXPECT_EQ(signalsOf(fingers, c.xs), c.signals) << c.what;

        const double before = camera.viewport.scale();
        fingers.pinchMoved({100, 100}, 1.1, true);
        fingers.pinchEnded();
        camera.run();
        EXPECT_LT(camera.viewport.scale(), before);
    }
}

TEST(BaseInteract, aPinchKeepsThePointUnderTheFingers) {
    Camera camera;
    camera.put(0, 0, 2);
    camera.fingers.pointerMoved({284, 320});
    // At scale 2 this point is 284 px left of the middle, at canvas x = -568. At 2 / 1.25 = 1.6
    // that distance is 454.4 units, so the centre has to move to about -113.6 to keep the point in
    // place.
    const Point before = camera.fingers.projectedPosition();
    bool clicked = false;
    camera.fingers.click.add(&clicked, [&] { clicked = true; });
    camera.fingers.pointerDown();
    camera.fingers.pinchMoved({284, 320}, 1.25);
    camera.run();
    EXPECT_NEAR(camera.viewport.scale(), 1.6, 1e-9);
    camera.fingers.pointerMoved({284, 320});
    EXPECT_NEAR(camera.fingers.projectedPosition().x, before.x, 1e-6);
    EXPECT_NEAR(camera.fingers.projectedPosition().y, before.y, 1e-6);
    camera.fingers.pointerUp();
    camera.fingers.pinchEnded();
    EXPECT_FALSE(clicked);
}

TEST(VelocityScreenPan, aFlickCoastsAndTheEdgePushesBack) {
    Camera camera;
    camera.put(0, 0, 1);
    const double before = camera.viewport.rect().x;
    camera.fingers.pointerMoved({500, 300});
    camera.fingers.pointerDown();
    camera.fingers.panEnded({-1000, 0});
    camera.run(100);
    EXPECT_NEAR(camera.viewport.rect().x - before, 1000 * 0.1443, 10) << "to the right: the finger went left";
    EXPECT_FALSE(camera.root->velocityScreenPanning->isEnabled());

    // At scale 1 half the screen is 568 units, so this centre puts the left edge at -2650, 150
    // inside the canvas. After the finger lets go, the view must move inward by more than 30.
    camera.put(-2800 + 150 + 568, 0, 1);
    camera.fingers.pointerMoved({500, 300});
    camera.fingers.pointerDown();
    camera.fingers.pointerMoved({501, 300});
    camera.fingers.pointerUp();
    camera.run(100);
    EXPECT_GT(camera.viewport.rect().x, -2800 + 150 + 30);

    camera.root->elasticViewport->velocityAvailable = false;  // the finger carries something
    camera.put(-2800 + 150 + 568, 0, 1);
    camera.fingers.pointerDown();
    camera.fingers.pointerMoved({500, 300});
    camera.fingers.pointerUp();
    camera.run(100);
    EXPECT_GT(camera.viewport.rect().x, -2800 + 150 + 30);

    for (const bool fromWheel : {false, true}) {
        camera.put(-2800 + 150 + 568, 0, 1);
        camera.fingers.pinchMoved({500, 300}, 1, fromWheel);
        camera.fingers.pinchEnded();
        camera.run(100);
        EXPECT_EQ(camera.viewport.rect().x > -2800 + 150 + 30, !fromWheel)
            << "a wheel has many small steps, and each would push";
    }
}

TEST(AutoScreenPan, glidesFromPointToPoint) {
    Camera camera;
    camera.put(0, 0, 1);
    int ends = 0;
    AutoScreenPan& pan = *camera.root->autoScreenPanning;
    pan.panningFinished.add(&ends, [&] { ++ends; });
    // The view already stands at the first point, so one of the two passes moves nothing. The
    // other covers the root of 100, which is 10; the next would cover the root of 90, about 9.5,
    // so the steps shrink.
    pan.addPoint({0, 0});
    pan.addPoint({100, 0});
    camera.run(2);
    EXPECT_NEAR(camera.viewport.centerX(), 10, 1e-9) << "the root of the way that is left";
    camera.run(40);
    EXPECT_NEAR(camera.viewport.centerX(), 100, 4);
    EXPECT_EQ(ends, 1);
    pan.addPointToCenter();
    camera.run(60);
    EXPECT_NEAR(camera.viewport.centerX(), 0, 4);
}

TEST(ZoomAndPan, fliesAsItIsTold) {
    struct Case {
        const char* what;
        std::function<void(ZoomAndPan&)> fly;
        double halfWayX, halfWayScale, endX, endScale;
    };
    // Flights slow down towards their end: at half time three quarters are done, so x is 750 and
    // the scale 2 - 0.75 = 1.25. 1600 ms are 100 passes of 16 ms; run(50) stops in the middle, and
    // run(52) goes two passes past the end.
    const Case cases[] = {
        {"straight", [](ZoomAndPan& z) { z.bouncePanDirect(1000, 0, 1, 1600); }, 750, 1.25, 1000, 1},
        {"with a rise", [](ZoomAndPan& z) { z.bouncePanWithMaxScale(1000, 0, 2, 3, 1600); }, 750, 2.75, 1000,
         2},
        {"in place, up and down again", [](ZoomAndPan& z) { z.bouncePanWithMaxScale(0, 0, 2, 3, 1600); }, 0,
         3, 0, 2},
        {"without any time", [](ZoomAndPan& z) { z.bouncePanDirect(700, 0, 1, 0); }, 700, 1, 700, 1},
    };
    for (const Case& c : cases) {
        Camera camera;
        camera.put(0, 0, 2);
        int ends = 0;
        camera.root->zoomPan->panningFinished.add(&ends, [&] { ++ends; });
        c.fly(*camera.root->zoomPan);
        camera.run(50);
        EXPECT_NEAR(camera.viewport.centerX(), c.halfWayX, 3) << c.what;
        EXPECT_NEAR(camera.viewport.scale(), c.halfWayScale, 0.03) << c.what;
        camera.run(52);
        EXPECT_NEAR(camera.viewport.centerX(), c.endX, 3) << c.what;
        EXPECT_NEAR(camera.viewport.scale(), c.endScale, 0.02) << c.what;
        EXPECT_EQ(ends, 1) << c.what;
    }
}

TEST(ZoomAndPan, reachesEachTargetHoweverSlowlyThePicturesCome) {
    for (const int milliseconds : {16, 90, 700, 5000}) {
        Camera camera;
        camera.put(0, 0, 2);
        ZoomAndPan& flights = *camera.root->zoomPan;
        flights.bouncePanDirect(500, 0, 1, 500);
        flights.bouncePanDirect(500, 0, 3, 500);  // in place
        flights.bouncePanDirect(1000, 0, 1.5, 500);
        std::vector<double> reached;
        double x = 0;
        while (flights.isEnabled()) {
            // A pass of 5000 ms outlasts all three flights, 1500 ms together, yet each target must
            // be seen. A long pass may therefore finish one flight but not run on into the next,
            // and must land on the scale exactly.
            camera.run(1, milliseconds);
            EXPECT_GE(camera.viewport.centerX(), x - 1)
                << milliseconds << ": each begins where the last ended";
            x = camera.viewport.centerX();
            for (const double target : {1.0, 3.0, 1.5})
                if (camera.viewport.scale() == target) reached.push_back(target);
        }
        reached.erase(std::unique(reached.begin(), reached.end()), reached.end());
        EXPECT_EQ(reached, (std::vector{1.0, 3.0, 1.5})) << milliseconds;
        EXPECT_NEAR(x, 1000, 1) << milliseconds;
    }
}

TEST(ZoomAndPan, arrivesAsNearInAWindowThatHasShrunk) {
    Camera camera;
    camera.put(0, 0, 2);
    camera.root->zoomPan->bouncePanDirect(1000, 0, 1, 1600);
    camera.run(50);
    const auto& screen = camera.root->options;
    // Halving oneDp in mid flight turns the target scale 1 into 2, while the target place, being
    // in canvas units, stays 1000.
    camera.root->resize(screen.screenPx, screen.oneDp / 2, screen.contentScaleFactor);
    camera.run(52);
    EXPECT_NEAR(camera.viewport.centerX(), 1000, 3);
    EXPECT_NEAR(camera.viewport.scale(), 2, 0.02)
        << "there are half as many px for the same part of the city";
}

TEST(ZoomAndPan, aDragEndsAllFlights) {
    Camera camera;
    int ends = 0;
    camera.root->zoomPan->panningFinished.add(&ends, [&] { ++ends; });
    camera.root->zoomPan->bouncePanDirect(1000, 0, 1, 1600);
    camera.root->zoomPan->bouncePanDirect(0, 0, 1, 1600);
    camera.run(3);
    EXPECT_FALSE(camera.root->elasticViewport->isEnabled());
    camera.fingers.pointerMoved({100, 100});
    camera.fingers.pointerDown();
    // The move to 100 goes nowhere; the one to 200 makes it a drag. Both flights fall away
    // together, hence a single end.
    for (double x : {100, 200, 300}) camera.fingers.pointerMoved({x, 100});
    EXPECT_EQ(ends, 1);
    EXPECT_FALSE(camera.root->zoomPan->isEnabled());
    EXPECT_TRUE(camera.root->elasticViewport->isEnabled());
}
