#include "net/WebApi.h"

#include <gtest/gtest.h>

#include "platform/Alert.h"
#include "platform/Driven.h"
#include "services/Constants.h"
#include "services/DocumentConfiguration.h"
#include "services/WebServer.h"
#include "wire/Envelope.h"
#include "wire/MessageTypes.h"
#include "wire/SupportMessages.h"

namespace {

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
        std::optional<Outcome> outcome;
        context.get<WebApi>().post<wire::GetAnnouncementsResponseMessage>(
            wire::GetAnnouncementsMessage{},
            [&](const auto* answer) { outcome = answer ? anAnswer : noAnswer; });
        EXPECT_TRUE(turnUntil([&] { return outcome || platform::shownAlert(); }));
        if (const auto alert = platform::shownAlert()) {
            outcome = alert->buttons.size() == 2 ? aChoiceForThePlayer : onlyAReload;
            platform::pressAlertButton(static_cast<int>(alert->buttons.size()) - 1);
        }
        EXPECT_EQ(outcome, c.outcome);
    }
    theConstants().load();
}
