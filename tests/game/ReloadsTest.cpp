/*
 * Lets logins, links and merges go wrong against a local web server and checks which debug code
 * the reload event carries. Each case dispatches its beginning event, the mapped command asks the
 * server, and the prepared answer drives the game into a reload. The helpers at the top build such
 * answers and turn them into the text that the server sends. Every case has a context and a server
 * of its own.
 */
#include <gtest/gtest.h>

#include "game/account/AccountLinks.h"
#include "game/session/UserIdentificationManager.h"
#include "game/session/WebLogin.h"
#include "platform/Alert.h"
#include "services/DocumentConfiguration.h"
#include "services/Kept.h"
#include "services/StartUpEvents.h"
#include "services/WebServer.h"
#include "wire/Codec.h"
#include "wire/ResultCodes.h"

using wire::ResultCodes;

namespace {

wire::WebUser user(std::int64_t id, const std::string& token = "token") {
    wire::WebUser made;
    made.id = id;
    made.gameToken = token;
    made.active = true;
    return made;
}

// Only the result code is set and the other fields keep their defaults, which is how a successful
// login can bring nothing at all.
template <class Answer>
Answer saying(ResultCodes code) {
    Answer answer;
    answer.resultCode = code;
    return answer;
}

std::string sent(wire::MessageView answer) {
    const Bytes bytes = wire::inEnvelope(answer);
    // Building the string from a range keeps zero bytes, at which a C string would end.
    return {bytes.begin(), bytes.end()};
}

}  // namespace

// A log tells its reader at which step the game had to start again.
TEST(ReloadGame, namesTheStepThatFailed) {
    using enum ReloadGameEvent::DebugCode;
    using Login = wire::WebAuthResponseMessage;
    using Link = wire::UpdateProfileResponseMessage;
    using Merge = wire::MergeUserResponseMessage;
    // A merge needs accounts to choose between, and one alone gives the player no choice.
    auto oneCity = saying<Login>(ResultCodes::USER_MERGE_REQUIRED);
    oneCity.mergeUsers = {user(7)};
    auto withoutToken = saying<Login>(ResultCodes::RESULT_SUCCESS);
    // The configuration is filled in here so that the login gets past LOGIN_WITHOUT_CONFIGURATION
    // and fails at the account instead.
    withoutToken.config.edit().user = user(7, "");
    withoutToken.config.edit().serverIp = "";
    withoutToken.config.edit().serverPort = 1;

    const PreparedEvent login(WebAPIEvent::AUTHENTICATE);
    const PreparedEvent link(WebUpdateProfileEvent::UPDATE_PROFILE, {SignIns::Platform::gameCenter, {}});
    const PreparedEvent merge(MergeUsersEvent::MERGE_USERS, {{user(7), user(8)}});
    const struct {
        const char* what;
        PreparedEvent begins;
        std::string answer;
        ReloadGameEvent::DebugCode step;
    } cases[] = {
        {"a login with one city to choose from", login, sent(oneCity), LOGIN_WITHOUT_CHOICE},
        {"a refused login", login, sent(saying<Login>(ResultCodes::RESULT_FAIL_GENERIC)), LOGIN_REFUSED},
        {"a login that cannot be read", login, "<html>", LOGIN_REFUSED},
        {"a refused key", login, sent(saying<Login>(ResultCodes::INVALID_GAME_TOKEN)), LOGIN_REFUSED},
        {"a login that brings nothing", login, sent(saying<Login>(ResultCodes::RESULT_SUCCESS)),
         LOGIN_WITHOUT_CONFIGURATION},
        {"a login without a key", login, sent(withoutToken), LOGIN_WITHOUT_ACCOUNT},
        {"a link to nobody", link, sent(saying<Link>(ResultCodes::USER_MERGE_REQUIRED)), LINK_WITHOUT_CHOICE},
        {"a refused link", link, sent(saying<Link>(ResultCodes::RESULT_FAIL_GENERIC)), LINK_REFUSED},
        {"a refused merge", merge, sent(saying<Merge>(ResultCodes::RESULT_FAIL_GENERIC)), MERGE_REFUSED},
        {"a merge that the disk refuses", merge, sent(saying<Merge>(ResultCodes::RESULT_SUCCESS)),
         MERGE_NOT_KEPT},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.what);
        const Kept kept;
        // As /dev/null is not a folder, nothing can be created below it, and saving fails whatever
        // rights the test runs with.
        if (c.step == MERGE_NOT_KEPT) platform::keepFilesIn("/dev/null/nowhere");
        // The status is 200 even for refusals, so a case fails by what the answer says and not by
        // the transport.
        const WebServer server(200, c.answer);
        Context context;
        CommandMap& commands = context.get<CommandMap>();
        commands.map<WebAuthenticateCommand>(WebAPIEvent::AUTHENTICATE);
        commands.map<WebUpdateProfileCommand>(WebUpdateProfileEvent::UPDATE_PROFILE);
        commands.map<MergeUsersCommand>(MergeUsersEvent::MERGE_USERS);
        // The address has to be set before the event is dispatched, because the server is a new
        // one in each case.
        context.get<DocumentConfiguration>().setParameter(DocumentConfiguration::WEB_API_END_POINT_URL,
                                                          server.url);
        context.get<UserIdentificationManager>().setGameProfile(GameProfile{"7", "token"});
        std::vector<int> steps;
        // The connection is declared after steps and so is destroyed first, which keeps the
        // listener from outliving the list that it writes to.
        const Connection hearing = context.get<EventBus>().listen(
            ReloadGameEvent::RELOAD_GAME,
            [&](const ReloadGameEvent& event) { steps.push_back(event.debugCode); });
        context.get<EventBus>().dispatch(c.begins);
        // Not every case puts a question to the player. Where one appears, no reload would come
        // until it is answered, and the wait below would go on.
        if (platform::shownAlert()) platform::pressAlertButton(0);  // the city that is kept
        turnUntil([&] { return !steps.empty(); });
        // Comparing whole lists also catches a reload that is reported twice.
        EXPECT_EQ(steps, std::vector<int>{c.step});
    }
}
