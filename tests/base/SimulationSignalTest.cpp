/*
 * Checks which handlers a SimulationSignal calls when the list changes during a dispatch. Handlers
 * are pairs of object and method; lasting ones run in the order they were added, then the
 * once-handlers follow. A Log writes down a letter per call, so the expected order is a plain
 * string. What happens in the midst of a dispatch is put into duringA.
 */
#include "base/SimulationSignal.h"

#include <gtest/gtest.h>

#include <functional>
#include <string>

namespace {

struct Log {
    SimulationSignal<> signal;
    std::string calls;
    // Runs inside a(), after its letter is written. It does nothing by default, so a() can always
    // call it.
    std::function<void()> duringA = [] {};

    void a() {
        calls += 'A';
        duringA();
    }
    void b() { calls += 'B'; }
    void c() { calls += 'C'; }
    void d() { calls += 'D'; }
    void e() { calls += 'E'; }

    // Starts from an empty record, so the result holds this dispatch alone.
    std::string dispatch() {
        calls.clear();
        signal.dispatch();
        return calls;
    }
};

}  // namespace

TEST(SimulationSignal, showsARunningDispatchOnlySomeOfTheChanges) {
    struct Case {
        const char* what;
        std::function<void(Log&)> duringA;
        const char* first;
        const char* second;
    };
    // Lasting handlers are fixed when the dispatch starts: c still runs after its removal and is
    // missing the next time. Once-handlers are looked up after them, so changes to these count at
    // once. In the case with e, a() adds it again in the second dispatch, but no once-handler was
    // waiting when that began, so e is not called in it.
    const Case cases[] = {
        {"nothing changes: the once-handler goes last and then rests", [](Log&) {}, "ABCD", "ABC"},
        {"a removed handler still runs", [](Log& l) { l.signal.remove(&l, &Log::c); }, "ABCD", "AB"},
        {"a removed once-handler does not", [](Log& l) { l.signal.remove(&l, &Log::d); }, "ABC", "ABC"},
        {"a new once-handler joins the waiting ones",
         [](Log& l) {
             if (l.calls == "A") l.signal.addOnce(&l, &Log::e);
         },
         "ABCDE", "ABC"},
        {"all gone: only the lasting ones are still called", [](Log& l) { l.signal.removeAll(); }, "ABC", ""},
    };
    for (const Case& c : cases) {
        // The handlers point to this object, so each case needs a fresh one that outlives both
        // dispatches.
        Log log;
        log.duringA = [&] { c.duringA(log); };
        log.signal.add(&log, &Log::a);
        log.signal.add(&log, &Log::b);
        log.signal.add(&log, &Log::c);
        log.signal.addOnce(&log, &Log::d);
        EXPECT_EQ(log.dispatch(), c.first) << c.what;
        EXPECT_EQ(log.dispatch(), c.second) << c.what;
    }
}

TEST(SimulationSignal, letsANestedDispatchTakeTheOnceHandlers) {
    Log log;
    // The condition holds for the first a() only, which ends the recursion. The nested dispatch
    // writes A, B and D and uses up the once-handler; the outer one then goes on with B and finds
    // no D left.
    log.duringA = [&] {
        if (log.calls == "A") log.signal.dispatch();
    };
    log.signal.add(&log, &Log::a);
    log.signal.add(&log, &Log::b);
    log.signal.addOnce(&log, &Log::d);
    EXPECT_EQ(log.dispatch(), "AABDB");
}

TEST(SimulationSignal, countsAHandlerAsOftenAsItWasAdded) {
    Log log;
    log.signal.add(&log, &Log::b);
    log.signal.add(&log, &Log::b);
    EXPECT_EQ(log.dispatch(), "BB");
    EXPECT_TRUE(log.signal.hasAnyHandler());
    // One remove() takes out both entries, so the next one finds nothing and returns false.
    EXPECT_TRUE(log.signal.remove(&log, &Log::b));
    EXPECT_FALSE(log.signal.has(&log, &Log::b) || log.signal.hasAnyHandler());
    EXPECT_FALSE(log.signal.remove(&log, &Log::b));
    EXPECT_EQ(log.dispatch(), "");
}
