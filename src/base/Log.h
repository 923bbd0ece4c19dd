#pragma once

#include <string_view>

#include "base/JsonForward.h"
#include "base/SourceLocation.h"

// A subject of log lines. A context of several bits is written when any of them is enabled.
struct LoggerContext {
    int contextId;
    std::string_view contextMessage;
};

namespace LoggerContexts {
inline constexpr LoggerContext GAME{1, "GAME"};
inline constexpr LoggerContext UNCAUGHT_ERROR{2, "UCERR"};
inline constexpr LoggerContext NETWORK{4, "NET"};
inline constexpr LoggerContext MORAKI_ERROR{8, "MORAK"};
inline constexpr LoggerContext RENDER{16, "RENDER"};
}  // namespace LoggerContexts

// Writes one line to every installed target, if the context is enabled. `flush` asks a target that collects
// lines to send them now.
void log(const LoggerContext& context, std::string_view message, bool flush = false,
         SourceLocation caller = SourceLocation::current());
// `related` stands behind the message: a text as it is, anything else as JSON.
void log(const LoggerContext& context, std::string_view message, const Json& related, bool flush = false,
         SourceLocation caller = SourceLocation::current());
// Without this one, a literal would count as `flush`.
void log(const LoggerContext& context, std::string_view message, const char* related, bool flush = false,
         SourceLocation caller = SourceLocation::current());

// One line on the program's own debug output. It never goes to the log server.
void trace(std::string_view message);
