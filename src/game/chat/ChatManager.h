#pragma once

#include "context/Context.h"
#include "net/ServerMessages.h"
#include "velum/controls/List.h"
#include "wire/ChatMessages.h"

// A line of the chat.
struct ChatMessage : velum::ListItem {
    std::string userName, text;
    double said = 0;  // ms of the watch, which also runs in the machine's sleep
    int index = 0;    // counts all that ever came
    std::string userId;
    int timestamp = 0;  // seconds of the server's clock
};

// The talk among all players. It goes on whether anybody looks or not.
class ChatManager : public Service {
public:
    static constexpr int MAX_CHAT_MESSAGES = 250;

    using Service::Service;
    void start() override;

    bool connected() const { return connected_; }
    bool isConnecting() const { return connecting_; }
    const std::shared_ptr<velum::ListCollection>& messages() const { return messages_; }  // the newest first
    int unreadCount() const { return received_ - read_; }
    void markRead() { read_ = received_; }
    // Joins the chat, unless that is done or under way.
    void checkConnection();
    // False if there is nothing to say, or too much, or nobody who would hear it. Who talks too fast is told.
    bool send(const std::string& text);

private:
    void update(bool connected, bool connecting);
    void receive(const wire::ChatMessageNotification& message);
    double saidAt(const wire::ChatMessageNotification& message) const;
    bool isRepeated(const ChatMessage& message);

    bool connected_ = false, connecting_ = false;
    int received_ = 0, read_ = 0;
    double joined_ = 0;           // ms of the watch
    int joinedServerTime_ = 0;    // the same moment in seconds of the server's clock
    std::int64_t busyUntil_ = 0;  // see ChatRules
    std::vector<std::shared_ptr<const ChatMessage>> toldBefore_;  // on an earlier line
    std::shared_ptr<velum::ListCollection> messages_ = std::make_shared<velum::ListCollection>();
    Connections connections_;
    Needs<EventBus> bus{this};
    Needs<ServerMessages> server{this};
    Needs<ChatServerConnection> line{this};
};
