/*
 * Checks that strangers can neither fill the store nor crowd out others, and what the server makes
 * of their language, address and silence. Most tests run a Server in their own thread: it moves on
 * only when it is polled, which the clients do while they wait. The clock stands unless a test
 * moves it, so limits that depend on time do not depend on the speed of the machine. To look into
 * the store, a test ends the server first and then opens the same database itself.
 */
#include <gtest/gtest.h>

#include "SourceFolder.h"
#include "base/Clock.h"
#include "server/Accounts.h"
#include "server/Caller.h"
#include "server/Folder.h"
#include "server/Server.h"
#include "server/WaitingRoom.h"
#include "wire/ClientSettings.h"
#include "wire/ResultCodes.h"
#include "wire/SupportMessages.h"

using namespace wire;

namespace {

// A server with a store that can be looked at afterwards.
class Strangers : public testing::Test {
protected:
    // The clock comes first, so that the server never sees another one.
    Strangers() {
        useClock(&clock);
        server.emplace(options());
    }
    // The global clock must not point to a member that is about to go.
    ~Strangers() override { useClock(nullptr); }
    // Port 0 lets the system choose a free one, which the tests then ask the server for.
    Server::Options options(const std::string& publicHost = "") const {
        return {.content = sourceFolder() + "/content",
                .accounts = folder.path / "accounts.db",
                .publicHost = publicHost,
                .webPort = 0,
                .gamePort = 0,
                .chatPort = 0};
    }

    DrivenClock clock;  // stands: on a busy machine nobody may say more than on another
    const Folder folder;
    // Declared after the folder and so destroyed before it. Tests may end it early and start
    // another one.
    std::optional<Server> server;
    // One step of the server. Whoever waits with this drives the server in the same thread, so
    // nothing blocks.
    const Wait turn = [this] { server->poll(); };
};

// One question to the web API, of a line that may ask more.
Bytes requestFor(const Bytes& question) {
    // In HTTP/1.1 a line stays open unless somebody says otherwise, and the length tells where the
    // question ends.
    const std::string head =
        "POST /api HTTP/1.1\r\nHost: x\r\nContent-Length: " + std::to_string(question.size()) + "\r\n\r\n";
    Bytes request(head.begin(), head.end());
    request.insert(request.end(), question.begin(), question.end());
    return request;
}

}  // namespace

