/*
 * Drives the controls with touches, keys, wheel gestures and a clock moved by hand, and checks the
 * taps, selections, scroll positions, texts and layouts that result. The fixture holds the clock
 * and a Velum; tests put controls on its stage, send touches to the Velum and dispatch keys, text
 * and gestures on the platform's stage. What depends on a frame is looked at after step, pass or
 * validate. Rows of numberList know the number they show, which tells a reused row from the item
 * in it. The last tests need no fixture and cover the start of a run and the arithmetic of
 * ListLayout.
 */
#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "base/Clock.h"
#include "base/Error.h"
#include "platform/Gestures.h"
#include "platform/NativeStage.h"
#include "velum/Quad.h"
#include "velum/Velum.h"
#include "velum/controls/Button.h"
#include "velum/controls/Label.h"
#include "velum/controls/List.h"
#include "velum/controls/ProgressBar.h"
#include "velum/controls/ScrollContainer.h"
#include "velum/controls/SlicedImage.h"
#include "velum/controls/TextInput.h"
#include "velum/controls/ToggleGroup.h"

using namespace velum;

namespace {

struct NumberItem : ListItem {
    explicit NumberItem(int n) : number(n) {}
    int number;
};

// The fixed height of 20 lets the tests compute with rows: five fill the 100 px of numberList, and
// y / 20 is the index in an unscrolled list. Data that is no NumberItem leaves shown as it was.
struct NumberRow : ItemRenderer {
    NumberRow() { setWidth(200), setHeight(20); }
    void setData(Item data) override {
        ItemRenderer::setData(data);
        if (auto item = dataAs<NumberItem>()) shown = item->number;
    }
    int shown = -1;
};

// A display list without a window, whose time is moved by hand.
class ControlsTest : public testing::Test {
protected:
    ControlsTest() { useClock(&clock); }
    // Runs before the members are destroyed, so the clock is out of use by the time it goes.
    ~ControlsTest() override { useClock(nullptr); }

    template <class T, class... Args>
    std::shared_ptr<T> show(Args&&... args) {
        return stage().add<T>(std::forward<Args>(args)...);
    }
    Stage& stage() { return velum.stage(); }
    // The clock goes first, so that the step already sees the time that has passed.
    void pass(int milliseconds) {
        clock.advance(milliseconds);
        velum.step();
    }
    // Moves in equal parts with a frame of 16 ms before each, so that a speed can be measured: 60
    // px in the usual ten steps are 6 px a frame. The release follows the last move without a
    // pause, which leaves a list its momentum. With from equal to to it is a press of 160 ms.
    void drag(Point from, Point to, int steps = 10) {
        velum.touch(1, TouchPhase::began, from);
        for (int i = 1; i <= steps; ++i) {
            pass(16);
            velum.touch(1, TouchPhase::moved, from + (to - from) * (static_cast<double>(i) / steps));
        }
        velum.touch(1, TouchPhase::ended, to);
    }
    std::shared_ptr<List> numberList(int count) {
        auto list = show<List>();
        list->setRenderer<NumberRow>();
        list->setWidth(200);
        list->setHeight(100);
        auto items = std::make_shared<ListCollection>();
        for (int i = 0; i < count; ++i) items->add(std::make_shared<NumberItem>(i));
        list->setDataProvider(items);
        // Lays out right away, so that callers find the rows without a step.
        list->validate();
        return list;
    }

    DrivenClock clock;
    Velum velum;
};

}  // namespace

