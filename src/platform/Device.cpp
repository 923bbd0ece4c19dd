/*
 * Answers questions about the machine from the system, SDL and the settings, and opens web pages.
 * Facts that stay the same during a run are read once and kept, while the network and the
 * languages are asked for anew at each call. The replaceable parts, namely reachability, the
 * opener of urls and the services, are file-wide state that the functions consult first.
 */
#include "platform/Device.h"

#include <SDL.h>
#include <ifaddrs.h>
#include <net/if.h>
#include <sys/utsname.h>

#include <fstream>
#include <memory>
#include <utility>

#include "base/Log.h"
#include "base/Text.h"
#include "platform/Files.h"
#include "platform/Loop.h"
#include "platform/NativeStage.h"

namespace platform::device {

namespace {

const utsname& systemName() {
    static const utsname name = [] {
        utsname asked{};
        uname(&asked);
        return asked;
    }();
    return name;
}

// A file that is missing or unreadable gives an empty string, which callers take for unknown.
std::string firstLineOf(const char* file) {
    std::string line;
    std::ifstream stream(file);
    std::getline(stream, line);
    return std::string(trim(line));
}

// Some network besides the machine's own is up.
bool systemIsOnline() {
    ifaddrs* all = nullptr;
    if (getifaddrs(&all)) return true;  // It cannot say.
    bool online = false;
    // An interface may have no address, so that is tested first. One that is running and is not
    // the loopback is enough; whether anything beyond it answers is not tested.
    for (const ifaddrs* one = all; one; one = one->ifa_next)
        online |= one->ifa_addr && (one->ifa_flags & IFF_RUNNING) && !(one->ifa_flags & IFF_LOOPBACK);
    freeifaddrs(all);
    return online;
}

std::optional<bool> pretendedReachable;
std::function<void(const std::string&)> urlOpener;

// Looks from time to time, once somebody wants to know.
struct ReachabilityWatch {
    Signal<> changed;
    bool last = isNetworkReachable();
    // Five seconds between looks, so a shorter break can pass unnoticed.
    Timer timer{5000};

    ReachabilityWatch() {
        timer.tick.add([this] { look(); });
        timer.start();
    }
    void look() {
        // Stores the new state and compares it with the old one, so going offline is told once and
        // not at every look.
        if (const bool now = isNetworkReachable(); std::exchange(last, now) != now) changed.dispatch();
    }
};
std::unique_ptr<ReachabilityWatch> watch;

}  // namespace

const std::string& operatingSystem() {
    static const std::string text = std::string(systemName().sysname) + " " + systemName().release;
    return text;
}

const std::string& model() {
    static const std::string text = [] {
        const std::string name = firstLineOf("/sys/devices/virtual/dmi/id/product_name");
        return name.empty() ? "Android" : name;
    }();
    return text;
}

const std::string& osVersion() {
    static const std::string text = *systemName().release ? systemName().release : "0";
    return text;
}

std::string capabilities() {
    return "OS=" + std::string(systemName().sysname) + "&ARCH=" + systemName().machine +
           "&SCREEN=" + std::to_string(theStage().width()) + "x" + std::to_string(theStage().height());
}

std::string languages() {
    std::string text;
    // SDL hands over all the locales as one block, so a single SDL_free releases them. The list
    // ends at an entry without a language; if there is no list at all, the text stays empty.
    const std::unique_ptr<SDL_Locale, void (*)(void*)> all(SDL_GetPreferredLocales(), SDL_free);
    for (const SDL_Locale* next = all.get(); next && next->language; ++next) {
        if (!text.empty()) text += ", ";
        text += next->language;
        if (next->country) text += std::string("-") + next->country;
    }
    return text;
}

bool isNetworkReachable() {
    return pretendedReachable ? *pretendedReachable : systemIsOnline();
}

Signal<>& networkReachabilityChanged() {
    // The watch is made at the first request and then kept, so the signal returned stays valid for
    // later callers.
    if (!watch) watch = std::make_unique<ReachabilityWatch>();
    return watch->changed;
}

void pretendReachable(std::optional<bool> reachable) {
    pretendedReachable = reachable;
    // Looks at once, so listeners need not wait for the timer.
    if (watch) watch->look();
}

void openUrl(const std::string& url) {
    // A replacement gets each url as it is, before the test of its scheme.
    if (urlOpener) return urlOpener(url);
    if (!url.starts_with("https://") && !url.starts_with("http://")) return;
    // Runs in the background so that a slow start of the browser does not hold up the loop; the
    // result is dropped.
    theLoop().inBackground([url] { return SDL_OpenURL(url.c_str()); }, [](int) {});
}

void openUrlsWith(std::function<void(const std::string&)> opener) {
    urlOpener = std::move(opener);
}

namespace {
std::shared_ptr<Services> present = std::make_shared<Services>();
}

void Services::loadAdvertisingId(const AdUnits&, Answer<std::string> answer) {
    const std::string id = setting("advertising_id");
    // Posted, so the answer comes after this call has returned.
    if (!id.empty()) theLoop().post([id, answer] { answer(id); });
}

void Services::reportToInstallTracker(std::string_view what, const InstallTracker&) {
    trace("No install tracker hears that the game was " + std::string(what));
}

Services& services() {
    return *present;
}
// Null brings back the default services, so `present` always points to something. A reference
// taken from services() earlier should not be used after this, as its object may be gone.
void useServices(std::shared_ptr<Services> standIn) {
    present = standIn ? std::move(standIn) : std::make_shared<Services>();
}

}  // namespace platform::device
