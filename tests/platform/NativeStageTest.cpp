/*
 * Checks how the stage turns system events into signals, and what it shows. Injected or pushed
 * events wait in a queue until the loop's turn, which tells them as pointer, finger, gesture, key
 * and text signals; listeners note these, and the tests compare the notes. The tests on Screen
 * also open the stage offscreen, so that alerts, splash and graphics contexts are tried for real
 * and pixels can be read from a screenshot. The stage, the application and the loop are shared
 * between tests, so what a test sets there it has to take back.
 */
#include "platform/NativeStage.h"

#include <SDL.h>
#include <gmock/gmock.h>

#include <cstdlib>
#include <sstream>

#include "base/Error.h"
#include "platform/Alert.h"
#include "platform/Driven.h"
#include "platform/Gl.h"
#include "platform/GpuContext.h"

using namespace platform;
using testing::ElementsAre;

namespace {

using Phase = Touch::Phase;

// Writes down what the stage tells.
struct Ear {
    std::vector<std::string> heard;
    Connections connections;

    // The handlers hold this, so an Ear must stay where it was built while its connections last.
    // They write into one list, which keeps the order between different signals.
    Ear() {
        NativeStage& stage = theStage();
        connections += stage.mouseDown.add([this](Point p) { note("down", p); });
        connections += stage.mouseMove.add([this](Point p) { note("move", p); });
        connections += stage.mouseUp.add([this](Point p) { note("up", p); });
        connections += stage.touch.add([this](const Touch& t) {
            // Indexed by the value of the phase, so the order must follow the enum; the same holds
            // for the gestures below.
            const char* names[] = {"began", "moved", "ended"};
            note("finger " + std::to_string(t.id) + " " + names[static_cast<int>(t.phase)], t.position);
        });
        connections += stage.gesture.add([this](const Gesture& g) {
            const char* names[] = {"pan move", "pan end", "pinch move", "pinch end"};
            if (g.kind == Gesture::Kind::panMove) return;
            // A gesture is noted twice: with its velocity, rounded to two places, in gestures, and
            // with its position in heard. For a pinch move, y holds the factor by which the
            // distance changed.
            std::ostringstream text;
            text << names[static_cast<int>(g.kind)] << " " << std::round(g.velocity.x * 100) / 100 << ","
                 << std::round(g.velocity.y * 100) / 100;
            gestures.push_back(text.str());
            note(names[static_cast<int>(g.kind)], g.position);
        });
    }
    void note(const std::string& what, Point p) {
        std::ostringstream text;
        text << what << " " << std::lround(p.x) << "," << std::lround(p.y);
        heard.push_back(text.str());
    }
    std::vector<std::string> gestures;
};

}  // namespace

TEST(NativeStage, tellsOfThePointer) {
    Driven driven;
    Ear ear;
    theStage().injectMouse(Phase::moved, {5, 5});
    // A press first brings a move to its place, so listeners learn where the pointer is before it
    // goes down. At each step the pointer's signal comes before the finger's, and a move without a
    // press tells of no finger.
    theStage().injectMouse(Phase::began, {10, 10});
    theStage().injectMouse(Phase::moved, {12, 10});
    theStage().injectMouse(Phase::ended, {12, 10});
    theLoop().turn();
    EXPECT_THAT(ear.heard,
                ElementsAre("move 5,5", "move 10,10", "down 10,10", "finger 0 began 10,10", "move 12,10",
                            "finger 0 moved 12,10", "up 12,10", "finger 0 ended 12,10"));
}

TEST(NativeStage, furtherFingersAreNoPointer) {
    Driven driven;
    Ear ear;
    theStage().injectFinger(50, Phase::began, {100, 100});
    theStage().injectFinger(51, Phase::began, {200, 100});
    // The pointer goes up with the first finger, and neither the one still down nor the next one
    // takes its place. Ids count up from 0 whatever the system's are, and 0 is not given again
    // while finger 1 is down.
    theStage().injectFinger(50, Phase::ended, {100, 100});
    theStage().injectFinger(52, Phase::began, {300, 100});
    theStage().injectFinger(51, Phase::ended, {200, 100});
    theStage().injectFinger(52, Phase::ended, {300, 100});
    theLoop().turn();
    EXPECT_THAT(ear.heard,
                ElementsAre("move 100,100", "down 100,100", "finger 0 began 100,100",
                            "finger 1 began 200,100", "up 100,100", "finger 0 ended 100,100",
                            "finger 2 began 300,100", "finger 1 ended 200,100", "finger 2 ended 300,100"));
}

