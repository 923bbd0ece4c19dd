#pragma once

#include <optional>
#include <string>
#include <vector>

#include "server/Accounts.h"
#include "wire/AccountMessages.h"

// Somebody's name on one of the platforms that know the player of a phone.
struct SignIn {
    std::string platform, identity;
};
std::vector<SignIn> signInsOf(const wire::AuthenticationMessage& login);
std::vector<SignIn> signInsOf(const wire::UpdateProfileMessage& wish);
std::vector<SignIn> signInsOf(const wire::WebUser& account);

// Which sign-ins lead to which city. An account has one of each platform; more of them only come with a
// merge.
class Identities {
public:
    explicit Identities(Accounts& accounts) : accounts_(accounts) {}

    // The cities of somebody who holds the key to `own`, if to any, and is signed in like this: their own
    // first. With more than one they have to choose. Whoever is known here by another name of the same
    // platform has lent the device to somebody: that one's city stays out of it.
    std::vector<std::int64_t> citiesOf(std::optional<std::int64_t> own, const std::vector<SignIn>& signIns);

    // From now on these lead to the account, too, where it has none of that platform yet. False if it has.
    bool link(std::int64_t account, const std::vector<SignIn>& signIns);

    // What the client learns of them. A token is only given back to whoever has shown it.
    void describe(wire::WebUser& account, const std::vector<SignIn>& shown, const std::string& shownToken);

private:
    std::optional<std::int64_t> accountOf(const SignIn& signIn);
    std::optional<std::string> identityOf(std::int64_t account, const std::string& platform);

    Accounts& accounts_;
};
