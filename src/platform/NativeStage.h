#pragma once

#include <functional>
#include <memory>
#include <string>

#include "base/Geometry.h"
#include "base/Signal.h"
#include "platform/Gestures.h"
#include "platform/Picture.h"

namespace platform {

// Letters are upper-case character codes, digits 48 to 57, the keypad's digits 96 to 105.
namespace Key {
inline constexpr int backspace = 8, tab = 9, enter = 13, escape = 27, space = 32, pageUp = 33, pageDown = 34,
                     end = 35, home = 36, left = 37, up = 38, right = 39, down = 40, remove = 46;
inline constexpr int back = 16777238;  // the device's back key, and Escape
}  // namespace Key

struct KeyEvent {
    int code = 0;
    bool shift = false;
    bool control = false;

    // Later listeners do not get the event.
    void stop() { stopped = true; }
    bool stopped = false;
};

// The window and what the player does to it. All positions are native pixels of the window, y down.
//
// For each down there is exactly one up, also when the system takes the touch away, and a move to the same
// point comes before each down. The pointer is the mouse or the first finger; further fingers only come as
// touches.
class NativeStage {
public:
    NativeStage();
    NativeStage(const NativeStage&) = delete;
    NativeStage& operator=(const NativeStage&) = delete;
    ~NativeStage();

    struct Options {
        std::string title = "Varn";
        int width = 0;  // 0: as large as the screen allows, or all of it if the player left it so
        int height = 0;
        bool offscreen = false;  // no window is shown; screenshots and input work all the same
    };
    // Opens the window and gets the GPU context. Throws an Error if either cannot be had.
    void open(const Options& options);
    void close();
    bool isOpen() const;
    bool isSeen() const;      // false while it is minimised or hidden: then nobody needs to draw
    bool isAttended() const;  // the player's keys or mouse are with it
    // Whether the device has lost the GPU context, as far as its driver can tell; and another one in its
    // place, if it can be had by now. All that was made in the old one is gone.
    bool hasLostContext() const;
    bool renewContext();

    // --- What the game asks.
    int width() const;
    int height() const;
    Size screen() const;           // px of the largest one, which the window can grow to
    double dpi() const;            // the setting "dpi", else 326
    double dragThreshold() const;  // px that a finger goes in the scene before it drags
    // The player has given the window another size. F11 and Alt+Enter make it fill the screen and back.
    Signal<> resized;

    // --- What the player does. A new touch is first told as mouseDown, then as a touch: so the scene can ask
    // what lies under it before the interface acts on it.
    Signal<Point> mouseDown, mouseMove, mouseUp;
    Signal<Point> mouseHover;  // the mouse has moved while nothing is held
    Signal<const Touch&> touch;
    // The system takes all fingers away. Their ups follow, but nobody has tapped.
    Signal<> touchesLost;
    Signal<const Gesture&> gesture;
    // Heard after the application's own keyDown, unless that stopped it. While text is asked for, the back
    // key comes only here.
    Signal<KeyEvent&> keyDown;
    Signal<const std::string&> textInput;

    // Text events come only while somebody asked for them. The rectangle is where the text stands, so that an
    // on-screen keyboard leaves it free.
    void startTextInput(const Rect& around);
    void stopTextInput();
    std::string clipboard() const;
    void setClipboard(const std::string& text);
    // What the mouse looks like over something that can be pressed.
    void showHand(bool isHand);

    // --- What is drawn.
    // Covers the stage, evenly scaled and centred, in each turn in which nobody else presents.
    void showSplash(const Picture& picture);
    void removeSplash();
    // Shows what was drawn. An open alert comes on top.
    void present();
    // The last presented frame of an off-screen stage, and of a window as far as its driver keeps it.
    Picture screenshot() const;

    // --- For tests: input that goes the same road as the player's.
    void injectMouse(Touch::Phase phase, Point position);  // `moved` also without a held button
    void injectFinger(int finger, Touch::Phase phase, Point position);
    void injectWheel(double steps);
    void injectKey(int code, bool shift = false, bool control = false);
    void injectText(const std::string& text);
    void injectLostFocus();
    void injectHiding(bool hides);
    void injectSize(int width, int height);  // for an off-screen stage

private:
    struct Machine;
    std::unique_ptr<Machine> machine_;
};

NativeStage& theStage();

// The program as the system sees it.
class Application {
public:
    Signal<> activate, deactivate;  // its window is shown again, or was hidden
    Signal<bool&> closing;          // the player closes it; whoever writes false keeps it open
    // Heard before the stage's.
    Signal<KeyEvent&> keyDown;

    // Ends the process at once. Nothing is torn down, and nothing is lost: stores write at every change.
    void exit(int code = 0);
    // The game cannot go on: tells the player why, and ends with a code that is not 0.
    void fail(const std::string& reason);
    // What happens instead of an end, for tests. Only then exit() and fail() return.
    std::function<void(int code)> onExit;
};

Application& theApplication();

}  // namespace platform
