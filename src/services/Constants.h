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
