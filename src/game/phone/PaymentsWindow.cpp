#include "game/phone/PaymentsWindow.h"

#include "base/Numbers.h"

using namespace UIComponentFactory;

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
