/*
 * Keeps the scene tree and the components of each node, and puts off the freeing of whatever is
 * taken out. Removal moves the owning pointer to a yard of the current thread, which is emptied
 * when the outermost BurialRest ends, so references further up the stack stay valid. Initialising
 * goes from an entity's components to its children; destroying detaches the entity first, then
 * ends its components and last its children.
 */
#include "moraki/Entity.h"

#include <algorithm>
#include <atomic>

namespace {

std::atomic<int> lastEntityId = 0;

struct Graveyard {
    std::vector<std::shared_ptr<void>> graves, leaving;
    int passes = 0;
};
thread_local Graveyard yard;

}  // namespace

void bury(std::shared_ptr<void> destroyed) {
    yard.graves.push_back(std::move(destroyed));
}

BurialRest::BurialRest() {
    ++yard.passes;
}

BurialRest::~BurialRest() {
    // With two rests nested, the inner one brings the count from 2 to 1 and frees nothing; the
    // outer one reaches 0 and empties the yard.
    if (--yard.passes > 0) return;
    // What goes may send others after it.
    while (!yard.graves.empty()) {
        // Destructors run by clear() may call bury(), which must not touch the vector being
        // cleared. They fill the other one, and the loop comes round again.
        std::swap(yard.leaving, yard.graves);
        yard.leaving.clear();
    }
}

Entity::Entity() : id_(++lastEntityId) {}

Entity::~Entity() {
    // A child held elsewhere can outlive its parent, so its back pointers must not dangle.
    for (const auto& child : children_) child->parent_ = nullptr, child->root_ = nullptr;
}

void Entity::addChild(std::shared_ptr<Entity> child) {
    child->parent_ = this;
    child->root_ = root_;
    children_.push_back(child);
    child->attached();
}

void Entity::removeChild(Entity& child) {
    // From the end: what is gone soon came last.
    const auto found = std::find_if(children_.rbegin(), children_.rend(),
                                    [&](const auto& other) { return other.get() == &child; });
    if (found == children_.rend()) return;
    child.detaching();
    // The yard keeps the child alive for the lines below, even if the tree had the last share.
    bury(std::move(*found));
    children_.erase(std::next(found).base());
    // This must come before root_ is cleared: Behavior::stop() reaches the updater through the
    // owner's root.
    child.forEachComponent([](Component& component) { component.disable(); });
    child.parent_ = nullptr;
    child.root_ = nullptr;
}

template <class Visit>
void Entity::forEachComponent(Visit visit) {
    // A visit may add components, which are visited, too, and take others out, which leaves holes for now.
    struct Walk {
        Entity& entity;
        explicit Walk(Entity& e) : entity(e) { ++entity.walks_; }
        ~Walk() {
            if (--entity.walks_ == 0) std::erase_if(entity.components_, [](Slot& s) { return !s.component; });
        }
    } walk(*this);
    // An index and a fresh size() at each turn, because a visit may add components and make the
    // vector move its storage.
    for (std::size_t i = 0; i < components_.size(); ++i)
        if (Component* component = components_[i].component.get()) visit(*component);
}

void Entity::moveMoments(std::int32_t realTime, std::int32_t gameTime) {
    forEachComponent([&](Component& component) { component.clockJumped(realTime, gameTime); });
    for (const auto& child : children_) child->moveMoments(realTime, gameTime);
}

void Entity::init() {
    forEachComponent([](Component& component) { component.bind(); });
    forEachComponent([](Component& component) { component.config(); });
    for (std::size_t i = 0; i < children_.size(); ++i) {
        // The copy keeps the child alive even if its init() removes it from children_.
        const std::shared_ptr<Entity> child = children_[i];
        child->init();
    }
}

void Entity::destroy() {
    if (onDestroy_) return;
    onDestroy_ = true;
    if (parent_) parent_->removeChild(*this);
    forEachComponent([this](Component& component) { remove(component); });
    while (!children_.empty()) {
        const std::shared_ptr<Entity> child = children_.front();
        child->destroy();
        // One that is already at it has a caller further up who sees to the rest.
        if (!children_.empty() && children_.front() == child) removeChild(*child);
    }
    root_ = nullptr;
    destroyed_ = true;
}

Component* Entity::find(const ComponentId& id) const {
    for (const Slot& slot : components_)
        if (slot.hash == id.hash && slot.component && slot.component->id_ == id) return slot.component.get();
    return nullptr;
}

void Entity::store(std::shared_ptr<Component> component, const ComponentId& id) {
    // A component that brought its own name keeps it; the key passed in counts just for a nameless
    // one.
    if (component->id_.name.empty()) component->id_ = id;
    if (Component* older = find(component->id_)) remove(*older);
    component->owner_ = this;
    // Braces evaluate from left to right, so the hash is read before the pointer is moved away.
    components_.push_back({component->id_.hash, std::move(component)});
}

void Entity::remove(Component& component) {
    const auto slot = std::find_if(components_.begin(), components_.end(),
                                   [&](const Slot& s) { return s.component.get() == &component; });
    if (slot == components_.end()) return;
    // From here find() no longer returns the component, while the yard keeps it alive for
    // destroy() below.
    bury(std::move(slot->component));
    if (walks_ == 0) components_.erase(slot);
    component.destroy();
}
