#pragma once

#include <string>

// Lets one play without a server elsewhere: starts varn-server in the background if the game is set to an
// address on this machine and nobody answers there. It ends with the game, however that ends.
class LocalServer {
public:
    explicit LocalServer(const std::string& url);
    LocalServer(const LocalServer&) = delete;
    LocalServer& operator=(const LocalServer&) = delete;
    ~LocalServer();

    bool isRunning() const { return process_ > 0; }

private:
    int process_ = 0;
};
