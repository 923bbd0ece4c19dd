#include "game/session/GameLogin.h"

#include <gmock/gmock.h>

#include "game/session/GameTickTimer.h"
#include "game/session/UserIdentificationManager.h"
#include "net/Server.h"
#include "net/ServerConnection.h"
#include "platform/Alert.h"
#include "platform/DeadPort.h"
#include "services/DocumentConfiguration.h"
#include "services/Environment.h"
#include "services/Kept.h"
#include "state/GlobalInfo.h"

using testing::AllOf, testing::HasSubstr, testing::Not;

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
    GameTickTimer& clock = context.get<GameTickTimer>();
    clock.configure(0);
    clock.start();
    const GameServerConnection& line = context.get<GameServerConnection>();

    Server server;
    const DeadPort dead;
    const std::string open = std::to_string(server.port()), closed = std::to_string(dead.number());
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
    EXPECT_TRUE(clock.isRunning()) << "until the player starts again";
    platform::pressAlertButton(0);
}

TEST(DisconnectionReason, isUnknownForAllOtherNumbers) {
    using enum DisconnectionReasonType;
    const std::pair<int, DisconnectionReasonType> cases[] = {
        {-2, UNKNOWN_REASON}, {-1, INVALID}, {2, MULTIPLE_SESSION}, {3, INVALID_COMBAT}, {4, UNKNOWN_REASON}};
    for (const auto& [id, reason] : cases) EXPECT_EQ(determineDisconnectionReason(id), reason) << id;
}

// The id may come after the login has gone out without it.
TEST(GameLogin, namesTheDeviceAsSoonAsItIsKnown) {
    const Kept kept;
    Context context;
    context.get<CommandMap>().map<ConnectToGameServerCommand>(ClientEvent::CONNECT_TO_GAME_SERVER);
    context.get<ServerLogin>();
    context.get<UserIdentificationManager>().setGameProfile(GameProfile{"7", "token"});
    Server server;
    context.get<DocumentConfiguration>().setParameter(DocumentConfiguration::SERVER_URL, "127.0.0.1");
    context.get<DocumentConfiguration>().setParameter(DocumentConfiguration::SERVER_PORT,
                                                      std::to_string(server.port()));
    context.get<EventBus>().dispatch(ClientEvent::CONNECT_TO_GAME_SERVER);
    ASSERT_TRUE(turnUntil([&] { return context.get<GameServerConnection>().isConnected(); }));
    server.accept();
    const auto heard = [&] {
        EXPECT_TRUE(turnUntil([&] { return server.waiting() > 0; }));
        const Bytes bytes = server.receive(server.waiting());
        return std::string(bytes.begin(), bytes.end());
    };
    EXPECT_THAT(heard(), AllOf(HasSubstr("token"), Not(HasSubstr("late id"))));
    theEnvironment().setDeviceId("late id");
    EXPECT_THAT(heard(), HasSubstr("late id"));
}
