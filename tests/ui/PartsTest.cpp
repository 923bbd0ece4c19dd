/*
 * Puts single widgets on a stage, changes them and compares what they show with the numbers they
 * were given. A test adds its part, sets values or sends touches through `pilot`, and lets time
 * pass with `pilot.play`. Many checks fall in the middle of an animation, so the length and the
 * order of the `play` calls belong to what is tested. Where a value is read with no `play` before
 * it, the part has to have it at once.
 */
#include "platform/NativeStage.h"
#include "ui/InfoRows.h"
#include "ui/Interface.h"
#include "ui/Slots.h"

using namespace UIComponentFactory;

namespace {
class Parts : public testing::Test, protected Interface {
protected:
    std::shared_ptr<MPProgressBarWithLabel> addBar() {
        return createAndAddProgressBarWithLabel<MPProgressBarWithLabel>(stage(),
                                                                        {.width = 200, .height = 30});
    }
};
}  // namespace

TEST_F(Parts, barsShowWhatWasGainedOrLost) {
    const auto bar = addBar();
    const auto expect = [&](double front, double back) {
        EXPECT_NEAR(bar->progressBar().value(), front, 1);
        EXPECT_NEAR(bar->backProgressBar().value(), back, 1);
    };
    // A gain shows at the back at once and the front follows: after 0.25 s it is at 40, half of
    // 80.
    bar->updateValue(80);
    expect(0, 80);
    pilot.play(0.25);
    expect(40, 80);
    pilot.play(1);
    expect(80, 80);
    // A loss goes the other way round: the front drops to 20 at once and the back falls from 80,
    // so that after 0.25 s it has lost half of the 60 and stands at 50.
    bar->updateValue(20);
    expect(20, 80);
    pilot.play(0.25);
    expect(20, 50);
    // The newest value counts, though an older movement would have taken longer.
    bar->updateValue(60, 2);
    // If the movement to 60 went on for its 2 s, it would end after this one and leave the bars at
    // the wrong value.
    bar->updateValue(30, 0.1);
    pilot.play(3);
    expect(30, 30);

    bar->animationThresholdRatio = 0.1;
    // A step of 5 stays below the threshold, so both bars are at 35 with no `play` in between.
    bar->updateValue(35);
    expect(35, 35);
    EXPECT_FALSE(juggler().hasTweens(bar->flashFilter())) << "too little to flash for";
}

TEST_F(Parts, aCounterCanBeSetWhileItCounts) {
    const auto gold = createAndAddProgressBarWithLabel<ResourceProgressBar>(
        stage(), {.width = 200, .height = 30, .maximum = 2000});
    gold->updateWithoutAnimation(500);
    gold->animateText(1500);
    pilot.play(1);
    // The count from 500 to 1500 is still on its way here. The 3 s that follow would give it time
    // to write over the 1000 if it had not been stopped.
    gold->updateWithoutAnimation(1000);
    pilot.play(3);
    EXPECT_EQ(gold->label().text(), "1 000");
    EXPECT_EQ(gold->progressBar().value(), 1000);
    EXPECT_EQ(gold->backProgressBar().value(), 1000);
}

TEST_F(Parts, theLevelFillsItsCircleOnceForEachGain) {
    const auto badge = stage().add<LevelProgressBar>();
    badge->updateWithLevel(3);
    badge->updateWithXp(0.5);
    EXPECT_EQ(badge->shownLevel(), 3) << "the first time it is only shown";
    pilot.play(1.5);
    // Two levels gained mean two rounds of the circle: after 1.5 s the badge has got to 4, and
    // only later to 5, where the circle stops at the new 0.25.
    badge->updateWithLevel(5);
    badge->updateWithXp(0.25);
    pilot.play(1.5);
    EXPECT_EQ(badge->shownLevel(), 4);
    pilot.play(2);
    EXPECT_EQ(badge->shownLevel(), 5);
    EXPECT_DOUBLE_EQ(badge->piePercentage(), 0.25);
    badge->updateWithLevel(2);
    badge->updateWithXp(0);
    EXPECT_EQ(badge->shownLevel(), 2);
}

