#pragma once

#include <memory>
#include <type_traits>
#include <utility>
#include <vector>

#include "moraki/Component.h"

class Root;

// A node of the scene. It does nothing by itself: its components do.
//
//     auto troop = parent.create<GameSprite>();       // a child, which belongs to its parent
//     troop->add<Position>(Point3(3, 4));             // components, in the order of their work
//     troop->init();                                  // sets up all of them, then the children
//     troop->get<Position>()->move(5, 4);
//     troop->destroy();
class Entity : public std::enable_shared_from_this<Entity> {
public:
    Entity();
    Entity(const Entity&) = delete;
    Entity& operator=(const Entity&) = delete;
    virtual ~Entity();

    // --- The tree.
    template <class T = Entity, class... Args>
    std::shared_ptr<T> create(Args&&... args) {
        auto child = std::make_shared<T>(std::forward<Args>(args)...);
        addChild(child);
        return child;
    }
    Entity* parent() const { return parent_; }
    Root* root() const { return root_; }  // none once it has left the tree
    const std::vector<std::shared_ptr<Entity>>& children() const { return children_; }

    // --- Components, at most one per key. An older one of the same key ends.
    template <class T, class... Args>
    T& add(Args&&... args) {
        return add(std::make_shared<T>(std::forward<Args>(args)...));
    }
    template <class T>
    T& add(std::shared_ptr<T> component) {
        return add(std::move(component), T::key);
    }
    // The same for one of a kind that only its maker knows.
    template <class T>
    T& add(std::shared_ptr<T> component, const ComponentId& id) {
        T& added = *component;
        store(std::move(component), id);
        return added;
    }
    // For an entity that is already initialised.
    template <class T, class... Args>
    T& install(Args&&... args) {
        T& added = add<T>(std::forward<Args>(args)...);
        added.init();
        return added;
    }
    // The component of T's key, if there is one and it is a T.
    template <class T>
    T* get() const {
        Component* found = find(T::key);
        if constexpr (std::is_same_v<T, typename std::remove_cvref_t<decltype(T::key)>::Type>)
            return static_cast<T*>(found);
        else
            return dynamic_cast<T*>(found);
    }
    Component* find(const ComponentId& id) const;
    bool has(const ComponentId& id) const { return find(id) != nullptr; }
    // Ends it and takes it out. One that was replaced meanwhile is left alone.
    void remove(Component& component);
    template <class T>
    void remove() {
        if (Component* found = find(T::key)) remove(*found);
    }

    // --- Its life.
    virtual void init();
    virtual void destroy();
    bool isBeingDestroyed() const { return onDestroy_; }  // also afterwards
    bool isDestroyed() const { return destroyed_; }

    // From 1 up, never used again.
    int id() const { return id_; }

protected:
    // It has come under its parent, or is about to leave it.
    virtual void attached() {}
    virtual void detaching() {}
    // Tells all components from here down that the clock has jumped.
    void moveMoments(std::int32_t realTime, std::int32_t gameTime);

private:
    friend class Root;
    struct Slot {
        std::uint32_t hash;
        std::shared_ptr<Component> component;  // none: taken out during a walk
    };
    void addChild(std::shared_ptr<Entity> child);
    void removeChild(Entity& child);
    void store(std::shared_ptr<Component> component, const ComponentId& id);
    template <class Visit>
    void forEachComponent(Visit visit);

    int id_;
    Root* root_ = nullptr;
    Entity* parent_ = nullptr;
    std::vector<std::shared_ptr<Entity>> children_;
    std::vector<Slot> components_;  // in the order of adding
    int walks_ = 0;                 // through components_, one inside the other
    bool onDestroy_ = false;
    bool destroyed_ = false;
};

// What was destroyed may still be at work further up in the stack. So it waits until this thread's pass has
// ended, the outer one if a scene moves another.
void bury(std::shared_ptr<void> destroyed);

class BurialRest {
public:
    BurialRest();
    BurialRest(const BurialRest&) = delete;
    BurialRest& operator=(const BurialRest&) = delete;
    ~BurialRest();
};
