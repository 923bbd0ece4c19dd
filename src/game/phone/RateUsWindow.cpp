#include "game/phone/RateUsWindow.h"

#include "base/Numbers.h"
#include "base/i18n.h"
#include "game/phone/RateBoxManager.h"

using namespace UIComponentFactory;

void RateUsWindow::initLayout() {
    GenericWindow::initLayout();
    setHeader(i18n("ui.rateus.header"));
    description_ = createAndAddTextField(
        *this, windowWidthDp() - 2 * Layout::Prompt::margin,
        getPaperTextFormat(Layout::Prompt::text, velum::TextAlign::center, TextFormats::COLOR_DARK_GREY),
        i18n("ui.rateus.desc"));
    description_->setWordWrap(true);
    const auto addButton = [this](double width, std::uint32_t color, const char* textKey) {
        return createAndAddButton<LargeButton>(*this,
                                               {.width = width, .color = color, .label = i18n(textKey)});
    };
    rate_ = addButton(200, Colors::green, "ui.rateus.rate");
    later_ = addButton(170, Colors::disabled, "ui.rateus.later");
    never_ = addButton(170, Colors::disabled, "ui.rateus.never");
    validateLayout();
}

void RateUsWindow::drawLayout() {
    GenericWindow::drawLayout();
    constexpr double gap = Layout::Prompt::buttonGap;
    description_->setPosition(Layout::Prompt::margin, half(windowHeightDp() - description_->height()));
    double x = half(windowWidthDp() - rate_->width() - later_->width() - never_->width() - 2 * gap);
    for (const auto& button : {rate_, later_, never_}) {
        button->setPosition(x, windowHeightDp() - half(button->height()));
        x += button->width() + gap;
    }
}

void RateUsWindowMediator::start() {
    GenericWindowMediator::start();
    const auto bind = [this](MPButton& button, auto answer) {
        connections_ += button.triggered.addOnce([this, answer] {
            answer(*rating);
            closeWindow();
        });
    };
    bind(view.rateButton(), [](RateBoxManager& manager) { manager.didRate(); });
    bind(view.laterButton(), [](RateBoxManager&) {});
    bind(view.neverButton(), [](RateBoxManager& manager) { manager.willNeverRate(); });
}
