#include "game/session/GameLogin.h"

#include <gtest/gtest.h>

#include "net/Server.h"
#include "net/ServerConnection.h"
#include "platform/Alert.h"
#include "services/DocumentConfiguration.h"
#include "state/GlobalInfo.h"

// A login knows a list of ports, and the last one comes first. The player is only told once all have failed,
// or when a line breaks that had brought the answer.
TEST(GameLogin, triesAllPortsBeforeItTroublesThePlayer) {
    Context context;
    const auto connect = [&](const std::string& ports) {
        DocumentConfiguration& configuration = context.get<DocumentConfiguration>();
        configuration.setParameter(DocumentConfiguration::SERVER_URL, "127.0.0.1");
        configuration.setParameter(DocumentConfiguration::SERVER_PORT, ports);
        context.get<EventBus>().dispatch(ClientEvent::CONNECT_TO_GAME_SERVER);
    };
    const auto isTold = [] { return platform::shownAlert().has_value(); };
    context.get<CommandMap>().map<ConnectToGameServerCommand>(ClientEvent::CONNECT_TO_GAME_SERVER);
    context.get<ServerLogin>();
    const GameServerConnection& line = context.get<GameServerConnection>();

    Server server;
    const std::string open = std::to_string(server.port()), closed = std::to_string(Server().port());
    connect(open + "," + closed + "," + closed);
    EXPECT_TRUE(turnUntil([&] { return line.isConnected() || isTold(); }));
    EXPECT_FALSE(isTold());

    server.accept();
    server.vanish();
    EXPECT_TRUE(turnUntil(isTold)) << "no port is left";
    platform::pressAlertButton(0);

    context.get<GlobalInfo>().authResponseReceived = true;
    connect(open + "," + closed);
    EXPECT_TRUE(turnUntil(isTold)) << "there has been an answer before";
    EXPECT_FALSE(line.isConnected());
    platform::pressAlertButton(0);
}
