#include "server/WebService.h"

#include <algorithm>
#include <utility>

#include "base/Clock.h"
#include "base/Error.h"
#include "base/Log.h"
#include "base/Text.h"
#include "base/VarInt.h"
#include "wire/ClientSettings.h"
#include "wire/MessageTypes.h"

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

Page beingMended() {
    wire::GenericMessage mended;
    mended.underMaintenance = true;
    return {wire::encode(mended)};
}

constexpr std::size_t longestSettings = 16'384;  // many times what they need

// Anybody may report something, and a thousand reports are kept.
constexpr std::size_t longestReportedText = 10'000;

// An error of HTTP brings up an alert that ends the game. Only a login is worth it, not a full disk in
// between.
template <class Act>
ResultCodes tryTo(Act act) {
    try {
        if constexpr (!std::is_void_v<std::invoke_result_t<Act>>) return act();
        act();
        return ResultCodes::RESULT_SUCCESS;
    } catch (const Error& error) {
        log(LoggerContexts::GAME, error.what());
        return ResultCodes::RESULT_FAIL_GENERIC;
    }
}

}  // namespace

std::optional<Page> WebService::answer(const WebQuestion& question) {
    try {
        const auto generic = wire::decode<wire::GenericMessage>(question.body);
        if (generic.type != wire::AuthenticationMessage::messageType) return Page{answerTo(generic)};
        const auto wish = wire::decode<wire::AuthenticationMessage>(*generic.data);
        return withFiles(logIn(wish, question), wish);
    } catch (const StorageError& error) {
        log(LoggerContexts::GAME, error.what());
        return beingMended();
    } catch (const std::exception& error) {
        log(LoggerContexts::NETWORK, std::string("A web request was refused: ") + error.what());
        return {};
    }
}

Page WebService::refusalOf(const Bytes& request) {
    const MessageTypes type = *wire::decode<wire::GenericMessage>(request).type;
    return type == wire::AuthenticationMessage::messageType
               ? beingMended()
               : Page{codeFor(type, ResultCodes::RESULT_FAIL_GENERIC)};
}

WebService::Visitor WebService::visitorWith(const Bytes& request) {
    using enum MessageTypes;
    try {
        const auto generic = wire::decode<wire::GenericMessage>(request);
        // Whoever has no key gets nothing kept.
        const auto ifKnown = [&](const auto& question, Errand errand) {
            const auto player = ownerOf(question);
            return player ? Visitor{errand, *player} : Visitor{};
        };
        switch (*generic.type) {
            case TYPE_AUTH_MSG:
                return {wire::decode<wire::AuthenticationMessage>(*generic.data).gameId ? Errand::none
                                                                                        : Errand::newcomer};
            case TYPE_SET_CLIENT_SETTINGS_MSG:
                return ifKnown(wire::decode<wire::SetClientSettingsMessage>(*generic.data), Errand::settings);
            case TYPE_SEND_TICKET_MSG:
                return ifKnown(wire::decode<wire::SendTicketMessage>(*generic.data), Errand::letter);
            case TYPE_SEND_CLIENT_EXCEPTION_MSG:
                return {Errand::report};
            default:
                return {};
        }
    } catch (const Error&) {
        return {};  // it is refused at once
    }
}

Bytes WebService::answerTo(const wire::GenericMessage& request) {
    using enum MessageTypes;
    const Bytes& data = *request.data;
    const MessageTypes type = *request.type;
    switch (type) {
        case TYPE_SET_CLIENT_SETTINGS_MSG: {
            const auto wish = wire::decode<wire::SetClientSettingsMessage>(data);
            if (!isUtf8(*wish.settings) || wish.settings->size() > longestSettings)
                return codeFor(type, ResultCodes::RESULT_FAIL_PARSE_ERROR);
            // A device that still plays in a city that was given up leaves those of the kept one alone.
            return codeFor(type, actFor(wish, [&](std::int64_t id) {
                               if (id == *wish.gameId) accounts_.saveSettings(id, *wish.settings);
                           }));
        }
        case TYPE_SEND_TICKET_MSG: {
            const auto ticket = wire::decode<wire::SendTicketMessage>(data);
            return codeFor(type, actFor(ticket, [&](std::int64_t id) { keepTicket(id, ticket); }));
        }
        case TYPE_SEND_CLIENT_EXCEPTION_MSG:
            tryTo([&] { keepError(wire::decode<wire::SendClientExceptionMessage>(data)); });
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
        case TYPE_UPDATE_PROFILE_MSG:
            return wire::inEnvelope(link(wire::decode<wire::UpdateProfileMessage>(data)));
        case TYPE_MERGE_USER_MSG:
            return codeFor(type, merge(wire::decode<wire::MergeUserMessage>(data)));
        case TYPE_INIT_PAYMENT_MSG: {
            const auto wish = wire::decode<wire::InitPaymentMessage>(data);
            wire::InitPaymentResponseMessage answer;
            answer.resultCode = actFor(wish, [&](std::int64_t id) {
                return purchases_.open(id, *wish.androidPayment->productId, answer);
            });
            return wire::inEnvelope(answer);
        }
        case TYPE_PURCHASE_PAYMENT_MSG: {
            const auto wish = wire::decode<wire::PurchasePaymentMessage>(data);
            return codeFor(type, actFor(wish, [&](std::int64_t) {
                               return purchases_.pay(*wish.androidRawPayment, *wish.androidSignature);
                           }));
        }
        case TYPE_CONSUME_PAYMENT_MSG: {
            const auto wish = wire::decode<wire::ConsumePaymentMessage>(data);
            return codeFor(type,
                           actFor(wish, [&](std::int64_t) { return purchases_.close(*wish.varnRequestId); }));
        }
        // Nobody hands out other players' tokens.
        case TYPE_LOGIN_AS_MSG:
        case TYPE_GET_GAME_TOKEN_MSG:
            return codeFor(type, ResultCodes::RESULT_FAIL_GENERIC);
        default:
            return {};
    }
}

