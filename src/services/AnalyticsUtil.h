#pragma once

#include <string>
#include <string_view>

#include "base/Json.h"

// What one event tells besides its name. What is empty is not sent.
struct AnalyticsParams {
    std::string st1 = {}, st2 = {}, st3 = {};  // subtypes
    std::string l = {};                        // the player's level
    std::string v = {};                        // a value
    // Of the player: "HQ_Level", "number_of_stars", "hard_currency", "soft_currency".
    Json userData = Json::object();
    bool withDevice = true;  // its data is added to the player's
};

// Tells the analytics service how the game is used. Nothing is waited for, no answer is read and no failure
// is ever felt. Without an address nothing is sent.
namespace AnalyticsUtil {

void trackCustomEvent(std::string_view name, AnalyticsParams params = {});
// Ask as often as you like: one in 30 seconds is sent, none in the first 30.
void trackPageRequest();
// This installation's own number, made once: "-" and digits.
const std::string& getTrackingId();

}  // namespace AnalyticsUtil
