#include "ui/windows/PromptWindow.h"

#include "base/Numbers.h"
#include "base/i18n.h"
#include "services/StartUpEvents.h"

std::shared_ptr<velum::DisplayObject> GenericPromptWindow::createBackground() {
    return std::make_shared<WindowBackground>(windowWidthDp(), windowHeightDp(), windowHeightDp() - 26, 12);
}

void GenericPromptWindow::initLayout() {
    GenericWindow::initLayout();
    description_ = UIComponentFactory::createAndAddTextField(
        *this, windowWidthDp() - 40, getTextFormat(26, velum::TextAlign::center, 0x404040, TextFormats::NO_FILTER),
        prompt_->descriptionText);
    description_->setWordWrap(true);
    for (const PromptAction& action : actions()) addChild(action.button);
    validateLayout();
}

void GenericPromptWindow::drawLayout() {
    GenericWindow::drawLayout();
    description_->setPosition(20, 50);
    if (actions().empty()) return;
    double row = buttonGap() * static_cast<double>(actions().size() - 1);
    for (const PromptAction& action : actions()) row += action.button->width();
    double x = half(windowWidthDp() - row);
    const double y = windowHeightDp() - actions().front().button->height() / 2;
    for (const PromptAction& action : actions()) {
        action.button->setPosition(x, y);
        x += action.button->width() + buttonGap();
    }
}

void GenericPromptWindowMediator::start() {
    GenericWindowMediator::start();
    for (const EventType<>& type : view.eventTypes()) listen(type, [this] { closeWindow(); });
    for (const PromptAction& action : view.actions())
        listen(action.button->triggered, [this, &action] {
            bus->dispatch(action.event);
            if (action.autoClose) closeWindow();
        });
}

std::shared_ptr<LargeButton> makePromptButton(const std::string& label, std::uint32_t color, const std::string& iconAssetId) {
    return UIComponentFactory::createButton<LargeButton>({.width = 200, .color = color, .label = label, .iconAssetId = iconAssetId});
}

std::shared_ptr<const GenericPromptWindowParams> leaveGamePrompt() {
    using namespace UIComponentFactory;
    return std::make_shared<GenericPromptWindowParams>(
        600, 180, i18n("core.window.leavegame.desc"),
        std::vector<PromptAction>{{makePromptButton(i18n("ui.common.cancel"))},
                                  {makePromptButton(i18n("ui.common.ok"), Colors::red), ApplicationEvent::EXIT}});
}
