#pragma once

#include <deque>
#include <memory>
#include <string>
#include <vector>

#include "base/Logger.h"

// Sends log lines to the log server, in batches, one after the other. What is lost on the way is lost: logs
// never disturb the game. Without an address it does nothing.
class ShippingLoggerTarget : public LoggerTarget, public std::enable_shared_from_this<ShippingLoggerTarget> {
public:
    // A batch is sent once it holds more lines than `maximumLineCount`, or that many characters.
    explicit ShippingLoggerTarget(std::string url, std::size_t maximumLineCount = 10,
                                  std::size_t maximumSize = 32000);

    void write(std::string_view line, const Json* related, bool flush) override;
    // Who plays and since when, for all that is sent from now on.
    void initShippingVariables(std::string userId, double loginTime);

private:
    void flushBuffer();
    void ship();
    void shipNext();

    const std::string url_;
    const std::size_t maximumLineCount_, maximumSize_;
    std::string userId_ = "-1000";
    std::string timestamp_;

    std::vector<std::string> buffer_;
    std::size_t bufferSize_ = 0;
    std::deque<std::string> queue_;  // the first one is on its way
};
