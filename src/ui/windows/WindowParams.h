#pragma once

#include <memory>

#include "context/EventBus.h"

class GenericWindow;

// What a window is opened with. Each kind of window has params of its own, which carry its data and know how
// to make it: derive them from WindowParamsOf<TheWindow, TheParams>.
struct WindowParams : std::enable_shared_from_this<WindowParams> {
    double windowWidth = 375, windowHeight = 262;  // units
    bool closeButtonEnabled = true;
    bool showWindowsUnder = true;   // else those below are hidden
    bool modalLayerEnabled = true;  // a tap beside the window closes it

    WindowParams() = default;
    WindowParams(double width, double height) {
        if (width > 0) windowWidth = width;
        if (height > 0) windowHeight = height;
    }
    virtual ~WindowParams() = default;
    virtual std::shared_ptr<GenericWindow> makeWindow() const = 0;
};

template <class Window, class Params>
struct WindowParamsOf : WindowParams {
    using WindowParams::WindowParams;
    std::shared_ptr<GenericWindow> makeWindow() const override {
        return std::make_shared<Window>(std::static_pointer_cast<const Params>(shared_from_this()));
    }
};

// A window that shall open.
struct WindowInfo {
    std::shared_ptr<const WindowParams> params;
    bool customPosition = false;  // the window places itself
};

// Opens a window above all that are open, and closes the one on top; asked, it only goes if it needs no
// answer.
namespace WindowEvent {
inline constexpr EventType<WindowInfo> SHOW{"showWindow"};
inline constexpr EventType<> CLOSE_TOP_WINDOW{"closeTopWindow"};
inline constexpr EventType<> ASK_TOP_WINDOW_TO_CLOSE{"askTopWindowToClose"};
}  // namespace WindowEvent

struct WindowCloseEvent {
    std::weak_ptr<GenericWindow> window = {};

    static const EventType<WindowCloseEvent> CLOSE;
    static const EventType<WindowCloseEvent> CLOSE_ALL;
    static const EventType<WindowCloseEvent> NOTIFY_CLOSING;  // asks the window to close
};
inline constexpr EventType<WindowCloseEvent> WindowCloseEvent::CLOSE{"closeWindow"};
inline constexpr EventType<WindowCloseEvent> WindowCloseEvent::CLOSE_ALL{"closeAllWindows"};
inline constexpr EventType<WindowCloseEvent> WindowCloseEvent::NOTIFY_CLOSING{"notifyClosingWindow"};

// showWindow<BuildingWindowParams>(bus, instanceId)
template <class Params, class... Args>
void showWindow(EventBus& bus, Args&&... args) {
    bus.dispatch(WindowEvent::SHOW, {std::make_shared<Params>(std::forward<Args>(args)...)});
}
