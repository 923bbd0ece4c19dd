/*
 * Shows the account's identities next to the device's sessions, with a button for each supported
 * platform among Google and Facebook. A tap travels from the button through the panel's signal to
 * its mediator, which dispatches the sign-in or sign-out event. The session event that follows
 * redraws both the button and the device's text. Each mediator draws once by itself at its start
 * and after that on events.
 */
#include "game/account/SocialAccountPanels.h"

#include "base/Numbers.h"
#include "game/session/UserIdentificationManager.h"

using namespace UIComponentFactory;
using Platform = SignIns::Platform;

namespace {

struct Wording {
    const char *signIn, *signOut;
    EventType<> signInEvent, signOutEvent, sessionUpdated;
};
// Any platform but Facebook gets Google's wording, so a panel for Game Center would need an entry
// of its own. The entries are static because the mediator's listener keeps a reference to one.
const Wording& wordingOf(Platform platform) {
    static const Wording facebook{"FB LOG IN", "FB LOG OUT", FacebookManagerEvent::LOG_IN,
                                  FacebookManagerEvent::LOG_OUT, FacebookManagerEvent::SESSION_UPDATED};
    static const Wording google{"G+ SIGN IN", "G+ SIGN OUT", GoogleManagerEvent::SIGN_IN,
                                GoogleManagerEvent::SIGN_OUT, GoogleManagerEvent::SESSION_UPDATED};
    return platform == Platform::facebook ? facebook : google;
}

// Of the account or of the device, as `idOn` tells.
template <class IdOn>
std::string identities(const std::string& heading, const std::optional<GameProfile>& account, IdOn idOn) {
    // With no profile and only Google known as "12", the lines after the heading are GAME ID:
    // NULL, GC: NULL, G+: 12 and FB: NULL.
    std::string text = heading + "\n\nGAME ID: " + (account ? account->gameId : "NULL");
    for (const auto& [tag, platform] :
         {std::pair{"GC", Platform::gameCenter}, std::pair{"G+", Platform::googlePlayGames},
          std::pair{"FB", Platform::facebook}}) {
        // Both callers' lambdas return by value. Binding the result to a const reference keeps it
        // alive to the end of the loop's pass.
        const SignIns::Session& known = idOn(platform);
        text += std::string("\n") + tag + ": " + (known ? known->id : "NULL");
    }
    return text;
}

}  // namespace

void SocialAccountPanel::update(bool isSignedIn) {
    const Wording& wording = wordingOf(platform);
    // The button is replaced rather than relabelled. On the first call there is none to remove.
    if (button_) removeChild(*button_, true);
    button_ = createAndAddButton<MediumButton>(
        *this, {.width = 150, .color = Colors::blue, .label = isSignedIn ? wording.signOut : wording.signIn});
    // The state is captured by value, so a tap asks for the opposite of what this button's label
    // was made for: the LOG OUT button sends false.
    button_->triggered.add([this, isSignedIn] { tapped.dispatch(!isSignedIn); });
    validateLayout();
}

void SocialAccountPanelMediator::start() {
    const auto show = [this] { view.update(signIns->session(view.platform).has_value()); };
    // Without this first call the panel would have no button until a session event arrives.
    show();
    const Wording& wording = wordingOf(view.platform);
    listen(wording.sessionUpdated, show);
    listen(view.tapped, [this, &wording](bool wantsIn) {
        dispatch(wantsIn ? wording.signInEvent : wording.signOutEvent);
    });
}

// --- SettingsDebugPanel

SettingsDebugPanel::SettingsDebugPanel(double width) : width_(width) {
    const auto addText = [this] {
        // At a width of 700 each column has 350 and its text 290, which leaves 30 on either side.
        auto text = createAndAddTextField(*this, half(width_) - 60,
                                          getPaperTextFormat(16, velum::TextAlign::left, Colors::label));
        text->setWordWrap(true);
        return text;
    };
    status_ = addText();
    session_ = addText();
    // Both fields must exist by now, since drawLayout reads the heights of both.
    validateLayout();
}

void SettingsDebugPanel::updateStatusTextField(const std::string& text) {
    status_->setText(text);
    // A text that wraps differently changes its height, and the buttons have to move with it.
    validateLayout();
}
void SettingsDebugPanel::updateSessionTextField(const std::string& text) {
    session_->setText(text);
    validateLayout();
}
void SettingsDebugPanel::updateProfilePanels(bool googleSupported, bool facebookSupported) {
    // The exchange empties panels_ before the first panel is removed, so a repeated call starts
    // from an empty list.
    for (const auto& panel : std::exchange(panels_, {})) removeChild(*panel, true);
    if (googleSupported) panels_.push_back(add<SocialAccountPanel>(Platform::googlePlayGames));
    if (facebookSupported) panels_.push_back(add<SocialAccountPanel>(Platform::facebook));
    validateLayout();
}

// A column for each text, and the buttons below them.
void SettingsDebugPanel::drawLayout() {
    constexpr double margin = 30;
    status_->setPosition(margin, 0);
    session_->setPosition(half(width_) + margin, 0);
    double x = margin;
    for (const auto& panel : panels_) {
        // The buttons go below the taller text: with heights of 120 and 160 both are at 180. At a
        // width of 700 they start at 30 and 380, in line with the texts. A single panel takes the
        // left column, whichever platform it is.
        panel->setPosition(x, std::max(status_->height(), session_->height()) + 20);
        x += half(width_);
    }
}

void SettingsDebugPanelMediator::start() {
    const auto isSupported = [](Platform platform) {
        return platform::device::services().isSupported(platform);
    };
    view.updateProfilePanels(isSupported(Platform::googlePlayGames), isSupported(Platform::facebook));
    // The first showing comes from the state as it is now; the events below only tell of later
    // changes.
    showStatus();
    showSession();
    for (const EventType<>& news : {FacebookManagerEvent::STATUS_UPDATED, GoogleManagerEvent::STATUS_UPDATED,
                                    GameCenterManagerEvent::STATUS_UPDATED})
        listen(news, [this] { showStatus(); });
    for (const EventType<>& news :
         {FacebookManagerEvent::SESSION_UPDATED, GoogleManagerEvent::SESSION_UPDATED,
          GameCenterManagerEvent::SESSION_UPDATED})
        listen(news, [this] { showSession(); });
}

void SettingsDebugPanelMediator::showStatus() {
    view.updateStatusTextField(identities("ON RECORD", account->gameProfile(),
                                          [&](Platform platform) { return account->linked(platform); }));
}
void SettingsDebugPanelMediator::showSession() {
    // The game id is the account's here too; only the platform lines come from the device.
    view.updateSessionTextField(identities("ON THIS DEVICE", account->gameProfile(),
                                           [&](Platform platform) { return signIns->session(platform); }));
}
