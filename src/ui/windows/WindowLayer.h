#pragma once

#include <memory>

#include "context/Mediator.h"
#include "state/InterfaceEvents.h"
#include "ui/MPSprite.h"
#include "ui/windows/GenericWindow.h"

namespace ModalEvent {
inline constexpr EventType<> MODAL_SHOWN{"modalShown"};
inline constexpr EventType<> MODAL_HIDDEN{"modalHidden"};
}  // namespace ModalEvent

// Darkens what lies below the topmost window, and takes the taps beside it.
class ModalLayer : public MPSprite {
public:
    explicit ModalLayer(double alpha = 0.5);
};

// All open windows, each above the one before. There is no queue: what is asked for opens at once.
class WindowLayer : public MPSprite {
public:
    WindowLayer();

    ModalLayer& modalLayer() const { return *modal_; }
    GenericWindow* topWindow() const;
    GenericWindow* topOpenWindow() const;                          // those above it are on their way out
    GenericWindow* lastAddedWindow() const { return lastAdded_; }  // none once any window has gone

    void addWindow(const std::shared_ptr<GenericWindow>& window, bool customPosition);
    void removeWindow(GenericWindow& window);
    void removeAllWindows();
    bool hasWindows() const { return numChildren() > 1; }
    // Directly under the topmost window.
    void placeModalLayer();

protected:
    void onStageResized(Size before) override;

private:
    void updateVisibilities();

    std::shared_ptr<ModalLayer> modal_;
    GenericWindow* lastAdded_ = nullptr;
};

class WindowLayerMediator : public Mediator<WindowLayer> {
public:
    using Mediator::Mediator;
    void start() override;

private:
    void open(const WindowInfo& info);
    void open(const std::shared_ptr<GenericWindow>& window, bool customPosition);
    void close(const std::shared_ptr<GenericWindow>& window);
    void hideModalLayerIfUnused();
    void askTopWindowToClose();
    void showLeaveGamePrompt();

    std::weak_ptr<GenericWindow> leaveGamePrompt_;
    std::weak_ptr<velum::DisplayObject> meant_;  // by the touch beside the windows
};

// Asks whether the player wants to leave.
namespace LeaveGameWindowEvent {
inline constexpr EventType<> SHOW{"showLeaveGameWindow"};
}