TEST_F(ControlsTest, aTapBeginsAndEndsOnTheButton) {
    auto button = show<Button>();
    button->skins().byDefault(std::make_shared<Quad>(100, 40));
    // As a toggle, the button changes its selection with each tap, so both counters must agree in
    // all cases.
    button->setToggle(true);
    int taps = 0, changes = 0;
    button->triggered.add([&] { ++taps; });
    button->selectionChanged.add([&] { ++changes; });

    struct Case {
        const char* what;
        Point began, ended;
        bool enabled;
        int taps;
    };
    // The button covers 0 to 100 by 0 to 40 on the stage. Began and ended must both be inside, and
    // x = 100 is already outside.
    const Case cases[] = {
        {"a tap", {50, 20}, {60, 30}, true, 1},
        {"let go outside", {50, 20}, {150, 20}, true, 0},
        {"begun outside", {150, 20}, {50, 20}, true, 0},
        {"the right edge belongs to the neighbour", {100, 20}, {100, 20}, true, 0},
        {"disabled", {50, 20}, {50, 20}, false, 0},
    };
    for (const Case& c : cases) {
        taps = changes = 0;
        button->setEnabled(c.enabled);
        velum.touch(1, TouchPhase::began, c.began);
        velum.touch(1, TouchPhase::moved, c.ended);
        velum.touch(1, TouchPhase::ended, c.ended);
        EXPECT_EQ(taps, c.taps) << c.what;
        EXPECT_EQ(changes, c.taps) << c.what;
    }
}

TEST_F(ControlsTest, aLongListHasOnlyTheRowsThatAreSeen) {
    auto list = numberList(1000);
    EXPECT_EQ(list->renderers().size(), 5u);
    int made = 0;
    list->rendererAdded.add([&](ItemRenderer&) { ++made; });

    auto* row = dynamic_cast<NumberRow*>(list->scrollToItem(700));
    ASSERT_TRUE(row);
    EXPECT_EQ(row->shown, 700);
    // Five rows fit exactly; a sixth is needed when the position cuts one at the top and one at
    // the bottom. That is also why a single new row is allowed after the jump.
    EXPECT_LE(list->renderers().size(), 6u);
    EXPECT_LE(made, 1) << "rows are used again";

    // The items behind the first move up by one, so index 700 now means number 701. The row has to
    // follow though its index stays the same.
    list->dataProvider()->remove(0);
    list->validate();
    EXPECT_EQ(dynamic_cast<NumberRow*>(list->rendererOf(700))->shown, 701);

    // From far down to another, in which there is nothing.
    list->setDataProvider(std::make_shared<ListCollection>());
    list->validate();
    EXPECT_TRUE(list->renderers().empty());
}

TEST_F(ControlsTest, aChangingListKeepsWhatThePlayerMeans) {
    auto list = numberList(10);
    velum.step();
    // y = 50 is in row 2. The step after the new item lets the list lay out its rows while the
    // finger is still down.
    velum.touch(1, TouchPhase::began, {50, 50});
    list->dataProvider()->add(std::make_shared<NumberItem>(10));
    velum.step();
    velum.touch(1, TouchPhase::ended, {50, 50});
    EXPECT_EQ(list->selectedIndex(), 2) << "the row under the finger is still the same";

    int changes = 0;
    list->selectionChanged.add([&] { ++changes; });
    // Index 2 becomes 1, but the item is the same, so no change is reported. Removing index 1 then
    // takes the selected item itself, and that is the one change.
    list->dataProvider()->remove(0);
    EXPECT_EQ(list->selectedIndex(), 1) << "the selection moves with its item";
    EXPECT_EQ(changes, 0);
    list->dataProvider()->remove(1);
    EXPECT_EQ(list->selectedIndex(), List::none);
    EXPECT_EQ(changes, 1);
}

TEST_F(ControlsTest, aTapMeansTheRowThatWasThereWhenItBegan) {
    for (const bool comes : {true, false})
        for (const double scrolledTo : {0, 250, 500})
            for (int place = 0; place < 30; ++place) {
                auto list = numberList(30);
                list->scrollTo({0, scrolledTo});
                velum.step();
                // The row under y = 55 before anything changes: 55 / 20 = 2, 305 / 20 = 15 and 555
                // / 20 = 27. As items are numbered by their index, it is also the number that must
                // be selected. The new item has 100, so it cannot be mistaken for one of them.
                const int pressed = static_cast<int>(scrolledTo + 55) / 20;
                velum.touch(1, TouchPhase::began, {50, 55});
                if (comes)
                    list->dataProvider()->insert(std::make_shared<NumberItem>(100), place);
                else
                    list->dataProvider()->remove(place);
                velum.step();
                velum.touch(1, TouchPhase::ended, {50, 55});
                const auto* tapped = dynamic_cast<NumberItem*>(list->selectedItem());
                const std::string what = (comes ? "one comes to " : "one goes from ") +
                                         std::to_string(place) + ", scrolled to " +
                                         std::to_string(scrolledTo);
                // A lost tap is accepted just for changes between the top of the view, with one
                // row to spare, and the pressed row. Scrolled to 250 these are the places 12 to
                // 15. A change further up or below the finger must not cost the tap.
                if (tapped)
                    EXPECT_EQ(tapped->number, pressed) << what;
                else  // it has moved away from under the finger, or gone
                    EXPECT_TRUE(place >= scrolledTo / 20 - 1 && place <= pressed) << what;
                // Takes the list away, so that the next one at the same place gets the touches.
                list->removeFromParent(true);
            }
}

