#pragma once

#include "game/session/UserIdentificationManager.h"
#include "ui/windows/GenericWindow.h"

struct UserInfo;

class SettingsWindow;
struct SettingsWindowParams : WindowParamsOf<SettingsWindow, SettingsWindowParams> {
    SettingsWindowParams() : WindowParamsOf(616, 330) {}
};

// The switches for music and effects, the ways to the makers of the game, the player's id and the version.
class SettingsWindow : public GenericWindow {
public:
    using GenericWindow::GenericWindow;

    MPToggleSwitch& musicSwitch() const { return *music_; }
    MPToggleSwitch& soundSwitch() const { return *sound_; }
    MPButton& contactButton() const { return *contact_; }
    MPButton& forumButton() const { return *forum_; }  // only shown if the game has a page
    void updateGameId(const std::string& id) { gameId_->setText("ID: " + id); }

protected:
    void initLayout() override;
    void drawLayout() override;

private:
    std::shared_ptr<MPToggleSwitch> addRow(double y, const std::string& iconAssetId, const std::string& text);

    std::shared_ptr<FrameView> frame_;
    std::shared_ptr<MPToggleSwitch> music_, sound_;
    std::shared_ptr<MPTextField> gameId_, version_;
    std::shared_ptr<MPButton> forum_, contact_;
};

class SettingsWindowMediator : public GenericWindowMediator<SettingsWindow> {
public:
    using GenericWindowMediator::GenericWindowMediator;
    void start() override;

private:
    Needs<UserIdentificationManager> account{this};
    Needs<UserInfo> user{this};
};
