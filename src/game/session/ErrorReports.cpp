#include "game/session/ErrorReports.h"

#include "base/ErrorDetails.h"
#include "base/Int64Text.h"
#include "base/Log.h"
#include "city/CanvasGameRoot.h"
#include "game/session/UserIdentificationManager.h"
#include "net/WebApi.h"
#include "platform/Device.h"
#include "platform/Http.h"
#include "services/ApplicationUtil.h"
#include "services/StartUpEvents.h"
#include "wire/SupportMessages.h"

namespace {

// The place that it comes from, "FieldManager:112:place()", or its kind if nobody knows the place.
std::string nameOf(const platform::UncaughtError& error, const std::string& kind) {
    for (const StackLine& line : ErrorDetails(error.message, error.stack).stackTrace) {
        const std::string className(line.getSimpleClassName());
        if (!className.empty() && line.lineNumber != 0 && !line.methodName.empty())
            return className + ":" + std::to_string(line.lineNumber) + ":" + line.methodName;
    }
    return kind;
}

}  // namespace

void ErrorReports::start() {
    connections_ += bus->listen(WebSendClientExceptionEvent::SEND,
                                [this](const platform::UncaughtError& error) { send(error); });
    // What fails on the scene takes the same road as all others.
    connections_ += root->sceneFailed.add([](std::exception_ptr error) {
        platform::theLoop().guarded([&] { std::rethrow_exception(error); });
    });
}

void ErrorReports::send(const platform::UncaughtError& error) {
    const std::string kind =
        error.isException ? error.className + ":" + std::to_string(error.id) : "NonError";
    const std::string name = nameOf(error, kind);
    const int amount = error.isException ? configuration->amountToReport(name) : 1;
    if (amount < 1) return;

    wire::SendClientExceptionMessage message;
    message.name = name;
    message.errorCode = kind;
    message.stackTrace = error.isException ? error.stack : error.message;
    message.amount = amount;
    message.meta = platform::device::capabilities() + "&" +
                   platform::formEncoded({{"DEVICE_MODEL", platform::device::model()},
                                          {"OS_VERSION", platform::device::osVersion()}});
    message.appVersion = std::string(ApplicationUtil::getVersionLabel());
    if (const auto& profile = account->gameProfile()) message.userId = int64From(profile->gameId);
    web->tell(message);
    const std::string what = error.isException ? error.message : "";  // the trace says it
    log(LoggerContexts::UNCAUGHT_ERROR, kind + " " + what + " " + *message.stackTrace, true);
}