TEST_F(ControlsTest, aRowMayChangeItsPicturesUnderAFinger) {
    // Each setData replaces the quad, so the object that was touched may be gone at the release.
    // The tap must therefore hang on the row and not on what is in it.
    struct PictureRow : NumberRow {
        void setData(Item data) override {
            NumberRow::setData(data);
            removeChildren();
            add<Quad>(200, 20);
        }
    };
    const auto list = numberList(30);
    list->setRenderer<PictureRow>();
    velum.step();
    velum.touch(1, TouchPhase::began, {50, 50});
    list->dataProvider()->update(2);
    velum.touch(1, TouchPhase::ended, {50, 50});
    EXPECT_EQ(list->selectedIndex(), 2);
}

TEST_F(ControlsTest, aPressEndsWhenItsRowShowsAnotherItem) {
    const auto list = numberList(30);
    int taps = 0;
    // Connected before setRenderer, so that the rows made from then on get a button; those that
    // numberList made have none.
    list->rendererAdded.add([&](ItemRenderer& row) {
        const auto button = static_cast<Container&>(row).add<Button>();
        button->skins().byDefault(std::make_shared<Quad>(200, 20));
        button->triggered.add([&] { ++taps; });
    });
    list->setRenderer<NumberRow>();
    // From fewer new items than the five visible rows to more than twice as many, pressed in each
    // of the five. The release comes at the same spot, where a button now stands for another item
    // and must not fire.
    for (int come = 1; come < 12; ++come)
        for (const double y : {5, 25, 45, 65, 85}) {
            velum.step();
            velum.touch(1, TouchPhase::began, {50, y});
            for (int i = 0; i < come; ++i) list->dataProvider()->insert(std::make_shared<NumberItem>(100), 0);
            velum.step();
            velum.touch(1, TouchPhase::ended, {50, y});
            EXPECT_EQ(std::exchange(taps, 0), 0) << come << " come, pressed at " << y;
        }

    // But the list has to hear that the finger has gone, or no wheel turns it any more.
    velum.touch(1, TouchPhase::began, {50, 50});
    const auto all = list->dataProvider();
    // Takes the pressed row away between began and ended. The collection itself lives on in all
    // and comes back after the release.
    list->setDataProvider(std::make_shared<ListCollection>());
    velum.step();
    velum.touch(1, TouchPhase::ended, {50, 50});
    list->setDataProvider(all);
    velum.step();
    platform::theStage().gesture.dispatch({platform::Gesture::Kind::pinchMove, {50, 50}, {}, -1});
    for (int i = 0; i < 30; ++i) pass(16);
    EXPECT_GT(list->scrollPosition().y, 40);

    // The second round meets buttons that have been hovered before. They must take up the state
    // again, since the pointer at y = 50 is over row 2 when the list stands at its top.
    for (const char* what : {"at first", "the same button, for another item"}) {
        list->setDataProvider(all);
        velum.step();
        platform::theStage().mouseHover.dispatch({50, 50});
        velum.step();
        EXPECT_EQ(static_cast<Button&>(list->rendererOf(2)->childAt(0)).state(), ButtonState::hover) << what;
    }
}

