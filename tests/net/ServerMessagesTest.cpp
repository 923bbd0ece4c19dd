/*
 * Hands ready-made envelopes to the two connections with deliver() and checks which handlers hear
 * of them. The fixture's handlers each append a word to `handled`, so number and order of the
 * calls are compared at once. deliver() is done when it returns, so the loop need not turn for it.
 * The last test alone connects to sockets, to compare the bytes that go out.
 */
#include "net/ServerMessages.h"

#include <gmock/gmock.h>

#include "net/Server.h"
#include "wire/BattleMessages.h"
#include "wire/BuildingMessages.h"
#include "wire/ChatMessages.h"
#include "wire/CommonRecords.h"
#include "wire/DeviceMessages.h"
#include "wire/Envelope.h"
#include "wire/LoginMessages.h"
#include "wire/MessageTypes.h"
#include "wire/RankingMessages.h"
#include "wire/UserSnapshot.h"

using testing::ElementsAre;
using wire::MessageTypes;

namespace {

class ServerMessagesTest : public testing::Test {
protected:
    ServerMessagesTest() {
        messages.on<wire::StarAmountChangedEventNotification>([this](auto&) { handled.push_back("stars"); });
        messages.on<wire::HardCurrencyAmountChangedEventNotification>(
            [this](auto&) { handled.push_back("gems"); });
        messages.on<wire::TitleUpEventNotification>([this](auto&) { handled.push_back("title"); });
        messages.on<wire::StartBattleResponseMessage>([this](auto&) { handled.push_back("start"); });
    }

    // Must stand before the three references, which are taken from it: members are initialised in
    // the order of their declaration.
    Context context;
    ServerMessages& messages = context.get<ServerMessages>();
    GameServerConnection& game = context.get<GameServerConnection>();
    ChatServerConnection& chat = context.get<ChatServerConnection>();
    std::vector<std::string> handled;
};

// By default the data is there but empty, which reads as a message without fields. An empty
// Optional leaves the data out altogether, and that is treated differently: see
// dropWhatMakesNoSense.
Bytes envelope(MessageTypes type, wire::Optional<Bytes> data = Bytes{}) {
    wire::GenericMessage made;
    made.type = type;
    made.data = data;
    return wire::encode(made);
}

}  // namespace

TEST_F(ServerMessagesTest, reachTheirHandlersWhereTheyAreOfUse) {
    const auto stars = envelope(MessageTypes::TYPE_STAR_AMOUNT_CHANGED_EVENT_NOTIFICATION);
    const auto gems = envelope(MessageTypes::TYPE_HARD_CURRENCY_CHANGED_EVENT_NOTIFICATION);
    const auto title = envelope(MessageTypes::TYPE_TITLE_UP_EVENT_NOTIFICATION);
    const auto deliverAll = [&] {
        handled.clear();
        game.deliver(stars);
        game.deliver(gems);
        chat.deliver(title);  // it does not matter on which line something comes
        return handled;
    };
    EXPECT_THAT(deliverAll(), ElementsAre("gems", "title")) << "before there is a city";
    messages.scene = [] { return ServerMessages::Scene::other; };
    EXPECT_THAT(deliverAll(), ElementsAre("gems", "title")) << "in a battle";
    messages.scene = [] { return ServerMessages::Scene::homeCity; };
    EXPECT_THAT(deliverAll(), ElementsAre("stars", "gems", "title"));
}

// A second one would tear down the scene in which the first one stands.
TEST_F(ServerMessagesTest, bringACityOnlyToWhoAsksForIt) {
    messages.on<wire::UserStatusResponseMessage>([this](auto&) { handled.push_back("city"); });
    const auto city = envelope(MessageTypes::TYPE_STATUS_RESPONSE_MSG);
    // Nobody has asked yet, so this one is dropped. The request then lets a single city through,
    // and the second of the next two is dropped again. The line is not connected here; the request
    // counts all the same.
    game.deliver(city);
    EXPECT_THAT(handled, ElementsAre());
    messages.send(wire::UserStatusMessage{.id = 1});
    game.deliver(city);
    game.deliver(city);
    EXPECT_THAT(handled, ElementsAre("city"));
}

