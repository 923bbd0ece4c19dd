#include "base/i18n.h"
#include "game/session/ProfilePlaces.h"
#include "game/session/UserIdentificationManager.h"
#include "journey/BadNetwork.h"
#include "services/EncryptedLocalStoreUtil.h"
#include "wire/BuildingMessages.h"
#include "wire/LoginMessages.h"
#include "wire/ResultCodes.h"
#include "wire/UserSnapshot.h"

namespace {

constexpr Point aside{-150, 0};  // where the tower has room

}  // namespace

// Wherever the line breaks, the player is told, tries again, and gets to the city in the end.
TEST_F(BadNetwork, onlyDelaysTheWayToTheCity) {
    // What the game says on its arrival may pass before the pilot looks again, and nobody waits for it.
    connections += platform::theLoop().onInput([this] { relay.counts = !hasCity(); });
    // False if the player has reached the city before that.
    bool isKnown = false;
    const auto isCutOffAt = [&](int piece) {
        SCOPED_TRACE((isKnown ? "a returning player, piece " : "a new player, piece ") +
                     std::to_string(piece));
        relay.breakAtPiece(piece);
        pilot->waitFor([&] { return isTold() || hasCity(); });
        if (!isTold()) {
            EXPECT_TRUE(relay.isStillToBreak()) << "the player saw nothing of it";
            return false;
        }
        EXPECT_FALSE(relay.isStillToBreak()) << "there was no reason";
        isKnown = get<UserIdentificationManager>().gameProfile().has_value();
        readAndGoOn();
        return true;
    };
    for (int piece = 1; !isKnown; ++piece) ASSERT_TRUE(isCutOffAt(piece));
    int pieces = 1;
    while (isCutOffAt(pieces)) ++pieces;
    EXPECT_GT(pieces, 6) << "question and answer at the web login, at the game server's, and for the city";
}

// The usual mistake of a host: only the first of the three ports is open to the others.
TEST_F(BadNetwork, namesThePortsOfAGameThatHasNeverAnswered) {
    const auto namesPorts = [this] {
        pilot->waitFor([&] { return isTold(); });
        return platform::shownAlert()->message.find("two ports after") != std::string::npos;
    };
    relay.breakAt(wire::ServerAuthMessage::messageType);
    EXPECT_TRUE(namesPorts());
    pilot->save("half-open");
    readAndGoOn();
    reachCity();
    relay.breakAll();
    EXPECT_FALSE(namesPorts());
}

TEST_F(BadNetwork, takesNothingFromTheCity) {
    reachCity();
    pilot->play(3);
    const std::string player = account();
    const Point home = tower().position;
    const Point from = placeOf(tower());
    pilot->tap(from);
    pilot->play(1);

    // The tower is in the air when the line breaks.
    pilot->hold(from, from + aside);
    EXPECT_LT(placeOf(tower()).x, from.x - 50);
    relay.breakAll();
    pilot->waitFor([&] { return isTold(); });
    pilot->release();
    readAndGoOn();
    reachCity();
    EXPECT_EQ(account(), player);
    EXPECT_EQ(tower().position, home);

    // A move that was confirmed is there after the next start.
    pilot->play(3);
    pilot->tap(placeOf(tower()));
    pilot->play(1);
    pilot->drag(placeOf(tower()), placeOf(tower()) + aside);
    pilot->waitFor([&] { return tower().position != home; });
    const Point moved = tower().position;
    startAgain();
    reachCity();
    EXPECT_EQ(account(), player);
    EXPECT_EQ(tower().position, moved);
}

// The line still seems to live, but behind the curtain there would be no way back.
TEST_F(BadNetwork, leavesNobodyWaitingForASilentServer) {
    reachCity();
    pilot->play(5);  // the inbox is there
    serverListens = false;
    pilot->tap("war");
    pilot->play(50);
    EXPECT_FALSE(isTold());
    pilot->play(15);
    EXPECT_TRUE(isTold());
    serverListens = true;
    readAndGoOn();
    reachCity();
}

