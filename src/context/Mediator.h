#pragma once

#include <functional>
#include <memory>
#include <typeindex>
#include <unordered_map>
#include <vector>

#include "context/Context.h"
#include "context/EventBus.h"

// What can have a mediator: a part of the screen that shows something and tells of taps. It knows no service.
class View {
public:
    virtual ~View() = default;
};

// What MediatorMap knows of a mediator. Derive from Mediator, below.
class MediatorBase : public ContextMember {
public:
    using ContextMember::ContextMember;

    // The view and its children are on the stage.
    virtual void start() = 0;
    // The view leaves. Nothing is heard any more once this has run.
    virtual void end() {}

protected:
    friend class MediatorMap;
    Connections connections_;
};

// Fills a view, listens to it and to the bus, and goes when the view goes.
template <class ViewType>
class Mediator : public MediatorBase {
public:
    using Viewed = ViewType;
    Mediator(Context& context, ViewType& shown) : MediatorBase(context), view(shown) {}

protected:
    // Until the view leaves, for events of the bus and for signals of the view or anything else.
    template <class Payload, class Handler>
    void listen(const EventType<Payload>& type, Handler handler) {
        connections_ += bus->listen(type, std::move(handler));
    }
    template <class Handler, class... Args>
    void listen(Signal<Args...>& signal, Handler handler) {
        connections_ += signal.add(std::move(handler));
    }
    template <class Payload>
    void dispatch(const EventType<Payload>& type, const std::type_identity_t<Payload>& payload = {}) {
        bus->dispatch(type, payload);
    }

    ViewType& view;
    Needs<EventBus> bus{this};
};

// Gives every view that comes to the stage its mediator, exactly one or none. A rule holds for a class and
// its subclasses, and a later rule goes before an earlier one: so the general rules come first.
class MediatorMap : public Service {
public:
    using Service::Service;

    template <class M>
    void map() {
        using V = typename M::Viewed;
        rules_.push_back({[](View& view) { return dynamic_cast<V*>(&view) != nullptr; },
                          [this](View& view) -> std::unique_ptr<MediatorBase> {
                              return std::make_unique<M>(context(), dynamic_cast<V&>(view));
                          }});
        ruleOfClass_.clear();
    }

    void viewCame(View& view);
    void viewLeaves(View& view);
    std::size_t mediatorCount() const { return mediators_.size(); }

    // Frees the mediators that have ended. They may have ended inside one of their own handlers, so this is
    // for the loop to call between two frames.
    void sweep() { ended_.clear(); }

private:
    struct Rule {
        std::function<bool(View&)> fits;
        std::function<std::unique_ptr<MediatorBase>(View&)> make;
    };
    const Rule* ruleFor(View& view);

    std::vector<Rule> rules_;
    std::unordered_map<std::type_index, int> ruleOfClass_;
    std::unordered_map<View*, std::unique_ptr<MediatorBase>> mediators_;
    std::vector<std::unique_ptr<MediatorBase>> ended_;
};
