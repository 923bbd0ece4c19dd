#pragma once

#include "game/phone/PaymentsManager.h"
#include "ui/windows/GenericWindow.h"

class PaymentsWindow;
struct PaymentsWindowParams : WindowParamsOf<PaymentsWindow, PaymentsWindowParams> {
    PaymentsWindowParams() : WindowParamsOf(600, 450) {}
};

// The gem packs of the store, a button for each that has a price. Nothing opens it.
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
