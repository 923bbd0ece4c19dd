#pragma once

#include <map>
#include <string>

#include "context/Context.h"
#include "context/EventBus.h"
#include "platform/Loop.h"

// Tells the web API what nobody caught, in the game or on the scene: each kind of error once a second at the most, with
// the number that came meanwhile, and no more after a hundred.
class ErrorReports : public Service {
public:
    using Service::Service;
    void start() override;

private:
    void send(const platform::UncaughtError& error);
    int dueAmount(const std::string& name);

    struct Occurrences {
        std::int64_t reported = -1;  // when
        int amount = 0;              // since then
        int total = 0;
    };
    std::map<std::string, Occurrences> occurrences_;
    Connections connections_;
};
