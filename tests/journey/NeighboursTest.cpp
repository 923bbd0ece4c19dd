/*
 * Tests the chat between the player at the screen and others, over real connections to the test's
 * server. In the first test a second account talks through its own web and chat connections, and
 * both sides must get the other's lines. The second breaks the chat connection and checks that
 * neither unsent text nor lines already shown are lost or doubled.
 */
#include "base/i18n.h"
#include "game/chat/ChatManager.h"
#include "journey/HomeCity.h"
#include "net/ServerConnection.h"
#include "platform/NativeStage.h"
#include "server/Caller.h"
#include "state/UserInfo.h"

// A player at the screen, and a neighbour who plays somewhere else.
TEST_F(HomeCity, hasNeighboursToTalkTo) {
    pilot->waitFor([&] { return seesCity(); });
    pilot->play(3);

    // The callers use this while they wait: the server has to be polled then, or their answers
    // would not come.
    const Wait turn = [&] { server->poll(); };
    Citizen bert(logIn(server->webPort(), turn), turn);
    bert.say(wire::ChangeNameMessage{.name = "Bert"});
    Caller mouth(server->chatPort(), turn, Caller::Server::chat);
    mouth.say(wire::ConnectChat{.userId = std::to_string(bert.id), .userName = "Bert"});
    mouth.say(wire::SendChat{.chatMessage = "Is anybody here?"});
    // Bert hears his own line too. Taking it here makes sure that it was said before the clock
    // moves, and leaves the player's answer as the next one to hear.
    mouth.hear<wire::ChatMessageNotification>();

    // Five minutes, or 300,000 milliseconds, which the chat must show as 5m.
    pilot->clock.advance(5 * 60'000);
    pilot->tap("chat");
    pilot->waitFor([&] { return pilot->sees("Is anybody here?"); });
    pilot->play(1);
    EXPECT_TRUE(pilot->sees("/ " + i18n1("ui.common.friendlytime.default", "5m"))) << "that was before";
    pilot->tap("Say something nice");
    pilot->type("Yes, next door!");
    pilot->tap("send");
    EXPECT_EQ(*mouth.hear<wire::ChatMessageNotification>().chatMessage, "Yes, next door!");
    mouth.say(wire::SendChat{.chatMessage = "Nice mine you have."});
    pilot->waitFor([&] { return pilot->sees("Nice mine you have."); });
    pilot->play(0.5);
    pilot->save("neighbours");
    pilot->type("Gold and all!");
    EXPECT_TRUE(pilot->sees("Gold and all!")) << "who talks on need not tap the line again";

    EXPECT_EQ(server->playerCount(), 2u);
    EXPECT_NE(std::to_string(bert.id), get<UserInfo>().gameProfile.gameId) << "each has a city of their own";
}

TEST_F(HomeCity, keepsWhatNobodyInTheChatCouldHear) {
    pilot->waitFor([&] { return seesCity(); });
    pilot->play(3);
    // The real port is kept, to be put back before the second attempt.
    const int port = std::exchange(theConstants().chatPort, 1);  // where nobody listens
    pilot->tap("chat");
    pilot->waitFor([&] { return pilot->sees("CONNECT"); });
    pilot->play(1);
    pilot->save("chat-out-of-reach");
    pilot->tap("Say something nice");
    pilot->type("Hello?");
    pilot->tap("send");
    EXPECT_TRUE(pilot->sees("Hello?")) << "it waits in the line";

    theConstants().chatPort = port;
    pilot->tap("CONNECT");
    pilot->waitFor([&] { return get<ChatManager>().connected(); });
    // The line is sent by this second tap on the text that was kept.
    pilot->tap("send");
    pilot->waitFor([&] { return get<ChatManager>().messages()->count() == 1; });
    EXPECT_FALSE(pilot->sees("CONNECT"));

    auto& line = get<ChatServerConnection>();
    line.disconnect();
    // The loss is announced by hand, so that the game learns of it at this moment.
    line.lost.dispatch();
    EXPECT_EQ(get<ChatManager>().messages()->count(), 1) << "what was said stays while nobody is connected";
    pilot->tap("CONNECT");
    pilot->waitFor([&] { return get<ChatManager>().connected(); });
    // Time for what may arrive after connecting; a repeated line would make the count 2.
    pilot->play(1);
    EXPECT_EQ(get<ChatManager>().messages()->count(), 1) << "and is not told twice";
}
