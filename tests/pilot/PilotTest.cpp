/*
 * Plays a tiny program through the Pilot, from a tap that must fail to a pinch and an alert. The
 * parts build on each other: the clock runs on, and the second tap succeeds only because the
 * curtain has gone by then.
 */
#include "pilot/Pilot.h"

#include <gmock/gmock.h>

#include "base/Error.h"
#include "platform/Alert.h"
#include "platform/Loop.h"
#include "platform/NativeStage.h"
#include "velum/Frames.h"
#include "velum/Quad.h"
#include "velum/TextRenderer.h"

using namespace velum;

// A program as small as can be: a text on a plate that counts its taps, under a curtain that opens after a
// minute.
TEST(Pilot, playsAProgram) {
    std::unique_ptr<Velum> game;
    Connections frames;
    int taps = 0;
    Pilot pilot([&] {
        game = std::make_unique<Velum>();
        frames += showFrames(*game);
        auto plate = game->stage().add<Container>();
        plate->setPosition(100, 100);
        plate->setName("plate");
        plate->add<Quad>(300, 80, 0x336699);
        plate->add<TextRenderer>("Attack")->setPosition(20, 20);
        plate->touched().add([&](const TouchEvent&) { ++taps; });
        auto curtain = game->stage().add<Quad>(1136, 640, 0x202020);
        curtain->setName("curtain");
        game->juggler().call(60, *curtain, [curtain] { curtain->removeFromParent(); });
    });
    // The text is found although it is covered; it is the hit test in tap() that meets the curtain
    // and gives up.
    EXPECT_THROW(pilot.tap("Attack"), Error) << "it is covered";
    pilot.waitFor([&] { return !pilot.sees("curtain"); }, 70);
    EXPECT_NEAR(static_cast<double>(pilot.clock.now()), 60'000, 6'000);
    pilot.tap("Attack");
    EXPECT_GE(taps, 2) << "began and ended";
    EXPECT_THROW(pilot.find("Retreat", 1), Error);

    std::vector<double> zooms;
    Connections connections;
    connections += platform::theStage().gesture.add([&](const platform::Gesture& gesture) {
        if (gesture.kind == platform::Gesture::Kind::pinchMove) zooms.push_back(gesture.velocity.y);
    });
    pilot.pinch({500, 300}, 100, 200);
    double zoom = 1;
    // Each part is the ratio to the distance before it, so the product is the last distance over
    // the first: 200 / 100 = 2.
    for (double part : zooms) zoom *= part;
    EXPECT_NEAR(zoom, 2, 0.01);

    int answer = -1;
    platform::showAlert({"Attention!", "Something Wrong", {"Reload", "Cancel"}}, connections,
                        [&](int button) { answer = button; });
    pilot.play(0.1);
    pilot.save("pilot");
    pilot.answerAlert("Cancel");
    EXPECT_EQ(answer, 1);
    // Locals die in reverse order, so `pilot` would go before `game`. This ends the game while its
    // clock and folder still stand.
    game.reset();
}
