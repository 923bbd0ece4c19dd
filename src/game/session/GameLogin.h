#pragma once

#include "context/Command.h"
#include "wire/Messages.h"

// The connections to the two servers, from the web login on.
namespace ClientEvent {
inline constexpr EventType<> CONNECT_TO_GAME_SERVER{"client:connectToGameServer"};
inline constexpr EventType<> CONNECT_TO_CHAT_SERVER{"client:connectToChatServer"};
}  // namespace ClientEvent

// Connects to the last of the ports that are still to be tried.
class ConnectToGameServerCommand : public PCommand {
public:
    using PCommand::PCommand;
    void execute();
};
class ConnectToChatServerCommand : public PCommand {
public:
    using PCommand::PCommand;
    void execute();
};

// Says who plays, on both connections, and deals with their loss.
class ServerLogin : public Service {
public:
    using Service::Service;
    void start() override;

private:
    void logIn();
    void reportDevice();
    void logInToChat();
    void connectionLost();

    Connections connections_;
    Connections lateDevice_;  // until its id comes
};

class HandleServerAuthResponseMessageCommand : public PCommand {
public:
    using PCommand::PCommand;
    void execute(const wire::ServerAuthResponseMessage& answer);
};

// What the scene works with on this machine: pictures, a renderer, the player's fingers.
class SceneMachine : public Service {
public:
    using Service::Service;
    void start() override;
    void newScene();

private:
    void measureScreen();

    std::shared_ptr<class SceneTouches> touches_;
    Connections connections_;
};
