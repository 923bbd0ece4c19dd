/*
 * Events and page requests both end in send, which adds the time and the tracking id, drops empty
 * fields and passes the rest to an HTTP GET. The tracking id is read from the local store, or made
 * and stored there, when it is first asked for, and then stays the same for the whole run.
 */
#include "services/AnalyticsUtil.h"

#include <charconv>
#include <cstdint>

#include "base/Clock.h"
#include "base/DateTimeUtil.h"
#include "base/Error.h"
#include "base/Log.h"
#include "base/Md5.h"
#include "base/RandomLooks.h"
#include "base/Text.h"
#include "platform/Device.h"
#include "platform/Http.h"
#include "services/Constants.h"
#include "services/EncryptedLocalStoreUtil.h"
#include "services/Environment.h"

namespace AnalyticsUtil {
namespace {

std::string now() {
    return DateTimeUtil::getTimestampFromDate(theClock().wallTime());
}

// Returns before it asks for the tracking id, so without an address no id is made here. Exceptions
// from the request end in the log.
void send(std::string_view scope, platform::HttpFields fields) {
    const std::string& url = theConstants().TOLM_API_URL;
    if (url.empty()) return;
    fields.emplace_back("ts", now());
    fields.emplace_back("s", getTrackingId());
    std::erase_if(fields, [](const auto& field) { return field.second.empty(); });
    try {
        platform::httpGet(url + "/" + std::string(scope) + "/", fields);
    } catch (const std::exception& error) {
        trace(error.what());
    }
}

Json device() {
    Json facts = {{"type", platform::device::model()}, {"version", platform::device::osVersion()}};
    if (const auto id = theEnvironment().getDeviceIdValue()) facts["id"] = *id;
    return facts;
}

// The first 15 hex digits hold 60 bits, so the number cannot overflow; "00000000000000f" would
// give "-15".
std::string newTrackingId() {
    const std::string digest = md5(decimalText(randomLooks().next()).substr(0, 10) + now());
    std::uint64_t number = 0;
    std::from_chars(digest.data(), digest.data() + 15, number, 16);
    return "-" + std::to_string(number);
}

// The leading "-" marks a usable id; a missing or different value is replaced by a new one.
std::string storedTrackingId() {
    constexpr std::string_view key = ConfigFileNameUtil::KEY_DUMMY_TRACKING_ID;
    std::string id = EncryptedLocalStoreUtil::getLocalData(key).value_or("");
    if (id.starts_with('-')) return id;
    id = newTrackingId();
    EncryptedLocalStoreUtil::setLocalDataSoon({{std::string(key), id}});
    return id;
}

}  // namespace

// The device entry replaces one of the same name in userData. Broken UTF-8 is replaced instead of
// throwing, which matters because dump runs outside the try block in send.
void trackCustomEvent(std::string_view name, AnalyticsParams params) {
    if (params.withDevice) params.userData["device"] = device();
    const std::string data =
        params.userData.empty() ? "" : params.userData.dump(-1, ' ', false, Json::error_handler_t::replace);
    send("evt", {{"n", std::string(name)},
                 {"st1", params.st1},
                 {"st2", params.st2},
                 {"st3", params.st3},
                 {"l", params.l},
                 {"v", params.v},
                 {"data", data}});
}

void trackPageRequest() {
    constexpr std::int64_t pause = 30'000;
    static std::int64_t last = 0;
    const std::int64_t time = theClock().now();
    if (time - last < pause) return;
    // Set only when a request goes out, so refused ones do not prolong the pause: after one at
    // 40,000 the next may go at 70,000.
    last = time;
    send("pgr", {});
}

const std::string& getTrackingId() {
    static const std::string id = storedTrackingId();
    return id;
}

}  // namespace AnalyticsUtil
