/*
 * Checks that handlers may change or destroy a Signal while it is dispatching.
 */
#include "base/Signal.h"

#include <gtest/gtest.h>

#include <string>

// The first handler removes b before its turn, so b is never called. Handlers added meanwhile wait
// for the next dispatch, which appends cde to the a.
TEST(Signal, showsADispatchTheHandlersOfItsStart) {
    std::string calls;
    Signal<> signal;
    signal.add([&] {
        calls += 'a';
        signal.removeAll();
        for (char c : {'c', 'd', 'e'}) signal.add([&calls, c] { calls += c; });
    });
    signal.add([&] { calls += 'b'; });
    signal();
    EXPECT_EQ(calls, "a");
    signal();
    EXPECT_EQ(calls, "acde");
}

// After the reset, dispatch() must not touch the signal again, nor call the second handler.
TEST(Signal, mayEndWithItsOwnerInAHandler) {
    auto signal = std::make_unique<Signal<>>();
    int calls = 0;
    signal->add([&] {
        ++calls;
        signal.reset();
    });
    signal->add([&] { ++calls; });
    signal->dispatch();
    EXPECT_EQ(calls, 1);
}

TEST(Signal, mayGetNewHandlersFromTheEndOfAnOldOne) {
    Signal<> signal;
    int calls = 0;
    // A deleter, which shared_ptr runs even for a null pointer. It adds 20 handlers at the moment
    // the once-handler is destroyed, so the list grows while it is being cleaned up.
    const auto addSome = [&](void*) {
        for (int i = 0; i < 20; ++i) signal.add([&] { ++calls; });
    };
    signal.addOnce([held = std::shared_ptr<void>(nullptr, addSome)] {});
    signal.add([&] { ++calls; });
    signal();
    EXPECT_EQ(calls, 1);
    signal();
    EXPECT_EQ(calls, 1 + 21);
}