TEST_F(ControlsTest, draggingAListIsNoTapOnItsRows) {
    auto list = numberList(50);
    velum.step();
    // Two px within row 1, too little to count as scrolling.
    drag({50, 30}, {50, 32});
    EXPECT_EQ(list->selectedIndex(), 1) << "a small shake is still a tap";

    int completed = 0;
    list->scrollCompleted.add([&] { ++completed; });
    drag({50, 90}, {50, 30});
    EXPECT_EQ(list->selectedIndex(), 1);
    const double atRelease = list->scrollPosition().y;
    // The finger went 60 px; the list may lag behind it by what it takes to tell a drag from a
    // tap.
    EXPECT_GT(atRelease, 40);
    // 4.8 seconds, enough for the coasting to end, and scrollCompleted must come once for the
    // whole movement, not at the release as well.
    for (int i = 0; i < 300; ++i) pass(16);
    EXPECT_GT(list->scrollPosition().y, atRelease) << "it coasts on";
    EXPECT_EQ(completed, 1);

    // Four pulls down, 335 px together, lead back to the start and past it, where the list must
    // not stay.
    drag({50, 10}, {50, 90});
    drag({50, 10}, {50, 95});
    drag({50, 10}, {50, 95});
    drag({50, 10}, {50, 95});
    for (int i = 0; i < 300; ++i) pass(16);
    EXPECT_EQ(list->scrollPosition().y, 0) << "beyond the end it springs back";

    // One frame after the release the list is still coasting when the next press comes. That press
    // just stops it and leaves the selection at 1. The one after it finds the list at rest and
    // selects: with 40 px scrolled, y = 30 is in row 3.
    drag({50, 90}, {50, 30});
    pass(16);
    drag({50, 30}, {50, 30});
    EXPECT_EQ(list->selectedIndex(), 1) << "a tap that stops it picks no row that passes";
    pass(16);
    drag({50, 30}, {50, 30});
    EXPECT_GT(list->selectedIndex(), 1);
}

TEST_F(ControlsTest, theWheelTurnsTheListUnderThePointer) {
    const auto list = numberList(100), other = numberList(100);
    // Lists are 200 wide, so the pointer at x = 50 is over the first one alone.
    other->setX(400);
    velum.step();
    // A wheel arrives as a pinchMove gesture; negative steps lead towards the end of the list.
    const auto turn = [&](double steps) {
        platform::theStage().gesture.dispatch({platform::Gesture::Kind::pinchMove, {50, 50}, {}, steps});
    };
    // No frame passes between the two, so the second must add to the target of the first and not
    // to the position, which has not moved yet.
    turn(-1);
    turn(-1);
    for (int i = 0; i < 30; ++i) pass(16);
    EXPECT_GT(list->scrollPosition().y, 100) << "the second notch goes on from where the first one leads";
    EXPECT_EQ(other->scrollPosition().y, 0);
    const double there = list->scrollPosition().y;
    // Ten tenths are one notch, half of what the two before made, hence 1.5 times the position.
    // Four notches back are then more than the three gone, and the list stops at 0.
    for (int i = 0; i < 10; ++i) turn(-0.1);
    for (int i = 0; i < 30; ++i) pass(16);
    EXPECT_NEAR(list->scrollPosition().y, there * 1.5, 1) << "a touchpad makes small steps";
    for (int i = 0; i < 4; ++i) turn(1);
    for (int i = 0; i < 30; ++i) pass(16);
    EXPECT_EQ(list->scrollPosition().y, 0);
}

TEST_F(ControlsTest, anInputTakesOnlyWhatItAllows) {
    struct Case {
        const char* what;
        const char* allowed;
        int maxChars;
        const char *typed, *text;
    };
    // An empty restriction allows everything and a length of 0 means no limit. In the case with 3,
    // a counts one and the picture two, so b finds no room. A line break of two characters becomes
    // one space, not two.
    const Case cases[] = {
        {"everything", "", 0, "Ağrı 7", "Ağrı 7"},
        {"digits", "0-9", 0, "a1b2", "12"},
        {"a range and a single one", "a-c_", 0, "abcd_e", "abc_"},
        {"a length, in which a picture counts twice", "", 3, "a🙂b", "a🙂"},
        {"no lines and tabs from a clipboard", "", 0, "one\r\ntwo\tthree", "one two three"},
    };
    for (const Case& c : cases) {
        const auto input = show<TextInput>();
        input->setRestrict(c.allowed);
        input->setMaxChars(c.maxChars);
        // Inputs of earlier cases stay on the stage; the focus decides which one gets the text.
        input->setFocus();
        platform::theStage().textInput.dispatch(c.typed);
        EXPECT_EQ(input->text(), c.text) << c.what;
    }
}

