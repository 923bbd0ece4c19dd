#pragma once

#include <map>
#include <memory>
#include <optional>
#include <string>

#include "server/Accounts.h"
#include "server/Content.h"
#include "server/Identities.h"
#include "server/Page.h"
#include "server/Purchases.h"
#include "wire/AccountMessages.h"
#include "wire/Codec.h"
#include "wire/Envelope.h"
#include "wire/ResultCodes.h"
#include "wire/SupportMessages.h"

// The web API: login with all files, settings, announcements, error reports, sign-ins and the gem store. One
// envelope comes in, one goes out.
class WebService {
public:
    struct Addresses {
        std::string host;  // empty: whatever they call this machine
        int gamePort = 0, chatPort = 0;
    };
    // Whoever knows a player's name on a platform could take their city, and no platform or store vouches for
    // anybody here. So sign-ins and purchases only count at a developer's server, which has a test key.
    WebService(const Content& content, Accounts& accounts, GameService& game, Addresses addresses,
               const std::string& testKey)
        : content_(content),
          accounts_(accounts),
          game_(game),
          identities_(accounts),
          purchases_(content, accounts, game, testKey),
          believesSignIns_(!testKey.empty()),
          addresses_(std::move(addresses)) {}

    // Empty for what needs no answer, nothing for what cannot be read. While the accounts cannot be used, all
    // hear that the server is being mended.
    std::optional<Page> answer(const WebQuestion& question);
    // What whoever asked for this hears if it cannot be kept.
    static Page refusalOf(const Bytes& request);

    // Who wants something kept. All others are answered at once; who reports an error listens for no answer.
    enum class Errand { none, newcomer, settings, letter, report };
    struct Visitor {
        Errand errand = Errand::none;
        std::int64_t player = 0;  // 0: a stranger
    };
    Visitor visitorWith(const Bytes& request);

private:
    Bytes answerTo(const wire::GenericMessage& request);
    template <class Request>
    std::optional<std::int64_t> ownerOf(const Request& request);
    template <class Request, class Act>
    wire::ResultCodes actFor(const Request& request, Act act);
    void keepTicket(std::int64_t id, const wire::SendTicketMessage& ticket);
    void keepError(wire::SendClientExceptionMessage error);
    wire::WebAuthResponseMessage logIn(const wire::AuthenticationMessage& wish, const WebQuestion& question);
    Page withFiles(wire::WebAuthResponseMessage answer, const wire::AuthenticationMessage& wish);
    std::shared_ptr<const Bytes> filesFor(const wire::AuthenticationMessage& wish,
                                          const wire::ClientConfiguration& any);
    wire::UpdateProfileResponseMessage link(const wire::UpdateProfileMessage& wish);
    wire::ResultCodes merge(const wire::MergeUserMessage& wish);
    template <class Message>
    std::vector<SignIn> believed(const Message& message) const;
    std::vector<wire::WebUser> toChooseFrom(const std::vector<std::int64_t>& cities,
                                            const Accounts::Login& own);

    const Content& content_;
    Accounts& accounts_;
    GameService& game_;
    Identities identities_;
    Purchases purchases_;
    bool believesSignIns_;
    Addresses addresses_;
    std::map<std::vector<bool>, std::shared_ptr<const Bytes>> files_;  // by what the client lacks
};
