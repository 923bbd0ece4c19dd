/*
 * Moves tweens and delayed calls along in one list, by steps of time. begin() and add() append to
 * it, and advance() runs through it, writing the tweens' numbers and calling back what is due.
 * Callbacks may start and stop entries in the middle of a step, so these are only marked as ended,
 * until sweep() takes them out after the outermost step and keeps the tweens for begin() to use
 * again.
 */
#include "velum/Juggler.h"

#include <algorithm>
#include <cmath>
#include <iterator>

#include "platform/Loop.h"

namespace velum {

void DelayedCall::start() {
    elapsed_ = 0;
    running_ = true;
    if (auto juggler = juggler_.lock()) (*juggler)->add(shared_from_this());
}

void DelayedCall::cancel() {
    running_ = false;
}

// Only the juggler owns this pointer, so the weak copies in the calls and in advance() expire with
// it.
Juggler::Juggler() : self_(std::make_shared<Juggler*>(this)) {}
Juggler::~Juggler() = default;

Tween& Juggler::begin(std::shared_ptr<void> keeper, void* object, const void* identity, double seconds) {
    std::unique_ptr<Tween> tween;
    if (spare_.empty()) {
        tween = std::make_unique<Tween>();
    } else {
        tween = std::move(spare_.back());
        spare_.pop_back();
    }
    // run() asks the weak pointer, so a tween whose keeper has been let go ends with its object.
    tween->weak = keeper;
    tween->keeper = std::move(keeper);
    tween->object = object;
    tween->identity = identity;
    tween->duration = std::max(seconds, 0.0);
    tween->alive = true;
    items_.push_back({std::move(tween), nullptr});
    return *items_.back().tween;
}

bool Juggler::hasTweensOf(const void* identity) const {
    return std::any_of(items_.begin(), items_.end(), [&](const Item& item) {
        return item.tween && item.tween->alive && item.tween->identity == identity;
    });
}

void Juggler::removeTweensOf(const void* identity) {
    for (Item& item : items_)
        if (item.tween && item.tween->identity == identity) item.tween->alive = false;
}

void Juggler::stopAll() {
    for (Item& item : items_) {
        if (item.tween) item.tween->alive = false;
        if (item.call) item.call->cancel();
    }
}

std::shared_ptr<DelayedCall> Juggler::idleCall(double seconds, const Owner& owner,
                                               std::function<void()> callback) {
    auto call = std::make_shared<DelayedCall>();
    call->juggler_ = self_;
    call->delay_ = seconds;
    call->callback_ = {owner, std::move(callback)};
    return call;
}

std::shared_ptr<DelayedCall> Juggler::call(double seconds, const Owner& owner,
                                           std::function<void()> callback) {
    auto call = idleCall(seconds, owner, std::move(callback));
    call->start();
    return call;
}

// The old entry is emptied and not erased, as advance() may be going through the list by index;
// sweep() drops it.
void Juggler::add(std::shared_ptr<DelayedCall> call) {
    // Started again, it takes its place behind the others.
    for (Item& item : items_)
        if (item.call == call) item.call.reset();
    items_.push_back({nullptr, std::move(call)});
}

namespace {

// An error that leaves a callback ends only that: it is reported, and the others run on.
void runGuarded(const OwnedCall<>& callback) {
    if (callback) platform::theLoop().guarded(callback);
}

// At the end it writes the exact target, or the exact start after a way back, without curve or
// rounding.
void write(const Tween& tween, double progress, bool isEnd) {
    for (const Tween::Number& number : tween.numbers) {
        const double value = isEnd ? (progress > 0 ? number.to : number.from)
                                   : number.from + (number.to - number.from) * tween.curve(progress);
        number.write(tween.object, value);
    }
}

}  // namespace

void Juggler::advance(double seconds) {
    // A callback may call advance() too. Only the outermost step sweeps, or entries would move
    // under the loops around it.
    ++depth_;
    const std::weak_ptr<Juggler*> self = self_;
    // What is started meanwhile stands behind and waits for the next step. Tweens do not move in memory, and
    // items are swept only when no step runs.
    const std::size_t count = items_.size();
    for (std::size_t i = 0; i < count; ++i) {
        if (items_[i].tween)
            run(*items_[i].tween, seconds);
        else if (const std::shared_ptr<DelayedCall> call = items_[i].call)
            run(*call, seconds);
        if (self.expired()) return;  // a callback has ended everything
    }
    if (--depth_ == 0) sweep();
}

void Juggler::run(DelayedCall& delayed, double seconds) {
    if (!delayed.running_) return;
    delayed.elapsed_ += seconds;
    if (delayed.elapsed_ < delayed.delay_) return;
    // Cleared before the callback, so that this can start the call again.
    delayed.running_ = false;
    runGuarded(delayed.callback_);
}

void Juggler::run(Tween& tween, double seconds) {
    // Held while its callbacks run, whatever they remove.
    const std::shared_ptr<void> object = tween.weak.lock();
    if (!object) tween.alive = false;
    if (!tween.alive) return;

    tween.elapsed += seconds;
    if (tween.elapsed < tween.delay) return;
    if (!tween.started) {
        tween.started = true;
        // Read only when the delay is over, so the way begins where the number is by then, and
        // before onStart can change it.
        for (Tween::Number& number : tween.numbers) number.from = number.read(tween.object);
        runGuarded(tween.onStart);
        if (!tween.alive) return;
    }

    const double time = tween.elapsed - tween.delay;
    // Without a duration a finite tween is done at once, and an endless one stays at its start.
    const double runsDone = tween.duration > 0      ? time / tween.duration
                            : tween.runs == endless ? 0
                                                    : tween.runs;
    // With 2 seconds, 3 runs and a way back, 2.5 seconds make 1.25 runs: run 1 goes back, at
    // progress 0.25, which is written as 0.75. At 6 seconds isEnd holds, run 2 goes forward and
    // the target is written.
    const bool isEnd = tween.runs != endless && runsDone >= tween.runs;
    const double run = isEnd ? tween.runs - 1 : std::floor(runsDone);
    const bool isBack = tween.reverses && std::fmod(run, 2) == 1;
    const double progress = isEnd ? 1 : runsDone - run;
    write(tween, isBack ? 1 - progress : progress, isEnd);
    runGuarded(tween.onStep);
    if (!isEnd || !tween.alive) return;
    tween.alive = false;
    const OwnedCall<> onEnd = std::move(tween.onEnd);  // it may end the whole juggler
    runGuarded(onEnd);
}

void Juggler::sweep() {
    const auto runsOn = [](const Item& item) {
        return item.tween ? item.tween->alive : item.call && item.call->running_;
    };
    // Stable, since the order decides which of two tweens writes a number last.
    const auto firstEnded = std::stable_partition(items_.begin(), items_.end(), runsOn);
    if (firstEnded == items_.end()) return;
    // What they held is let go when the list is in order again: its end may start tweens and stop others.
    std::vector<Item> ended(std::make_move_iterator(firstEnded), std::make_move_iterator(items_.end()));
    items_.erase(firstEnded, items_.end());
    for (Item& item : ended) {
        if (!item.tween) continue;
        std::vector<Tween::Number> numbers = std::move(item.tween->numbers);  // for the room that they have
        numbers.clear();
        *item.tween = Tween{};
        item.tween->numbers = std::move(numbers);
        // Stored only when it is empty: what the reset lets go may begin a tween, which must not
        // be given this one yet.
        spare_.push_back(std::move(item.tween));
    }
}

}  // namespace velum
