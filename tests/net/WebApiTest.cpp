/*
 * Sends requests to a local WebServer with a prepared answer, or to a port that refuses them, and
 * checks how they end: in the callback or in an alert. Either takes real time, so turnUntil()
 * turns the loop until one of them is there. The constants and the pretended network outlive a
 * test, so they are put back at its end.
 */
#include "net/WebApi.h"

#include <gtest/gtest.h>

#include "base/PText.h"
#include "platform/Alert.h"
#include "platform/DeadPort.h"
#include "platform/Device.h"
#include "platform/Driven.h"
#include "services/Constants.h"
#include "services/DocumentConfiguration.h"
#include "services/WebServer.h"
#include "wire/Envelope.h"
#include "wire/MessageTypes.h"
#include "wire/SupportMessages.h"

namespace {

// The string holds raw bytes, which may be zeros, so it is built from iterators and not from a C
// string.
std::string body(wire::MessageTypes type, const wire::Optional<Bytes>& data, bool underMaintenance = false) {
    wire::GenericMessage envelope;
    envelope.type = type;
    envelope.data = data;
    if (underMaintenance) envelope.underMaintenance = true;
    const Bytes bytes = wire::encode(envelope);
    return {bytes.begin(), bytes.end()};
}

}  // namespace

// Whoever asks hears of it, or the player is told. Nobody waits for ever.
TEST(WebApi, leavesNoRequestOpen) {
    // The first two end in the callback, with a message or with null. The others end in an alert
    // and are told apart by whether it has two buttons.
    enum Outcome { anAnswer, noAnswer, aChoiceForThePlayer, onlyAReload };
    struct Case {
        const char* what;
        std::string body;
        Outcome outcome;
        int status = 200;
    };
    constexpr auto news = wire::MessageTypes::TYPE_GET_ANNOUNCEMENTS_RESPONSE_MSG;
    const Case cases[] = {
        {"the answer", body(news, Bytes{8, 0}), anAnswer},
        {"another answer", body(wire::MessageTypes::TYPE_PARSE_ERROR_RESPONSE_MSG, Bytes{8, 2}), noAnswer},
        {"an empty envelope", body(news, {}), noAnswer},
        {"a broken answer", body(news, Bytes{8}), noAnswer},
        {"no envelope", "<html>", noAnswer},
        {"nothing", "", noAnswer},
        {"maintenance", body(news, {}, true), aChoiceForThePlayer},
        {"an answer without end", std::string((64 << 20) + 1, 'x'), onlyAReload},
        {"an error status", body(news, Bytes{8, 0}), onlyAReload, 503},
    };
    theConstants().FACEBOOK_APP_PAGE_ID = "varn";  // to choose instead of a reload
    for (const Case& c : cases) {
        SCOPED_TRACE(c.what);
        WebServer server(c.status, c.body);
        Context context;
        context.get<DocumentConfiguration>().setParameter(DocumentConfiguration::WEB_API_END_POINT_URL,
                                                          server.url);
        // Stays empty if neither callback nor alert comes in time, and then equals no expected
        // outcome.
        std::optional<Outcome> outcome;
        context.get<WebApi>().post<wire::GetAnnouncementsResponseMessage>(
            wire::GetAnnouncementsMessage{},
            [&](const auto* answer) { outcome = answer ? anAnswer : noAnswer; });
        EXPECT_TRUE(turnUntil([&] { return outcome || platform::shownAlert(); }));
        if (const auto alert = platform::shownAlert()) {
            outcome = alert->buttons.size() == 2 ? aChoiceForThePlayer : onlyAReload;
            // The last button is index 1 of two or 0 of one. An alert left open would pass for the
            // outcome of the next case.
            platform::pressAlertButton(static_cast<int>(alert->buttons.size()) - 1);
        }
        EXPECT_EQ(outcome, c.outcome);
    }
    theConstants().load();
}

// A guest who has mistyped a friend's address reads it there. The own one is nobody's mistake.
TEST(WebApi, saysWhereNobodyAnswers) {
    theTexts().installCoreTexts();
    theTexts().addLanguage(Languages::ENGLISH);
    theTexts().setActiveLanguageById(Languages::ENGLISH.id);
    platform::device::pretendReachable(true);
    const DeadPort dead;
    const std::string door = "127.0.0.1:" + std::to_string(dead.number()) + "/api", own(Constants::ownServer);
    for (const std::string& address :
         {"http://" + door, "https://" + door, door, std::string("http://my pc/api"), own}) {
        theConstants().WEB_API_END_POINT_URL = address;
        Context context;
        // The constant holds the own address, which the message must not name, while this
        // parameter sends the request to the dead port instead.
        if (address == own)
            context.get<DocumentConfiguration>().setParameter(DocumentConfiguration::WEB_API_END_POINT_URL,
                                                              door);
        context.get<WebApi>().tell(wire::GetAnnouncementsMessage{});
        // tell() takes no callback, so the alert is the only sign. The test must stop here without
        // one, as the next line looks into the optional.
        ASSERT_TRUE(turnUntil([] { return platform::shownAlert().has_value(); })) << address;
        const std::string message = platform::shownAlert()->message;
        EXPECT_TRUE(message.starts_with("Disconnected from server.")) << message;
        // Compares two truth values: the address must be named just as it was configured, even
        // without a scheme or with a space in its host, and the own one must not be.
        EXPECT_EQ(message.find(" at " + address + ".") != message.npos, address != own) << message;
        platform::pressAlertButton(0);
    }
    platform::device::pretendReachable({});
    theConstants().load();
}
