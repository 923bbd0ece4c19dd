#pragma once

#include "game/phone/PaymentsManager.h"
#include "ui/windows/PromptWindow.h"

class PaymentsWindow;
struct PaymentsWindowParams : WindowParamsOf<PaymentsWindow, PaymentsWindowParams> {
    PaymentsWindowParams() : WindowParamsOf(600, 450) {}
};

// "You don't have enough gems for that", and the way to the gem packs. Who lacks gems gets only a warning, so
// nothing shows it.
std::shared_ptr<const GenericPromptWindowParams> notEnoughHardCurrencyPrompt();

// The gem packs of the store, a button for each that has a price. Only that prompt opens it.
class PaymentsWindow : public GenericWindow {
public:
    using GenericWindow::GenericWindow;

    void update(const std::vector<MPProduct>& products);
    Signal<std::string> productChosen;  // its id

protected:
    void initLayout() override;
    void drawLayout() override;

private:
    std::vector<std::shared_ptr<MPButton>> buttons_;
};

class PaymentsWindowMediator : public GenericWindowMediator<PaymentsWindow> {
public:
    using GenericWindowMediator::GenericWindowMediator;
    void start() override;

private:
    Needs<PaymentsManager> payments{this};
};
