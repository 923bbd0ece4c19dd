#pragma once

#include <string>

// Lets one play without a server elsewhere: starts varn-server in the background if the game is set to an
// address on this machine and nobody answers there. It ends with the game, however that ends, or with the
// last other game that uses it.
class LocalServer {
public:
    explicit LocalServer(const std::string& url);  // does nothing yet
    LocalServer(const LocalServer&) = delete;
    LocalServer& operator=(const LocalServer&) = delete;
    ~LocalServer();

    // If nobody answers. Asked again before each login, it brings back a server that has ended.
    void start();
    // Returns when it can answer, or will never do so.
    void awaitStart();

private:
    int port_ = 0;
    int process_ = 0;
};