TEST_F(Parts, aSlotAnswersEvenIfItCannotBeUsed) {
    const auto slot = createAndAddButton<AbilitySlotButton>(stage(), {.width = 111, .color = 0xFFFFFF});
    const auto button = createAndAddButton<LargeButton>(stage(), {.width = 200, .color = Colors::green});
    button->setX(300);
    int taps = 0, pushes = 0;
    slot->triggered.add([&] { ++taps; });
    button->triggered.add([&] { ++pushes; });
    slot->setEnabled(false);
    button->setEnabled(false);
    pilot.tap(Point{50, 50});
    pilot.tap(Point{400, 30});
    // Begins on the slot and ends far outside of it, which is no tap: the count stays at 1.
    pilot.drag({50, 50}, {250, 300});
    EXPECT_EQ(taps, 1);
    EXPECT_EQ(pushes, 0);

    for (const bool enabled : {true, false}) {  // the energy comes, or goes, while it is held
        // The slot changes between press and release, and neither direction may swallow the tap: 1
        // from before and 2 from here make 3.
        pilot.hold({50, 50}, {51, 50});
        slot->setEnabled(enabled);
        pilot.release();
    }
    EXPECT_EQ(taps, 3);
}

TEST_F(Parts, aButtonSpringsBackToItsPlace) {
    const auto button = createAndAddButton<LargeButton>(stage(), {.width = 200, .color = Colors::green});
    button->setPosition(100, 80);
    const auto touch = [&](velum::TouchPhase phase) { velum->touch(1, phase, {200, 110}); };
    touch(velum::TouchPhase::began);
    pilot.play(0.1);
    // At 0.9 the width of 200 loses 20, 10 on each side, so the left edge goes from 100 to 110.
    EXPECT_DOUBLE_EQ(button->scaleX(), 0.9);
    EXPECT_DOUBLE_EQ(button->x(), 110) << "it shrinks about its middle";
    touch(velum::TouchPhase::ended);
    pilot.play(0.3);
    EXPECT_DOUBLE_EQ(button->scaleX(), 1);
    EXPECT_EQ(button->x(), 100);
    EXPECT_EQ(button->y(), 80);

    // What a tap sets off may place the button anew while it still springs.
    touch(velum::TouchPhase::began);
    pilot.play(0.1);
    touch(velum::TouchPhase::ended);
    // The way back to full size also moves x, so it must not end by restoring the 100 it started
    // from.
    button->setX(300);
    pilot.play(0.3);
    EXPECT_EQ(button->x(), 300);

    button->setPosition(100, 80);
    touch(velum::TouchPhase::began);
    pilot.play(0.1);
    // No `ended` touch is sent after this, so switching off has to bring the size back by itself.
    button->setEnabled(false);
    pilot.play(0.3);
    EXPECT_DOUBLE_EQ(button->scaleX(), 1) << "it does not stay small when it is switched off";
}

TEST_F(Parts, aButtonIsPressedUpToItsEdgeButNotByALostTouch) {
    const auto button = createAndAddButton<LargeButton>(stage(), {.width = 200, .color = Colors::green});
    button->setPosition(100, 80);
    int pushes = 0;
    button->triggered.add([&] { ++pushes; });
    // The pressed button begins at 110, so this finger is beside what is drawn, but still within
    // the button as it stands at rest, from 100 on.
    pilot.tap(Point{103, 110});
    EXPECT_EQ(pushes, 1) << "it is smaller while it is held";

    pilot.hold({200, 110}, {200, 110});
    // Losing the focus has to cancel the press, or the later release would count as a second push.
    platform::theStage().injectLostFocus();
    pilot.release();
    EXPECT_EQ(pushes, 1) << "another window has come, and the finger is still down";
}

TEST_F(Parts, anInputShowsItsHintOnlyWhileItIsEmpty) {
    const auto input = createAndAddTextInput(stage(), 200);
    input->setDefaultText("Your name");
    // The hint is drawn but is no part of the text, so a caller cannot take it for input.
    EXPECT_EQ(input->text(), "");
    input->setFocus();
    EXPECT_FALSE(pilot.sees("Your name"));
    pilot.type("Anna");
    input->clearFocus();
    EXPECT_EQ(input->text(), "Anna");
    input->setFocus();
    input->setText("");
    input->clearFocus();
    EXPECT_TRUE(pilot.sees("Your name"));
}

TEST_F(Parts, anInputIsLeftByATapElsewhere) {
    const auto input = createAndAddTextInput(stage(), 200);
    input->setDefaultText("Your name");
    pilot.tap("Your name");
    ASSERT_TRUE(input->hasFocus());
    pilot.tap(Point{600, 400});
    EXPECT_FALSE(input->hasFocus());
    EXPECT_TRUE(pilot.sees("Your name"));
}

