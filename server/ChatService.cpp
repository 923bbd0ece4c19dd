#include "server/ChatService.h"

#include <charconv>

#include "base/Clock.h"
#include "base/Error.h"
#include "base/Text.h"

using wire::MessageTypes;
using wire::ResultCodes;

namespace {

constexpr std::size_t longestLine = 255, keptLines = 30;

std::int32_t seconds() {
    return static_cast<std::int32_t>(theClock().wallTime() / 1000);
}

std::int64_t numberOf(const std::string& id) {
    std::int64_t number = 0;
    std::from_chars(id.data(), id.data() + id.size(), number);
    return number;
}

}  // namespace

void ChatService::receive(Peer& client, MessageTypes type, const Bytes& data) {
    try {
        if (type == MessageTypes::TYPE_CHAT_CONNECT_MSG)
            return join(client, wire::decode<wire::ConnectChat>(data));
        const auto speaker = talking_.find(&client);
        if (speaker == talking_.end()) return client.close();
        if (type == MessageTypes::TYPE_CHAT_SEND_MSG)
            say(speaker->second, *wire::decode<wire::SendChat>(data).chatMessage);
    } catch (const Error&) {
        client.close();
    }
}

void ChatService::join(Peer& client, const wire::ConnectChat& wish) {
    wire::ConnectChatResponse answer;
    answer.timestamp = seconds();
    if (!game_.playing(numberOf(*wish.userId))) {
        answer.resultCode = ResultCodes::NO_SUCH_USER;
        client.send(MessageTypes::TYPE_CHAT_CONNECT_RESPONSE_MSG, answer);
        return client.close();
    }
    talking_[&client] = *wish.userId;
    answer.resultCode = ResultCodes::RESULT_SUCCESS;
    client.send(MessageTypes::TYPE_CHAT_CONNECT_RESPONSE_MSG, answer);
    for (const wire::ChatMessageNotification& line : last_)
        client.send(MessageTypes::TYPE_CHAT_NOTIFICATION, line);
}

void ChatService::say(const std::string& userId, const std::string& text) {
    const std::string_view trimmed = trim(text);
    const auto speaker = game_.playing(numberOf(userId));
    if (!speaker || trimmed.empty() || !isUtf8(trimmed) || utf16Length(trimmed) > longestLine) return;
    wire::ChatMessageNotification line;
    line.userId = userId;
    line.userName = speaker->name.empty() ? "Guest" : speaker->name;
    line.chatMessage = std::string(trimmed);
    line.timestamp = seconds();
    last_.push_back(line);
    if (last_.size() > keptLines) last_.pop_front();
    for (const auto& [client, id] : talking_) client->send(MessageTypes::TYPE_CHAT_NOTIFICATION, line);
}