TEST_F(ControlsTest, arrowsMoveThroughTheLinesOfAText) {
    namespace Key = platform::Key;
    struct Case {
        const char* what;
        std::vector<int> keys;
        const char* text;
    };
    // The caret starts at the end of the text, behind ghi, and the stroke typed afterwards marks
    // where it has got to. Up keeps the column: from the end of ghi to the end of def. Once in the
    // first line, further ups change nothing.
    const Case cases[] = {
        {"the line above", {Key::up}, "abc\ndef|\nghi"},
        {"there is none above the first", {Key::up, Key::up, Key::up, Key::up}, "abc|\ndef\nghi"},
        {"and down again", {Key::home, Key::up, Key::up, Key::down}, "abc\n|def\nghi"},
        {"the ends of a line", {Key::up, Key::home, Key::end}, "abc\ndef|\nghi"},
    };
    for (const Case& c : cases) {
        const auto input = show<TextInput>(true);
        input->setText("abc\ndef\nghi");
        input->setFocus();
        for (const int code : c.keys) {
            platform::KeyEvent key{code};
            platform::theStage().keyDown.dispatch(key);
        }
        platform::theStage().textInput.dispatch("|");
        EXPECT_EQ(input->text(), c.text) << c.what;
    }
}

TEST_F(ControlsTest, keysSelectAndReplace) {
    namespace Key = platform::Key;
    // Names for the second and third field of a KeyEvent, so that a case reads as what is held
    // down; !shift is there to reach the third.
    constexpr bool shift = true, control = true;
    // The final stroke replaces what is selected and otherwise just marks the caret. Shift and two
    // lefts select the last two letters, hence "one t|"; a right without shift then drops the
    // selection and goes to its right end, instead of one letter on from the caret. Flags and
    // families consist of several code points, but one key has to pass or erase them whole.
    const struct Case {
        const char* what;
        const char* before;
        std::vector<platform::KeyEvent> keys;
        const char* after;  // with a stroke typed at last
    } cases[] = {
        {"everything", "one two", {{'A', !shift, control}}, "|"},
        {"two letters", "one two", {{Key::left, shift}, {Key::left, shift}}, "one t|"},
        {"back from there", "one two", {{Key::left, shift}, {Key::left, shift}, {Key::right}}, "one two|"},
        {"a line", "one two", {{Key::home, shift}, {Key::remove}}, "|"},
        {"a word", "one two", {{Key::left, shift, control}}, "one |"},
        {"erasing a word", "one two ", {{Key::backspace, !shift, control}}, "one |"},
        {"over a word", "one two", {{Key::home}, {Key::right, !shift, control}}, "one| two"},
        {"a flag is one letter", "a🇩🇪", {{Key::backspace}}, "a|"},
        {"so is a family", "a👨‍👩‍👧b", {{Key::left}, {Key::left}}, "a|👨‍👩‍👧b"},
        {"cut and put in front",
         "one two",
         {{Key::left, shift, control}, {'X', !shift, control}, {Key::home}, {'V', !shift, control}},
         "two|one "},
        {"Hebrew goes on to the left", "אבג", {{Key::home}, {Key::left}}, "א|בג"},
    };
    platform::theStage().open({.offscreen = true});
    for (const Case& c : cases) {
        const auto input = show<TextInput>();
        input->setText(c.before);
        input->setFocus();
        for (platform::KeyEvent key : c.keys) platform::theStage().keyDown.dispatch(key);
        platform::theStage().textInput.dispatch("|");
        EXPECT_EQ(input->text(), c.after) << c.what;
        input->clearFocus();
    }
    // The platform's stage is shared with the other tests, so this one closes what it opened.
    platform::theStage().close();
}