TEST_F(Parts, aSlotThatIsOffCanStillBeChosen) {
    const auto slot = createAndAddButton<AbilitySlotButton>(stage(), {.width = 111, .color = 0xFFFFFF}, true);
    slot->setEnabled(false);
    pilot.tap(Point{50, 50});
    EXPECT_TRUE(slot->isSelected());
}

TEST_F(Parts, answerTheMouseBeforeItIsPressed) {
    const auto button = createAndAddMainframeButton(stage(), {"MFSmallGrayButtonBg", "MFSettings"});
    pilot.play(0.1);
    const auto mouseAt = [&](Point position) {
        platform::theStage().injectMouse(platform::Touch::Phase::moved, position);
        pilot.play(0.1);
        return button->state();
    };
    EXPECT_EQ(mouseAt({20, 20}), velum::ButtonState::hover);
    pilot.tap(Point{20, 20});
    EXPECT_EQ(button->state(), velum::ButtonState::hover) << "it is still there after the tap";
    EXPECT_EQ(mouseAt({600, 400}), velum::ButtonState::up);
}

TEST_F(Parts, theHeroFlashesWhileLifeRunsOut) {
    const auto life = createAndAddProgressBarWithLabel<BattleHealthProgressBarWithLabel>(
        stage(), {.width = 127, .height = 125});
    auto& band = dynamic_cast<BattleHealthProgressBar&>(life->progressBar()).bottomFill();
    pilot.play(0.1);
    EXPECT_EQ(band.alpha(), 0);
    life->updateValue(60, 0.5, 0.6);
    pilot.play(0.2);
    EXPECT_GT(band.alpha(), 0.4) << "also while the bar moves";
    pilot.save("hero-life");
    pilot.play(1);
    EXPECT_EQ(band.alpha(), 0);
}

TEST_F(Parts, rowsSayHowMuchTheNextLevelBrings) {
    const auto row = stage().add<ProgressSpecificInfoView>(ProgressSpecificInfoView::Look{.name = "Damage"});
    // The second number is the difference to the next level, with its own sign: 120 - 100 gives `+
    // 20`, -15 - -10 gives `-5`. Equal values show one number alone. The cases share one row, so a
    // short text also has to replace a longer one.
    const struct {
        Comparison values;
        const char* text;
    } cases[] = {{{100, 120, 200}, "100 + 20"},
                 {{-10, -15, -30}, "-10 -5"},
                 {{5, 5, 5}, "5"},
                 {{1234567.891, 1234567.891, 2e6}, "1 234 567.89"}};
    for (const auto& [values, text] : cases) {
        row->updateWithComparisonInfo(values);
        EXPECT_EQ(row->nextLevelProgressBar().label().text(), text);
    }
}

TEST_F(Parts, aRowKeepsItsNameAndItsValueApart) {
    const auto row = stage().add<ProgressSpecificInfoView>(
        ProgressSpecificInfoView::Look{.name = "Truppenausbildungsstätte", .barWidth = 250},
        Comparison{999'999'999, 1'999'999'998, 2e9});
    pilot.play(0.1);
    std::vector<const velum::TextRenderer*> texts;
    // Answering false makes the search go on through the whole row, so both texts are collected,
    // the value first.
    row->find([&](velum::DisplayObject& part) {
        if (const auto* text = dynamic_cast<velum::TextRenderer*>(&part)) texts.push_back(text);
        return false;
    });
    ASSERT_EQ(texts.size(), 2u);
    const velum::TextRenderer &value = *texts[0], &name = *texts[1];
    EXPECT_EQ(value.text(), "999 999 999 + 999 999 999");
    EXPECT_EQ(value.lineCount(), 1);
    // Compares where the letters end and begin, not the boxes: the name starts at its left edge
    // and the value ends at its right one.
    EXPECT_LT(name.bounds(nullptr).x + name.textWidth(), value.bounds(nullptr).right() - value.textWidth());
}

TEST_F(Parts, aMarkerShowsOnlyWhatThereIsToCount) {
    const auto marker = stage().add<MarkerView>();
    marker->updateCount(3);
    EXPECT_TRUE(marker->isVisible() && pilot.sees("3"));
    marker->updateCount(0);
    EXPECT_FALSE(marker->isVisible());
}