template <class Request>
std::optional<std::int64_t> WebService::ownerOf(const Request& request) {
    return accounts_.ownerOf({*request.gameId, *request.gameToken});
}
template <class Request, class Act>
ResultCodes WebService::actFor(const Request& request, Act act) {
    const auto id = ownerOf(request);
    return id ? tryTo([&] { return act(*id); }) : ResultCodes::INVALID_GAME_TOKEN;
}

// Whoever mends it needs an address to answer to. The log does not.
void WebService::keepTicket(std::int64_t id, const wire::SendTicketMessage& ticket) {
    trace("Player " + std::to_string(id) + " has written. It stands among the reports.");
    accounts_.keepReport("Player " + std::to_string(id) + " <" + ticket.email->substr(0, 200) + "> writes: " +
                         ticket.subject->substr(0, 200) + "\n" + ticket.body->substr(0, longestReportedText));
}

void WebService::keepError(wire::SendClientExceptionMessage error) {
    error.unknownFields = {};
    const std::string text = "A client reports an error: " + wire::toText(error, longestReportedText);
    trace(text.substr(0, 500));  // who sends thousands of them shall not fill the disk
    accounts_.keepReport(text.substr(0, longestReportedText));
}

// --- Who plays

wire::WebAuthResponseMessage WebService::logIn(const wire::AuthenticationMessage& wish,
                                               const WebQuestion& question) {
    wire::WebAuthResponseMessage answer;
    std::optional<std::int64_t> own;
    if (wish.gameId && !(own = ownerOf(wish))) {
        answer.resultCode =
            accounts_.exists(*wish.gameId) ? ResultCodes::INVALID_GAME_TOKEN : ResultCodes::NO_SUCH_USER;
        return answer;
    }
    const std::vector<SignIn> signIns = believed(wish);
    const std::vector<std::int64_t> cities = identities_.citiesOf(own, signIns);
    if (cities.size() > 1) {
        answer.resultCode = ResultCodes::USER_MERGE_REQUIRED;
        answer.mergeUsers = toChooseFrom(cities, {own.value_or(0), *wish.gameToken});
        return answer;
    }
    const Accounts::Login login = own              ? Accounts::Login{*own, *wish.gameToken}
                                  : cities.empty() ? accounts_.create()
                                                   : accounts_.loginFor(cities.front());
    // If it is damaged, or the disk still full, this is the time to say so.
    accounts_.loadPlayer(login.id);
    if (!game_.isKeeping()) accounts_.tryToKeep(login.id);
    identities_.link(login.id, signIns);
    // Newcomers are being kept at this moment. The others could move each time, and the players would wait
    // for the disk.
    const auto move = [this, id = login.id, country = question.country] { accounts_.movedTo(id, country); };
    own ? game_.alsoKeep(move) : move();

    answer.resultCode = ResultCodes::RESULT_SUCCESS;
    answer.timestamp = static_cast<std::int32_t>(theClock().wallTime() / 1000);
    if (const std::string settings = accounts_.settings(login.id); !settings.empty())
        answer.clientSettings = settings;
    answer.nonConsumedAndroidPayments = purchases_.unconsumed(login.id);

    wire::ClientConfiguration& config = answer.config.edit();
    // On the machine that it stands for, a public name often leads nowhere.
    const std::string& host =
        question.isFromHere || addresses_.host.empty() ? question.host : addresses_.host;
    config.serverIp = host;
    config.serverPort = addresses_.gamePort;
    config.chatHost = host;
    config.chatPort = addresses_.chatPort;
    wire::WebUser& user = config.user.edit();
    user.id = login.id;
    user.active = true;
    user.gameToken = login.token;
    identities_.describe(user, signIns, *wish.fbToken);
    return answer;
}

