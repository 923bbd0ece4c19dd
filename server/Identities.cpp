#include "server/Identities.h"

#include <algorithm>

using Query = Database::Query;

namespace {

constexpr char facebook[] = "facebook", google[] = "google", gameCenter[] = "gameCenter";

std::vector<SignIn> known(std::vector<SignIn> all) {
    std::erase_if(all, [](const SignIn& one) { return one.identity.empty(); });
    return all;
}
template <class Message>
std::vector<SignIn> named(const std::string& facebookId, const Message& message) {
    return known({{facebook, message.fbToken->empty() ? "" : facebookId},
                  {google, *message.googleId},
                  {gameCenter, *message.gameCenterId}});
}

}  // namespace

std::vector<SignIn> signInsOf(const wire::AuthenticationMessage& login) {
    return named(login.fbId ? std::to_string(*login.fbId) : "", login);
}
std::vector<SignIn> signInsOf(const wire::UpdateProfileMessage& wish) {
    return named(*wish.fbId, wish);
}
std::vector<SignIn> signInsOf(const wire::WebUser& account) {
    return named(*account.fbid, account);
}

std::optional<std::int64_t> Identities::accountOf(const SignIn& signIn) {
    Query query(accounts_.database(), "SELECT account FROM sign_ins WHERE platform = ? AND identity = ?");
    if (!query.with(signIn.platform).with(signIn.identity).next()) return {};
    return query.number(0);
}
std::optional<std::string> Identities::identityOf(std::int64_t account, const std::string& platform) {
    Query query(accounts_.database(), "SELECT identity FROM sign_ins WHERE account = ? AND platform = ?");
    if (!query.with(account).with(platform).next()) return {};
    return query.text(0);
}

std::vector<std::int64_t> Identities::citiesOf(std::optional<std::int64_t> own,
                                               const std::vector<SignIn>& signIns) {
    std::vector<std::int64_t> cities;
    if (own) cities.push_back(*own);
    for (const SignIn& signIn : signIns) {
        const auto account = accountOf(signIn);
        if (!account || (own && identityOf(*own, signIn.platform))) continue;
        if (std::ranges::find(cities, *account) == cities.end()) cities.push_back(*account);
    }
    return cities;
}

bool Identities::link(std::int64_t account, const std::vector<SignIn>& signIns) {
    bool allLeadHere = true;
    for (const SignIn& signIn : signIns) {
        if (accountOf(signIn) == account) continue;
        if (accountOf(signIn) || identityOf(account, signIn.platform)) {
            allLeadHere = false;
            continue;
        }
        Query(accounts_.database(), "INSERT INTO sign_ins (platform, identity, account) VALUES (?, ?, ?)")
            .with(signIn.platform)
            .with(signIn.identity)
            .with(account)
            .next();
    }
    return allLeadHere;
}

void Identities::describe(wire::WebUser& account, const std::vector<SignIn>& shown,
                          const std::string& shownToken) {
    const auto nameOn = [&](const char* platform) -> std::string {
        for (const SignIn& signIn : shown)
            if (signIn.platform == platform && accountOf(signIn) == *account.id) return signIn.identity;
        return identityOf(*account.id, platform).value_or("");
    };
    if (const std::string id = nameOn(google); !id.empty()) account.googleId = id;
    if (const std::string id = nameOn(gameCenter); !id.empty()) account.gameCenterId = id;
    if (const std::string id = nameOn(facebook); !id.empty()) {
        account.fbid = id;
        const bool isTheirs = std::ranges::any_of(
            shown, [&](const SignIn& one) { return one.platform == facebook && one.identity == id; });
        if (isTheirs) account.fbToken = shownToken;
    }
}