TEST(NativeStage, aLostFocusLiftsEveryFinger) {
    Driven driven;
    Ear ear;
    theStage().injectMouse(Phase::began, {10, 10});
    // Lifts the finger where it was last, so nobody waits for an up that may not come. The real
    // one then finds no finger and must not be told a second time.
    theStage().injectLostFocus();
    theStage().injectMouse(Phase::ended, {10, 10});  // the system's own, too late
    theLoop().turn();
    EXPECT_THAT(ear.heard, ElementsAre("move 10,10", "down 10,10", "finger 0 began 10,10", "up 10,10",
                                       "finger 0 ended 10,10"));
}

TEST(NativeStage, seesPans) {
    struct Case {
        const char* what;
        std::vector<Point> way;  // a point each 10 ms
        int restMs;              // before the finger lifts
        std::vector<std::string> gestures;
    };
    // Points are offsets from the start, not from the point before. In the first case 6,-6 lies
    // 8.5 px away, too near for a pan. In the second, 20 px in 10 ms make 2000 px per second, and
    // 10 px downwards make -1000, as y counts upwards here. In the last the finger leaps 200 px to
    // the right, then goes back 10 px each 10 ms: -1000, with nothing left of the leap.
    const Case cases[] = {
        {"a tap that trembles is no pan", {{6, 0}, {6, -6}, {0, 6}}, 0, {}},
        {"x to the right, y upwards, px per second",
         {{20, 10}, {40, 20}, {60, 30}},
         0,
         {"pan end 2000,-1000"}},
        {"a finger that has come to rest throws nothing", {{20, 0}, {60, 0}}, 200, {"pan end 0,0"}},
        {"only the end of the way counts",
         {{100, 0},
          {200, 0},
          {190, 0},
          {180, 0},
          {170, 0},
          {160, 0},
          {150, 0},
          {140, 0},
          {130, 0},
          {120, 0},
          {110, 0},
          {100, 0}},
         0,
         {"pan end -1000,0"}},
    };
    for (const Case& c : cases) {
        Driven driven;
        Ear ear;
        const Point start{500, 300};
        theStage().injectMouse(Phase::began, start);
        theLoop().turn();
        for (Point step : c.way) {
            driven.play(10);
            theStage().injectMouse(Phase::moved, start + step);
            theLoop().turn();
        }
        driven.play(c.restMs);
        theStage().injectMouse(Phase::ended, start + c.way.back());
        theLoop().turn();
        EXPECT_EQ(ear.gestures, c.gestures) << c.what;
        // A lift after a pan ends with three notes: the pan's end, the pointer's up and the
        // finger's end. So the third from the end is the pan's, if there was one.
        const std::string last = ear.heard[ear.heard.size() - 3];
        EXPECT_EQ(last.starts_with("pan end"), !c.gestures.empty()) << "the pan ends before the pointer's up";
    }
}

TEST(NativeStage, seesPinches) {
    Driven driven;
    Ear ear;
    theStage().injectFinger(1, Phase::began, {400, 300});
    theStage().injectFinger(2, Phase::began, {500, 300});
    // From 100 px apart to 200 is a factor of 2, and back to 100 one of 0.5. On one point the
    // factor is 0.01 and not 0, which would wipe out a zoom made by multiplying the factors.
    theStage().injectFinger(2, Phase::moved, {600, 300});
    theStage().injectFinger(1, Phase::moved, {500, 300});
    theStage().injectFinger(1, Phase::moved, {600, 300});  // both on one point
    theStage().injectFinger(1, Phase::ended, {600, 300});
    theStage().injectFinger(2, Phase::moved, {900, 300});  // what is left is no pan
    theStage().injectFinger(2, Phase::ended, {900, 300});
    // Each step of the wheel is a whole pinch with an end. The factors fit 1.1 to the power of the
    // step: 1.1^-1 = 0.91 and 1.1^0.5 = 1.05.
    theStage().injectWheel(-1);
    theStage().injectWheel(0.5);  // of a touchpad
    theLoop().turn();
    EXPECT_THAT(ear.gestures,
                ElementsAre("pinch move 0,2", "pinch move 0,0.5", "pinch move 0,0.01", "pinch end 0,0",
                            "pinch move 0,0.91", "pinch end 0,0", "pinch move 0,1.05", "pinch end 0,0"));
}

