#include "server/WebService.h"

#include "base/Clock.h"
#include "base/Log.h"

using wire::MessageTypes;
using wire::ResultCodes;

namespace {

Bytes envelope(MessageTypes type, wire::MessageView message) {
    wire::GenericMessage generic;
    generic.type = type;
    generic.data = wire::encode(message);
    return wire::encode(generic);
}

template <class Answer>
Bytes answerWith(MessageTypes type, ResultCodes code = ResultCodes::RESULT_SUCCESS) {
    Answer answer;
    answer.resultCode = code;
    return envelope(type, answer);
}

}  // namespace

Bytes WebService::answer(const Bytes& request) {
    using enum MessageTypes;
    const auto generic = wire::decode<wire::GenericMessage>(request);
    const Bytes& data = *generic.data;
    switch (*generic.type) {
        case TYPE_AUTH_MSG:
            return envelope(TYPE_WEB_AUTH_RESPONSE_MSG,
                            logIn(wire::decode<wire::AuthenticationMessage>(data)));
        case TYPE_SET_CLIENT_SETTINGS_MSG: {
            const auto wish = wire::decode<wire::SetClientSettingsMessage>(data);
            const bool known = accounts_.isTokenRight(*wish.gameId, *wish.gameToken);
            if (known) accounts_.saveSettings(*wish.gameId, *wish.settings);
            return answerWith<wire::SetClientSettingsResponseMessage>(
                TYPE_SET_CLIENT_SETTINGS_RESPONSE_MSG,
                known ? ResultCodes::RESULT_SUCCESS : ResultCodes::INVALID_GAME_TOKEN);
        }
        case TYPE_GET_ANNOUNCEMENTS_MSG:
            return answerWith<wire::GetAnnouncementsResponseMessage>(TYPE_GET_ANNOUNCEMENTS_RESPONSE_MSG);
        case TYPE_SEND_TICKET_MSG: {
            const auto ticket = wire::decode<wire::SendTicketMessage>(data);
            const bool known = accounts_.isTokenRight(*ticket.gameId, *ticket.gameToken);
            if (known) report("A player writes: " + wire::toText(ticket));
            return answerWith<wire::SendTicketResponseMessage>(
                TYPE_SEND_TICKET_RESPONSE_MSG,
                known ? ResultCodes::RESULT_SUCCESS : ResultCodes::INVALID_GAME_TOKEN);
        }
        case TYPE_LIKE_US_MSG:
            return answerWith<wire::LikeUsResponseMessage>(TYPE_LIKE_US_RESPONSE_MSG);
        case TYPE_SEND_CLIENT_EXCEPTION_MSG:
            report("A client reports an error: " +
                   wire::toText(wire::decode<wire::SendClientExceptionMessage>(data)));
            return {};
        default:
            return {};
    }
}

void WebService::report(const std::string& text) {
    trace(text);
    accounts_.keepReport(text);
}

wire::WebAuthResponseMessage WebService::logIn(const wire::AuthenticationMessage& wish) {
    wire::WebAuthResponseMessage answer;
    Accounts::Login login;
    if (wish.gameId) {
        login = {*wish.gameId, *wish.gameToken};
        if (!accounts_.isTokenRight(login.id, login.token)) {
            answer.resultCode =
                accounts_.exists(login.id) ? ResultCodes::INVALID_GAME_TOKEN : ResultCodes::NO_SUCH_USER;
            return answer;
        }
    } else {
        login = accounts_.create();
    }

    answer.resultCode = ResultCodes::RESULT_SUCCESS;
    answer.timestamp = static_cast<std::int32_t>(theClock().wallTime() / 1000);
    if (const std::string settings = accounts_.settings(login.id); !settings.empty())
        answer.clientSettings = settings;

    wire::ClientConfiguration& config = answer.config.edit();
    config.serverIp = addresses_.host;
    config.serverPort = addresses_.gamePort;
    config.chatHost = addresses_.host;
    config.chatPort = addresses_.chatPort;
    wire::WebUser& user = config.user.edit();
    user.id = login.id;
    user.active = true;
    user.gameToken = login.token;

    // Only what the client does not have yet.
    for (const Content::File& file : content_.dataFiles()) {
        wire::ClientConfigFile& sent = config.configFiles.emplace_back();
        sent.name = file.name;
        sent.version = file.version;
        sent.value = file.text;
        for (const wire::ClientConfigFile& known : wish.configVersions)
            if (*known.name == file.name && *known.version == file.version) sent.value.reset();
    }
    config.i18nVersion = content_.texts().version;
    if (*wish.i18nVersion != content_.texts().version) config.i18n = content_.texts().text;
    config.npcCities = content_.cities().text;  // the client builds them from the answer each time
    return answer;
}
