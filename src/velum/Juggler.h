#pragma once

#include <functional>
#include <memory>
#include <type_traits>
#include <vector>

#include "velum/Tween.h"

namespace velum {

class Juggler;

// A call that comes after some seconds, once. It can be started again, from zero, or lie idle.
class DelayedCall : public std::enable_shared_from_this<DelayedCall> {
public:
    void start();
    void cancel();
    bool isRunning() const { return running_; }

private:
    friend class Juggler;
    std::weak_ptr<Juggler*> juggler_;  // none once the juggler has gone
    double delay_ = 0, elapsed_ = 0;
    OwnedCall<> callback_;
    bool running_ = false;
};

// Runs all tweens and delayed calls on one clock, in the order in which they were started. Starting a tween
// stops no other: where two drive the same number, the later one writes last.
class Juggler {
public:
    Juggler();
    Juggler(const Juggler&) = delete;
    Juggler& operator=(const Juggler&) = delete;
    ~Juggler();

    // juggler.tween(window, 0.3).x(40).alpha(1).ease(easeOut).after(0.2).onEnd(*this, [this] { … });
    //
    // The object is an std::shared_ptr, or one that can give a pointer to itself. It lives until the tween
    // has ended; but an endless tween ends with its object.
    template <class T>
    Tweening<T> tween(const std::shared_ptr<T>& object, double seconds) {
        return Tweening<T>(begin(object, object.get(), identity(*object), seconds));
    }
    template <class T>
    requires requires(T& object) { object.shared_from_this(); }
    Tweening<T> tween(T& object, double seconds) {
        return Tweening<T>(begin(object.shared_from_this(), &object, identity(object), seconds));
    }

    // Both also count tweens that wait for their delay.
    template <class T>
    bool hasTweens(const T& object) const {
        return !items_.empty() && hasTweensOf(identity(object));
    }
    template <class T>
    void removeTweens(const T& object) {
        removeTweensOf(identity(object));
    }

    // In so many seconds, if its owner is still there. Without the handle nobody can cancel it any more,
    // which is fine.
    std::shared_ptr<DelayedCall> call(double seconds, const Owner& owner, std::function<void()> callback);
    // The same, but idle until its start().
    std::shared_ptr<DelayedCall> idleCall(double seconds, const Owner& owner, std::function<void()> callback);

    // Ends everything as it is, without its callbacks.
    void stopAll();

    // Moves the clock in one step. What is due ends, with all its callbacks and repeats; what those start
    // begins after the step.
    void advance(double seconds);

private:
    friend class DelayedCall;
    // The same for an object, whichever of its classes asks.
    template <class T>
    static const void* identity(const T& object) {
        if constexpr (std::is_polymorphic_v<T>)
            return dynamic_cast<const void*>(&object);
        else
            return &object;
    }
    Tween& begin(std::shared_ptr<void> keeper, void* object, const void* identity, double seconds);
    bool hasTweensOf(const void* identity) const;
    void removeTweensOf(const void* identity);
    void add(std::shared_ptr<DelayedCall> call);
    void run(Tween& tween, double seconds);
    void run(DelayedCall& call, double seconds);
    void sweep();

    struct Item {  // one of the two
        std::unique_ptr<Tween> tween;
        std::shared_ptr<DelayedCall> call;
    };
    std::vector<Item> items_;
    std::vector<std::unique_ptr<Tween>> spare_;  // ended tweens, to be used again
    std::shared_ptr<Juggler*> self_;
    int depth_ = 0;
};

}  // namespace velum
