#pragma once

#include "ui/windows/GenericWindow.h"

class UserManager;
struct UserInfo;

class HeroRestWindow;
struct HeroRestWindowParams : WindowParamsOf<HeroRestWindow, HeroRestWindowParams> {};

// How long the hero still has to rest, and a way to end that for gems. Nothing opens it.
class HeroRestWindow : public GenericWindow {
public:
    using GenericWindow::GenericWindow;
    void updateRestDurations(double remainingMilliseconds);
    MPButton& restWithHardCurrencyButton() const { return *button_; }

protected:
    void initLayout() override;
    void drawLayout() override;

private:
    std::shared_ptr<MPTextField> rest_, status_;
    std::shared_ptr<MPButton> button_;
};

class HeroRestWindowMediator : public GenericWindowMediator<HeroRestWindow> {
public:
    using GenericWindowMediator::GenericWindowMediator;
    void start() override;

private:
    Needs<UserInfo> user{this};
    Needs<UserManager> players{this};
};
