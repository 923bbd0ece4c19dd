#pragma once

#include <functional>
#include <memory>
#include <utility>

#include "base/Connection.h"

// Whose a callback is that comes later: an object that std::shared_ptrs hold (but not yet in its
// constructor), or whoever has Connections, until they are disconnected. It keeps nobody alive.
struct Owner {
    template <class T>
    requires requires(const T& object) { object.shared_from_this(); }
    Owner(const T& object) : life(object.shared_from_this()) {}
    Owner(const Connections& group) : life(group.life()) {}
    explicit Owner(std::weak_ptr<const void> object) : life(std::move(object)) {}

    std::weak_ptr<const void> life;
};

// A callback that stays silent once its owner has gone, and holds it while it runs.
template <class... Args>
class OwnedCall {
public:
    OwnedCall() = default;
    OwnedCall(const Owner& owner, std::function<void(Args...)> call)
        : owner_(owner.life), call_(std::move(call)) {}

    explicit operator bool() const { return call_ != nullptr; }
    void operator()(Args... args) const {
        if (const auto held = owner_.lock()) call_(std::forward<Args>(args)...);
    }

private:
    std::weak_ptr<const void> owner_;
    std::function<void(Args...)> call_;
};
