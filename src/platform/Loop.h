#pragma once

#include <condition_variable>
#include <cstdint>
#include <deque>
#include <exception>
#include <functional>
#include <memory>
#include <mutex>
#include <optional>
#include <string>
#include <type_traits>
#include <vector>

#include "base/Connection.h"
#include "base/Signal.h"

namespace platform {

struct TimerState;

// What reached the loop's boundary: an exception, or any other value that was thrown.
struct UncaughtError {
    bool isException = false;
    std::string className;
    int id = 0;
    std::string message;
    std::string stack;  // see stackText()
};

// The one thread on which everything happens, turn by turn. A turn always has the same order, so that a
// session with a driven clock repeats itself: input and application events; timers that are due; what was
// posted from outside (notices, sockets, HTTP), as it came; frame handlers. Each callback runs to its end
// before the next begins. An error ends only the callback that it leaves, and goes to `uncaughtError` and to
// stderr.
class Loop {
public:
    using Callback = std::function<void()>;

    Loop() = default;
    Loop(const Loop&) = delete;
    Loop& operator=(const Loop&) = delete;

    // --- For the game.
    // Each turn, in the order of adding.
    Connection onFrame(Callback handler);
    // Once, in the coming frame, or in the next one if this is said by a frame handler. The connection tells
    // whether it is still to come, for those who may ask twice.
    Connection onNextFrame(Callback handler);
    // When this turn comes to its notices, or in the next one if it is past the start of them. The only
    // function that other threads may call.
    void post(Callback notice);
    // Does `work` on a helper thread and hands its result to `then` on the loop. An error that leaves `work`
    // is reported and `then` does not run: work that must have an answer returns its failure as a value.
    template <class Work, class Then>
    void inBackground(Work work, Then then);

    // Said in a turn: it is enough if the next one begins so long after it.
    void takeItEasy(std::int64_t milliseconds) { turnLength_ = milliseconds; }

    // Gets every error that no one caught.
    Signal<const UncaughtError&> uncaughtError;

    // --- For the program that runs it.
    void turn();
    // Turns at up to 60 a second, until stop(). A driven clock advances instead of sleeping.
    void run();
    void stop() { running_ = false; }

    // --- For the platform's own corners.
    // Calls back inside the boundary.
    template <class F>
    void guarded(F&& callback) {
        try {
            callback();
        } catch (...) {
            report(std::current_exception());
        }
    }
    // Asked at the start of each turn, or just before the notices run: they look for news and post it.
    Connection onInput(Callback source);
    Connection onPoll(Callback source);
    // Answers from outside that are still on their way. A pilot may wait for them before it moves its clock.
    int awaited() const { return awaited_; }
    void await(int change) { awaited_ += change; }

private:
    friend class Timer;
    struct Handler : Connection::Listener {
        Callback callback;
        bool once = false;
    };
    using Handlers = std::vector<std::shared_ptr<Handler>>;
    struct DueTimer {
        std::int64_t due;
        std::uint64_t start;  // of two due at the same time, the one started earlier goes first
        std::weak_ptr<TimerState> timer;
        bool operator>(const DueTimer& o) const { return due != o.due ? due > o.due : start > o.start; }
    };

    static Connection insert(Handlers& handlers, Callback callback, bool once);
    void callAll(Handlers& handlers);
    void runDueTimers();
    void runNotices();
    void report(std::exception_ptr error);
    void schedule(const std::shared_ptr<TimerState>& timer, std::int64_t due);
    void startWork(Callback work);
    void helperThread();

    Handlers input_, poll_, frame_;
    std::vector<DueTimer> timers_;  // a heap, the next one first
    std::uint64_t timerStarts_ = 0;
    std::int64_t turnLength_ = 0;  // ms, of the present turn
    bool running_ = false;
    bool inTurn_ = false;
    bool reporting_ = false;
    int awaited_ = 0;

    std::mutex mutex_;  // for notices_
    std::vector<Callback> notices_, runningNotices_;

    std::mutex workMutex_;  // for work_
    std::condition_variable workCame_;
    std::deque<Callback> work_;
    int helpers_ = 0;
};

Loop& theLoop();

// Fires on the loop, the first time one full interval after start(). Ticks missed by a slow turn are not made
// up.
class Timer {
public:
    explicit Timer(std::int64_t milliseconds, int repeatCount = 0);  // 0: until stopped
    Timer(const Timer&) = delete;
    Timer& operator=(const Timer&) = delete;
    ~Timer();

    void start();
    void stop();
    void reset();  // stop, and count from 0 again
    bool isRunning() const;

    Signal<> tick;

private:
    std::shared_ptr<TimerState> state_;
};

template <class Work, class Then>
void Loop::inBackground(Work work, Then then) {
    // Handed on whole and never copied: what the two hold belongs to the loop and must end there. A lambda
    // that is moved copies what it has captured as const, and the helper would keep that.
    struct Job {
        Work work;
        Then then;
        std::optional<std::invoke_result_t<Work&>> result = {};
        std::exception_ptr error = {};
    };
    await(+1);
    startWork([this, job = std::make_shared<Job>(Job{std::move(work), std::move(then)})]() mutable {
        try {
            job->result.emplace(job->work());
        } catch (...) {
            job->error = std::current_exception();
        }
        post([this, job = std::move(job)] {
            await(-1);
            if (job->error) std::rethrow_exception(job->error);
            job->then(std::move(*job->result));
        });
    });
}

}  // namespace platform
