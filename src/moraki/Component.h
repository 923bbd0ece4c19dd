#pragma once

#include <cstdint>
#include <memory>
#include <string_view>

class Entity;

// The name under which an entity stores a component. Two components of one name exclude each other.
struct ComponentId {
    std::string_view name;
    std::uint32_t hash = 2166136261u;

    constexpr ComponentId(std::string_view text) : name(text) {
        for (char c : text) hash = (hash ^ static_cast<unsigned char>(c)) * 16777619u;
    }
    constexpr ComponentId(const char* text) : ComponentId(std::string_view(text)) {}
    friend constexpr bool operator==(const ComponentId& a, const ComponentId& b) {
        return a.hash == b.hash && a.name == b.name;
    }
};

// The same, tied to what is stored there: every component of this name is a `Kind`.
template <class Kind>
struct ComponentKey : ComponentId {
    using Type = Kind;
    constexpr explicit ComponentKey(std::string_view text) : ComponentId(text) {}
};

// What an entity consists of. Its life: bind() finds the neighbours, config() sets up and switches on,
// enable() and disable() switch, destroy() ends it. All components of an entity are bound before any is
// configured.
//
// A class with a `key` of its own can stand beside all others; one that inherits its key replaces them.
//
// "Destroyed" is a flag: the object stays readable for whoever holds it (see hold()), and is freed after the
// scheduler's pass at the earliest.
class Component : public std::enable_shared_from_this<Component> {
public:
    static constexpr ComponentKey<Component> key{"Component"};

    Component() = default;
    Component(const Component&) = delete;
    Component& operator=(const Component&) = delete;
    virtual ~Component() = default;

    // The component may be initialised again, by its entity or by init(). Whoever cannot bear that returns
    // from config() at once when `initialized` is set.
    virtual void bind() {}
    virtual void config();
    void init() {
        bind();
        config();
    }
    virtual void enable();
    virtual void disable();
    // Back to a start state, whatever that is.
    virtual void reset() {}
    // The scene's clock has jumped by so many milliseconds, real and of the game, and no time has passed. Who
    // remembers a moment moves it along, or waits for hours.
    virtual void clockJumped(std::int32_t realTime, std::int32_t gameTime) {
        static_cast<void>(realTime), static_cast<void>(gameTime);
    }
    virtual void destroy();

    std::string_view typeId() const { return id_.name; }
    const ComponentId& id() const { return id_; }
    Entity* owner() const { return owner_; }
    bool isEnabled() const { return enabled_; }
    bool isBeingDestroyed() const { return onDestroy_; }  // also afterwards
    bool isDestroyed() const { return destroyed_; }

protected:
    // For kinds that differ only in numbers and share a class: they bring their name along.
    explicit Component(ComponentId id) : id_(id) {}

    virtual void start() {}
    virtual void stop() {}

    bool initialized = false;
    bool startEnabled = true;  // whether config() switches on

private:
    friend class Entity;

    ComponentId id_{std::string_view{}};
    Entity* owner_ = nullptr;
    bool enabled_ = false;
    bool onDestroy_ = false;
    bool destroyed_ = false;
};

// A component without work of its own in each frame.
class Attribute : public Component {
public:
    static constexpr ComponentKey<Component> key{"Attribute"};
    using Component::Component;
};

// In which order behaviours are updated within a pass.
enum Priority {
    PRIORITY_SYSTEM_INTERRUPT,  // before the clock's step
    PRIORITY_GAME_BEHAVIOR,
    PRIORITY_FRAME_SETUP,  // these two only in passes that draw
    PRIORITY_RENDER,
    PRIORITY_COUNT
};

struct BehaviorList;

// A component that is updated once in each of the scheduler's passes, as long as it is switched on. Of one
// priority, who was switched on first comes first.
class Behavior : public Component {
public:
    explicit Behavior(Priority priority = PRIORITY_GAME_BEHAVIOR) : priority_(priority) {}
    Behavior(Priority priority, ComponentId id) : Component(id), priority_(priority) {}
    ~Behavior() override;

    virtual void update() {}
    Priority priority() const { return priority_; }

protected:
    void start() override;
    void stop() override;

private:
    friend class BehaviorUpdater;

    Priority priority_;
    unsigned lastPass_ = 0;
    BehaviorList* behaviorList_ = nullptr;
    Behavior* nextBehavior_ = nullptr;
    Behavior* prevBehavior_ = nullptr;
};

// A share in an entity or a component, for whoever wants to read it after its end.
template <class T>
std::shared_ptr<T> hold(T* object) {
    return object ? std::static_pointer_cast<T>(object->shared_from_this()) : nullptr;
}
