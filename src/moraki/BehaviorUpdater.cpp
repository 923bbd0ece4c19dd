/*
 * Runs behaviours from one linked list per priority, in the order they joined. updateAll() repeats
 * passes until the clock asks for a drawing or the root is being destroyed. walk() goes through a
 * list with cursor_, which add() and remove() correct meanwhile, and hands what an update() throws
 * to Root::onError.
 */
#include "moraki/BehaviorUpdater.h"

#include <utility>

#include "base/Log.h"
#include "moraki/FpsSync.h"
#include "moraki/Root.h"

BehaviorUpdater::~BehaviorUpdater() {
    for (BehaviorList& list : lists_)
        while (list.head) unlink(*list.head);
}

void BehaviorUpdater::updateAll() {
    for (bool draws = false; !draws && !root_.isBeingDestroyed();) {
        ++pass_;
        beginPass();
        walk(PRIORITY_SYSTEM_INTERRUPT);
        draws = root_.sync().update();
        walk(PRIORITY_GAME_BEHAVIOR);
        if (!draws) continue;
        walk(PRIORITY_FRAME_SETUP);
        walk(PRIORITY_RENDER);
    }
}

void BehaviorUpdater::beginPass() {
    try {
        root_.passBegins.dispatch();
    } catch (...) {
        root_.onError(std::current_exception(), "At the start of a pass");
    }
}

void BehaviorUpdater::walk(Priority priority) {
    walked_ = &lists_[priority];
    cursor_ = walked_->head;
    while (cursor_) {
        Behavior& behavior = *cursor_;
        // Taken before update(), which may unlink this one; if it unlinks the next, remove() moves
        // the cursor on.
        cursor_ = behavior.nextBehavior_;
        // A behaviour that leaves and rejoins during pass 7 is met again at the tail with
        // lastPass_ 7 and skipped.
        if (std::exchange(behavior.lastPass_, pass_) == pass_) continue;
        try {
            behavior.update();
        } catch (...) {
            root_.onError(std::current_exception(), "Current behavior" + std::string(behavior.typeId()));
        }
    }
    walked_ = nullptr;
}

void BehaviorUpdater::add(Behavior& behavior) {
    if (behavior.behaviorList_) {
        trace("FATAL ERROR: Try to register already registered component");
        return;
    }
    BehaviorList& list = lists_[behavior.priority_];
    behavior.behaviorList_ = &list;
    behavior.prevBehavior_ = list.tail;
    (list.tail ? list.tail->nextBehavior_ : list.head) = &behavior;
    list.tail = &behavior;
    // The last one is at work and the cursor has run out, so the newcomer becomes the next;
    // otherwise the links lead to it.
    if (walked_ == &list && !cursor_) cursor_ = &behavior;
}

void BehaviorUpdater::remove(Behavior& behavior) {
    if (cursor_ == &behavior) cursor_ = behavior.nextBehavior_;
    unlink(behavior);
}

void BehaviorUpdater::unlink(Behavior& behavior) {
    BehaviorList* list = behavior.behaviorList_;
    // In no list, so a second removal changes nothing.
    if (!list) return;
    (behavior.prevBehavior_ ? behavior.prevBehavior_->nextBehavior_ : list->head) = behavior.nextBehavior_;
    (behavior.nextBehavior_ ? behavior.nextBehavior_->prevBehavior_ : list->tail) = behavior.prevBehavior_;
    behavior.behaviorList_ = nullptr;
    behavior.nextBehavior_ = behavior.prevBehavior_ = nullptr;
}
