#pragma once

#include <concepts>
#include <memory>
#include <type_traits>
#include <typeindex>
#include <unordered_map>
#include <vector>

#include "base/Error.h"
#include "base/Signal.h"

class Context;

// Whatever belongs to one run of the game and may need its services: a service, a command, a mediator.
class ContextMember {
public:
    explicit ContextMember(Context& context) : context_(context) {}
    ContextMember(const ContextMember&) = delete;
    ContextMember& operator=(const ContextMember&) = delete;
    virtual ~ContextMember() = default;

    Context& context() const { return context_; }

private:
    Context& context_;
};

// One of its kind in a run of the game, made when it is first needed. Services may need one another in
// circles: nothing is looked up before it is used, so a constructor must not use its needs. start() may.
class Service : public ContextMember {
public:
    using ContextMember::ContextMember;
    virtual void start() {}
};

// One run of the game: its services by type. A restart ends the context and makes another.
class Context {
public:
    Context() = default;
    Context(const Context&) = delete;
    Context& operator=(const Context&) = delete;
    ~Context();

    // The service of exactly this type. A subclass is a service of its own.
    template <class T>
    T& get();

    // Puts a ready-made thing in the place of T: a value, or a test's stand-in that derives from T.
    template <class T>
    void provide(std::shared_ptr<T> thing) {
        services_[typeid(T)] = thing.get();
        owned_.push_back(std::move(thing));
    }

    // Runs before anything is taken down, while every service still works.
    Signal<> ending;

private:
    std::unordered_map<std::type_index, void*> services_;
    std::vector<std::shared_ptr<void>> owned_;
};

// A dependency, at the foot of a declaration: `Needs<CityInfo> city{this};`
template <class T>
class Needs {
public:
    explicit Needs(ContextMember* owner) : owner_(owner) {}
    Needs(const Needs&) = delete;
    Needs& operator=(const Needs&) = delete;

    T* operator->() const { return &**this; }
    T& operator*() const {
        if (!thing_) thing_ = &owner_->context().template get<T>();
        return *thing_;
    }

private:
    ContextMember* owner_;
    mutable T* thing_ = nullptr;
};

template <class T>
T& Context::get() {
    static_assert(sizeof(T) > 0, "include the service's header where it is used");
    if (auto found = services_.find(typeid(T)); found != services_.end())
        return *static_cast<T*>(found->second);
    std::shared_ptr<T> made;
    if constexpr (std::constructible_from<T, Context&>)
        made = std::make_shared<T>(*this);
    else if constexpr (std::is_default_constructible_v<T>)
        made = std::make_shared<T>();
    else
        throw Error(std::string("Nobody has provided ") + typeid(T).name());
    T& service = *made;
    provide<T>(std::move(made));
    if constexpr (std::derived_from<T, Service>) service.start();
    return service;
}