Page WebService::withFiles(wire::WebAuthResponseMessage answer, const wire::AuthenticationMessage& wish) {
    if (!answer.config) return {wire::inEnvelope(answer)};
    const auto config = *std::exchange(answer.config, {});
    const std::shared_ptr<const Bytes> files = filesFor(wish, config);
    // They belong into the configuration, this into the answer and that into the envelope. Each is the second
    // field of the next, and here the last one.
    const auto around = [&](const Bytes& inner, wire::MessageView outer) {
        constexpr std::uint8_t secondField = 2 << 3 | 2;
        ByteBuffer record;
        record.write(wire::encode(outer));
        record.writeByte(secondField);
        generateVarint(record, static_cast<std::int32_t>(inner.size() + files->size()));
        record.write(inner);
        return record.takeBytes();
    };
    wire::GenericMessage envelope;
    envelope.type = wire::WebAuthResponseMessage::messageType;
    return {around(around(wire::encode(config), answer), envelope), files};
}

// The fields with what the client does not have yet. Any configuration can hold them.
std::shared_ptr<const Bytes> WebService::filesFor(const wire::AuthenticationMessage& wish,
                                                  const wire::ClientConfiguration& any) {
    wire::ClientConfiguration config;
    config.serverIp = any.serverIp;
    config.user = any.user;
    const std::size_t before = wire::encode(config).size();

    std::vector<bool> lacks;
    for (const Content::File& file : content_.dataFiles()) {
        lacks.push_back(std::ranges::none_of(wish.configVersions, [&](const wire::ClientConfigFile& known) {
            return *known.name == file.name && *known.version == file.version;
        }));
        wire::ClientConfigFile& sent = config.configFiles.emplace_back();
        sent.name = file.name;
        sent.version = file.version;
        if (lacks.back()) sent.value = file.text;
    }
    lacks.push_back(*wish.i18nVersion != content_.texts().version);

    std::shared_ptr<const Bytes>& files = files_[lacks];
    if (files) return files;
    config.i18nVersion = content_.texts().version;
    if (lacks.back()) config.i18n = content_.texts().text;
    config.npcCities = content_.cities().text;  // the client builds them from the answer each time
    const Bytes all = wire::encode(config);
    return files =
               std::make_shared<const Bytes>(all.begin() + static_cast<std::ptrdiff_t>(before), all.end());
}

template <class Message>
std::vector<SignIn> WebService::believed(const Message& message) const {
    return believesSignIns_ ? signInsOf(message) : std::vector<SignIn>{};
}

// With a key for each, as both are theirs.
std::vector<wire::WebUser> WebService::toChooseFrom(const std::vector<std::int64_t>& cities,
                                                    const Accounts::Login& own) {
    std::vector<wire::WebUser> users;
    for (const std::int64_t id : cities) {
        wire::WebUser& user = users.emplace_back();
        user.id = id;
        user.active = true;
        user.gameToken = id == own.id ? own.token : accounts_.loginFor(id).token;
    }
    return users;
}

wire::UpdateProfileResponseMessage WebService::link(const wire::UpdateProfileMessage& wish) {
    wire::UpdateProfileResponseMessage answer;
    answer.resultCode = actFor(wish, [&](std::int64_t id) {
        const std::vector<SignIn> signIns = believed(wish);
        const std::vector<std::int64_t> cities = identities_.citiesOf(id, signIns);
        if (cities.size() > 1) {
            answer.mergeUsers = toChooseFrom(cities, {id, *wish.gameToken});
            return ResultCodes::USER_MERGE_REQUIRED;
        }
        const bool isLinked = !signIns.empty() && identities_.link(id, signIns);
        return isLinked ? ResultCodes::RESULT_SUCCESS : ResultCodes::RESULT_FAIL_GENERIC;
    });
    return answer;
}

ResultCodes WebService::merge(const wire::MergeUserMessage& wish) {
    if (!believesSignIns_ || wish.users.size() != 2) return ResultCodes::RESULT_FAIL_GENERIC;
    const wire::WebUser* kept = nullptr;
    std::optional<std::int64_t> keptId, otherId;
    for (const wire::WebUser& user : wish.users) {
        const auto id = accounts_.ownerOf({*user.id, *user.gameToken});
        if (!id) return ResultCodes::INVALID_GAME_TOKEN;
        const bool isChosen = *user.id == *wish.selectedUser;
        (isChosen ? keptId : otherId) = id;
        if (isChosen) kept = &user;
    }
    if (!keptId || !otherId) return ResultCodes::RESULT_FAIL_GENERIC;
    if (*keptId != *otherId) {  // else it is told again
        game_.sendAway(*otherId);
        accounts_.merge(*keptId, *otherId);
    }
    identities_.link(*keptId, signInsOf(*kept));
    return ResultCodes::RESULT_SUCCESS;
}
