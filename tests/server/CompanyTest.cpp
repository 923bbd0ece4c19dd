/*
 * Runs a server inside the test process and lets scripted clients talk to it through loopback
 * sockets. An account comes from the web port; its id and token then open the game port for a
 * Citizen, and its id the chat port for a ChatGuest. A client that waits calls the function it was
 * given, which polls the server, so what a test has said is answered while somebody listens. Game
 * time comes from a clock the fixture puts in place before the server starts, whereas patience
 * with slow lines is measured in real time.
 */
#include <gmock/gmock.h>

#include <thread>

#include "SourceFolder.h"
#include "base/Clock.h"
#include "base/Error.h"
#include "data/BuildingTypeInfo.h"
#include "server/Caller.h"
#include "server/Server.h"
#include "wire/BuildingMessages.h"
#include "wire/ChatMessages.h"
#include "wire/ClientSettings.h"
#include "wire/ResultCodes.h"
#include "wire/SupportMessages.h"

using namespace wire;

namespace {

// Several players at one server, which gets its turn whenever one of them waits.
class CompanyTest : public testing::Test {
protected:
    // The tests ask the server for its ports once it is up, since none is fixed here. Tests that
    // need a server of another kind change a copy of these options.
    static Server::Options options() {
        return {.content = sourceFolder() + "/content",
                .accounts = ":memory:",
                .webPort = 0,
                .gamePort = 0,
                .chatPort = 0};
    }
    // A Citizen can be neither copied nor moved, because its Line owns an io_context. The braces
    // build it right in the caller's variable, which requires that its constructor is not
    // explicit.
    Citizen newCitizen() { return {logIn(server.webPort(), turn), turn}; }

    // Whoever can do this is served as ever.
    static void expectToPlayOn(Citizen& citizen) {
        // The column is shared by all citizens and tests and runs 1, 2, 0, 1, so the building goes
        // to x = 13, 14, 12, 13. Two successive calls therefore never name the same place.
        static int column = 0;
        column = (column + 1) % 3;
        citizen.say(
            MoveBuildingMessage{.instanceId = 2, .targetPosition = ParcelPosition{12 + column, 12, {}}});
        // Other messages that come before the answer are passed over, so notifications do not
        // disturb this check.
        const auto answer = citizen.hear<MoveBuildingResponseMessage>();
        EXPECT_EQ(*answer.resultCode, ResultCodes::RESULT_SUCCESS);
        EXPECT_EQ(answer.finalPosition->x, 12 + column);
    }

    struct InUse {
        explicit InUse(DrivenClock& clock) { useClock(&clock); }
        ~InUse() { useClock(nullptr); }
    };
    // The order of these members matters at the end, too: they die in reverse, so the server goes
    // while the clock is still in use, and the clock is taken out of use before it dies itself.
    DrivenClock clock;
    const InUse inUse{clock};  // before the server has seen another one
    Server server{options()};
    // Each Line keeps its own copy of this function, but all copies point to the fixture.
    const Wait turn = [this] { server.poll(); };
};

class ChatGuest : public Caller {
public:
    // Greets at once and does not wait for the answer, so that a test can look at a greeting that
    // is refused or left pending. The name given here is not the one others hear: the tests expect
    // that of the account.
    ChatGuest(int port, const Wait& wait, const std::string& id) : Caller(port, wait, Server::chat) {
        say(ConnectChat{.userId = id, .userName = "Somebody else"});
    }
    ChatGuest(int port, const Wait& wait, std::int64_t id) : ChatGuest(port, wait, std::to_string(id)) {}
    // Passes over a ConnectChatResponse that has not been heard yet.
    std::string hearLine() {
        const auto said = hear<ChatMessageNotification>();
        return *said.userName + ": " + *said.chatMessage;
    }
};

}  // namespace

