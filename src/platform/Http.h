#pragma once

#include <cstdint>
#include <span>
#include <string>
#include <utility>
#include <vector>

#include "base/ByteBuffer.h"
#include "base/Owner.h"

namespace platform {

// What came back, or why nothing did.
struct HttpAnswer {
    enum class Outcome { completed, ioError, securityError };
    Outcome outcome = Outcome::ioError;  // an error status is an I/O error
    int status = 0;
    std::string error;
    Bytes bytes;

    bool isCompleted() const { return outcome == Outcome::completed; }
};

using HttpFields = std::vector<std::pair<std::string, std::string>>;

// Requests run side by side, answers come in any order, each to its own sender, if that is still there, and
// exactly once. One whose line is silent for too long (see linePatience) ends as an I/O error. There is no
// second try and no cookie.
void httpPost(const std::string& url, std::span<const std::uint8_t> body, const Owner& owner,
              std::function<void(HttpAnswer&&)> then,
              const HttpFields& header = {{"Content-Type", "application/octet-stream"}});
// Sent and forgotten: nobody learns what became of them.
void httpGet(const std::string& url, const HttpFields& query);

// Whether these names belong to one machine, as far as the network knows. It may take its time to say so: ask
// on a helper thread.
bool nameOneMachine(const std::string& host, const std::string& other);

// "name=value&…" with everything escaped that a query or a form must not hold.
std::string formEncoded(const HttpFields& fields);

}  // namespace platform
