#include "game/session/Support.h"

#include <algorithm>

#include "base/Json.h"
#include "base/Languages.h"
#include "base/Text.h"
#include "base/i18n.h"
#include "game/session/UserIdentificationManager.h"
#include "net/ServerMessages.h"
#include "net/WebApi.h"
#include "services/ApplicationUtil.h"
#include "services/EncryptedLocalStoreUtil.h"
#include "state/InterfaceEvents.h"
#include "state/StateEvents.h"
#include "wire/SupportMessages.h"

// --- SupportTicket

namespace {

bool isSmallLetter(char c) {
    return c >= 'a' && c <= 'z';
}
bool isPartOfDomain(char c) {
    return isSmallLetter(c) || (c >= '0' && c <= '9') || c == '.' || c == '-';
}

// Something like "name@place.xy", with whatever around it.
bool hasAddress(std::string_view text) {
    for (std::size_t at = text.find('@', 1); at < text.size(); at = text.find('@', at + 1)) {
        if (!isPartOfDomain(text[at - 1]) && text[at - 1] != '_') continue;
        const std::string_view rest = text.substr(at + 1);
        const auto domain = rest.substr(
            0, static_cast<std::size_t>(std::ranges::find_if_not(rest, isPartOfDomain) - rest.begin()));
        for (std::size_t dot = domain.find('.', 1); dot < domain.size(); dot = domain.find('.', dot + 1)) {
            const std::string_view country = domain.substr(dot + 1, 2);
            if (country.size() == 2 && std::ranges::all_of(country, isSmallLetter)) return true;
        }
    }
    return false;
}

bool saysSomething(std::string_view text, std::size_t bound) {
    return !trim(text).empty() && utf16Length(text) < bound;
}

}  // namespace

std::string_view SupportTicket::fault() const {
    if (!hasAddress(email)) return "ui.window.contactus.error.emailnotvalid";
    if (!saysSomething(message, 1000)) return "ui.window.contactus.error.contentnotvalid";
    if (!saysSomething(subject, 60)) return "ui.window.contactus.error.subjectnotvalid";
    return {};
}

// --- SupportDesk

NLOHMANN_DEFINE_TYPE_NON_INTRUSIVE_WITH_DEFAULT(SupportTicket, subject, email, message)

void SupportDesk::start() {
    connections_ +=
        bus->listen(ModelUpdateEvent::REDIRECT_FACEBOOK_APP_PAGE, [] { ApplicationUtil::openGamePage(); });
    connections_ += bus->listen(WebContactSupportEvent::CONTACT,
                                [this](const WebContactSupportEvent& event) { send(event.ticket); });
}

SupportTicket SupportDesk::draft() const {
    const auto kept = EncryptedLocalStoreUtil::getLocalData(ConfigFileNameUtil::KEY_SUPPORT_DRAFT);
    const Json json = Json::parse(kept.value_or(""), nullptr, false);
    try {
        return json.get<SupportTicket>();
    } catch (const Json::exception&) {
        return {};
    }
}

void SupportDesk::keepDraft(const SupportTicket& ticket) {
    using namespace EncryptedLocalStoreUtil;
    if (ticket == SupportTicket())
        removeLocalData(ConfigFileNameUtil::KEY_SUPPORT_DRAFT);
    else
        setLocalData(ConfigFileNameUtil::KEY_SUPPORT_DRAFT, Json(ticket).dump());
}

void SupportDesk::send(const SupportTicket& ticket) {
    keepDraft(ticket);
    wire::SendTicketMessage message;
    if (!account->sign(message)) return;
    message.platform = wire::PaymentPlatform::ANDROID;
    message.subject = ticket.subject;
    message.body = ticket.message;
    message.email = ticket.email;
    message.category = wire::TicketCategory::GENERAL_ISSUES;
    const bool isTurkish = &Languages::determineLanguage(Languages::activeLanguageId) == &Languages::TURKISH;
    message.language = isTurkish ? "tr" : "en";
    web->post<wire::SendTicketResponseMessage>(message, [this](const auto* answer) {
        if (web->isRefused(answer)) return;
        keepDraft({});
        bus->dispatch(UINotificationEvent::SHOW_INFO, {i18n("ui.window.contactus.success.messagesent")});
    });
}
