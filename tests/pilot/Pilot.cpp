/*
 * Plays the game in turns: a gesture injects input into the stage, then step() moves the clock on
 * and turns the loop once, so that the game takes it in. play(), waitFor() and find() repeat
 * step() until their end is reached, and what cannot be done goes to giveUp(), which saves a
 * picture and throws. Clock, file folder and pretended network are set for the whole process
 * before the game starts and taken back in the destructor, so two pilots at once would disturb
 * each other.
 */
#include "pilot/Pilot.h"

#include <malloc.h>

#include <cmath>
#include <cstdlib>
#include <thread>

#include "base/Error.h"
#include "platform/Alert.h"
#include "platform/Device.h"
#include "platform/Files.h"
#include "platform/Gl.h"
#include "platform/Loop.h"
#include "platform/NativeStage.h"
#include "velum/Velum.h"

using platform::theLoop;
using platform::theStage;
using platform::Touch;

namespace {

void rest(std::chrono::microseconds time) {
    std::this_thread::sleep_for(time);
}

// What is drawn last lies on top.
velum::DisplayObject* topmost(velum::DisplayObject& object, std::string_view nameOrText) {
    if (!object.isVisible() || object.alpha() == 0) return nullptr;
    if (auto* container = dynamic_cast<velum::Container*>(&object)) {
        const auto& children = container->children();
        for (auto child = children.rbegin(); child != children.rend(); ++child)
            if (velum::DisplayObject* found = topmost(**child, nameOrText)) return found;
    }
    return object.name() == nameOrText || object.shownText() == nameOrText ? &object : nullptr;
}

}  // namespace

Pilot::Pilot(const std::function<void()>& start, const Options& options) {
    // Pictures come and go by the megabyte. To ask the system for fresh memory each time takes half the time.
    mallopt(M_TRIM_THRESHOLD, 1 << 30);
    mallopt(M_TOP_PAD, 64 << 20);
    // The final 0 keeps a value that the environment has already.
    setenv("SDL_AUDIODRIVER", "dummy", 0);
    setenv("SDL_NO_SIGNAL_HANDLERS", "1", 0);  // Ctrl+C ends the test, not the game in it
    std::string folder = (std::filesystem::temp_directory_path() / "varn-pilot-XXXXXX").string();
    if (!mkdtemp(folder.data())) throw Error("the pilot gets no folder for its files");
    files_ = folder;
    platform::keepFilesIn(files_);
    platform::device::pretendReachable(true);
    useClock(&clock);
    theStage().open({.width = options.width, .height = options.height, .offscreen = true});
    glEnable(GL_RASTERIZER_DISCARD);  // Nobody looks, and painting takes most of the time: see save().
    start();
}

Pilot::~Pilot() {
    if (theStage().isOpen()) glDisable(GL_RASTERIZER_DISCARD);
    useClock(nullptr);
    platform::device::pretendReachable({});
    platform::keepFilesIn({});
    // Takes the error in place of an exception, which must not leave a destructor.
    std::error_code ignored;
    std::filesystem::remove_all(files_, ignored);
}

// --- Time.

void Pilot::step() {
    // Only rests count: on a busy machine a single turn may take many seconds.
    constexpr int patience = 100'000;
    // The clock stands in this loop, so a slow answer costs no game time. The limit comes to at
    // least 20 s of rest: 100,000 times 200 µs. giveUp() can be called from here because its
    // save() turns the loop directly and does not come back to step().
    for (int rests = 0; theLoop().awaited() > 0; ++rests) {
        if (rests > patience) giveUp("an answer from outside does not come");
        rest(std::chrono::microseconds(200));
        theLoop().turn();
    }
    // The steps are 17, 17 and 16 ms, so sixty of them make exactly 1000 ms and no rounding adds
    // up.
    clock.advance(++steps_ % 3 ? 17 : 16);  // 50 ms in three steps
    theLoop().turn();
}

// Takes whole steps and may run past the end: from a fresh start 0.1 s is six steps (100 ms),
// while 0.11 s is seven (117 ms).
void Pilot::play(double seconds) {
    for (const std::int64_t end = clock.now() + std::llround(seconds * 1000); clock.now() < end;) step();
}

// The condition is asked before the time, so it costs no step if it holds already, and it is asked
// once more after the last step. The default 30 s are 1800 steps, whose rests add up to at least
// 0.9 s of real time.
void Pilot::waitFor(const std::function<bool()>& condition, double seconds) {
    for (const std::int64_t end = clock.now() + std::llround(seconds * 1000); !condition();) {
        if (clock.now() >= end) giveUp("waited " + std::to_string(seconds) + " s for nothing");
        step();
        rest(std::chrono::microseconds(500));
    }
}

// --- Eyes.

velum::DisplayObject* Pilot::look(std::string_view nameOrText) const {
    return velum::hasVelum() ? topmost(velum::theVelum().stage(), nameOrText) : nullptr;
}

// Looks before it checks the time, so even 0 seconds give one look. The object belongs to the
// stage, and a later step may remove it: use the reference at once.
velum::DisplayObject& Pilot::find(std::string_view nameOrText, double seconds) {
    const std::int64_t end = clock.now() + std::llround(seconds * 1000);
    while (true) {
        if (velum::DisplayObject* found = look(nameOrText)) return *found;
        if (clock.now() >= end) giveUp("there is no \"" + std::string(nameOrText) + "\"");
        step();
        rest(std::chrono::microseconds(500));
    }
}