TEST_F(ServerMessagesTest, tellOfARefusalThatNobodyTakesIn) {
    messages.scene = [] { return ServerMessages::Scene::homeCity; };
    messages.ignore<wire::MoveBuildingResponseMessage>();
    std::vector<int> told;
    bool canTryAgain = false;
    EventBus& bus = context.get<EventBus>();
    bus.listen(ResultCodeHandleEvent::HANDLE_RESULT_CODE,
               [&](const ResultCodeHandleEvent& event) { told.push_back(event.resultCode); });
    bus.listen(RefusalEvent::REFUSED, [&](const RefusalEvent& refusal) {
        canTryAgain = refusal.isOf<wire::UpgradeBuildingResponseMessage>();
    });
    // Tag 8 is field 1 as a varint, so this says result code 100. Empty data carries no code and
    // counts as granted.
    const Bytes no{8, 100};
    game.deliver(envelope(MessageTypes::TYPE_UPGRADE_BUILDING_RESPONSE_MSG));
    game.deliver(envelope(MessageTypes::TYPE_MOVE_BUILDING_RESPONSE_MSG, no));
    EXPECT_THAT(told, ElementsAre()) << "one is granted, the other ignored";
    game.deliver(envelope(MessageTypes::TYPE_UPGRADE_BUILDING_RESPONSE_MSG, no));
    EXPECT_THAT(told, ElementsAre(100));
    EXPECT_TRUE(canTryAgain);
}

TEST_F(ServerMessagesTest, dropWhatMakesNoSense) {
    messages.scene = [] { return ServerMessages::Scene::other; };
    const auto type = MessageTypes::TYPE_START_BATTLE_RESPONSE_MSG;
    game.deliver(envelope(MessageTypes{9999}));
    game.deliver(envelope(MessageTypes::TYPE_WEB_AUTH_RESPONSE_MSG));
    game.deliver(envelope(type, wire::Optional<Bytes>{}));  // else it would read as a success
    // A tag without its value: the envelope is whole, but the message in it breaks off. In the
    // next delivery the envelope itself does.
    game.deliver(envelope(type, Bytes{8}));
    game.deliver(Bytes{8});
    EXPECT_THAT(handled, ElementsAre());
    game.deliver(envelope(type));
    EXPECT_THAT(handled, ElementsAre("start"));
}

TEST_F(ServerMessagesTest, goOutInTheirEnvelopes) {
    Server gameServer, chatServer;
    game.connect("127.0.0.1", gameServer.port());
    chat.connect("127.0.0.1", chatServer.port());
    ASSERT_TRUE(turnUntil([&] { return game.isConnected() && chat.isConnected(); }));
    gameServer.accept();
    chatServer.accept();

    wire::UpgradeBuildingMessage upgrade{.instanceId = 7, .byHardCurrency = {}, .hireWorker = {}};
    upgrade.topOffResources = upgrade.finishOngoingJob = false;
    messages.send(upgrade);
    // The first 10 is the length of the rest. Then come the type (8, 16) and the data (18, 6): 8,
    // 7 is the instanceId, and 32, 0 and 40, 0 are the two flags, written although they are false.
    // The two empty optionals leave no bytes.
    EXPECT_EQ(gameServer.receive(11), (Bytes{10, 8, 16, 18, 6, 8, 7, 32, 0, 40, 0}));
    wire::SendChat line;
    line.chatMessage = "a";
    messages.sendToChat(line);
    // No length goes ahead on this line. The type is the varint A3 1F: 35 + (31 << 7) = 4003.
    EXPECT_EQ(chatServer.receive(8), (Bytes{8, 0xA3, 0x1F, 18, 3, 10, 1, 'a'}));

    EXPECT_THROW(messages.send(wire::ParcelPosition{}), Error) << "it only travels inside others";
    EXPECT_THROW(messages.send(wire::LikeUsMessage{}), Error) << "it goes to the web API";
}
