/*
 * Starts the game on successive days: the question for a rating is missing on the first, comes on
 * the second and stays away once answered.
 */
#include "base/i18n.h"
#include "journey/Phone.h"

TEST_F(WithAPhone, asksOnceADayHasPassedAndRemembersTheAnswer) {
    const auto comeBackTomorrow = [&] {
        pilot->clock.advance(24 * 3'600'000);
        startAgain();
        city();
        pilot->play(4);
    };
    // The phone was put in place after HomeCity's constructor, so the game starts anew with it.
    startAgain();
    city();
    pilot->play(4);
    EXPECT_FALSE(pilot->sees(i18n("ui.rateus.header")));
    comeBackTomorrow();
    pilot->save("rate-us");
    pilot->tap(i18n("ui.rateus.rate"));
    pilot->play(1);
    EXPECT_EQ(phone->ratingPages, 1);
    EXPECT_FALSE(pilot->sees(i18n("ui.rateus.header")));
    for (int day = 0; day < 2; ++day) comeBackTomorrow();
    EXPECT_FALSE(pilot->sees(i18n("ui.rateus.header")));
}
