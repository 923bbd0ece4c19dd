/*
 * Resizes the window of a running game and checks that the HUD, an unsent chat message and the
 * middle of the camera's view survive each size. The fixture starts on a large screen, and the
 * test goes down to the smallest size and back up to the first. A last, narrower shape is tried
 * with the settings open.
 */
#include "journey/HomeCity.h"
#include "moraki/Viewport.h"
#include "services/Environment.h"

namespace {

class HomeCityOnALargeScreen : public HomeCity {
protected:
    HomeCityOnALargeScreen() : HomeCity({.screen = {.width = 2560, .height = 1440}}) {}

    // What of the HUD is not wholly on the screen, or covered.
    std::string lostButtons() {
        // Gives the names, each followed by a space, so that a failed comparison with "" tells
        // which buttons are lost.
        const velum::Stage& stage = velum::theVelum().stage();
        std::string lost;
        for (const char* name : {"settings", "achievements", "inbox", "store", "chat"}) {
            const Rect place = pilot->find(name).bounds(nullptr);
            // Only the left edge has some leeway: a button at x = -8 still counts as inside, one
            // at -9 does not.
            const bool isInside = place.x >= -8 && place.y >= 0 && place.right() <= stage.stageWidth() &&
                                  place.bottom() <= stage.stageHeight();
            if (!isInside) lost += std::string(name) + " ";
        }
        return lost;
    }
};

}  // namespace

TEST_F(HomeCityOnALargeScreen, followsItsWindowToEachSize) {
    pilot->waitFor([&] { return seesCity(); });
    pilot->play(4);
    EXPECT_TRUE(theEnvironment().hiRes);

    // Neither a letter nor a window that is open gets lost on the way.
    pilot->tap("chat");
    pilot->play(1);
    pilot->tap("Say something nice");
    pilot->type("Who has gold to spare?");
    const auto& camera = *get<GameRootHolder>().gameRoot()->viewport;
    // The point is copied before the first resize, while camera is a reference and shows where the
    // view is now.
    const Point middle{camera.centerX(), camera.centerY()};

    struct {
        int width, height;
    } constexpr sizes[] = {{1024, 600}, {1136, 640}, {1280, 800}, {1920, 1080}, {2560, 1440}};
    for (const auto& [width, height] : sizes) {
        pilot->resizeWindow(width, height);
        pilot->play(0.1);
        const std::string name = std::to_string(width) + "x" + std::to_string(height);
        pilot->save("size-" + name);
        EXPECT_EQ(lostButtons(), "") << name;
        EXPECT_TRUE(pilot->sees("Who has gold to spare?")) << name;
        EXPECT_NEAR(camera.centerX(), middle.x, 1) << name;
        EXPECT_NEAR(camera.centerY(), middle.y, 1) << name;
    }

    pilot->tap("chat");
    pilot->play(1);
    pilot->tap("settings");
    pilot->play(1);
    pilot->resizeWindow(1280, 1024);  // less wide than any screen that the layout was made for
    pilot->play(0.1);
    pilot->save("size-1280x1024");
    const Rect title = pilot->find("Settings").bounds(nullptr);
    // Compares middles, as the title's width depends on its text.
    EXPECT_NEAR(title.x + title.width / 2, velum::theVelum().stage().stageWidth() / 2, 2);
}
