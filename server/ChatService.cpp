#include "server/ChatService.h"

#include <charconv>

#include "base/Clock.h"
#include "base/Error.h"
#include "base/Text.h"

using wire::ResultCodes;

namespace {

constexpr std::size_t longestLine = 255, keptLines = 30;

// Who says more than five lines in five seconds is not heard for a while, so that the others are.
constexpr std::int64_t timeToReadALine = 1000, longestSpeech = 5 * timeToReadALine;

std::int32_t seconds() {
    return static_cast<std::int32_t>(theClock().wallTime() / 1000);
}

// 0 if it is none.
std::int64_t numberOf(const std::string& id) {
    std::int64_t number = 0;
    const char* const end = id.data() + id.size();
    return std::from_chars(id.data(), end, number).ptr == end ? number : 0;
}

}  // namespace

void ChatService::receive(Peer& client, wire::MessageTypes type, const Bytes& data) {
    try {
        if (type == wire::ConnectChat::messageType)
            return join(client, wire::decode<wire::ConnectChat>(data));
        const auto speaker = talking_.find(&client);
        if (speaker == talking_.end()) return client.close();
        if (type == wire::SendChat::messageType)
            say(client, speaker->second, *wire::decode<wire::SendChat>(data).chatMessage);
    } catch (const Error&) {
        client.close();
    }
}

void ChatService::join(Peer& client, const wire::ConnectChat& wish) {
    const std::int64_t id = numberOf(*wish.userId);
    wire::ConnectChatResponse answer;
    answer.timestamp = seconds();
    if (!game_.playing(id, client.address())) {
        answer.resultCode = ResultCodes::NO_SUCH_USER;
        client.send(answer);
        return client.close();
    }
    client.welcome();
    talking_[&client] = id;
    answer.resultCode = ResultCodes::RESULT_SUCCESS;
    client.send(answer);
    for (const wire::ChatMessageNotification& line : last_) client.send(line);
}

void ChatService::say(Peer& client, std::int64_t id, const std::string& text) {
    const std::string_view trimmed = trim(text);
    const auto known = game_.playing(id, client.address());
    if (!known || trimmed.empty() || !isLine(trimmed) || utf16Length(trimmed) > longestLine) return;

    const std::int64_t now = theClock().now();
    std::erase_if(busyUntil_, [=](const auto& speaker) { return speaker.second <= now; });
    std::int64_t& busyUntil = busyUntil_.try_emplace(id, now).first->second;
    if (busyUntil + timeToReadALine > now + longestSpeech) return;
    busyUntil += timeToReadALine;

    wire::ChatMessageNotification line;
    line.userId = std::to_string(id);
    line.userName = known->name.empty() ? "Guest" : known->name;
    line.chatMessage = std::string(trimmed);
    line.timestamp = seconds();
    last_.push_back(line);
    if (last_.size() > keptLines) last_.pop_front();
    for (const auto& [listener, theirId] : talking_) listener->send(line);
}