TEST(NativeStage, aFingerThatRestsBesideAPinchTakesNoPart) {
    for (const int resting : {1, 2, 3}) {  // when it comes
        double zoom = 1;
        Connections ear;
        ear += theStage().gesture.add([&](const Gesture& g) {
            // The factors multiply to the whole change, as the distances between cancel out:
            // 102/100 * 104/102 and so on ends at 200/100 = 2. A step measured to the resting
            // finger would spoil the product.
            if (g.kind == Gesture::Kind::pinchMove) zoom *= g.velocity.y;
        });
        const auto tellAll = [&](Phase phase, double distance) {
            double x = 500 - distance / 2;
            for (const int finger : {1, 2, 3}) {
                theStage().injectFinger(finger, phase, finger == resting ? Point{50, 400} : Point{x, 300});
                if (finger != resting) x += distance;
            }
        };
        tellAll(Phase::began, 100);
        for (double distance = 102; distance <= 200; distance += 2) tellAll(Phase::moved, distance);
        tellAll(Phase::ended, 200);
        theLoop().turn();
        EXPECT_NEAR(zoom, 2, 1e-5) << resting;
    }
}

// The prompt decides, and as long as there is none, nobody does.
TEST(Application, theBackKeyEndsNoProgram) {
    int exits = 0, heardOnStage = 0;
    theApplication().onExit = [&](int) { ++exits; };
    Connections connections;
    connections += theStage().keyDown.add([&](KeyEvent& key) { heardOnStage += key.code; });
    theStage().injectKey('K', true);
    theStage().injectKey(Key::back);
    theLoop().turn();
    EXPECT_EQ(heardOnStage, 'K' + Key::back);

    // The application hears a key before the stage, so stopping it here keeps it from the stage,
    // and the sum of codes stays as it was.
    connections += theApplication().keyDown.add([](KeyEvent& key) {
        if (key.code == Key::back) key.stop();
    });
    theStage().injectKey(Key::back);
    theLoop().turn();
    EXPECT_EQ(heardOnStage, 'K' + Key::back);

    theStage().startTextInput({});
    theStage().injectKey(Key::back);  // ends the typing and nothing else
    theLoop().turn();
    theStage().stopTextInput();
    EXPECT_EQ(exits, 0);
    // The last back key reached the stage although the handler above stops it, so during typing
    // the application's handler has no say.
    EXPECT_EQ(heardOnStage, 'K' + 2 * Key::back);
    // The handler refers to a local variable, and the application outlives the test.
    theApplication().onExit = {};
}

TEST(NativeStage, textComesWhileItIsAskedFor) {
    std::string typed;
    Connections connections;
    connections += theStage().textInput.add([&](const std::string& text) { typed += text; });
    theStage().injectText("lost");
    theLoop().turn();
    const std::string text = "Ærøskøbing, Ålesund, Łódź und Besançon grüßen Διδυμότειχο";
    theStage().startTextInput({});
    theStage().injectText(text);
    theLoop().turn();
    theStage().stopTextInput();
    EXPECT_EQ(typed, text);
}

