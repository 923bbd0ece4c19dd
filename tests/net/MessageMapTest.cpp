/*
 * Holds tables of messages against the two message maps and isAnswered(). Each map is asked twice
 * about a message, whether it may be sent and whether its number is read as this very class, so a
 * message allowed one way too many fails just like one that is missing.
 */
#include "net/MessageMap.h"
#include "wire/AccountMessages.h"
#include "wire/BattleMessages.h"
#include "wire/BuildingMessages.h"
#include "wire/ChatMessages.h"
#include "wire/CommonRecords.h"
#include "wire/DeviceMessages.h"
#include "wire/Envelope.h"
#include "wire/LoginMessages.h"
#include "wire/MessageTypes.h"
#include "wire/RankingMessages.h"
#include "wire/TrainingMessages.h"

#include <gtest/gtest.h>

// A number that is sent one way must not be read the other way, nor on the other channel.
TEST(MessageMap, letsEachMessageTravelOneWay) {
    using enum wire::MessageTypes;
    enum Way { toServer, fromServer, toWeb, fromWeb };
    struct Case {
        const wire::MessageClass& message;
        std::vector<Way> ways;
    };
    // The ways stand in the order in which the loop gathers them, or equal sets would compare as
    // different. A parse error may come in on both channels; the last entry travels on neither.
    const Case cases[] = {
        {wire::UpgradeBuildingMessage::messageClass, {toServer}},
        {wire::UpgradeBuildingResponseMessage::messageClass, {fromServer}},
        {wire::TitleUpEventNotification::messageClass, {fromServer}},
        {wire::SendChat::messageClass, {toServer}},
        {wire::ConnectChatResponse::messageClass, {fromServer}},
        {wire::AuthenticationMessage::messageClass, {toWeb}},
        {wire::WebAuthResponseMessage::messageClass, {fromWeb}},
        {wire::ParseErrorResponseMessage::messageClass, {fromServer, fromWeb}},
        {wire::ParcelPosition::messageClass, {}},
    };
    for (const auto& [message, expected] : cases) {
        std::vector<Way> ways;
        if (serverMessageMap.mayBeSent(message)) ways.push_back(toServer);
        // Compares addresses: the number may well be known here, but as that of another class, and
        // this does not count.
        if (serverMessageMap.classOf(message.number()) == &message) ways.push_back(fromServer);
        if (webMessageMap.mayBeSent(message)) ways.push_back(toWeb);
        if (webMessageMap.classOf(message.number()) == &message) ways.push_back(fromWeb);
        EXPECT_EQ(ways, expected) << message.name();
    }
}

// Else a line would count as lost a minute after it.
TEST(MessageMap, knowsWhatNobodyAnswers) {
    // Both answers matter. A chat line taken for a question would start a wait that nothing ends,
    // and a question taken for a mere notice would leave a dead line unnoticed.
    const struct {
        const wire::MessageClass& message;
        bool isAnswered;
    } cases[] = {
        {wire::ServerAuthMessage::messageClass, true},
        {wire::GetBattleDetailMessage::messageClass, true},
        {wire::ConnectChat::messageClass, true},
        {wire::SendChat::messageClass, false},
        {wire::AddBattleFragmentMessage::messageClass, false},
        {wire::ChangeDeviceInfoMessage::messageClass, false},
        {wire::FinishChangeTowerClassMessage::messageClass, false},
    };
    for (const auto& [message, expected] : cases) EXPECT_EQ(isAnswered(message), expected) << message.name();
}
