/*
 * Log lines gather in a buffer, are joined into a batch and wait in a queue whose front is the one
 * being sent. Only one request runs at a time: its completion calls shipNext, which drops the
 * front and ships the following batch. A failed batch is dropped in the same way and not sent
 * again. User id and timestamp are read when a batch is shipped, not when its lines were written.
 */
#include "services/ShippingLoggerTarget.h"

#include "base/Clock.h"
#include "base/DateTimeUtil.h"
#include "base/Text.h"
#include "platform/Http.h"
#include "platform/Loop.h"
#include "services/Environment.h"

// Until a login time is known, the timestamp is that of today's local midnight.
ShippingLoggerTarget::ShippingLoggerTarget(std::string url, std::size_t maximumLineCount,
                                           std::size_t maximumSize)
    : url_(std::move(url)),
      maximumLineCount_(maximumLineCount),
      maximumSize_(maximumSize),
      timestamp_(DateTimeUtil::getTimestampFromDate(DateTimeUtil::localMidnight(theClock().wallTime()))) {}

void ShippingLoggerTarget::initShippingVariables(std::string userId, double loginTime) {
    userId_ = userId.empty() ? "-1000" : std::move(userId);
    timestamp_ = DateTimeUtil::getTimestampFromDate(loginTime);
}

void ShippingLoggerTarget::write(std::string_view line, const Json* related, bool flush) {
    if (url_.empty()) return;
    buffer_.push_back(buildOutput(line, related));
    bufferSize_ += utf16Length(buffer_.back());
    // With the defaults, the 11th line triggers a flush, or the line that brings the sum to 32000
    // UTF-16 units.
    if (flush || buffer_.size() > maximumLineCount_ || bufferSize_ >= maximumSize_) flushBuffer();
}

void ShippingLoggerTarget::flushBuffer() {
    constexpr std::size_t mostWaiting = 100;

    std::string batch;
    for (const std::string& line : buffer_) {
        if (&line != &buffer_.front()) batch += '\n';
        batch += line;
    }
    buffer_.clear();
    bufferSize_ = 0;

    queue_.push_back(std::move(batch));
    // A size of one means that nothing was under way; otherwise the running request's completion
    // gets to this batch.
    if (queue_.size() == 1) return ship();
    // Drops the oldest waiting batch. The front must stay, because it is being sent and shipNext
    // will pop it.
    if (queue_.size() > mostWaiting + 1) queue_.erase(queue_.begin() + 1);
}

void ShippingLoggerTarget::ship() {
    const std::string form = platform::formEncoded({{"user_id", userId_},
                                                    {"timestamp", timestamp_},
                                                    {"log", queue_.front()},
                                                    {"env", std::string(Environment::SERVER)}});
    const std::span bytes(reinterpret_cast<const std::uint8_t*>(form.data()), form.size());
    try {
        platform::httpPost(url_, bytes, *this,
                           [this](platform::HttpAnswer&& answer) {
                               if (!answer.isCompleted())
                                   log(LoggerContexts::GAME,
                                       "ErrorEvent when shipping logs: " + url_ + " " + answer.error);
                               shipNext();
                           },
                           {{"Content-Type", "application/x-www-form-urlencoded"}});
    } catch (const std::exception& error) {
        log(LoggerContexts::GAME, "Error when shipping logs logs: " + url_ + " " + error.what());
        // Not at once: the next one may fail the same way.
        platform::theLoop().post([next = OwnedCall<>(*this, [this] { shipNext(); })] { next(); });
    }
}

void ShippingLoggerTarget::shipNext() {
    queue_.pop_front();
    if (!queue_.empty()) ship();
}
