#pragma once

#include <functional>
#include <optional>
#include <string>

#include "base/Signal.h"

// What the device knows and can do beyond the game's own window.
namespace platform::device {

// --- Facts.
const std::string& operatingSystem();  // name and version, as the game login sends it
const std::string& model();            // "Android" if unknown
const std::string& osVersion();        // "0" if unknown
std::string capabilities();            // "OS=…&ARCH=…&SCREEN=…", nothing personal

// --- Network. Reachable unless the system says otherwise.
bool isNetworkReachable();
Signal<>& networkReachabilityChanged();

// --- Other programs.
// In the system's browser. That it fails is nobody's business.
void openUrl(const std::string& url);
inline void vibrate(double /*seconds*/) {}

// --- Services that phones have. Here each is missing, and says so at once.
enum class Service { facebook, googlePlayGames, gameCenter, storeBilling, push, installTracker };
constexpr bool isSupported(Service) {
    return false;
}

struct Account {
    std::string id, name, token;
};
// Nothing means signed out. The answer comes inside the call.
inline void checkSession(Service /*signIn*/,
                         const std::function<void(const std::optional<Account>&)>& answer) {
    answer(std::nullopt);
}
// The setting "advertising_id", which makes a developer's device known. It comes later, or never.
void loadAdvertisingId(std::function<void(const std::string&)> then);

// --- For tests.
void pretendReachable(std::optional<bool> reachable);
void openUrlsWith(std::function<void(const std::string&)> opener);

}  // namespace platform::device
