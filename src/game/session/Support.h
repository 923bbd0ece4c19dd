#pragma once

#include <string>
#include <string_view>

#include "context/Context.h"
#include "context/EventBus.h"

class UserIdentificationManager;
class WebApi;

// What a player writes to the makers of the game.
struct SupportTicket {
    std::string subject, email, message;

    bool operator==(const SupportTicket&) const = default;

    // The key of the text that says what is not right yet; empty if it can be sent.
    std::string_view fault() const;
};

// Wants the ticket to be sent.
struct WebContactSupportEvent {
    SupportTicket ticket;

    static const EventType<WebContactSupportEvent> CONTACT;
};
inline constexpr EventType<WebContactSupportEvent> WebContactSupportEvent::CONTACT{"web:contactSupport"};

// Where players turn to: the page of the game, and its makers. It sends tickets, and keeps what has been
// typed until it has arrived: whatever goes wrong, even the end of the game, no word is lost.
class SupportDesk : public Service {
public:
    using Service::Service;
    void start() override;

    SupportTicket draft() const;
    void keepDraft(const SupportTicket& ticket);

private:
    void send(const SupportTicket& ticket);

    Connections connections_;
    Needs<EventBus> bus{this};
    Needs<UserIdentificationManager> account{this};
    Needs<WebApi> web{this};
};