TEST_F(CompanyTest, buildsItsOwnCitiesAndTalks) {
    Citizen anna = newCitizen(), bert = newCitizen();
    anna.say(ChangeNameMessage{.name = "Anna"});
    // Waiting for the answer makes sure that the new name is in place before the chat is entered.
    anna.hear<ChangeNameResponseMessage>();
    anna.say(ConstructBuildingMessage{.typeId = BuildingTypeInfo::TROOP_ACADEMY,
                                      .position = ParcelPosition{12, -12, {}}});
    // Level 0 announces the start of the work and level 1 its end, which is due once the clock has
    // been moved on.
    EXPECT_EQ(*anna.hear<ConstructionEventNotification>().level, 0);
    clock.advance(60'000);
    EXPECT_EQ(*anna.hear<ConstructionEventNotification>().level, 1);
    // Bert has to ask anew, as his `city` dates from his login, before Anna built anything.
    bert.say(UserStatusMessage{.id = bert.id});
    const auto city = *bert.hear<UserStatusResponseMessage>().snapshot;
    EXPECT_EQ(city.constructions->utilityBuildings.size(), 1u) << "Anna's academy is hers";

    const int chat = server.chatPort();
    ChatGuest first(chat, turn, anna.id), second(chat, turn, bert.id);
    EXPECT_EQ(first.hear<ConnectChatResponse>().resultCode, ResultCodes::RESULT_SUCCESS);
    second.hear<ConnectChatResponse>();
    first.say(SendChat{.chatMessage = "A" + std::string(200, '\n') + "wall"});
    first.say(SendChat{.chatMessage = "  Hello!  "});
    // hearLine takes the very next chat message, so this also shows that the wall of 200 line
    // breaks was not passed on, and that blanks around a text are cut off.
    EXPECT_EQ(first.hearLine(), "Anna: Hello!");
    EXPECT_EQ(second.hearLine(), "Anna: Hello!");
    second.say(SendChat{.chatMessage = "Hi"});
    EXPECT_EQ(first.hearLine(), "Guest: Hi");

    // The second id begins with Anna's real number: reading digits up to the first odd byte would
    // take it for hers.
    for (const std::string& id : {std::string("4711"), std::to_string(anna.id) + "\xFF", std::string()}) {
        ChatGuest nobody(chat, turn, id);
        EXPECT_EQ(nobody.hear<ConnectChatResponse>().resultCode, ResultCodes::NO_SUCH_USER);
        EXPECT_TRUE(nobody.line.isCutOff());
    }

    // Both sit at one machine, but whoever talks keeps the voice.
    ChatGuest thief(chat, turn, anna.id);
    thief.say(SendChat{.chatMessage = "I am Anna"});
    EXPECT_TRUE(thief.line.isCutOff());

    // Who shouts does not silence the others, not even if they come in anew for each shout.
    for (int i = 0; i < 500; ++i) {
        second.say(ConnectChat{.userId = std::to_string(bert.id), .userName = "Bert"});
        second.say(SendChat{.chatMessage = "Me!"});
    }
    second.say(SendChat{.chatMessage = "\xFF"});
    first.say(SendChat{.chatMessage = "Bert?"});
    // Counts whatever comes before Anna's question, so fewer than ten of the 500 shouts may get
    // through. If her question were held back, hear would give up after a minute and throw.
    int shouts = 0;
    while (first.hearLine() != "Anna: Bert?") ++shouts;
    EXPECT_LT(shouts, 10);

    // Nobody has to be silent for an hour because the watch was set back by one.
    DrivenClock corrected(clock.now(), clock.wallTime() - 3'600'000);
    // Only the wall time differs, by an hour in milliseconds; now() goes on from where the other
    // clock stands.
    useClock(&corrected);
    first.say(SendChat{.chatMessage = "Still here"});
    while (first.hearLine() != "Anna: Still here") {
    }
    // `corrected` dies with this test body, but the server lives on until the fixture ends and
    // must not be left with a clock that is gone.
    useClock(&clock);
}

// The first to come with an id gets its voice, here a thief. A second login at the game port makes
// the voice free for the next who comes, so `own` has to connect after `anna` has been built.
TEST_F(CompanyTest, givesEachLoginAVoiceOfItsOwn) {
    const Account account = logIn(server.webPort(), turn);
    Citizen before(account, turn);
    ChatGuest thief(server.chatPort(), turn, account.id);
    EXPECT_EQ(thief.hear<ConnectChatResponse>().resultCode, ResultCodes::RESULT_SUCCESS);

    Citizen anna(account, turn);
    ChatGuest own(server.chatPort(), turn, account.id);
    EXPECT_EQ(own.hear<ConnectChatResponse>().resultCode, ResultCodes::RESULT_SUCCESS);
    EXPECT_TRUE(thief.line.isCutOff());
    own.say(SendChat{.chatMessage = "It's me"});
    EXPECT_EQ(own.hearLine(), "Guest: It's me");
}

// Their old line has died, and nobody has noticed it yet.
TEST_F(CompanyTest, givesBackTheVoiceOfADeadLine) {
    Citizen anna = newCitizen();
    // Held by a pointer so that the test can end this line at a moment of its choice.
    auto before = std::make_unique<ChatGuest>(server.chatPort(), turn, anna.id);
    before->hear<ConnectChatResponse>();
    ChatGuest again(server.chatPort(), turn, anna.id);
    // Silence cannot be awaited with hear, which would wait a minute and throw. So the server gets
    // plenty of turns, and then one look shows whether anything has come.
    for (int i = 0; i < 100; ++i) turn();
    again.line.listen();
    EXPECT_TRUE(again.line.heard.empty()) << "it may be a thief";
    before.reset();
    // This answers the greeting sent before the old line ended; `again` has not repeated it.
    EXPECT_EQ(again.hear<ConnectChatResponse>().resultCode, ResultCodes::RESULT_SUCCESS);
    again.say(SendChat{.chatMessage = "It's me"});
    EXPECT_EQ(again.hearLine(), "Guest: It's me");
}

// Who waits for the others at a certain address of this machine plays there, too.
TEST_F(CompanyTest, isAlwaysOpenAtHome) {
    Server::Options elsewhere = options();
    elsewhere.address = "127.0.0.2";
    std::optional<Server> host;
    for (int i = 0; i < 10 && !host; ++i) {
        try {
            host.emplace(elsewhere);
        } catch (const Error&) {  // somebody else has its port at home
        }
    }
    ASSERT_TRUE(host);
    // Gives turns to the host alone; the fixture's own server has no part in this test.
    const Wait both = [&] { host->poll(); };
    Citizen anna(logIn(host->webPort(), both), both);
    ChatGuest guest(host->chatPort(), both, anna.id);
    EXPECT_EQ(guest.hear<ConnectChatResponse>().resultCode, ResultCodes::RESULT_SUCCESS);
}

TEST_F(CompanyTest, doesNotWaitForTheSilent) {
    Server::Options hasty = options();
    hasty.patience = std::chrono::milliseconds(500);
    Server other(hasty);
    const Wait both = [&] { other.poll(); };
    Citizen anna(logIn(other.webPort(), both), both);
    // Neither line says a word. Anna is silent for as long, but she is logged in and still plays
    // further down.
    for (const int port : {other.gamePort(), other.chatPort()}) EXPECT_TRUE(Line(port, both).isCutOff());

    // Who is refused has time to read the answer.
    Caller thief(other.gamePort(), both);
    const auto start = std::chrono::steady_clock::now();
    thief.say(ServerAuthMessage{.id = anna.id, .gameToken = "not Anna's"});
    EXPECT_EQ(*thief.hear<ServerAuthResponseMessage>().resultCode, ResultCodes::INVALID_GAME_TOKEN);
    EXPECT_TRUE(thief.line.isCutOff());
    // The line has to stay open for a while after the refusal. Half of the patience, 250 ms,
    // leaves room for inexact timing.
    EXPECT_GT(std::chrono::steady_clock::now() - start, hasty.patience / 2);
    expectToPlayOn(anna);

    // Who speaks in the last moment stays, too.
    const Account account = logIn(other.webPort(), both);
    Caller late(other.gamePort(), both);
    // Lets the server take notice of the line first. It gets no turn during the sleep, so at its
    // next one it finds both the patience used up and the login waiting.
    both();
    std::this_thread::sleep_for(hasty.patience);
    late.say(ServerAuthMessage{.id = account.id, .gameToken = account.token, .deviceType = "test"});
    EXPECT_EQ(*late.hear<ServerAuthResponseMessage>().resultCode, ResultCodes::RESULT_SUCCESS);
    late.say(UserStatusMessage{.id = account.id});
    EXPECT_EQ(*late.hear<UserStatusResponseMessage>().resultCode, ResultCodes::RESULT_SUCCESS);
}

TEST_F(CompanyTest, isNotDisturbedByStrangers) {
    Citizen anna = newCitizen();
    const Account berts = logIn(server.webPort(), turn);

    const Bytes login = framed(
        wire::inEnvelope(ServerAuthMessage{.id = anna.id, .gameToken = "not Anna's", .deviceType = "test"}));
    // `isCutOff` set to false claims nothing; the end of the line is awaited only where it is
    // true, and only at the game port.
    struct Stranger {
        const char* what;
        Bytes bytes;
        bool isCutOff;
    };
    // The game port reads a length first, seven bits a byte, lowest first. 'G' is 71, so the
    // browser's other 15 bytes are an unfinished message. FF FF FF FF 07 gives 2^31 - 1, and 80 80
    // 08 gives 8 * 2^14 = 131072. In a row of FF each byte says that another follows. The 03 is a
    // correct length, but what follows is no envelope.
    const Stranger strangers[] = {
        {"a web browser at the wrong door",
         {'G', 'E', 'T', ' ', '/', ' ', 'H', 'T', 'T', 'P', '/', '1', '.', '1', '\r', '\n'},
         false},
        {"an endless number", Bytes(32, 0xFF), true},
        {"a message of two gigabytes", {0xFF, 0xFF, 0xFF, 0xFF, 0x07, 0x08}, true},
        {"a speech of 128 KB in place of a greeting", {0x80, 0x80, 0x08, 0x08}, true},
        {"a frame full of nonsense", {0x03, 0x0F, 0xFF, 0xFF}, true},
        {"somebody else's city", login, false},
        {"half a login", Bytes(login.begin(), login.begin() + 10), false},
        {"a request before the login", framed(wire::inEnvelope(UpgradeBuildingMessage{.instanceId = 2})),
         true},
    };
    for (const Stranger& stranger : strangers) {
        SCOPED_TRACE(stranger.what);
        for (const int port : {server.gamePort(), server.chatPort(), server.webPort()}) {
            Line line(port, turn);
            line.say(stranger.bytes);
            EXPECT_TRUE(port != server.gamePort() || !stranger.isCutOff || line.isCutOff());
            // The stranger's line is still open on this side while Anna plays.
            expectToPlayOn(anna);
        }
    }

    std::vector<std::unique_ptr<Line>> silent;
    // Kept until the end of the test, so that Bert has to log in past 200 open lines.
    for (int i = 0; i < 200; ++i) silent.push_back(std::make_unique<Line>(server.gamePort(), turn));
    expectToPlayOn(anna);
    Citizen bert(berts, turn);
    expectToPlayOn(bert);

    // Nonsense from one who is logged in costs only itself.
    bert.line.say(framed(wire::encode(
        GenericMessage{.type = UpgradeBuildingMessage::messageType, .data = Bytes{0xFF, 0xFF}})));
    expectToPlayOn(bert);
    // 0x20 + 0x42 * 2^7 + 0x1E * 2^14 = 500'000. The announced length alone must end the line, as
    // nothing follows it.
    bert.line.say(Bytes{0xA0, 0xC2, 0x1E});  // the length of a message of half a megabyte
    EXPECT_TRUE(bert.line.isCutOff()) << "of a crowd that says so much, nothing would fit into memory";
}

TEST_F(CompanyTest, doesNotKeepEverythingForTheDeaf) {
    Citizen anna = newCitizen(), deaf = newCitizen();
    deaf.line.becomeDeaf();
    // A long answer each time.
    deaf.say(UpdateTutorialProgressMessage{.content = {Bytes(2'000)}});
    // `deaf` reads nothing in this loop, so the answers pile up. Once the server has ended the
    // line, say returns at once and the remaining rounds pass quickly.
    for (int i = 0; i < 4'000; ++i) deaf.say(UserStatusMessage{.id = deaf.id});
    // Anna's line merely provides the turns here. Asking `deaf` with isCutOff would read its
    // answers and so undo the deafness.
    EXPECT_TRUE(anna.line.listenUntil([&] { return server.playerCount() == 1; }));
    expectToPlayOn(anna);
}

// The newest device counts.
TEST_F(CompanyTest, seesOnePlayerOnce) {
    const Account account = logIn(server.webPort(), turn);
    Citizen phone(account, turn), tablet(account, turn);
    EXPECT_TRUE(phone.line.isCutOff());
    expectToPlayOn(tablet);
    EXPECT_EQ(server.playerCount(), 1u);
}

TEST_F(CompanyTest, isKnownAtTheWebApi) {
    const int port = server.webPort();
    const Account account = logIn(port, turn);
    const auto upload = [&](const std::string& token, const std::string& settings) {
        return ask<SetClientSettingsResponseMessage>(
                   port, turn,
                   SetClientSettingsMessage{.gameId = account.id, .gameToken = token, .settings = settings})
            .resultCode;
    };
    // The login further down must bring back exactly these settings, so the refused uploads that
    // follow may not replace them.
    EXPECT_EQ(upload(account.token, R"({"music":true})"), ResultCodes::RESULT_SUCCESS);
    EXPECT_EQ(upload("wrong", "{}"), ResultCodes::INVALID_GAME_TOKEN);
    EXPECT_EQ(upload(account.token, "\xFF"), ResultCodes::RESULT_FAIL_PARSE_ERROR);
    EXPECT_EQ(upload(account.token, std::string(100'000, ' ')), ResultCodes::RESULT_FAIL_PARSE_ERROR)
        << "the server is no attic";
    const SetClientSettingsMessage novel{
        .gameId = account.id, .gameToken = account.token, .settings = std::string(500'000, ' ')};
    // Unlike the 100'000 blanks above, which get a proper refusal, this gets no message at all.
    // The form of ask that returns an optional is needed to see that; the other would give an
    // empty answer.
    EXPECT_FALSE(ask(port, turn, wire::inEnvelope(novel)))
        << "a crowd that says so much would fill the memory";
    const auto news = ask<GetAnnouncementsResponseMessage>(port, turn, GetAnnouncementsMessage{.foo = true});
    EXPECT_TRUE(std::ranges::is_sorted(news.announcements, {}, [](const auto& item) { return *item.id; }));
    // An empty list would count as sorted, too.
    EXPECT_FALSE(news.announcements.empty());

    AuthenticationMessage again{.gameId = account.id, .gameToken = account.token};
    const auto first = ask<WebAuthResponseMessage>(port, turn, again);
    EXPECT_EQ(*first.clientSettings, R"({"music":true})");
    // Hands back the versions just received, so the server can leave out what this client already
    // has.
    again.configVersions = first.config->configFiles;
    again.i18nVersion = *first.config->i18nVersion;
    const auto second = ask<WebAuthResponseMessage>(port, turn, again);
    for (const ClientConfigFile& file : second.config->configFiles)
        EXPECT_FALSE(file.value) << *file.name << " is known already";
    EXPECT_FALSE(second.config->i18n);
    EXPECT_TRUE(second.config->npcCities) << "comes always";

    again.gameToken = "wrong";
    EXPECT_EQ(ask<WebAuthResponseMessage>(port, turn, again).resultCode, ResultCodes::INVALID_GAME_TOKEN);
    again.gameId = 4711;
    // The token is still wrong, so this also shows that an unknown id is reported ahead of a bad
    // token.
    EXPECT_EQ(ask<WebAuthResponseMessage>(port, turn, again).resultCode, ResultCodes::NO_SUCH_USER);
    EXPECT_FALSE(ask(port, turn, Bytes{0xFF, 0xFF})) << "nonsense";
}
