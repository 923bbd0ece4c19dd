#include "platform/Loop.h"

#include <algorithm>
#include <cassert>
#include <iterator>
#include <thread>

#include "base/Clock.h"
#include "base/Log.h"
#include "base/Pace.h"
#include "base/StackText.h"

namespace platform {

// Shared with the loop, because a timer may be destroyed by its own tick.
struct TimerState {
    std::int64_t interval;
    int repeatCount;
    int count = 0;
    std::uint64_t start = 0;  // the running start; 0 while stopped
    Signal<>* tick;           // none once the timer is gone
};

Loop& theLoop() {
    static Loop& loop = *new Loop;  // never destroyed: helper threads and late destructors still use it
    return loop;
}

Connection Loop::insert(Handlers& handlers, Callback callback, bool once) {
    auto handler = std::make_shared<Handler>();
    handler->callback = std::move(callback);
    handler->once = once;
    handlers.push_back(handler);
    return Connection(std::weak_ptr<Connection::Listener>(handler));
}

Connection Loop::onFrame(Callback handler) {
    return insert(frame_, std::move(handler), false);
}
Connection Loop::onNextFrame(Callback handler) {
    return insert(frame_, std::move(handler), true);
}
Connection Loop::onInput(Callback source) {
    return insert(input_, std::move(source), false);
}
Connection Loop::onPoll(Callback source) {
    return insert(poll_, std::move(source), false);
}

void Loop::post(Callback notice) {
    const std::lock_guard lock(mutex_);
    notices_.push_back(std::move(notice));
}

void Loop::turn() {
    assert(!inTurn_ && "a turn started inside another");
    inTurn_ = true;
    callAll(input_);
    runDueTimers();
    callAll(poll_);
    runNotices();
    callAll(frame_);
    inTurn_ = false;
}

void Loop::run() {
    running_ = true;
    while (running_) {
        const std::int64_t start = theClock().now();
        turnLength_ = Pace::usualFrame;
        turn();
        // Where the display sets the pace, the turn has already waited for it. Whoever takes that long for
        // drawing alone does not need more pictures, either.
        constexpr std::int64_t nearly = Pace::usualFrame - Pace::shortestFrame;
        const std::int64_t rest = turnLength_ - (theClock().now() - start);
        if (rest > nearly) theClock().wait(rest);
    }
}

void Loop::callAll(Handlers& handlers) {
    // What is added meanwhile waits for the next turn.
    const std::size_t count = handlers.size();
    for (std::size_t i = 0; i < count; ++i) {
        const std::shared_ptr<Handler> handler = handlers[i];
        if (handler->connected) {
            if (handler->once) handler->connected = false;
            guarded(handler->callback);
        }
    }
    dropDisconnected(handlers);
}

void Loop::runDueTimers() {
    const std::int64_t now = theClock().now();
    while (!timers_.empty() && timers_.front().due <= now) {
        std::pop_heap(timers_.begin(), timers_.end(), std::greater<>());
        const DueTimer next = std::move(timers_.back());
        timers_.pop_back();

        const std::shared_ptr<TimerState> timer = next.timer.lock();
        if (!timer || timer->start != next.start) continue;  // gone, or stopped since
        ++timer->count;
        if (timer->repeatCount > 0 && timer->count >= timer->repeatCount)
            timer->start = 0;
        else  // Keeps its beat, but makes up for no tick that a slow turn has missed.
            schedule(timer,
                     next.due + timer->interval > now ? next.due + timer->interval : now + timer->interval);
        guarded([&] { timer->tick->dispatch(); });
    }
}

void Loop::schedule(const std::shared_ptr<TimerState>& timer, std::int64_t due) {
    timers_.push_back({due, timer->start, timer});
    std::push_heap(timers_.begin(), timers_.end(), std::greater<>());
}

void Loop::runNotices() {
    constexpr std::int64_t longEnough = 4;  // ms. The rest waits for the next turn, so that frames go on.
    {
        const std::lock_guard lock(mutex_);
        std::move(notices_.begin(), notices_.end(), std::back_inserter(runningNotices_));
        notices_.clear();
    }
    const std::int64_t start = theClock().now();
    auto next = runningNotices_.begin();
    while (next != runningNotices_.end() && theClock().now() - start < longEnough) {
        guarded(*next);
        *next++ = nullptr;  // What it held goes now, not with the last notice.
    }
    runningNotices_.erase(runningNotices_.begin(), next);
}

void Loop::report(std::exception_ptr thrown) {
    UncaughtError error;
    try {
        std::rethrow_exception(thrown);
    } catch (const std::exception& exception) {
        error.isException = true;
        error.className = classNameOf(exception);
        error.message = exception.what();
        error.stack = stackText(exception);
        if (auto* ours = dynamic_cast<const Error*>(&exception)) error.id = ours->id();
    } catch (const std::string& text) {
        error.message = text;
    } catch (const char* text) {
        error.message = text;
    } catch (...) {
        error.message = "a value that is no error was thrown";
    }
    trace("Uncaught " + (error.isException ? error.stack : error.message));

    if (reporting_) return;  // The handler itself has failed.
    reporting_ = true;
    guarded([&] { uncaughtError.dispatch(error); });
    reporting_ = false;
}

void Loop::startWork(Callback work) {
    constexpr int mostHelpers = 3;
    const std::lock_guard lock(workMutex_);
    work_.push_back(std::move(work));
    if (helpers_ < mostHelpers) {
        ++helpers_;
        std::thread([this] { helperThread(); }).detach();
    }
    workCame_.notify_one();
}

void Loop::helperThread() {
    while (true) {
        std::unique_lock lock(workMutex_);
        workCame_.wait(lock, [this] { return !work_.empty(); });
        const Callback work = std::move(work_.front());
        work_.pop_front();
        lock.unlock();
        work();
    }
}

Timer::Timer(std::int64_t milliseconds, int repeatCount)
    : state_(std::make_shared<TimerState>(
          TimerState{std::max<std::int64_t>(milliseconds, 1), repeatCount, 0, 0, &tick})) {}

Timer::~Timer() {
    state_->start = 0;
    state_->tick = nullptr;
}

void Timer::start() {
    if (isRunning()) return;
    Loop& loop = theLoop();
    state_->start = ++loop.timerStarts_;
    loop.schedule(state_, theClock().now() + state_->interval);
}

void Timer::stop() {
    state_->start = 0;
}

void Timer::reset() {
    stop();
    state_->count = 0;
}

bool Timer::isRunning() const {
    return state_->start != 0;
}

}  // namespace platform
