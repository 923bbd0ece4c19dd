#include "game/session/SettingsWindow.h"

#include "base/i18n.h"
#include "game/session/ContactSupportWindow.h"
#include "game/session/UserSettings.h"
#include "services/ApplicationUtil.h"
#include "services/AssetRepository.h"
#include "state/StateEvents.h"

namespace {
using namespace UIComponentFactory;
const MPTextFormat& plainText(double size, velum::TextAlign align = velum::TextAlign::left) {
    return getPaperTextFormat(size, align, TextFormats::COLOR_DARK_GREY);
}
}  // namespace

std::shared_ptr<MPToggleSwitch> SettingsWindow::addRow(double y, const std::string& iconAssetId,
                                                       const std::string& text) {
    constexpr double iconX = 40, labelX = 96, switchX = 250, rowHeight = 40;
    auto icon = frame_->addChild(getDisplayObject(iconAssetId));
    icon->setPosition(iconX, y);
    auto label = createAndAddTextField(*frame_, 140, plainText(24), text);
    label->setPosition(labelX, y + 7);
    auto toggle = createAndAddToggleSwitch(*frame_);
    toggle->setName(iconAssetId);
    toggle->setX(switchX);
    toggle->setY(y + (rowHeight - toggle->height()) / 2);
    return toggle;
}

void SettingsWindow::initLayout() {
    GenericWindow::initLayout();
    setHeader(i18n("ui.window.settings.header"));
    frame_ = add<FrameView>(372, 142, i18n("ui.window.settings.sound"));
    music_ = addRow(28, "Music", i18n("ui.window.settings.music"));
    sound_ = addRow(82, "Sound", i18n("ui.window.settings.sfx"));
    gameId_ = createAndAddTextField(*this, 250, plainText(16));
    version_ = createAndAddTextField(*this, 100, plainText(16, velum::TextAlign::right),
                                     "v" + std::string(ApplicationUtil::getVersionLabel()));
    const auto addButton = [this](double width, const char* textKey) {
        return createAndAddButton<LargeButton>(
            *this, {.width = width, .color = Colors::green, .label = i18n(textKey)});
    };
    forum_ = addButton(200, "ui.redirect.url.forum");
    forum_->setVisible(ApplicationUtil::hasGamePage());
    contact_ = addButton(220, "ui.window.settings.contactus");
    validateLayout();
}

void SettingsWindow::drawLayout() {
    GenericWindow::drawLayout();
    constexpr double margin = 24;
    const double buttonsY = windowHeightDp() - contact_->height() / 2, footer = buttonsY - 26;
    frame_->setPosition((windowWidthDp() - 372) / 2, 80);
    gameId_->setPosition(margin, footer);
    version_->setPosition(windowWidthDp() - margin - 100, footer);
    constexpr double gap = 20;
    const double forumWidth = forum_->isVisible() ? forum_->width() + gap : 0;
    const double left = (windowWidthDp() - forumWidth - contact_->width()) / 2;
    forum_->setPosition(left, buttonsY);
    contact_->setPosition(left + forumWidth, buttonsY);
}

void SettingsWindowMediator::start() {
    GenericWindowMediator::start();
    Settings& settings = user->userSettings;
    const auto& profile = account->gameProfile();
    view.updateGameId(profile ? profile->gameId : "");

    const auto bind = [&](MPToggleSwitch& toggle, bool& setting) {
        toggle.setSelectedSilently(setting);
        listen(toggle.changed, [this, &toggle, &setting] {
            setting = toggle.isSelected();
            dispatch(ApplyUserSettingsEvent::APPLY);
            dispatch(WebUserSettingsEvent::USER_SETTINGS_UPDATED);
        });
    };
    bind(view.musicSwitch(), settings.musicEnabled);
    bind(view.soundSwitch(), settings.soundEnabled);

    listen(view.forumButton().triggered, [this] {
        dispatch(ModelUpdateEvent::REDIRECT_FACEBOOK_APP_PAGE);
        dispatch(WindowCloseEvent::CLOSE_ALL);
    });
    listen(view.contactButton().triggered, [this] { showWindow<ContactSupportWindowParams>(*bus); });
}
