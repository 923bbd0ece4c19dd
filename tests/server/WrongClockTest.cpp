/*
 * Lets the wall clock jump while a world is running, and checks what is left of jobs, battle
 * reports and newcomer protection. Corrected puts a shifted clock in place of the world's own for
 * as long as it lives, so it is declared after the Visit it corrects.
 */
#include <gtest/gtest.h>

#include "server/Visit.h"

// What becomes of cities and battles when the server's clock was ahead, or is set back.

using namespace wire;

namespace {

constexpr double hour = 3'600'000, day = 24 * hour;

// The clock of the world, corrected by so much until the end.
class Corrected {
public:
    Corrected(const World& world, double by) : clock_(world.clock.now(), world.clock.wallTime() + by) {
        useClock(&clock_);
    }
    ~Corrected() { useClock(nullptr); }

private:
    DrivenClock clock_;
};

}  // namespace

TEST(WrongClock, takesNoTimeThatWasWorked) {
    Visit visit([](PlayerState& my) {
        my.jobs.push_back({.subject = 1, .target = 2, .remaining = 10 * hour});
        my.rest = 10 * hour;
    });
    visit.clock.advance(static_cast<std::int64_t>(9 * hour));
    visit.passTime();
    // Nine of the ten hours are worked, so one is left. Counting the setback as time passed would
    // hand two hours back and leave three.
    const Corrected setBack(visit, -2 * hour);
    visit.passTime();
    EXPECT_EQ(visit.state().jobs.at(0).remaining, hour);
    EXPECT_EQ(visit.state().rest, hour);
}

TEST(WrongClock, emptiesNoInbox) {
    Visit visit([](PlayerState& my) { my.attacks = 20; });
    BattleArchive archive(visit.accounts.database());
    const auto fight = [&] {
        FoughtBattle battle;
        battle.report.battleDetailId = archive.newId(theClock().wallTime());
        battle.detail.battleDetailId = battle.report.battleDetailId;
        BattleReport report;
        report.id = archive.newId(theClock().wallTime());
        report.ownerId = visit.id;
        archive.keep(battle);
        archive.close(battle, {report});
    };
    for (int i = 0; i < 10; ++i) fight();
    const Corrected ahead(visit, 40 * day);
    fight();
    // Ten reports are suddenly 40 days old, yet only four of the eleven are gone.
    EXPECT_EQ(archive.reportsOf(visit.id).size(), 7u) << "the oldest go, a few at a time";
}

TEST(WrongClock, protectsNewcomersNoLongerThanAnother) {
    // Both moments move a year ahead, but protection is counted from the clock's present.
    Visit visit([](PlayerState& my) { my.registered = my.asOf += 365 * day; });
    EXPECT_EQ(visit.state().protectedUntil(), visit.clock.wallTime() + PlayerState::quietDays);
}