TEST_F(Strangers, cannotFillTheDisk) {
    // The byte 0xFF occurs nowhere in UTF-8, so the text is not only long but also invalid.
    SendClientExceptionMessage report{.name = "Trouble", .stackTrace = std::string(100'000, '\xFF')};
    constexpr int reports = 80;  // the half of what one address may have kept, and a queue of long ones
    for (int i = 0; i < reports; ++i) ask(server->webPort(), turn, inEnvelope(report));
    const Citizen newcomer(logIn(server->webPort(), turn), turn);
    EXPECT_EQ(*newcomer.city.basics->userId, newcomer.id) << "who wants to play is served all the same";

    server.reset();
    Accounts accounts(folder.path / "accounts.db");
    // Without GROUP BY there is one row even if the table is empty, so the checks below tell
    // whether anything was kept.
    Database::Query kept(accounts.database(), "SELECT COUNT(*), MAX(LENGTH(text)) FROM reports");
    ASSERT_TRUE(kept.next());
    EXPECT_GT(kept.number(0), 0);
    EXPECT_LT(kept.number(0), reports) << "not all of them";
    // Of the 100,000 bytes in each report at most a tenth is kept.
    EXPECT_LE(kept.number(1), 10'000);
}

TEST_F(Strangers, whoSayNothingMakeRoomForOthers) {
    std::vector<std::unique_ptr<Line>> silent;
    for (int i = 0; i < 250; ++i) {
        // Odd numbers go to the web port and even ones to the game port, so the crowd is spread
        // over both.
        silent.push_back(std::make_unique<Line>(i % 2 ? server->webPort() : server->gamePort(), turn));
        // A step after each line lets them in one by one.
        turn();
    }
    // The very first has been silent for the longest and has had to go.
    EXPECT_TRUE(silent.front()->isCutOff());
    const Citizen newcomer(logIn(server->webPort(), turn), turn);
    EXPECT_EQ(*newcomer.city.basics->userId, newcomer.id);
}

TEST_F(Strangers, cannotCutOffThePlayersOfTheSameAddress) {
    const Account player = logIn(server->webPort(), turn);
    // A login without id and token asks for a new account.
    const Bytes question = inEnvelope(AuthenticationMessage{.languageId = 1});
    const auto askOn = [request = requestFor(question)](Line& line) { line.say(request); };
    std::vector<std::unique_ptr<Line>> crowd;
    for (int i = 0; i < 100; ++i) askOn(*crowd.emplace_back(std::make_unique<Line>(server->webPort(), turn)));
    // With the player's own account this makes 100. The last line of the crowd is not waited for,
    // and more than 1000 bytes are taken for a full answer.
    for (int i = 0; i < 99; ++i)  // so many get an account at once
        ASSERT_TRUE(crowd[static_cast<std::size_t>(i)]->listenUntil(
            [&] { return crowd[static_cast<std::size_t>(i)]->heard.size() > 1000; }));
    // The lines are still open, and all ask for yet another account.
    for (int i = 0; i < 99; ++i) askOn(*crowd[static_cast<std::size_t>(i)]);
    // Enough steps to work through all questions. The clock stands, so no new allowance comes in
    // the meantime.
    for (int i = 0; i < 1000; ++i) turn();

    EXPECT_TRUE(*ask(server->webPort(), turn, question)->underMaintenance) << "the next newcomer has to wait";
    // The player comes from the same address as the crowd, but with an id and token, and must not
    // pay for what the crowd did.
    const SetClientSettingsMessage settings{
        .gameId = player.id, .gameToken = player.token, .settings = "loud"};
    EXPECT_EQ(ask<SetClientSettingsResponseMessage>(server->webPort(), turn, settings).resultCode,
              ResultCodes::RESULT_SUCCESS);
    const SendTicketMessage letter{.gameId = player.id, .gameToken = player.token, .body = "Who are they?"};
    EXPECT_EQ(ask<SendTicketResponseMessage>(server->webPort(), turn, letter).resultCode,
              ResultCodes::RESULT_SUCCESS);
}

// The more were kept in one step, the more would come before the next.
TEST_F(Strangers, cannotMakeOthersWaitForTheirSettings) {
    const Account player = logIn(server->webPort(), turn);
    const Bytes request = requestFor(inEnvelope(
        SetClientSettingsMessage{.gameId = player.id, .gameToken = player.token, .settings = "loud"}));
    std::vector<std::unique_ptr<Line>> crowd;
    // All lines are opened and let in before the first one asks, so that the questions reach the
    // server together.
    for (int i = 0; i < 50; ++i) crowd.push_back(std::make_unique<Line>(server->webPort(), turn));
    for (int i = 0; i < 50; ++i) turn();  // all are inside
    for (const auto& line : crowd) line->say(request);
    std::map<ResultCodes, int> answers;
    for (const auto& line : crowd) {
        // Made anew each time, because more may have been heard since.
        const auto answer = [&] { return std::string(line->heard.begin(), line->heard.end()); };
        ASSERT_TRUE(line->listenUntil([&] { return answer().find("\r\n\r\n") != std::string::npos; }));
        // The body begins behind the four characters of the empty line that ends the header.
        const auto body = std::span(line->heard).subspan(answer().find("\r\n\r\n") + 4);
        ++answers[decode<SetClientSettingsResponseMessage>(*decode<GenericMessage>(body).data).resultCode];
    }
    // Some are kept and the others are refused at once, so nobody has to wait for the whole crowd.
    EXPECT_GT(answers[ResultCodes::RESULT_SUCCESS], 0);
    EXPECT_GT(answers[ResultCodes::RESULT_FAIL_GENERIC], 0);
}

// Whoever has a slow line is there for a while.
TEST(WaitingRoomTest, isLeftByOneOfTheGreatestCrowd) {
    WaitingRoom room;
    std::vector<WaitingRoom::Seat> seats;
    std::map<std::string, int> sentAway;
    const auto enter = [&](const std::string& address) {
        // The address is copied into the callback, which may be called long after this function
        // has returned.
        seats.push_back(room.enter(address, [&sentAway, address] { ++sentAway[address]; }));
    };
    enter("a slow line");
    // The crowd takes turns at 24 addresses, so none of these is much fuller than another.
    for (std::size_t i = 0; i < 2 * WaitingRoom::mostInAll; ++i) enter("crowd " + std::to_string(i % 24));
    enter("a newcomer");
    EXPECT_EQ(sentAway.size(), 24u);
    // One was the first to come and the other the last. Being alone at an address is what keeps
    // them, not their age.
    EXPECT_FALSE(sentAway.contains("a slow line") || sentAway.contains("a newcomer"));
}

TEST_F(Strangers, tellWhereTheyLiveByTheirLanguage) {
    // The first language that names a country counts, so "en" is passed over for "de-AT". The
    // script in "zh-Hant-tw" is skipped and "tw" is written in capitals; the number in "es-419" is
    // not taken for a country.
    const struct {
        std::string languages, country;
    } cases[] = {
        {"en, de-AT;q=0.9, de-DE;q=0.8", "AT"}, {"zh-Hant-tw", "TW"}, {"es-419, *;q=0.1", ""}, {"pt-", ""}};
    for (const auto& c : cases)
        EXPECT_TRUE(
            ask(server->webPort(), turn, inEnvelope(AuthenticationMessage{.languageId = 1}), c.languages));

    server.reset();
    Accounts accounts(folder.path / "accounts.db");
    // Each login above made a new account, so the order of the ids is the order of the cases.
    Database::Query kept(accounts.database(), "SELECT country FROM accounts ORDER BY id");
    for (const auto& c : cases) {
        ASSERT_TRUE(kept.next());
        EXPECT_EQ(kept.text(0), c.country) << c.languages;
    }
}

// On the machine that it stands for, a public name often leads nowhere.
TEST_F(Strangers, areSentToThePublicNameUnlessTheyAreAtHome) {
    // Each case starts a server of its own, since the public name is given at the start.
    server.reset();
    const struct {
        const char *what, *publicHost, *header, *host;
    } cases[] = {
        {"the host's own game", "varn.example", "", "localhost"},
        {"a guest behind a proxy on this machine", "varn.example", "\r\nX-Forwarded-For: 192.0.2.1",
         "varn.example"},
        {"the server was told no name", "", "", "localhost"},
    };
    for (const auto& c : cases) {
        server.emplace(options(c.publicHost));
        // The languages go into a header as they are, so a text with a line break in front adds
        // another header. That one is how a guest behind a proxy differs from the host's own game,
        // though both connect from this machine.
        const auto answer = ask(server->webPort(), turn, inEnvelope(AuthenticationMessage{.languageId = 1}),
                                std::string("*") + c.header);
        const auto config = *decode<WebAuthResponseMessage>(*answer->data).config;
        EXPECT_EQ(*config.serverIp, c.host) << c.what;
        EXPECT_EQ(*config.chatHost, c.host) << c.what;
        server.reset();
    }
}

// Their game has nothing to say for hours, and is told no less.
TEST_F(Strangers, whoOnlyLookAtTheirCityHearTheirNewsOnce) {
    const Account account = logIn(server->webPort(), turn);
    // Ends the server, then hands the stored player to the caller and saves them again, so that
    // the function may look or change something. Afterwards there is no server until a test makes
    // a new one.
    const auto endServer = [&](auto&& look) {
        // Asked to stop beforehand, the run below only sends everybody away and returns.
        server->stop();
        server->run();  // all are sent away
        server.reset();
        Accounts accounts(folder.path / "accounts.db");
        PlayerState player = accounts.loadPlayer(account.id).value();
        look(player);
        // Players are saved as a list of pointers; this is a list of one.
        const PlayerState* const changed = &player;
        accounts.savePlayers({&changed, 1});
    };
    { const Citizen newcomer(account, turn); }
    // The news is put into the store while no server is running that could overwrite it.
    endServer([](PlayerState& player) { player.hasUntoldTitle = true; });

    server.emplace(options());
    // Stays in to the end of the test, but says nothing more after the login.
    const Citizen atHome(logIn(server->webPort(), turn, account), turn);
    clock.advance(60'000);
    // This time the function only looks: what the player could hear at home must not wait to be
    // told again.
    endServer([](PlayerState& player) { EXPECT_TRUE(player.untoldWorks.empty()); });
}
