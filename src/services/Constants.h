#pragma once

#include <cstdint>
#include <filesystem>
#include <span>
#include <string>
#include <string_view>

// The settings of this program, and the few facts about the player that outlive a restart: UserInfo, which
// has all others, begins anew with each login.
struct Constants {
    // Stands for the server of the own folder, wherever that is open: who plays alone has changed nothing.
    static constexpr std::string_view ownServer = "http://127.0.0.1:7420/api";
    // Where that one keeps the cities. As long as it is open, the file "port" there says where.
    static std::filesystem::path ownServerFolder();

    // --- Settings. Their defaults and meanings stand in the one table of Constants.cpp. A player changes
    // them with `--set NAME=value`, the environment variable VARN_NAME or the file settings.json. None of the
    // defaults is a secret: whoever has the program can read them all.
    std::string WEB_API_END_POINT_URL;
    std::string LOG_SHIPPING_URL;
    std::string TOLM_API_URL;
    std::string FACEBOOK_APP_PAGE_ID;
    std::string APP_URL_ANDROID;
    std::string DEVELOPERS;
    std::string ADMIN_KEY;
    // Of the services that phones have.
    std::string FACEBOOK_APP_ID;
    std::string GOOGLE_DEVELOPER_CONSOLE_PROJECT_ID;
    std::string APP_ID_IOS;
    std::string APP_ID_ANDROID;
    std::string ADX_URLSCHEME;
    std::string ADX_CLIENTID;
    std::string CHARTBOOST_ANDROID_APP_ID;
    std::string CHARTBOOST_ANDROID_APP_SIGNATURE;
    std::string IN_APP_BILLING_KEY_ANDROID;
    std::string AD_UNIT_ID_1;
    std::string AD_UNIT_ID_2;
    // Of the cipher on both lines. The servers have them the other way round.
    std::string CIPHER_ENCODING_KEY;
    std::string CIPHER_DECODING_KEY;

    // --- What this build is to the servers.
    struct BuildFlag {
        std::string_view name;
        bool isOn;
    };
    static constexpr BuildFlag buildFlags[] = {{"DEBUG", false},   {"RELEASE", true},  {"VALIDATOR", false},
                                               {"IOS", false},     {"ANDROID", true},  {"EMULATOR", false},
                                               {"DESKTOP", false}, {"SERVDEV", false}, {"SERVPROD", true}};

    // --- The player of this run.
    std::string playerId;
    std::string playerName;
    std::string chatHost;  // empty: there is no chat
    std::int32_t chatPort = 0;

    bool isDeveloperDevice(std::string_view deviceId) const;  // in any case

    struct Setting {
        std::string_view name;
        std::string Constants::*value;
        std::string_view otherwise;
        std::string_view meaning;
    };
    static std::span<const Setting> settings();
    // Reads all of them again.
    void load();
};

// Those of this process.
Constants& theConstants();
