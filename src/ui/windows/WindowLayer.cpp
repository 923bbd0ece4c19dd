/*
 * Stacks windows above one another and slides them in and out. The order of the children is the
 * order on screen: the last is the topmost window, and the modal layer is moved to lie just under
 * it. The mediator turns events into open() and close(). A closing window remains a child until
 * its tween ends, so topWindow() can return one that topOpenWindow() passes over.
 */
#include "ui/windows/WindowLayer.h"

#include "base/Numbers.h"
#include "base/i18n.h"
#include "platform/Loop.h"
#include "state/StateEvents.h"
#include "ui/Layout.h"
#include "ui/StageCover.h"
#include "ui/windows/PromptWindow.h"
#include "velum/Velum.h"

using velum::theJuggler;

namespace {

constexpr double slide = Layout::Window::slide, slideSeconds = 0.3;

}  // namespace

ModalLayer::ModalLayer(double alpha) {
    // The alpha belongs to the cover, not to the layer. The mediator can thus fade the layer
    // between 0 and 1 while the cover keeps its own strength.
    add<StageCover>()->setAlpha(alpha);
}

WindowLayer::WindowLayer() {
    // This child is never removed, which is why hasWindows() asks for more than one child.
    modal_ = add<ModalLayer>();
    modal_->setVisible(false);
}

GenericWindow* WindowLayer::topWindow() const {
    return hasWindows() ? dynamic_cast<GenericWindow*>(&childAt(numChildren() - 1)) : nullptr;
}

GenericWindow* WindowLayer::topOpenWindow() const {
    for (int i = numChildren() - 1; i >= 0; --i)
        if (auto* window = dynamic_cast<GenericWindow*>(&childAt(i)); window && !window->isClosing())
            return window;
    return nullptr;
}

void WindowLayer::addWindow(const std::shared_ptr<GenericWindow>& window, bool customPosition) {
    // Set before addChild(), during which the window is built, so code that runs then already
    // finds it as the last added.
    lastAdded_ = window.get();
    addChild(window);
    if (!customPosition) {
        const velum::Stage& stage = velum::theVelum().stage();
        window->setPosition(half(stage.stageWidth() - window->windowWidthDp()),
                            half(stage.stageHeight() - window->windowHeightDp()));
    }
    updateVisibilities();
}
void WindowLayer::removeWindow(GenericWindow& window) {
    lastAdded_ = nullptr;
    removeChild(window, true);
    updateVisibilities();
}
void WindowLayer::removeAllWindows() {
    lastAdded_ = nullptr;
    // Goes through a copy, because removeChild() changes the list of children during the loop.
    for (const auto& child : std::vector(children()))
        if (dynamic_cast<GenericWindow*>(child.get())) removeChild(*child, true);
    modal_->setVisible(false);
}
void WindowLayer::placeModalLayer() {
    // With the layer, A and B as children the index is 1, which gives A, layer, B. With the layer
    // alone, max(-1, 0) keeps it at 0.
    setChildIndex(*modal_, std::max(numChildren() - 2, 0));
}

// They keep their place to the middle of the stage, also those that chose it themselves.
void WindowLayer::onStageResized(Size before) {
    for (const auto& child : children())
        if (child != modal_)
            child->setPosition(child->x() + half(stage()->stageWidth() - before.width),
                               child->y() + half(stage()->stageHeight() - before.height));
}

void WindowLayer::updateVisibilities() {
    // Goes from the top down. If B in the stack A, B, C has showWindowsUnder off, C and B are
    // visible and A is hidden. A closing window still counts until it is removed.
    bool visible = true;
    for (int i = numChildren() - 1; i >= 0; --i) {
        auto* window = dynamic_cast<GenericWindow*>(&childAt(i));
        if (!window) continue;
        window->setVisible(visible);
        visible = visible && window->windowParams()->showWindowsUnder;
    }
}

void WindowLayerMediator::start() {
    listen(WindowEvent::SHOW, [this](const WindowInfo& info) { open(info); });
    listen(WindowEvent::CLOSE_TOP_WINDOW, [this] {
        // If the top window is already closing, close() returns early, so a repeated request does
        // not reach the window under it.
        if (GenericWindow* top = view.topWindow())
            close(std::static_pointer_cast<GenericWindow>(top->shared_from_this()));
    });
    listen(WindowCloseEvent::CLOSE, [this](const WindowCloseEvent& event) { close(event.window.lock()); });
    listen(WindowCloseEvent::CLOSE_ALL, [this] { view.removeAllWindows(); });
    listen(ActivateScreenEvent::ACTIVATE, [this] { view.modalLayer().setVisible(false); });
    listen(LeaveGameWindowEvent::SHOW, [this] { showLeaveGamePrompt(); });
    // A tap beside a window is meant for the one that was on top when it began.
    listen(view.modalLayer().touched(), [this](const velum::TouchEvent& event) {
        if (event.first().phase != velum::TouchPhase::began) return;
        GenericWindow* top = view.topWindow();
        meant_ = top ? top->weak_from_this() : std::weak_ptr<velum::DisplayObject>{};
    });
    listen(view.modalLayer().tapped, [this] {
        // Nothing happens if another window came on top, or the meant one began to close, between
        // touch and tap.
        if (const auto meant = meant_.lock(); meant && meant.get() == view.topOpenWindow())
            askTopWindowToClose();
    });
    listen(WindowEvent::ASK_TOP_WINDOW_TO_CLOSE, [this] { askTopWindowToClose(); });
}

