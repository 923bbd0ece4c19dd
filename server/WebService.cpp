#include "server/WebService.h"

#include "base/Clock.h"
#include "base/Error.h"
#include "base/Log.h"
#include "base/Text.h"

using wire::MessageTypes;
using wire::ResultCodes;

namespace {

// All answers but the login's begin with a code, and most hold nothing else. Each has the number after its
// request's.
Bytes codeFor(MessageTypes request, ResultCodes code) {
    wire::SetClientSettingsResponseMessage answer;
    answer.resultCode = code;
    wire::GenericMessage envelope;
    envelope.type = static_cast<MessageTypes>(static_cast<int>(request) + 1);
    envelope.data = wire::encode(answer);
    return wire::encode(envelope);
}

// Anybody may report something, and a thousand reports are kept.
constexpr std::size_t longestReportedText = 10'000;

// An error of HTTP brings up an alert that ends the game. Only a login is worth it, not a full disk in
// between.
template <class Act>
ResultCodes tryTo(Act act) {
    try {
        act();
        return ResultCodes::RESULT_SUCCESS;
    } catch (const Error& error) {
        log(LoggerContexts::GAME, error.what());
        return ResultCodes::RESULT_FAIL_GENERIC;
    }
}

}  // namespace

Bytes WebService::answer(const Bytes& request) {
    try {
        return answerTo(request);
    } catch (const StorageError& error) {
        log(LoggerContexts::GAME, error.what());
        wire::GenericMessage mended;
        mended.underMaintenance = true;
        return wire::encode(mended);
    }
}

Bytes WebService::answerTo(const Bytes& request) {
    using enum MessageTypes;
    const auto generic = wire::decode<wire::GenericMessage>(request);
    const Bytes& data = *generic.data;
    const MessageTypes type = *generic.type;
    switch (type) {
        case TYPE_AUTH_MSG:
            return wire::inEnvelope(logIn(wire::decode<wire::AuthenticationMessage>(data)));
        case TYPE_SET_CLIENT_SETTINGS_MSG: {
            const auto wish = wire::decode<wire::SetClientSettingsMessage>(data);
            if (!isUtf8(*wish.settings)) return codeFor(type, ResultCodes::RESULT_FAIL_PARSE_ERROR);
            return codeFor(type, keepFor(*wish.gameId, *wish.gameToken,
                                         [&] { accounts_.saveSettings(*wish.gameId, *wish.settings); }));
        }
        case TYPE_SEND_TICKET_MSG: {
            const auto ticket = wire::decode<wire::SendTicketMessage>(data);
            return codeFor(type, keepFor(*ticket.gameId, *ticket.gameToken,
                                         [&] { report("A player writes: ", ticket); }));
        }
        case TYPE_SEND_CLIENT_EXCEPTION_MSG:
            tryTo([&] {
                report("A client reports an error: ", wire::decode<wire::SendClientExceptionMessage>(data));
            });
            return {};
        case TYPE_GET_ANNOUNCEMENTS_MSG: {
            wire::GetAnnouncementsResponseMessage news;
            news.resultCode = ResultCodes::RESULT_SUCCESS;
            news.announcements = content_.news();
            return wire::inEnvelope(news);
        }
        case TYPE_SET_PUSH_TOKEN_MSG:
        case TYPE_LIKE_US_MSG:
            return codeFor(type, ResultCodes::RESULT_SUCCESS);
        // What needs a shop, a social network or other players' tokens is not to be had here.
        case TYPE_LOGIN_AS_MSG:
        case TYPE_GET_GAME_TOKEN_MSG:
        case TYPE_UPDATE_PROFILE_MSG:
        case TYPE_MERGE_USER_MSG:
        case TYPE_INIT_PAYMENT_MSG:
        case TYPE_PURCHASE_PAYMENT_MSG:
        case TYPE_CONSUME_PAYMENT_MSG:
            return codeFor(type, ResultCodes::RESULT_FAIL_GENERIC);
        default:
            return {};
    }
}

template <class Keep>
ResultCodes WebService::keepFor(std::int64_t id, const std::string& token, Keep keep) {
    return accounts_.isTokenRight(id, token) ? tryTo(keep) : ResultCodes::INVALID_GAME_TOKEN;
}

void WebService::report(const std::string& what, wire::MessageView message) {
    const std::string text = what + wire::toText(message, longestReportedText);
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
        accounts_.loadPlayer(login.id);  // if it is damaged, this is the time to say so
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
