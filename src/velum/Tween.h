#pragma once

#include <memory>
#include <type_traits>
#include <vector>

#include "base/Numbers.h"
#include "base/Owner.h"

namespace velum {

// How a tween's progress follows its time, both from 0 to 1.
using Curve = double (*)(double);
double linear(double t);
double easeIn(double t);
double easeOut(double t);
double easeInOut(double t);
double easeInBack(double t);
double easeOutBounce(double t);

inline constexpr int endless = 0;

// Drives numbers of one object from what they are, when its delay has run out, to given ends. The last step
// writes exactly the ends. One without any number is a time lock.
struct Tween {
    struct Number {
        double (*read)(void* object);
        void (*write)(void* object, double value);
        double from, to;
    };

    std::shared_ptr<void> keeper;  // holds the object, unless the tween is endless
    std::weak_ptr<void> weak;
    void* object = nullptr;          // as the type that the numbers expect
    const void* identity = nullptr;  // whatever type asks
    std::vector<Number> numbers;
    Curve curve = linear;
    double duration = 0, delay = 0, elapsed = 0;
    int runs = 1;
    bool reverses = false, started = false, alive = false;
    OwnedCall<> onStart, onStep, onEnd;
};

// What a new tween shall do, said in one sentence.
template <class T>
class Tweening {
public:
    explicit Tweening(Tween& tween) : tween_(&tween) {}

    // Any number that has a getter and a setter: .to<&Bar::value, &Bar::setValue>(100). Whole numbers are
    // cut.
    template <auto Get, auto Set>
    Tweening& to(double end) {
        tween_->numbers.push_back(
            {[](void* object) { return static_cast<double>((static_cast<T*>(object)->*Get)()); },
             [](void* object, double value) { set<Set>(*static_cast<T*>(object), value); }, 0, end});
        return *this;
    }
    // The usual ones of what is shown.
    Tweening& x(double end) { return to<&T::x, &T::setX>(end); }
    Tweening& y(double end) { return to<&T::y, &T::setY>(end); }
    Tweening& scaleX(double end) { return to<&T::scaleX, &T::setScaleX>(end); }
    Tweening& scaleY(double end) { return to<&T::scaleY, &T::setScaleY>(end); }
    Tweening& scale(double end) { return scaleX(end).scaleY(end); }
    Tweening& rotation(double end) { return to<&T::rotation, &T::setRotation>(end); }
    Tweening& alpha(double end) { return to<&T::alpha, &T::setAlpha>(end); }

    Tweening& ease(Curve curve) {
        tween_->curve = curve;
        return *this;
    }
    Tweening& after(double seconds) {
        tween_->delay = seconds;
        return *this;
    }
    // So many runs in all, or `endless`; with `reverses` every second one goes back.
    Tweening& repeat(int runs, bool reverses = false) {
        tween_->runs = runs;
        tween_->reverses = reverses;
        if (runs == endless) tween_->keeper.reset();
        return *this;
    }

    // The object lives as long as the tween, but nobody else need do so. Whatever a callback captures is
    // there only as long as its owner: .onEnd(*this, [this] { … }). One that captures nothing needs none, and
    // can have the object: .onEnd([](Bar& bar) { … }).
    template <class... Callback>
    Tweening& onStart(Callback&&... callback) {  // after the delay
        tween_->onStart = owned(std::forward<Callback>(callback)...);
        return *this;
    }
    template <class... Callback>
    Tweening& onStep(Callback&&... callback) {
        tween_->onStep = owned(std::forward<Callback>(callback)...);
        return *this;
    }
    template <class... Callback>
    Tweening& onEnd(Callback&&... callback) {
        tween_->onEnd = owned(std::forward<Callback>(callback)...);
        return *this;
    }

private:
    OwnedCall<> owned(const Owner& owner, std::function<void()> callback) {
        return {owner, std::move(callback)};
    }
    template <class Callback>
    requires std::is_empty_v<Callback> OwnedCall<> owned(Callback callback) {
        return {Owner(tween_->weak), [callback, object = static_cast<T*>(tween_->object)] {
                    if constexpr (std::is_invocable_v<Callback, T&>)
                        callback(*object);
                    else
                        callback();
                }};
    }

    template <auto Set, class Result, class Owner, class Value>
    static void call(Result (Owner::*)(Value), T& object, double value) {
        if constexpr (std::is_integral_v<std::remove_cvref_t<Value>>)
            (object.*Set)(static_cast<std::remove_cvref_t<Value>>(toInt32(value)));
        else
            (object.*Set)(value);
    }
    template <auto Set>
    static void set(T& object, double value) {
        call<Set>(Set, object, value);
    }

    Tween* tween_;
};

}  // namespace velum
