#pragma once

#include <array>
#include <cstring>
#include <functional>
#include <memory>
#include <utility>

// The signal of the scene and the battle. A replay has to call the same handlers in the same order, so what a
// running dispatch sees of handlers that come and go is part of its contract:
// - lasting handlers run first, then the once-handlers, each in the order of adding;
// - a handler added twice runs twice, and one removal takes out both;
// - a lasting handler removed during a dispatch still runs in that dispatch;
// - a lasting handler added during a dispatch waits for the next one.
// A handler is known by the object and the method (or slot object) it was added with.
//
// Everything that moves has some of them, mostly without a handler: then they take no memory of their own.
template <class... Args>
class SimulationSignal {
public:
    using Function = std::function<void(Args...)>;

    template <class T>
    void add(T* object, void (T::*method)(Args...)) {
        append(handlers_, Key(object, method), bound(object, method));
    }
    template <class T>
    void addOnce(T* object, void (T::*method)(Args...)) {
        append(handlersOnce_, Key(object, method), bound(object, method));
    }
    template <class T>
    bool remove(T* object, void (T::*method)(Args...)) {
        return remove(Key(object, method));
    }
    template <class T>
    bool has(T* object, void (T::*method)(Args...)) const {
        return find(handlers_, Key(object, method)) || find(handlersOnce_, Key(object, method));
    }

    // The same for any function, known by `owner` alone.
    void add(const void* owner, Function function) { append(handlers_, Key(owner), std::move(function)); }
    void addOnce(const void* owner, Function function) {
        append(handlersOnce_, Key(owner), std::move(function));
    }
    bool remove(const void* owner) { return remove(Key(owner)); }

    void removeAll() {
        handlers_ = handlersOnce_ = nullptr;
        beingRead_ = false;
    }
    bool hasAnyHandler() const { return !isEmpty(handlers_) || !isEmpty(handlersOnce_); }

    void dispatch(Args... args) {
        // Shared by nested dispatches on purpose: the inner one decides for the outer one, too.
        hadOnce_ = !isEmpty(handlersOnce_);
        if (!hadOnce_ && isEmpty(handlers_)) return;
        Dispatch self(*this);
        call(handlers_, args...);
        if (self.signal && hadOnce_) call(std::exchange(handlersOnce_, nullptr), args...);
    }

    SimulationSignal() = default;
    SimulationSignal(const SimulationSignal&) = delete;
    SimulationSignal& operator=(const SimulationSignal&) = delete;
    ~SimulationSignal() {
        for (Dispatch* each = dispatch_; each; each = each->outer) each->signal = nullptr;
    }

private:
    struct Key {
        const void* object = nullptr;
        std::array<char, 2 * sizeof(void*)> method{};

        explicit Key(const void* owner) : object(owner) {}
        template <class T, class Method>
        Key(T* owner, Method what) : object(owner) {
            static_assert(sizeof(what) <= sizeof(method));
            std::memcpy(method.data(), &what, sizeof(what));
        }
        bool operator==(const Key&) const = default;
    };
    struct Node {
        Key key;
        Function function;
        std::shared_ptr<Node> next;
    };
    // A running dispatch walks the nodes up to the tail it noted, so appending never disturbs it.
    struct List {
        std::shared_ptr<Node> head = std::make_shared<Node>(Node{Key(nullptr), {}, {}});
        std::shared_ptr<Node> tail = head;
        bool empty() const { return head == tail; }
        List() = default;
        List(const List&) = delete;
        ~List() {  // Node by node: a long list would otherwise end in a deep recursion.
            tail.reset();
            while (head && head.use_count() == 1) head = std::move(head->next);
        }
    };
    using Handlers = std::shared_ptr<List>;  // may be none
    static bool isEmpty(const Handlers& list) { return !list || list->empty(); }

    // One that is under way. A handler may end the signal.
    struct Dispatch {
        SimulationSignal* signal;
        Dispatch* const outer;
        explicit Dispatch(SimulationSignal& own) : signal(&own), outer(std::exchange(own.dispatch_, this)) {
            own.beingRead_ = true;
        }
        Dispatch(const Dispatch&) = delete;
        ~Dispatch() {
            if (!signal) return;
            signal->dispatch_ = outer;
            if (!outer) signal->beingRead_ = false;
        }
    };

    template <class T>
    static Function bound(T* object, void (T::*method)(Args...)) {
        return [object, method](Args... args) { (object->*method)(args...); };
    }
    static void append(Handlers& list, Key key, Function function) {
        if (!list) list = std::make_shared<List>();
        list->tail->next = std::make_shared<Node>(Node{key, std::move(function), {}});
        list->tail = list->tail->next;
    }
    static bool find(const Handlers& list, const Key& key) {
        if (!list) return false;
        for (const Node* node = list->head->next.get(); node; node = node->next.get())
            if (node->key == key) return true;
        return false;
    }
    static void call(Handlers list, Args... args) {
        if (!list) return;
        const std::shared_ptr<Node> last = list->tail;
        for (std::shared_ptr<Node> node = list->head; node != last;) {
            node = node->next;
            node->function(args...);
        }
    }
    bool remove(const Key& key) {
        if (beingRead_ && handlers_) {
            Handlers copy;
            for (const Node* node = handlers_->head->next.get(); node; node = node->next.get())
                append(copy, node->key, node->function);
            handlers_ = std::move(copy);
            beingRead_ = false;
        }
        const bool lasting = unlink(handlers_, key);
        const bool once = unlink(handlersOnce_, key);
        return lasting || once;
    }
    static bool unlink(const Handlers& list, const Key& key) {
        if (!list) return false;
        bool found = false;
        for (std::shared_ptr<Node> node = list->head; node->next;) {
            if (!(node->next->key == key)) {
                node = node->next;
                continue;
            }
            found = true;
            node->next = node->next->next;
            if (!node->next) list->tail = node;
        }
        return found;
    }

    bool beingRead_ = false;
    bool hadOnce_ = false;
    Dispatch* dispatch_ = nullptr;  // the innermost
    Handlers handlers_, handlersOnce_;
};