TEST(NativeStage, knowsItsCommandsOnKeyboardsWithOtherLetters) {
    int command = 0;
    std::string typed;
    Connections connections;
    connections += theStage().keyDown.add([&](const KeyEvent& key) { command = key.control ? key.code : 0; });
    connections += theStage().textInput.add([&](const std::string& text) { typed += text; });
    SDL_Event press{};
    press.type = SDL_KEYDOWN;
    // The scancode names the place of the key, the keycode the letter it gives. Since that letter
    // is not Latin, the command must come from the place: V.
    press.key.keysym = {SDL_SCANCODE_V, 0x43C, KMOD_LCTRL, 0};  // Ctrl and the Russian m
    SDL_PushEvent(&press);
    theStage().startTextInput({});
    // Typing is on, yet the letter must not arrive, because Ctrl is still down. The same letter
    // gets through after the release below.
    theStage().injectText("м");
    theLoop().turn();
    EXPECT_EQ(command, 'V');
    EXPECT_EQ(typed, "");
    press.type = SDL_KEYUP;
    press.key.keysym = {SDL_SCANCODE_LCTRL, SDLK_LCTRL, KMOD_NONE, 0};
    SDL_PushEvent(&press);
    theStage().injectText("м");
    theLoop().turn();
    theStage().stopTextInput();
    EXPECT_EQ(typed, "м");
}

// --- With a screen.

class Screen : public testing::Test {
protected:
    void SetUp() override { theStage().open({.offscreen = true}); }
    void TearDown() override { theStage().close(); }

    // 0xRRGGBB
    static unsigned colorAt(int x, int y) {
        const Picture picture = theStage().screenshot();
        const std::uint8_t* pixel = picture.at(x, y);
        return pixel[0] << 16 | pixel[1] << 8 | pixel[2];
    }
    Driven driven_;
};

TEST_F(Screen, theSplashCoversItUntilSomebodyElsePresents) {
    Picture splash(2, 2);  // red above, blue below, and higher than the stage
    splash.pixels = {255, 0, 0, 255, 255, 0, 0, 255, 0, 0, 255, 255, 0, 0, 255, 255};
    theStage().showSplash(splash);
    theLoop().turn();
    EXPECT_GT(colorAt(568, 40) >> 16, 200u);
    EXPECT_GT(colorAt(568, 600) & 255, 200u);

    Connections connections;
    connections += theLoop().onFrame([] {
        glClearColor(0, 1, 0, 1);
        glClear(GL_COLOR_BUFFER_BIT);
        theStage().present();
    });
    theLoop().turn();
    theLoop().turn();
    EXPECT_EQ(colorAt(568, 320), 0x00FF00u);
    theStage().removeSplash();
}

TEST_F(Screen, anAlertTakesTheTouchesAndAnswersOnce) {
    Ear ear;
    std::vector<int> answers;
    showAlert({"Older", "This one is replaced.", {"OK"}}, ear.connections,
              [&](int) { answers.push_back(-1); });
    showAlert({"Connection Error",
               "Unable to connect with the server. Check your internet connection and try again.",
               {"Reload", "Forum"}},
              ear.connections, [&](int button) { answers.push_back(button); });
    theLoop().turn();
    theLoop().turn();
    if (const char* folder = std::getenv("SHOW_SCREENS"))
        savePng(theStage().screenshot(), std::string(folder) + "/alert.png");
    EXPECT_NE(colorAt(568, 320), 0u);

    const auto touch = [](Phase phase, Point at) {
        theStage().injectMouse(phase, at);
        theLoop().turn();
    };
    const Point outside{20, 20}, second{700, 430};
    // Pressed outside and released on the button: that is no answer. Only the next press, which
    // begins and ends on it, counts, even with another finger down meanwhile.
    touch(Phase::began, outside), touch(Phase::ended, second);
    EXPECT_TRUE(shownAlert());
    touch(Phase::began, second);
    theStage().injectFinger(1, Phase::began, outside);  // the hand that holds the device
    touch(Phase::ended, second);
    theStage().injectFinger(1, Phase::ended, outside);
    // The alert has been answered by now, so this tap goes to the game. The earlier press on the
    // same place must not be heard there, hence exactly one.
    touch(Phase::began, second), touch(Phase::ended, second);
    theLoop().turn();
    EXPECT_THAT(answers, ElementsAre(1));
    EXPECT_FALSE(shownAlert());
    EXPECT_THAT(ear.heard, testing::Contains("down 700,430").Times(1))
        << "the game gets only the tap after the answer";
}

