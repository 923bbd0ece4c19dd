#pragma once

#include "ui/windows/GenericWindow.h"

class RateBoxManager;

class RateUsWindow;
struct RateUsWindowParams : WindowParamsOf<RateUsWindow, RateUsWindowParams> {
    RateUsWindowParams() : WindowParamsOf(680, 250) {}
};

// Asks for a word in the app store. RateBoxManager knows when.
class RateUsWindow : public GenericWindow {
public:
    using GenericWindow::GenericWindow;

    MPButton& rateButton() const { return *rate_; }
    MPButton& laterButton() const { return *later_; }
    MPButton& neverButton() const { return *never_; }

protected:
    void initLayout() override;
    void drawLayout() override;

private:
    std::shared_ptr<MPTextField> description_;
    std::shared_ptr<MPButton> rate_, later_, never_;
};

class RateUsWindowMediator : public GenericWindowMediator<RateUsWindow> {
public:
    using GenericWindowMediator::GenericWindowMediator;
    void start() override;

private:
    Needs<RateBoxManager> rating{this};
};
