#pragma once

#include <string>

#include "context/Mediator.h"
#include "game/account/SignIns.h"
#include "ui/UIComponentFactory.h"

class UserIdentificationManager;

// For the makers of the game, in English only: who is signed in on this device, and whom the account knows.

// One platform's button. It signs in, or out if somebody is signed in.
class SocialAccountPanel : public MPSprite {
public:
    explicit SocialAccountPanel(SignIns::Platform shown) : platform(shown) {}
    void update(bool isSignedIn);

    const SignIns::Platform platform;
    Signal<bool> tapped;  // true: to sign in

private:
    std::shared_ptr<MPButton> button_;
};
class SocialAccountPanelMediator : public Mediator<SocialAccountPanel> {
public:
    using Mediator::Mediator;
    void start() override;

private:
    Needs<SignIns> signIns{this};
};

class SettingsDebugPanel : public MPSprite {
public:
    explicit SettingsDebugPanel(double width);

    void updateStatusTextField(const std::string& text);
    void updateSessionTextField(const std::string& text);
    void updateProfilePanels(bool googleSupported, bool facebookSupported);

protected:
    void drawLayout() override;

private:
    double width_;
    std::shared_ptr<MPTextField> status_, session_;
    std::vector<std::shared_ptr<SocialAccountPanel>> panels_;
};
class SettingsDebugPanelMediator : public Mediator<SettingsDebugPanel> {
public:
    using Mediator::Mediator;
    void start() override;

private:
    void showStatus();
    void showSession();

    Needs<SignIns> signIns{this};
    Needs<UserIdentificationManager> account{this};
};