void WindowLayerMediator::askTopWindowToClose() {
    GenericWindow* top = view.topOpenWindow();
    // This only asks: the window's own mediator answers NOTIFY_CLOSING with CLOSE, and that leads
    // to close(). A window with modalLayerEnabled off ignores both the tap beside it and the
    // request by event.
    if (top && top->windowParams()->modalLayerEnabled)
        dispatch(WindowCloseEvent::NOTIFY_CLOSING,
                 {std::static_pointer_cast<GenericWindow>(top->shared_from_this())});
}

void WindowLayerMediator::open(const WindowInfo& info) {
    open(info.params->makeWindow(), info.customPosition);
}

void WindowLayerMediator::open(const std::shared_ptr<GenericWindow>& window, bool customPosition) {
    // It is built on its way to the stage. One that fails would stay there half built and take every tap.
    bool isBuilt = false;
    platform::theLoop().guarded([&] {
        view.addWindow(window, customPosition);
        isBuilt = true;
    });
    // The flag is set only when addWindow() has returned, so false means that the building broke
    // off.
    if (!isBuilt) {
        view.removeWindow(*window);
        return dispatch(UINotificationEvent::SHOW_WARNING, {i18n("ui.error.default")});
    }

    // Read after addWindow() has placed the window. With a rest at 100 and a slide of 20 it moves
    // from 120 to 100, and on closing from 100 to 80.
    const double restingY = window->y();
    window->setY(restingY + slide);
    window->setAlpha(0);
    theJuggler()
        .tween(window, slideSeconds)
        .y(restingY)
        .alpha(1)
        .ease(velum::easeIn)
        .onEnd(connections_, [this, opened = window.get()] {
            if (opened->stage()) dispatch(ModelUpdateEvent::SHOW_WINDOW_TWEEN_COMPLETED);
        });

    ModalLayer& modal = view.modalLayer();
    // A fade-out from an earlier close() may still be running and would pull the alpha back to 0.
    theJuggler().removeTweens(modal);
    modal.setAlpha(0);
    theJuggler().tween(modal, slideSeconds).alpha(1).ease(velum::easeIn);
    modal.setVisible(true);
    view.placeModalLayer();
    dispatch(ModalEvent::MODAL_SHOWN);
}

void WindowLayerMediator::close(const std::shared_ptr<GenericWindow>& window) {
    // Covers an expired pointer and a window that has already been removed. All that is left to do
    // then is to look after the modal layer.
    if (!window || window->parent() != &view) return hideModalLayerIfUnused();
    if (window->isClosing()) return;
    // Must come before the next check, so that topOpenWindow() no longer counts this window. The
    // darkening fades only if no other window stays open.
    window->beginToClose();
    if (!view.topOpenWindow()) {
        theJuggler().removeTweens(view.modalLayer());
        theJuggler().tween(view.modalLayer(), slideSeconds).alpha(0).ease(velum::easeOut);
    }
    theJuggler()
        .tween(window, slideSeconds)
        .alpha(0)
        .y(window->y() - slide)
        .ease(velum::easeOut)
        .onEnd(connections_, [this, gone = window.get()] {
            // The window can be taken away during the tween, by CLOSE_ALL for example, and must
            // not be removed twice.
            if (gone->parent() != &view) return;
            view.removeWindow(*gone);
            // Removal can leave the modal layer as the last child, above the next window. Moving
            // it down makes that window topWindow() again.
            view.placeModalLayer();
            hideModalLayerIfUnused();
        });
}

void WindowLayerMediator::hideModalLayerIfUnused() {
    if (view.hasWindows()) return;
    view.modalLayer().setVisible(false);
    dispatch(ModalEvent::MODAL_HIDDEN);
}

// The newest one counts, however often it is asked for.
void WindowLayerMediator::showLeaveGamePrompt() {
    // The old prompt goes at once, without a tween, even if it was already closing. The parent is
    // compared because the weak pointer may still reach a prompt that has left this layer.
    if (const auto open = leaveGamePrompt_.lock(); open && open->parent() == &view) view.removeWindow(*open);
    const auto prompt = leaveGamePrompt()->makeWindow();
    leaveGamePrompt_ = prompt;
    open(prompt, false);
}
