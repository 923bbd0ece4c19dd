#pragma once

#include <cstdint>
#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "base/Owner.h"
#include "base/Signal.h"

// What the device knows and can do beyond the game's own window.
namespace platform::device {

// --- Facts.
const std::string& operatingSystem();  // name and version, as the game login sends it
const std::string& model();            // "Android" if unknown
const std::string& osVersion();        // "0" if unknown
std::string capabilities();            // "OS=…&ARCH=…&SCREEN=…", nothing personal
std::string languages();               // the player's, the best first: "de-AT, en"

// --- Network. Reachable unless the system says otherwise.
bool isNetworkReachable();
Signal<>& networkReachabilityChanged();

// --- Other programs.
// In the system's browser. That it fails is nobody's business.
void openUrl(const std::string& url);
inline void vibrate(double /*seconds*/) {}

// --- Services that phones have and a desktop does not.
enum class Service { facebook, googlePlayGames, gameCenter, storeBilling, push, ratingPage };

// Whom a service answers: within the call, later or never. Only its first answer is heard.
template <class T>
class Answer {
public:
    Answer(const Owner& owner, std::function<void(const T&)> then)
        : then_(std::make_shared<OwnedCall<const T&>>(owner, std::move(then))) {}
    void operator()(const T& value) const { std::exchange(*then_, {})(value); }

private:
    std::shared_ptr<OwnedCall<const T&>> then_;
};

struct Account {
    std::string id{}, name{}, token{};
};
using Session = std::optional<Account>;  // none: signed out

struct Product {
    std::string id, title, price;  // as the store writes it
};
struct Purchase {
    std::string productId{}, developerPayload{};
    std::string receipt{}, transactionId{}, message{}, signature{};  // once the store has taken the money
    std::int64_t date = 0;                                           // ms
};

struct AdUnits {
    std::string first, second;
};
struct InstallTracker {
    std::string urlScheme, clientId, iosAppId;
};

// What is asked of them. These here are missing, and say so at once; a device that has some overrides what it
// can. It gets the ids and keys under which the game is known there, which are empty where it is not.
class Services {
public:
    virtual ~Services() = default;
    virtual bool isSupported(Service) const { return false; }

    // Signing in may show the player a window of the platform. Each answer is the session as it is then.
    virtual void checkSession(Service, Answer<Session> answer) { answer({}); }
    virtual void signIn(Service, Answer<Session> answer) { answer({}); }
    virtual void signOut(Service, Answer<Session> answer) { answer({}); }

    virtual void setUpFacebook(const std::string& /*appId*/) {}
    virtual void reportInstallToFacebook(const std::string& /*appId*/) {}
    virtual void showAchievementBanners() {}  // Game Center's

    // The store: a purchase counts only once the game's server has seen it, and is consumed after that.
    virtual void setUpStore(const std::string& /*publicKey*/, Answer<bool> answer) { answer(false); }
    virtual void loadProducts(const std::vector<std::string>& /*ids*/, Answer<std::vector<Product>> answer) {
        answer({});
    }
    virtual void buy(const Purchase&, Answer<std::optional<Purchase>> answer) { answer({}); }
    // Paid and not consumed, whenever that was.
    virtual void findUnconsumed(Answer<std::vector<Purchase>> answer) { answer({}); }
    // Finds it by product and payload. Also true for one that was consumed before.
    virtual void consume(const Purchase&, Answer<bool> answer) { answer(false); }

    // The device's address for notices from outside; empty if it gets none.
    virtual void registerForPush(const std::string& /*projectId*/, Answer<std::string> answer) { answer(""); }

    virtual void openRatingPage(const std::string& /*appId*/) {}
    // In the program that such links belong to. False if the device has none.
    virtual bool openLink(const std::string& /*link*/) { return false; }

    virtual void startAdSession(const std::string& /*appId*/, const std::string& /*signature*/) {}
    // Makes a developer's device known. The setting "advertising_id" stands in for it; without one, nobody
    // answers.
    virtual void loadAdvertisingId(const AdUnits& units, Answer<std::string> answer);

    // Tells whoever counts what brings players to the game: "opened" at the start, "resumed" each time that
    // the player comes back to it.
    virtual void reportToInstallTracker(std::string_view what, const InstallTracker& tracker);
};
Services& services();

// --- For tests.
void pretendReachable(std::optional<bool> reachable);
void openUrlsWith(std::function<void(const std::string&)> opener);
void useServices(std::shared_ptr<Services> standIn);  // none: those of this device

}  // namespace platform::device