void Pilot::save(std::string_view name) {
    const bool isHidden = !theStage().isSeen();
    if (isHidden) theStage().injectHiding(false);
    glDisable(GL_RASTERIZER_DISCARD);
    // Paints one frame, now that rasterizing is on and the stage is shown. The clock does not
    // move, so a picture costs no game time.
    theLoop().turn();
    const char* chosen = std::getenv("VARN_SCREENS");
    const std::filesystem::path folder = chosen ? chosen : "screens";
    std::filesystem::create_directories(folder);
    platform::savePng(theStage().screenshot(), folder / (std::string(name) + ".png"));
    glEnable(GL_RASTERIZER_DISCARD);
    if (isHidden) theStage().injectHiding(true);
}

void Pilot::giveUp(const std::string& why) {
    save("given-up");
    const auto alert = platform::shownAlert();
    throw Error(why + (alert ? " (an alert says: " + alert->title + ", " + alert->message + ")" : ""));
}

// --- Hands.

void Pilot::tap(std::string_view nameOrText) {
    velum::DisplayObject& target = find(nameOrText);
    velum::Stage& stage = velum::theVelum().stage();
    // Only the part on the screen counts: of a button from 1000 to 1300 on a stage 1136 wide, the
    // finger meets the middle of 1000 to 1136, which is 1068.
    const Rect place = target.bounds(nullptr).intersection({0, 0, stage.stageWidth(), stage.stageHeight()});
    if (place.isEmpty()) giveUp("\"" + std::string(nameOrText) + "\" lies outside the screen");
    const Point middle{place.x + place.width / 2, place.y + place.height / 2};
    // A text may belong to the button that takes its touches.
    const velum::DisplayObject* hit = stage.hitTest(middle, true);
    // The stage contains the target, so a hit on the stage itself would pass as reached if it were
    // not ruled out.
    const bool isReached = hit && hit != &stage && (hit->isInside(target) || target.isInside(*hit));
    if (!isReached) {
        const std::string what =
            !hit || hit == &stage ? "nothing that can be touched" : "\"" + hit->name() + "\"";
        giveUp("\"" + std::string(nameOrText) + "\" cannot be tapped: " + what + " lies there");
    }
    tap(middle);
}

void Pilot::tap(Point at) {
    drag(at, at, 0.05);
}

void Pilot::drag(Point from, Point to, double seconds) {
    hold(from, to, seconds);
    release();
}

void Pilot::hold(Point from, Point to, double seconds) {
    const auto inPixels = [](Point p) { return velum::theVelum().toPixels(p); };
    theStage().injectMouse(Touch::Phase::began, inPixels(from));
    step();
    // At least one move, so that a drag without duration still arrives. 0.3 s make 18 moves, the
    // last one exactly at `to`. In a tap both ends are equal, and the same loop just lets time
    // pass.
    const int moves = std::max(1, static_cast<int>(seconds * 60));
    for (int i = 1; i <= moves; ++i) {
        if (from != to)
            theStage().injectMouse(Touch::Phase::moved, inPixels(from + (to - from) * (double(i) / moves)));
        step();
    }
    finger_ = to;
}

void Pilot::release() {
    theStage().injectMouse(Touch::Phase::ended, velum::theVelum().toPixels(finger_));
    step();
}

void Pilot::pinch(Point centre, double from, double to, double seconds) {
    const auto place = [&](int finger, double distance) {
        return velum::theVelum().toPixels(centre + Point{(finger ? 0.5 : -0.5) * distance, 0});
    };
    const auto both = [&](Touch::Phase phase, double distance) {
        // Both fingers are injected before the step, so the game sees them change together. Around
        // x = 500, a distance of 100 puts them at 450 and 550.
        for (int finger : {0, 1}) theStage().injectFinger(finger, phase, place(finger, distance));
        step();
    };
    both(Touch::Phase::began, from);
    const int moves = std::max(1, static_cast<int>(seconds * 60));
    for (int i = 1; i <= moves; ++i) both(Touch::Phase::moved, from + (to - from) * i / moves);
    both(Touch::Phase::ended, to);
}

void Pilot::wheel(Point at, int steps) {
    // The wheel is injected without a position, so the mouse has to be there first.
    theStage().injectMouse(Touch::Phase::moved, velum::theVelum().toPixels(at));
    theStage().injectWheel(steps);
    step();
}

void Pilot::type(std::string_view text) {
    theStage().injectText(std::string(text));
    step();
}

void Pilot::press(int key) {
    theStage().injectKey(key);
    step();
}

void Pilot::resizeWindow(int width, int height) {
    theStage().injectSize(width, height);
    step();
}

void Pilot::answerAlert(std::string_view button) {
    waitFor([] { return platform::shownAlert().has_value(); }, 10);
    const auto alert = platform::shownAlert();
    for (std::size_t i = 0; i < alert->buttons.size(); ++i)
        if (alert->buttons[i] == button) {
            platform::pressAlertButton(static_cast<int>(i));
            return step();
        }
    giveUp("the alert has no button \"" + std::string(button) + "\"");
}
