#include "game/session/UserSettings.h"

#include <utility>

#include "base/Base64.h"
#include "base/JsonRead.h"
#include "base/Log.h"
#include "city/CoreManager.h"
#include "game/session/UserIdentificationManager.h"
#include "net/WebApi.h"
#include "services/EncryptedLocalStoreUtil.h"
#include "services/GameSoundManager.h"

namespace {

// What is missing is off. So a new switch has to mean something that is off until the player wants it.
constexpr std::pair<const char*, bool Settings::*> switches[] = {{"sound", &Settings::soundEnabled},
                                                                 {"music", &Settings::musicEnabled}};

}  // namespace

std::string settingsToText(const Settings& settings) {
    Json json{{"misc", toBase64(wire::encode(settings.clientMiscData))}};
    for (const auto& [name, isOn] : switches) json[name] = settings.*isOn;
    return json.dump();
}

Settings settingsFromText(const std::string& text) {
    Settings settings;
    if (text.empty()) return settings;
    const Json json = Json::parse(text, nullptr, false);
    if (!json.is_object()) {
        log(LoggerContexts::GAME, "The stored settings cannot be read");
        return settings;
    }
    for (const auto& [name, isOn] : switches) settings.*isOn = jsonIsTrue(json, name);
    try {
        // Into a fresh record: what the bytes lack stays as it is there, and what this client does not know
        // is kept.
        wire::decode(fromBase64(json.value("misc", "")), settings.clientMiscData);
    } catch (const std::exception& error) {
        log(LoggerContexts::GAME, std::string("The client's own marks cannot be read: ") + error.what());
        settings.clientMiscData = Settings().clientMiscData;
    }
    return settings;
}

void ApplyUserSettingsCommand::execute() {
    const Settings& settings = user->userSettings;
    sounds->muteMusic(!settings.musicEnabled);
    sounds->muteSFX(!settings.soundEnabled);
    scene->toggleSound(settings.soundEnabled);
    EncryptedLocalStoreUtil::setLocalDataSoon(
        {{std::string(ConfigFileNameUtil::KEY_MUSIC_ENABLED), settings.musicEnabled}});
}

void SettingsUpload::start() {
    connections_ += bus->listen(WebUserSettingsEvent::USER_SETTINGS_UPDATED, [this] {
        if (isUnderWay_)
            isOld_ = true;
        else
            upload();
    });
}

void SettingsUpload::upload() {
    wire::SetClientSettingsMessage message;
    if (!account->sign(message)) return;
    message.settings = settingsToText(user->userSettings);
    isUnderWay_ = true;
    isOld_ = false;
    web->post<wire::SetClientSettingsResponseMessage>(message, [this](const auto*) {
        isUnderWay_ = false;
        if (isOld_) upload();
    });
}
