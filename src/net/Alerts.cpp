#include "net/Alerts.h"

#include <utility>

#include "base/PText.h"
#include "base/i18n.h"
#include "platform/Device.h"
#include "services/ApplicationUtil.h"
#include "services/Constants.h"
#include "services/StartUpEvents.h"

void Alerts::ask(const platform::Alert& alert, std::function<void(int button)> then) {
    // What follows the first bad news mostly comes from it, and says less.
    if (std::exchange(isOpen_, true)) return;
    // The game may have started again behind the alert. Then there is nothing left to do.
    platform::showAlert(alert, [this, run = std::weak_ptr(run_), then = std::move(then)](int button) {
        if (run.expired()) return;
        isOpen_ = false;
        then(button);
    });
}

void Alerts::show(std::string_view titleKey, std::string_view messageKey, std::string_view buttonKey) {
    ask({i18n(titleKey), i18n(messageKey), {i18n(buttonKey)}},
        [this](int) { bus->dispatch(ApplicationEvent::RESTART); });
}

void Alerts::disconnected() {
    if (platform::device::isNetworkReachable())
        show("ui.prompt.disconnected.header", "ui.prompt.disconnected.desc", "ui.prompt.disconnected.reload");
    else
        show("ui.prompt.nonetwork.header", "ui.prompt.nonetwork.desc", "ui.prompt.disconnected.retry");
}

void Alerts::reload() {
    if (platform::device::isNetworkReachable())
        show("ui.native.attention.title", "ui.native.attention.desc", "ui.native.reload");
    else
        show("ui.prompt.nonetwork.header", "ui.prompt.nonetwork.desc", "ui.native.reload");
}

void Alerts::loginRefused() {
    const bool isKnown = theTexts().hasKey("ui.error.950");
    show("ui.native.attention.title", isKnown ? "ui.error.950" : "ui.error.default", "ui.native.reload");
}

void Alerts::chooseAccount(const std::string& first, const std::string& second,
                           std::function<void(int)> then) {
    ask({"MERGE USERS", "Select Game ID", {first, second}}, std::move(then));
}

void Alerts::merged() {
    show("ui.native.mergesuccess.title", "ui.native.mergesuccess.desc", "ui.native.reload");
}

void Alerts::accountLocked(std::function<void()> tryAgain) {
    ask({i18n("ui.keyring.title"), i18n("ui.keyring.desc"), {i18n("ui.keyring.retry")}},
        [tryAgain = std::move(tryAgain)](int) { tryAgain(); });
}

void Alerts::maintenance() {
    ask({i18n("ui.native.maintenance.title"),
         i18n("ui.native.maintenance.desc"),
         {i18n("ui.redirect.url.forum"), i18n("ui.native.reload")}},
        [this](int button) {
            if (button == 1) return bus->dispatch(ApplicationEvent::RESTART);
            ApplicationUtil::openGamePage();
            bus->dispatch(ApplicationEvent::EXIT);
        });
}

void Alerts::updateRequired() {
    ask({i18n("ui.native.update.title"), i18n("ui.native.update.desc"), {i18n("ui.native.update.action")}},
        [this](int) {
            if (!theConstants().APP_URL_ANDROID.empty())
                platform::device::openUrl(theConstants().APP_URL_ANDROID);
            bus->dispatch(ApplicationEvent::EXIT);
        });
}
