/*
 * Holds the table of settings and fills the one Constants object of the process from it. Each row
 * ties a name to a member, a default and a meaning, and load walks the rows, so a member without a
 * row is not read. The first call of theConstants creates the object and loads it before anyone
 * sees it.
 */
#include "services/Constants.h"

#include "base/Languages.h"
#include "base/Text.h"
#include "platform/Files.h"

std::span<const Constants::Setting> Constants::settings() {
    // The table is static because the span returned below only points to it.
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
        {"FACEBOOK_APP_ID", &Constants::FACEBOOK_APP_ID, "", "the game's id in the social network"},
        {"GOOGLE_DEVELOPER_CONSOLE_PROJECT_ID", &Constants::GOOGLE_DEVELOPER_CONSOLE_PROJECT_ID, "",
         "the project that sends notices to phones"},
        {"APP_ID_IOS", &Constants::APP_ID_IOS, "", "the game's id in the store for iOS"},
        {"APP_ID_ANDROID", &Constants::APP_ID_ANDROID, "", "the game's id in the store for Android"},
        {"ADX_URLSCHEME", &Constants::ADX_URLSCHEME, "", "the install tracker's URL scheme"},
        {"ADX_CLIENTID", &Constants::ADX_CLIENTID, "", "the install tracker's id for the game's makers"},
        {"CHARTBOOST_ANDROID_APP_ID", &Constants::CHARTBOOST_ANDROID_APP_ID, "",
         "the game's id at the ad service"},
        {"CHARTBOOST_ANDROID_APP_SIGNATURE", &Constants::CHARTBOOST_ANDROID_APP_SIGNATURE, "",
         "the game's signature there"},
        {"IN_APP_BILLING_KEY_ANDROID", &Constants::IN_APP_BILLING_KEY_ANDROID, "",
         "the public key with which the store for Android signs purchases"},
        {"AD_UNIT_ID_1", &Constants::AD_UNIT_ID_1, "",
         "the first of two ad units, through which a phone's advertising id is found"},
        {"AD_UNIT_ID_2", &Constants::AD_UNIT_ID_2, "", "the second one"},
        {"CIPHER_ENCODING_KEY", &Constants::CIPHER_ENCODING_KEY, "",
         "scrambles what goes to the game and chat servers, if the other key is there, too"},
        {"CIPHER_DECODING_KEY", &Constants::CIPHER_DECODING_KEY, "", "the same for what comes from them"},
    };
    return all;
}

std::filesystem::path Constants::ownServerFolder() {
    return platform::storageFolder().path() / "server";
}

void Constants::load() {
    // The pointer to member picks the string this row belongs to. Blanks around a value are cut
    // off, and the player's fields, which have no row, keep what they hold when load is called
    // again.
    for (const Setting& setting : settings())
        this->*setting.value = trim(platform::setting(setting.name, setting.otherwise));
}

bool Constants::isDeveloperDevice(std::string_view deviceId) const {
    // With no developers set, the padded list below is two blanks, and so is a padded empty id:
    // without this line a device without an id would match.
    if (deviceId.empty()) return false;
    // Blanks around both the list and the id make sure that only whole ids match. From "AB-1 cd-2"
    // comes " ab-1 cd-2 ", in which " ab-1 " is found but " ab " is not. Both sides are lowered by
    // the rules of the same language, so they stay comparable.
    const std::string all = " " + Languages::ENGLISH.toLowerCase(DEVELOPERS) + " ";
    return all.find(" " + Languages::ENGLISH.toLowerCase(deviceId) + " ") != all.npos;
}

Constants& theConstants() {
    // Built on the first call, even if several threads make it at once; the later ones get the
    // same object.
    static Constants constants = [] {
        Constants made;
        made.load();
        return made;
    }();
    return constants;
}
