/*
 * Checks how many display pictures pass per frame, so that faster displays get 60 to 82 frames a
 * second.
 */
#include "base/Pace.h"

#include <gtest/gtest.h>

TEST(Pace, leavesOutPicturesOfFastDisplays) {
    struct Case {
        int display, frames;  // a second
    };
    // Whole division cuts: 165 / 2 gives 82.
    const Case cases[] = {{60, 60}, {75, 75}, {90, 90}, {120, 60}, {144, 72}, {165, 82}, {240, 80}};
    for (const Case& c : cases)
        EXPECT_EQ(c.display / Pace::displayPicturesPerFrame(c.display), c.frames) << c.display;
    EXPECT_EQ(Pace::displayPicturesPerFrame(0), 1) << "nobody knows";
}
