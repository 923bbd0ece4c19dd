#include "game/chat/ChatManager.h"

#include <algorithm>

#include "base/Clock.h"
#include "base/Text.h"
#include "game/session/GameLogin.h"
#include "services/Constants.h"
#include "state/StateEvents.h"

void ChatManager::start() {
    connections_ += line->lost.add([this] { update(false, false); });
    server->on<wire::ConnectChatResponse>([this](const wire::ConnectChatResponse& answer) {
        const bool isWelcome = answer.resultCode == wire::ResultCodes::RESULT_SUCCESS;
        if (!isWelcome) {
            line->disconnect();  // so that the player can try again
            bus->dispatch(ResultCodeHandleEvent::HANDLE_RESULT_CODE, {static_cast<int>(answer.resultCode)});
        }
        serverStart_ = 1000.0 * answer.timestamp - static_cast<double>(theClock().now());
        update(isWelcome, false);
    });
    server->on<wire::ChatMessageNotification>(
        [this](const wire::ChatMessageNotification& message) { receive(message); });
}

void ChatManager::update(bool connected, bool connecting) {
    connected_ = connected;
    connecting_ = connecting;
    bus->dispatch(ModelUpdateEvent::CHAT_CONNECTION_UPDATED);
}

void ChatManager::checkConnection() {
    if (connecting_ || line->isConnected() || theConstants().chatHost.empty()) return;
    update(false, true);
    bus->dispatch(ClientEvent::CONNECT_TO_CHAT_SERVER);
}

// Who joins is told what was said last, each time anew.
bool ChatManager::isKnown(const wire::ChatMessageNotification& message) const {
    for (int i = 0; i < messages_->count(); ++i) {
        const auto& line = static_cast<const ChatMessage&>(*messages_->at(i));
        if (line.timestamp == message.timestamp && line.userId == *message.userId &&
            line.text == *message.chatMessage)
            return true;
    }
    return false;
}

void ChatManager::receive(const wire::ChatMessageNotification& message) {
    if (isKnown(message)) return;
    auto entry = std::make_shared<ChatMessage>();
    entry->userId = *message.userId;
    entry->timestamp = message.timestamp;
    entry->userName = *message.userName;
    entry->text = *message.chatMessage;
    // Perhaps before we came.
    entry->said = std::min(static_cast<double>(theClock().now()), 1000.0 * message.timestamp - serverStart_);
    entry->index = received_++;
    messages_->insert(std::move(entry), 0);
    if (messages_->count() > MAX_CHAT_MESSAGES) messages_->remove(MAX_CHAT_MESSAGES);
}

bool ChatManager::send(const std::string& text) {
    constexpr std::size_t longest = 255;
    if (!connected_) return false;
    wire::SendChat message;
    message.chatMessage = std::string(trim(text));
    if (message.chatMessage->empty() || utf16Length(*message.chatMessage) > longest) return false;
    server->sendToChat(message);
    return true;
}
