#pragma once

#include <cstdint>
#include <map>
#include <optional>
#include <string>
#include <string_view>

// What lasts as long as one run of the game, from start to restart: where its servers are, by the settings
// and the login, and how often it has reported each error.
class DocumentConfiguration {
public:
    static constexpr std::string_view WEB_API_END_POINT_URL = "webapi";
    static constexpr std::string_view LOG_SHIPPING_URL = "logShippingUrl";
    static constexpr std::string_view SERVER_URL = "serverUrl";
    static constexpr std::string_view SERVER_PORT =
        "serverPort";  // the ports still to try, with commas between
    static constexpr std::string_view LOGIN_TIME = "loginTime";

    DocumentConfiguration();

    std::optional<std::string> getParameter(std::string_view name) const;
    void setParameter(std::string_view name, std::string value);
    bool hasParameter(std::string_view name) const { return parameters_.contains(name); }
    void deleteParameter(std::string_view name);

    // Counts an error and says how many of its name a report shall speak for now, or 0 for no report. A name
    // is reported once a second at most, and no more after its hundredth time.
    int amountToReport(const std::string& errorName);

private:
    struct Occurrences {
        std::int64_t lastReport = -1;  // -1: never
        int sinceThen = 0;
        int inAll = 0;
    };

    std::map<std::string, std::string, std::less<>> parameters_;
    std::map<std::string, Occurrences> errors_;
};
