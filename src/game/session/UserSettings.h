#pragma once

#include <string>

#include "context/Command.h"
#include "state/UserInfo.h"

class CoreManager;
class GameSoundManager;
class UserIdentificationManager;
class WebApi;

// The player's switches and the client's own marks, which the web server keeps for all devices of the
// account.
std::string settingsToText(const Settings& settings);
Settings settingsFromText(const std::string& text);

namespace WebUserSettingsEvent {
inline constexpr EventType<> USER_SETTINGS_UPDATED{"web:userSettingsUpdated"};  // they have to be uploaded
}
namespace ApplyUserSettingsEvent {
inline constexpr EventType<> APPLY{"applyUserSettings"};  // they have to be heard
}

class ApplyUserSettingsCommand : public PCommand {
public:
    using PCommand::PCommand;
    void execute();

private:
    Needs<CoreManager> scene{this};
    Needs<GameSoundManager> sounds{this};
    Needs<UserInfo> user{this};
};

// Uploads whole settings, one after the other: answers of parallel requests could leave the older ones
// behind.
class SettingsUpload : public Service {
public:
    using Service::Service;
    void start() override;

private:
    void upload();

    bool isUnderWay_ = false, isOld_ = false;
    Connections connections_;
    Needs<EventBus> bus{this};
    Needs<UserIdentificationManager> account{this};
    Needs<UserInfo> user{this};
    Needs<WebApi> web{this};
};