TEST_F(Screen, returnAgreesToAnAlertThatLeavesNoChoice) {
    Ear ear;
    std::vector<int> answers;
    const auto press = [](int key) {
        theStage().injectKey(key);
        theLoop().turn();
        theLoop().turn();
    };
    // Two buttons, so Return must not choose one. The next alert replaces this one, has a single
    // button and gives no answer to the back key.
    showAlert({"Maintenance", "Back soon.", {"Forum", "Reload"}}, ear.connections,
              [&](int) { answers.push_back(2); });
    press(Key::enter);
    showAlert({"Disconnected", "Disconnected from server.", {"Reload"}}, ear.connections,
              [&](int) { answers.push_back(1); });
    press(Key::back);
    EXPECT_THAT(answers, ElementsAre());
    press(Key::enter);
    EXPECT_THAT(answers, ElementsAre(1));
}

// Some systems end touches without a word. SDL then no longer knows them, as here.
TEST_F(Screen, noticesWhenFingersHaveSilentlyGone) {
    Ear ear;
    int losses = 0;
    ear.connections += theStage().touchesLost.add([&] { ++losses; });
    const auto tell = [](Uint32 type, SDL_FingerID finger) {
        SDL_Event event{};
        event.type = type;
        event.tfinger.touchId = 7;
        event.tfinger.fingerId = finger;
        SDL_PushEvent(&event);
    };
    tell(SDL_FINGERDOWN, 1);
    theLoop().turn();
    // SDL's own list of fingers knows nothing of pushed events, so finger 1 looks gone when finger
    // 2 comes. Its end is still in the queue, though, and so it is not lost. Finger 2 gets no such
    // end, and the press of the mouse below uncovers that.
    tell(SDL_FINGERDOWN, 2);
    tell(SDL_FINGERUP, 1);
    theLoop().turn();
    EXPECT_EQ(losses, 0) << "its end was still to be read";

    theStage().injectMouse(Phase::began, {200, 100});
    theLoop().turn();
    EXPECT_EQ(losses, 1);
    EXPECT_EQ(ear.heard.back(), "finger 0 began 200,100") << "the mouse is the pointer again";
}

TEST_F(Screen, twoRequestsForANewContextGiveOne) {
    int created = 0;
    Connections connections;
    connections += theGpu().complete.add([&] { ++created; });
    theGpu().release();
    theGpu().release();
    EXPECT_EQ(created, 0);
    theLoop().turn();
    theLoop().turn();
    EXPECT_EQ(created, 1);
}

TEST_F(Screen, anOldDeviceGetsSmallerPictures) {
    struct Case {
        int largestTexture;
        const char* profile;
        int maxTextureSize;
    };
    // One context goes through all cases, so their order matters. After 8192 the limit has risen
    // to 4096, and falling back to 2048 changes the profile but leaves the limit as it was.
    const Case cases[] = {
        {2048, "baseline", 2048}, {8192, "baselineExtended", 4096}, {2048, "baseline", 4096}};
    GpuContext gpu;
    for (const Case& c : cases) {
        gpu.largestTexture = [&] { return c.largestTexture; };
        gpu.release();
        theLoop().turn();
        EXPECT_EQ(gpu.profile(), c.profile);
        EXPECT_EQ(gpu.maxTextureSize(), c.maxTextureSize);
    }
}

TEST(NativeStage, withoutAGraphicsContextThereIsAClearError) {
    // This style starts the program anew for the death test and runs this test again up to the
    // exit, so the driver is missing there too.
    GTEST_FLAG_SET(death_test_style, "threadsafe");
    setenv("SDL_VIDEO_EGL_DRIVER", "/none.so", 1);
    try {
        theStage().open({.offscreen = true});
        ADD_FAILURE() << "opened without a driver";
    } catch (const Error& error) {
        EXPECT_THAT(error.what(), testing::HasSubstr("No "));
        EXPECT_EXIT(theApplication().fail(error.what()), testing::ExitedWithCode(1), error.what());
    }
    unsetenv("SDL_VIDEO_EGL_DRIVER");
    EXPECT_FALSE(theStage().isOpen());
    theStage().open({.offscreen = true});  // once the driver is there, all is well
    EXPECT_TRUE(theStage().isOpen());
    theStage().close();
}