// Two uploads at the same time could arrive in the wrong order.
TEST_F(BadNetwork, remembersTheLastOfManySwitches) {
    reachCity();
    pilot->play(3);
    pilot->tap("settings");
    pilot->play(1);
    for (const char* toggle : {"Music", "Sound", "Music", "Music"}) pilot->tap(toggle);
    pilot->play(1);
    startAgain();
    reachCity();
    EXPECT_FALSE(get<UserInfo>().userSettings.musicEnabled);
    EXPECT_FALSE(get<UserInfo>().userSettings.soundEnabled);
}

// What the game knows of the server's rules may be wrong.
TEST_F(BadNetwork, beginsAnewWithoutAKeyToTheCity) {
    const auto leave = [](const std::string& profile) {
        const std::string key = ProfilePlaces().key();
        EncryptedLocalStoreUtil::setLocalData(key, profile);
        return key;
    };
    const auto isStillThere = [this](const std::string& key, const std::string& profile) {
        bool isThere = false;
        EncryptedLocalStoreUtil::getProtectedData(
            key, connections, [&](const auto& stored) { isThere = stored.text == profile; });
        return isThere;
    };
    reachCity();
    const std::string player = account();
    const std::string torn = R"({"gameId":"1","gameTok)",
                      refused = R"({"gameId":"1","gameToken":"not the right one"})";
    const std::string tornKey = leave(torn);
    startAgain();
    reachCity();
    EXPECT_NE(account(), player);

    const std::string refusedKey = leave(refused);
    startAgain();
    readAndGoOn();
    reachCity();
    EXPECT_NE(account(), player);
    EXPECT_TRUE(isStillThere(tornKey, torn)) << "somebody may still read what is left of it";
    EXPECT_TRUE(isStillThere(refusedKey, refused));
}

TEST_F(BadNetwork, seesABuildingReturnAfterARefusedMove) {
    reachCity();
    pilot->play(3);
    instead<wire::MoveBuildingResponseMessage>(
        [](auto& answer) { answer.resultCode = wire::ResultCodes::CONST_AREA_ALREADY_OCCUPIED; });
    const Point from = placeOf(tower());
    pilot->tap(from);
    pilot->play(1);
    pilot->drag(from, from + aside);
    pilot->find(i18n("ui.error.204"));
    pilot->save("move-refused");
    pilot->play(1);
    EXPECT_NEAR(placeOf(tower()).x, from.x, 1);
}

TEST_F(BadNetwork, explainsACityWithoutHeadquarters) {
    instead<wire::UserStatusResponseMessage>(
        [](auto& answer) { answer.snapshot.edit().constructions.edit().mainBuilding.reset(); });
    pilot->waitFor([&] { return isTold(); });
    pilot->save("no-headquarters");
    EXPECT_FALSE(seesCity());
    relay.change = nullptr;
    readAndGoOn();
    reachCity();
}

TEST_F(BadNetwork, losesNoWordOfALetter) {
    const std::string letter = "My hero will not come out of the hall. What can I do?";
    const auto openForm = [&] {
        pilot->play(3);
        pilot->tap("settings");
        pilot->play(1);
        pilot->tap("Write to us");
        pilot->play(1);
    };
    const auto write = [&](const char* field, const std::string& text) {
        pilot->tap(field);
        pilot->type(text);
    };
    reachCity();
    openForm();
    write("message", letter);
    write("email", "anna@varn");
    pilot->tap("Send");
    pilot->find(i18n("ui.window.contactus.error.emailnotvalid"));
    write("email", ".example");
    write("subject", "Help");
    pilot->save("support");

    relay.breakAtPiece(1);
    pilot->tap("Send");
    readAndGoOn();
    reachCity();
    openForm();
    EXPECT_TRUE(pilot->sees(letter));
    pilot->tap("Send");
    pilot->find(i18n("ui.window.contactus.success.messagesent"));
    EXPECT_FALSE(pilot->sees("Music")) << "all windows have closed";
    openForm();
    EXPECT_FALSE(pilot->sees(letter));
}
