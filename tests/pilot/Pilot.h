#pragma once

#include <filesystem>
#include <functional>
#include <string>
#include <string_view>

#include "base/Clock.h"
#include "base/Geometry.h"
#include "velum/DisplayObject.h"

// Plays the real program as a player would, with an off-screen window and a clock in its hand: minutes pass
// in a moment, and the same way every time. What it keeps on the disk goes into a folder of its own.
//
//     Pilot pilot([] { startTheGame(); });
//     pilot.tap("Play");
//     pilot.waitFor([&] { return pilot.sees("Gold"); });
//     pilot.save("city");
//
// Things are found by their name or by the text that stands on them. What cannot be done throws an Error that
// says why, and leaves a picture of that moment. All positions are units of the velum stage.
class Pilot {
public:
    struct Options {
        int width = 1136;
        int height = 640;
    };
    // `start` does what the program's own main() does between opening the window and running the loop.
    explicit Pilot(const std::function<void()>& start) : Pilot(start, Options{}) {}
    Pilot(const std::function<void()>& start, const Options& options);
    Pilot(const Pilot&) = delete;
    Pilot& operator=(const Pilot&) = delete;
    ~Pilot();

    // --- Time. Each step is a sixtieth of a second. Answers of servers take real time, so the clock stands
    // while one is on its way, and waitFor() leaves them a moment in each step.
    void play(double seconds);
    void waitFor(const std::function<bool()>& condition, double seconds = 30);

    // --- Eyes.
    bool sees(std::string_view nameOrText) const { return look(nameOrText) != nullptr; }
    // The topmost one, which must be there or come within some seconds.
    velum::DisplayObject& find(std::string_view nameOrText, double seconds = 5);
    // As "<name>.png" in the folder that VARN_SCREENS names, else in "screens" below the working folder. Only
    // then is anything painted.
    void save(std::string_view name);

    // --- Hands.
    void tap(std::string_view nameOrText);
    void tap(Point at);
    void drag(Point from, Point to, double seconds = 0.3);
    // A drag in two halves: the finger stays down until it is released.
    void hold(Point from, Point to, double seconds = 0.3);
    void release();
    // Two fingers around a centre, from one distance to another.
    void pinch(Point centre, double from, double to, double seconds = 0.3);
    void wheel(Point at, int steps);
    void type(std::string_view text);
    void press(int key);  // see platform::Key
    void answerAlert(std::string_view button);
    void resizeWindow(int width, int height);  // px

    DrivenClock clock;

private:
    void step();
    velum::DisplayObject* look(std::string_view nameOrText) const;
    [[noreturn]] void giveUp(const std::string& why);

    std::filesystem::path files_;
    Point finger_;
    int steps_ = 0;
};
