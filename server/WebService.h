#pragma once

#include <string>

#include "server/Accounts.h"
#include "server/Content.h"
#include "wire/Codec.h"
#include "wire/Messages.h"

// The web API: login with all files, settings, announcements, error reports. One envelope comes in, one goes
// out.
class WebService {
public:
    struct Addresses {
        std::string host;
        int gamePort = 0, chatPort = 0;
    };
    WebService(const Content& content, Accounts& accounts, Addresses addresses)
        : content_(content), accounts_(accounts), addresses_(std::move(addresses)) {}

    // Empty for what needs no answer. While the accounts cannot be used, all hear that the server is being
    // mended. Throws an Error if the request cannot be read.
    Bytes answer(const Bytes& request);

private:
    Bytes answerTo(const Bytes& request);
    template <class Keep>
    wire::ResultCodes keepFor(std::int64_t id, const std::string& token, Keep keep);
    void report(const std::string& what, wire::MessageView message);
    wire::WebAuthResponseMessage logIn(const wire::AuthenticationMessage& wish);

    const Content& content_;
    Accounts& accounts_;
    Addresses addresses_;
};
