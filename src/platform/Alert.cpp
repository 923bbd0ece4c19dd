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

void showAlert(const Alert& alert, std::function<void(int button)> pressed) {
    open = std::make_unique<AlertWindow>(alert, std::move(pressed));
}

std::optional<Alert> shownAlert() {
    if (!open) return {};
    return open->alert();
}

void pressAlertButton(int button) {
    if (!open || button < 0 || button >= static_cast<int>(open->alert().buttons.size())) return;
    const std::unique_ptr<AlertWindow> answered = std::move(open);
    if (answered->pressed())
        theLoop().post([pressed = std::move(answered->pressed()), button] { pressed(button); });
}

}  // namespace platform
