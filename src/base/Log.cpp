/*
 * Free functions that pass log lines on to the one shared logger, with or without related data,
 * and a separate way to standard error.
 */
#include "base/Log.h"

#include <iostream>

#include "base/Json.h"
#include "base/Logger.h"

void log(const LoggerContext& context, std::string_view message, bool flush, SourceLocation caller) {
    theLogger().log(context, message, nullptr, flush, caller);
}

void log(const LoggerContext& context, std::string_view message, const Json& related, bool flush,
         SourceLocation caller) {
    theLogger().log(context, message, &related, flush, caller);
}

void log(const LoggerContext& context, std::string_view message, const char* related, bool flush,
         SourceLocation caller) {
    // As a JSON string the text reaches the targets without quotes.
    log(context, message, Json(related), flush, caller);
}

void trace(std::string_view message) {
    std::cerr << message << std::endl;
}
