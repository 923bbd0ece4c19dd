#include "game/session/ErrorReports.h"

#include "base/Clock.h"
#include "base/Log.h"
#include "city/CanvasGameRoot.h"
#include "game/session/UserIdentificationManager.h"
#include "net/WebApi.h"
#include "platform/Device.h"
#include "services/ApplicationUtil.h"
#include "services/StartUpEvents.h"

void ErrorReports::start() {
    connections_ += context().get<EventBus>().listen(WebSendClientExceptionEvent::SEND,
                                                     [this](const platform::UncaughtError& error) { send(error); });
    // What fails on the scene takes the same road as all others.
    connections_ += context().get<GameRootHolder>().sceneFailed.add([](std::exception_ptr error) {
        platform::theLoop().guarded([&] { std::rethrow_exception(error); });
    });
}

int ErrorReports::dueAmount(const std::string& name) {
    constexpr int mostOfAKind = 100;
    constexpr std::int64_t pause = 1000;  // ms
    Occurrences& kind = occurrences_[name];
    ++kind.amount;
    ++kind.total;
    const std::int64_t now = theClock().now();
    if (kind.total > mostOfAKind || (kind.reported >= 0 && now - kind.reported < pause)) return 0;
    kind.reported = now;
    return std::exchange(kind.amount, 0);
}

void ErrorReports::send(const platform::UncaughtError& error) {
    const std::string kind = error.isException ? error.className + ":" + std::to_string(error.id) : "NonError";
    // Its first line names the error, the second the place.
    const std::size_t place = error.stack.find("\n\tat ");
    const std::string name = place == std::string::npos ? kind : error.stack.substr(place + 5, error.stack.find('\n', place + 1) - place - 5);
    const int amount = error.isException ? dueAmount(name) : 1;
    if (amount < 1) return;

    wire::SendClientExceptionMessage message;
    message.name = name;
    message.errorCode = kind;
    message.stackTrace = error.isException ? error.stack : error.message;
    message.amount = amount;
    message.meta = platform::device::capabilities();
    message.appVersion = std::string(ApplicationUtil::getVersionLabel());
    if (const auto& profile = context().get<UserIdentificationManager>().gameProfile()) message.userId = std::stoll(profile->gameId);
    context().get<WebApi>().tell(message);
    log(LoggerContexts::UNCAUGHT_ERROR, kind + " " + error.message + " " + *message.stackTrace, true);
}
