/*
 * Builds log lines and hands them to the installed targets. A call to Logger::log first checks the
 * context, then puts together time, caller, label and message, and lets each target write the
 * result; buildOutput adds the related data. Nothing is written until a context is enabled and a
 * target added. The logger reports its own misuse through the same path, so those notices show
 * only while GAME is enabled.
 */
#include "base/Logger.h"

#include <algorithm>
#include <regex>

#include "base/Clock.h"
#include "base/DateTimeUtil.h"
#include "base/Json.h"
#include "base/StackText.h"
#include "base/Text.h"

namespace {

constexpr std::size_t labelWidth = 13, callerWidth = 35;

// The last `width` characters, or blanks up to it.
std::string fitted(std::string_view text, std::size_t width, bool toTheRight = false) {
    // Cropping the front keeps the end of a caller, where its method and line number stand.
    if (text.size() > width) return std::string(text.substr(text.size() - width));
    const std::string blanks(width - text.size(), ' ');
    return toTheRight ? blanks + std::string(text) : std::string(text) + blanks;
}

// "BootstrapLoggerCommand" becomes "BLCommand": every word but the last is cut to its first letter.
std::string shortenedClassName(std::string_view name) {
    static const std::regex& word = *new std::regex("(\\w)[a-z]+(?=[A-Z0-9_])");  // as long as theLogger()
    return std::regex_replace(std::string(name), word, "$1");
}

std::string callerClassAndMethod(const SourceLocation& caller) {
    const CodePlace place(caller);
    return shortenedClassName(getSimpleClassName(place.className)) + "." + place.methodName + ":" +
           std::to_string(caller.line());
}

}  // namespace

std::string LoggerTarget::buildOutput(std::string_view line, const Json* related) {
    std::string text(line);
    // A null pointer means no data at all; a JSON null is still written, as "null".
    if (!related) return text;
    text += ' ';
    // A text that is no UTF-8 is no reason to lose the line.
    text += related->is_string() ? related->get_ref<const std::string&>()
                                 : related->dump(-1, ' ', false, Json::error_handler_t::replace);
    return text;
}

void TraceLoggerTarget::write(std::string_view line, const Json* related, bool) {
    // Needs no `flush`, as trace() flushes each line. Calling log() here would come back to this
    // target without end.
    trace(buildOutput(line, related));
}

// Leaves showsCaller as it is.
void Logger::reset() {
    targets_.clear();
    contexts_.clear();
}

void Logger::addTarget(std::shared_ptr<LoggerTarget> target) {
    // Compares pointers, so two targets of the same kind may stand side by side.
    if (std::find(targets_.begin(), targets_.end(), target) != targets_.end())
        return ::log(LoggerContexts::GAME, "Target already exists!");
    targets_.push_back(std::move(target));
}

bool Logger::removeTarget(const LoggerTarget& target) {
    if (std::erase_if(targets_, [&](auto& known) { return known.get() == &target; })) return true;
    ::log(LoggerContexts::GAME, "Target function could not be found!");
    return false;
}

void Logger::enableContext(const LoggerContext& context) {
    // Contexts are known by address, not by id, and only the pointer is kept: the object has to
    // outlive its entry, and disableContext needs the very same one.
    if (std::find(contexts_.begin(), contexts_.end(), &context) != contexts_.end())
        return ::log(LoggerContexts::GAME, "Context already exists!");
    contexts_.push_back(&context);
}

void Logger::disableContext(const LoggerContext& context) {
    if (!std::erase(contexts_, &context)) ::log(LoggerContexts::GAME, "Context could not be found!");
}

void Logger::log(const LoggerContext& context, std::string_view message, const Json* related, bool flush,
                 const SourceLocation& caller) {
    // One shared bit is enough: a context with id 6 is written while NETWORK is enabled, as 4 & 6
    // is 4.
    const auto isEnabled = [&](const LoggerContext* known) { return known->contextId & context.contextId; };
    if (std::none_of(contexts_.begin(), contexts_.end(), isEnabled)) return;

    // Gives "050324 14:07:09.045", in UTC.
    std::string line = DateTimeUtil::getFormattedTimeAndDateWithMilliseconds(
        DateTimeUtil::utcDate(theClock().wallTime()), "", ":", " ", ".");
    if (showsCaller) line += " [" + fitted(callerClassAndMethod(caller), callerWidth, true) + "]";
    line += " [" + fitted(context.contextMessage, labelWidth) + "] ";
    line += message;

    // A target may log, and so add lines or even targets, while it writes.
    const auto targets = targets_;
    // The copy also shares ownership, so a target removed during the loop lives until it ends. One
    // added meanwhile doesn't get this line.
    for (const auto& target : targets) target->write(line, related, flush);
}

Logger& theLogger() {
    static Logger& logger = *new Logger;  // never destroyed: the last destructors still log
    return logger;
}
