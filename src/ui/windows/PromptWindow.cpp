/*
 * Shows a question with a row of answers and sends the event of the answer that is tapped. The
 * factories at the end put text and finished buttons into the params; the window lays them out,
 * and the mediator listens to the same buttons. The prompt also closes on any of its closing
 * events, or once matters() turns false.
 */
#include "ui/windows/PromptWindow.h"

#include <algorithm>

#include "base/Numbers.h"
#include "base/i18n.h"
#include "services/StartUpEvents.h"
#include "state/StateEvents.h"
#include "ui/Layout.h"

namespace Prompt = Layout::Prompt;

std::shared_ptr<velum::DisplayObject> GenericPromptWindow::createBackground() {
    return std::make_shared<WindowBackground>(windowWidthDp(), windowHeightDp(),
                                              windowHeightDp() - Prompt::fieldY - Prompt::footer,
                                              Prompt::fieldY);
}

void GenericPromptWindow::initLayout() {
    GenericWindow::initLayout();
    const auto format = [](double size) -> const MPTextFormat& {
        return getPaperTextFormat(size, velum::TextAlign::center, TextFormats::COLOR_DARK_GREY);
    };
    description_ = UIComponentFactory::createAndAddTextField(*this, windowWidthDp() - 2 * Prompt::margin,
                                                             format(Prompt::text), prompt_->descriptionText);
    description_->setWordWrap(true);
    // The buttons were made with the params, not here, so two windows built from the same params
    // would share them.
    for (const PromptAction& action : actions()) addChild(action.button);
    // A long question takes smaller letters.
    for (double size = Prompt::text;
         size > Prompt::leastText && description_->height() > fieldBottom() - Prompt::textY;)
        description_->setFormat(format(--size));
    validateLayout();
}

MPButton* GenericPromptWindow::agreeingButton() const {
    const auto leadsOn = [](const PromptAction& action) { return !action.event.name().empty(); };
    // Two answers with events leave open which one is meant, so there is none to agree with. A
    // single one that spends gems is refused below, which is why a gemPrompt() never has an
    // agreeing button.
    if (std::ranges::count_if(actions(), leadsOn) != 1) return nullptr;
    const auto yes = std::ranges::find_if(actions(), leadsOn);
    return yes->spendsGems ? nullptr : yes->button.get();
}

double GenericPromptWindow::buttonHeight() const {
    // The first button stands for the whole row, so the answers should be equally high.
    return actions().empty() ? 0 : actions().front().button->height();
}
// Of what the buttons leave of the field.
double GenericPromptWindow::fieldBottom() const {
    // The buttons straddle the window's lower edge, and only their upper half takes room inside.
    // In a window 300 high, a button of 60 and a footer of 20 give 300 - max(20, 30) = 270.
    return windowHeightDp() - std::max(Prompt::footer, buttonHeight() / 2);
}

void GenericPromptWindow::drawLayout() {
    GenericWindow::drawLayout();
    description_->setPosition(Prompt::margin, Prompt::textY);
    // Needed before the next line: size() is unsigned, and 0 - 1 would wrap to a huge number of
    // gaps.
    if (actions().empty()) return;
    double row = buttonGap() * static_cast<double>(actions().size() - 1);
    for (const PromptAction& action : actions()) row += action.button->width();
    // Two buttons of 100 with a gap of 20 make a row of 220. In a window of 400 they start at 90
    // and 210.
    double x = half(windowWidthDp() - row);
    const double y = windowHeightDp() - buttonHeight() / 2;
    for (const PromptAction& action : actions()) {
        action.button->setPosition(x, y);
        x += action.button->width() + buttonGap();
    }
}

void GenericPromptWindowMediator::start() {
    GenericWindowMediator::start();
    const auto lookAgain = [this] {
        if (!view.matters()) closeWindow();
    };
    listen(GameTickEvent::TICK, lookAgain);
    // Works begin and end.
    for (const EventType<>& news :
         {ModelUpdateEvent::BUILDING_UPGRADE_JOBS_UPDATED, ModelUpdateEvent::BUILDING_TYPES_UPDATED,
          ModelUpdateEvent::STAT_UPGRADE_JOBS_UPDATED, ModelUpdateEvent::UNIT_UPGRADE_JOBS_UPDATED})
        listen(news, lookAgain);
    for (const EventType<>& type : view.eventTypes()) listen(type, [this] { closeWindow(); });
    // The lambda keeps a reference into the actions of the params. The window holds those params
    // as const for its whole life, so the vector must not be replaced or copied on the way here.
    for (const PromptAction& action : view.actions())
        listen(action.button->triggered, [this, &action] {
            // The answer is sent before closing is asked for. With autoClose off the prompt stays
            // and can send it again.
            bus->dispatch(action.event);
            if (action.autoClose) closeWindow();
        });
}

std::shared_ptr<LargeButton> makePromptButton(const std::string& label, std::uint32_t color,
                                              const std::string& iconAssetId) {
    return UIComponentFactory::createButton<LargeButton>(
        {.width = Prompt::buttonWidth, .color = color, .label = label, .iconAssetId = iconAssetId});
}

PromptAction gemAnswer(int gems, const PreparedEvent& agreed) {
    return {.button = makePromptButton(std::to_string(gems), UIComponentFactory::Colors::green, "MFDiamond"),
            .event = agreed,
            .spendsGems = true};
}

std::shared_ptr<const GenericPromptWindowParams> gemPrompt(const std::string& question, int gems,
                                                           const PreparedEvent& agreed,
                                                           std::function<bool()> matters) {
    // The one answer is the payment: there is no cancel button, and these params switch the close
    // button off. Price and event are fixed here and do not follow later changes.
    auto params = std::make_shared<GenericPromptWindowParams>(Prompt::width, Prompt::height, question,
                                                              std::vector{gemAnswer(gems, agreed)});
    params->matters = std::move(matters);
    return params;
}

std::shared_ptr<const GenericPromptWindowParams> leaveGamePrompt() {
    using namespace UIComponentFactory;
    return std::make_shared<GenericPromptWindowParams>(
        Prompt::width, Prompt::height, i18n("core.window.leavegame.desc"),
        std::vector<PromptAction>{
            {makePromptButton(i18n("ui.common.cancel"))},
            {makePromptButton(i18n("ui.common.ok"), Colors::red), ApplicationEvent::EXIT}});
}
