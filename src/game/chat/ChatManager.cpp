#include "game/chat/ChatManager.h"

#include "base/Clock.h"
#include "base/Text.h"
#include "game/session/GameLogin.h"
#include "state/StateEvents.h"

void ChatManager::start() {
    connections_ += line->lost.add([this] { setConnected(false); });
    server->on<wire::ConnectChatResponse>([this](const wire::ConnectChatResponse& answer) {
        setConnected(answer.resultCode == wire::ResultCodes::RESULT_SUCCESS);
    });
    server->on<wire::ChatMessageNotification>(
        [this](const wire::ChatMessageNotification& message) { receive(message); });
}

void ChatManager::setConnected(bool connected) {
    connecting_ = false;
    connected_ = connected;
    context().get<EventBus>().dispatch(ModelUpdateEvent::CHAT_CONNECTION_UPDATED);
}

void ChatManager::checkConnection() {
    if (connecting_ || line->isConnected()) return;
    connecting_ = true;
    // The server tells again what was said last.
    messages_->removeAll();
    context().get<EventBus>().dispatch(ClientEvent::CONNECT_TO_CHAT_SERVER);
}

void ChatManager::receive(const wire::ChatMessageNotification& message) {
    auto entry = std::make_shared<ChatMessage>();
    entry->userName = *message.userName;
    entry->text = *message.chatMessage;
    entry->received = static_cast<double>(theClock().now());
    entry->index = received_++;
    messages_->insert(std::move(entry), 0);
    if (messages_->count() > MAX_CHAT_MESSAGES) messages_->remove(MAX_CHAT_MESSAGES);
}

bool ChatManager::send(const std::string& text) {
    constexpr std::size_t longest = 255;
    wire::SendChat message;
    message.chatMessage = std::string(trim(text));
    if (message.chatMessage->empty() || utf16Length(*message.chatMessage) > longest) return false;
    server->sendToChat(message);
    return true;
}
