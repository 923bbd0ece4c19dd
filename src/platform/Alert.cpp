/*
 * Holds the one open alert; its presence is what "open" means, and replacing it destroys the older
 * window with its callback.
 */
#include "platform/Alert.h"

#include "platform/AlertWindow.h"
#include "platform/Loop.h"

namespace platform {

namespace {

std::unique_ptr<AlertWindow> open;

}  // namespace

AlertWindow* openAlert() {
    return open.get();
}

void showAlert(const Alert& alert, const Owner& owner, std::function<void(int button)> pressed) {
    open = std::make_unique<AlertWindow>(alert, OwnedCall<int>(owner, std::move(pressed)));
}

std::optional<Alert> shownAlert() {
    if (!open) return {};
    return open->alert();
}

void pressAlertButton(int button) {
    if (!open || button < 0 || button >= static_cast<int>(open->alert().buttons.size())) return;
    // The alert is closed before its callback is posted, so the callback can show another one
    // without losing it.
    const std::unique_ptr<AlertWindow> answered = std::move(open);
    theLoop().post([pressed = answered->pressed(), button] { pressed(button); });
}

}  // namespace platform
