#pragma once

#include <optional>
#include <string>

#include "platform/Process.h"

// Lets one play without a server elsewhere: starts varn-server in the background, for the cities in this
// player's folder. It ends with the game, however that ends, or with the last other game that uses it.
//
// If the game is set to an address on this machine, whoever answers there is the server that the player
// wants, and the only one: in its place, one of their own would show an empty city. Without a setting it is
// only the one of the own folder: another player's at the same machine is left alone, and the own one takes
// other ports.
class LocalServer {
public:
    explicit LocalServer(const std::string& url);  // does nothing yet
    LocalServer(const LocalServer&) = delete;
    LocalServer& operator=(const LocalServer&) = delete;
    ~LocalServer();

    // Starts it if there is none, and says whether it can answer by now, or never will. Asked in each frame
    // before a run, it brings back a server that has ended, and keeps nobody waiting.
    bool open();

    // As soon as it is open: where, or why it could not be started. Empty if all is well.
    const std::string& url() const { return url_; }
    const std::string& trouble() const { return trouble_; }

private:
    bool isRunning();
    bool holdFolder();
    void start();
    void hear();

    std::string url_;
    int port_ = 0;  // 0: the game plays elsewhere
    bool isChosen_ = false, isGuest_ = false;
    int process_ = 0;
    int ear_ = -1;  // there it tells how its start went
    std::optional<platform::DoorPlate> plate_;
    std::string trouble_;
};
