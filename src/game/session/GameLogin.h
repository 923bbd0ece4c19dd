#pragma once

#include "context/Command.h"
#include "wire/LoginMessages.h"

struct GlobalInfo;
struct UserInfo;
class Alerts;
class ChatServerConnection;
class CombatantSpriteView;
class CoreManager;
class DocumentConfiguration;
class GameRootHolder;
class GameServerConnection;
class GameTickTimer;
class SceneMachine;
class SceneTouches;
class ServerMessages;
class UserIdentificationManager;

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

private:
    Needs<DocumentConfiguration> configuration{this};
    Needs<GameServerConnection> game{this};
};
class ConnectToChatServerCommand : public PCommand {
public:
    using PCommand::PCommand;
    void execute();

private:
    Needs<ChatServerConnection> chat{this};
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
    Needs<EventBus> bus{this};
    Needs<GlobalInfo> global{this};
    Needs<DocumentConfiguration> configuration{this};
    Needs<UserIdentificationManager> account{this};
    Needs<GameServerConnection> game{this};
    Needs<ChatServerConnection> chat{this};
    Needs<ServerMessages> server{this};
    Needs<Alerts> alerts{this};
};

class HandleServerAuthResponseMessageCommand : public PCommand {
public:
    using PCommand::PCommand;
    void execute(const wire::ServerAuthResponseMessage& answer);

private:
    Needs<GlobalInfo> global{this};
    Needs<UserInfo> user{this};
    Needs<UserIdentificationManager> account{this};
    Needs<ServerMessages> server{this};
    Needs<GameTickTimer> ticks{this};
    Needs<SceneMachine> machine{this};
    Needs<CoreManager> scene{this};
    Needs<Alerts> alerts{this};
};

// What the scene works with on this machine: pictures, a renderer, the player's fingers.
class SceneMachine : public Service {
public:
    using Service::Service;
    void start() override;
    void newScene();

private:
    void measureScreen();
    void showFighters(bool shows);

    std::shared_ptr<SceneTouches> touches_;
    std::shared_ptr<CombatantSpriteView> fighters_;
    Connections connections_;
    Needs<GameRootHolder> root{this};
};