TEST_F(ControlsTest, aLongTextStaysUnderTheFingerThatPutsTheCaretThere) {
    for (const bool isMultiline : {false, true}) {
        const auto input = show<TextInput>(isMultiline);
        input->setWidth(150);
        input->setHeight(80);
        std::string text;
        // 78 letters in one line are wider than the field, and 26 lines are higher, so both kinds
        // have to scroll.
        for (char letter = 'a'; letter <= 'z'; ++letter)
            text += std::string(3, letter) + (isMultiline ? "\n" : "");
        input->setText(text);
        input->setFocus();
        for (const char* stroke : {"1", "2"}) {
            pass(16);
            velum.touch(1, TouchPhase::began, {60, 30});
            velum.touch(1, TouchPhase::ended, {60, 30});
            pass(16);
            platform::theStage().textInput.dispatch(stroke);
        }
        // The second tap at the same spot must put the caret next to the first stroke, on either
        // side of it. If the text had slipped in the meantime, letters would stand between 1 and
        // 2.
        EXPECT_THAT(input->text(), testing::AnyOf(testing::HasSubstr("12"), testing::HasSubstr("21")));
        input->removeFromParent(true);
    }
}

TEST_F(ControlsTest, tabGoesFromFieldToFieldThatCanBeTapped) {
    std::shared_ptr<TextInput> fields[5];
    for (int i = 0; i < 5; ++i) {
        fields[i] = show<TextInput>();
        fields[i]->setY(60.0 * i);
    }
    fields[2]->setEnabled(false);
    fields[4]->setX(-1000);  // in a closed drawer
    // Gives the index of the field that has the focus after the key, or 5 if none has it.
    const auto focusAfterTab = [&](bool backwards) {
        platform::KeyEvent tab{platform::Key::tab, backwards};
        platform::theStage().keyDown.dispatch(tab);
        return std::ranges::find_if(fields, [](const auto& field) { return field->hasFocus(); }) - fields;
    };
    // With no focus yet, it begins at the first field. Then 2 is skipped as disabled and 4 as out
    // of reach, which leaves the round 0, 1, 3 and back to 0.
    TextInput::focusNext(velum.stage());
    EXPECT_TRUE(fields[0]->hasFocus());
    EXPECT_EQ(focusAfterTab(false), 1);
    EXPECT_EQ(focusAfterTab(false), 3);
    EXPECT_EQ(focusAfterTab(false), 0);
    EXPECT_EQ(focusAfterTab(true), 3);
    // Now no field can be tapped, so there is nowhere to go and the focus stays at 3.
    stage().setTouchable(false);  // as while the scene is dragged
    EXPECT_EQ(focusAfterTab(false), 3);
}

TEST_F(ControlsTest, aToggleGroupSelectsOneOrNone) {
    ToggleGroup group;
    std::shared_ptr<Button> buttons[3];
    for (auto& button : buttons) {
        button = show<Button>();
        button->skins().byDefault(std::make_shared<Quad>(10, 10));
        // The count before adding gives 0, 20 and 40, so the buttons do not overlap and a tap hits
        // the one it means.
        button->setX(20.0 * group.count());
        group.add(button);
    }
    int changes = 0;
    group.changed.add([&] { ++changes; });
    velum.tap(*buttons[1]);
    EXPECT_EQ(group.selectedIndex(), 1);
    velum.tap(*buttons[2]);
    EXPECT_FALSE(buttons[1]->isSelected());
    velum.tap(*buttons[2]);
    EXPECT_EQ(group.selectedIndex(), ToggleGroup::none);
    // There is no button 7, and nothing is selected already, so this is no change. The three
    // counted are the two selections and the second tap on the last button, which took its
    // selection back.
    group.setSelectedIndex(7);
    EXPECT_EQ(changes, 3);
    group.setSelectedIndex(1);
    // The selected button moves from index 1 to 0 without a signal. Selecting it was the fourth
    // change, and its own removal is the fifth.
    group.remove(*buttons[0]);
    EXPECT_EQ(group.selectedIndex(), 0);
    group.remove(*buttons[1]);
    EXPECT_EQ(changes, 5) << "the selected one was taken away";
}

