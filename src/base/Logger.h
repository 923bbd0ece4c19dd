#pragma once

#include <memory>
#include <string>
#include <vector>

#include "base/Log.h"
#include "base/SourceLocation.h"

// A place where log lines go.
class LoggerTarget {
public:
    virtual ~LoggerTarget() = default;
    // `related` is null if there is nothing; a Json null is something.
    virtual void write(std::string_view line, const Json* related, bool flush) = 0;

    // The line with what is related to it, as text.
    static std::string buildOutput(std::string_view line, const Json* related);
};

// The program's debug output.
class TraceLoggerTarget : public LoggerTarget {
public:
    void write(std::string_view line, const Json* related, bool flush) override;
};

// What stands behind log(): it writes "050324 14:07:09.045 [NET          ] message" to every target, for the
// contexts that are enabled. Start-up fills it and a restart empties it; in between every line is dropped. A
// target may log while it writes.
class Logger {
public:
    void reset();
    void addTarget(std::shared_ptr<LoggerTarget> target);
    bool removeTarget(const LoggerTarget& target);
    void enableContext(const LoggerContext& context);
    void disableContext(const LoggerContext& context);

    void log(const LoggerContext& context, std::string_view message, const Json* related, bool flush,
             const SourceLocation& caller);

    // Debug builds put the code that logged into each line.
#ifdef NDEBUG
    bool showsCaller = false;
#else
    bool showsCaller = true;
#endif

private:
    std::vector<std::shared_ptr<LoggerTarget>> targets_;
    std::vector<const LoggerContext*> contexts_;
};

// The logger of this process.
Logger& theLogger();
