#include "game/phone/PaymentsWindow.h"

#include "base/Numbers.h"
#include "base/i18n.h"

using namespace UIComponentFactory;

std::shared_ptr<const GenericPromptWindowParams> notEnoughHardCurrencyPrompt() {
    const PreparedEvent showPacks(WindowEvent::SHOW, {std::make_shared<PaymentsWindowParams>()});
    return std::make_shared<GenericPromptWindowParams>(
        Layout::Prompt::width, Layout::Prompt::height, i18n("ui.window.notenoughhardcurrency.desc"),
        std::vector<PromptAction>{
            {makePromptButton(i18n("ui.window.notenoughhardcurrency.shop")), showPacks}});
}

void PaymentsWindow::initLayout() {
    GenericWindow::initLayout();
    setHeader("ADD HARD CURRENCY");
    validateLayout();
}

void PaymentsWindow::update(const std::vector<MPProduct>& products) {
    for (const auto& button : std::exchange(buttons_, {})) removeChild(*button, true);
    for (const MPProduct& pack : products) {
        if (!pack.product) continue;
        const std::string label = pack.product->title + " - " + pack.product->price;
        buttons_.push_back(
            createAndAddButton<MediumButton>(*this, {.width = 450, .color = Colors::green, .label = label}));
        buttons_.back()->triggered.add([this, id = pack.id] { productChosen.dispatch(id); });
    }
    validateLayout();
}

void PaymentsWindow::drawLayout() {
    GenericWindow::drawLayout();
    double y = 90;
    for (const auto& button : buttons_) {
        button->setPosition(half(windowWidthDp() - button->width()), y);
        y += button->height() + 12;
    }
}

void PaymentsWindowMediator::start() {
    GenericWindowMediator::start();
    view.update(payments->products());
    listen(view.productChosen, [this](const std::string& id) { payments->purchase(id); });
}