TEST_F(ControlsTest, aProgressBarCutsItsFill) {
    auto bar = show<ProgressBar>();
    auto fill = std::make_shared<Quad>(100, 10);
    bar->setFillSkin(fill);
    bar->setWidth(102);
    bar->setHeight(12);
    bar->setPadding(1);
    bar->setRange(0, 200);
    bar->setValue(50);
    bar->validate();
    // The padding leaves 102 - 2 = 100 px for the fill, and 50 of 200 is a quarter of them.
    EXPECT_EQ(fill->clipRect()->width, 25);
    // From 50 to 50 the share would be a division by zero; the bar has to come out empty instead.
    bar->setRange(50, 50);
    bar->validate();
    EXPECT_EQ(fill->clipRect()->width, 0) << "an empty range";
}

TEST_F(ControlsTest, aLayoutThatFailsHoldsUpNoOtherAndIsTriedAgainAfterAChange) {
    struct Fragile : Control {
        int tries = 0;
        Size layOut() override {
            // Fails on the first try and works from the second on, so tries also tells whether the
            // layout was attempted again without a reason.
            if (++tries == 1) throw Error("a slip on purpose");
            return {30, 40};
        }
    };
    const auto fragile = show<Fragile>();
    const auto behind = show<Label>("here");
    bool isComplete = false;
    behind->creationComplete.add([&] { isComplete = true; });
    pass(16);
    EXPECT_TRUE(isComplete);
    // Another frame without a change must not repeat the failed layout, or it would fail anew in
    // each frame. After invalidate, asking for the width is enough to lay out, without a step.
    pass(16);
    EXPECT_EQ(fragile->tries, 1);
    fragile->invalidate();
    EXPECT_EQ(fragile->width(), 30);
}

TEST(Controls, areLaidOutInTheNextRunWhateverTheLastOneLeftUndone) {
    struct Counted : Control {
        Size layOut() override { return ++times, Size{}; }
        int times = 0;
    };
    // This Velum is gone at the end of the statement, while its control still waits for a layout.
    // Nothing of that may keep the next Velum from laying out its own control, and just once.
    Velum().stage().add<Counted>();
    Velum next;
    const auto control = next.stage().add<Counted>();
    next.step();
    EXPECT_EQ(control->times, 1);
}

TEST(ListLayout, placesTiles) {
    const std::vector<Size> sizes(5, Size{40, 30});
    struct Case {
        const char* what;
        ListLayout layout;
        Size room;
        Rect last;
        Size whole;
    };
    // Leaves a direction of the room without a limit.
    const double none = unset;
    // The last is the fifth tile of 40 x 30. In the first case 140 less the padding is 130, which
    // holds 3 * 40 + 2 * 5, so it is the second in the second line: x = 5 + 45, y = 5 + 35. With
    // two a column it opens the third: x = 2 * 45. In the row it starts at 4 * 40 and is centred
    // by (50 - 30) / 2. The column, which is the default kind, puts it at 15 + 4 * (30 + 10) =
    // 175.
    const Case cases[] = {
        {"as many as fit",
         {.kind = ListLayout::Kind::tiledRows, .gap = 5, .padding = 5},
         {140, none},
         {50, 40, 40, 30},
         {140, 75}},
        {"two a column",
         {.kind = ListLayout::Kind::tiledColumns, .gap = 5, .perLine = 2},
         {none, 100},
         {90, 0, 40, 30},
         {130, 65}},
        {"a row in the middle",
         {.kind = ListLayout::Kind::row, .align = ListLayout::Align::middle},
         {300, 50},
         {160, 10, 40, 30},
         {200, 50}},
        {"a column with room on top",
         {.gap = 10, .paddingTop = 15},
         {100, none},
         {0, 175, 40, 30},
         {40, 205}},
    };
    for (const Case& c : cases) {
        std::vector<Rect> places;
        const Size whole = c.layout.place(sizes, c.room, places);
        EXPECT_EQ(places.back(), c.last) << c.what;
        EXPECT_EQ(whole, c.whole) << c.what;
    }
}
