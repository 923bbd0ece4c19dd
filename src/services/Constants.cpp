#include "services/Constants.h"

#include "base/Languages.h"
#include "platform/Files.h"

std::span<const Constants::Setting> Constants::settings() {
    static constexpr Setting all[] = {
        {"WEB_API_END_POINT_URL", &Constants::WEB_API_END_POINT_URL, ownServer,
         "where the player logs in; a local address is served by varn-server"},
        {"LOG_SHIPPING_URL", &Constants::LOG_SHIPPING_URL, "", "where log lines are sent; empty: nowhere"},
        {"TOLM_API_URL", &Constants::TOLM_API_URL, "", "where usage events are sent; empty: nowhere"},
        {"FACEBOOK_APP_PAGE_ID", &Constants::FACEBOOK_APP_PAGE_ID, "",
         "the game's page in the social network"},
        {"APP_URL_ANDROID", &Constants::APP_URL_ANDROID, "",
         "where newer versions of the game are found, and where it can be rated"},
        {"DEVELOPERS", &Constants::DEVELOPERS, "",
         "advertising ids of devices that choose their player at the start, with blanks between them"},
        {"ADMIN_KEY", &Constants::ADMIN_KEY, "123",
         "code of the key that gives such a device its tools in the city; 123 is F12"},
    };
    return all;
}

std::filesystem::path Constants::ownServerFolder() {
    return platform::storageFolder().path() / "server";
}

void Constants::load() {
    for (const Setting& setting : settings())
        this->*setting.value = platform::setting(setting.name, setting.otherwise);
}

bool Constants::isDeveloperDevice(std::string_view deviceId) const {
    if (deviceId.empty()) return false;
    const std::string all = " " + Languages::ENGLISH.toLowerCase(DEVELOPERS) + " ";
    return all.find(" " + Languages::ENGLISH.toLowerCase(deviceId) + " ") != all.npos;
}

Constants& theConstants() {
    static Constants constants = [] {
        Constants made;
        made.load();
        return made;
    }();
    return constants;
}
