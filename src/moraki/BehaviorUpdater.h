#pragma once

#include "moraki/Component.h"

class Root;

struct BehaviorList {
    Behavior* head = nullptr;
    Behavior* tail = nullptr;
};

// The scheduler. A pass tells Root::passBegins, runs priority 0, steps the clock, runs priority 1 and, if the
// clock says so, sets up and draws the frame. A clock that lags behind gets several passes, of which the last
// draws.
//
// Behaviours may come and go at any moment. One that is switched on into the list at work still runs in this
// pass; one that is switched off before its turn does not. None runs twice: who starts anew at each of its
// ends would otherwise never let a long pass end.
class BehaviorUpdater {
public:
    explicit BehaviorUpdater(Root& root) : root_(root) {}
    ~BehaviorUpdater();

    void updateAll();

private:
    friend class Behavior;
    void add(Behavior& behavior);
    void remove(Behavior& behavior);
    static void unlink(Behavior& behavior);
    void beginPass();
    void walk(Priority priority);

    Root& root_;
    BehaviorList lists_[PRIORITY_COUNT];
    unsigned pass_ = 0;
    BehaviorList* walked_ = nullptr;
    Behavior* cursor_ = nullptr;  // the next one of the list at work
};
