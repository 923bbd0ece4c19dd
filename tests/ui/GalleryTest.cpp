/*
 * Builds pages of interface parts, windows, prompts and layers, writes each page to a picture, and
 * checks that nothing on a sheet reaches past its edge or has its text cut off. The fixture
 * inherits a running interface; a test fills the sheet, mostly through row, then calls save, which
 * lets time pass, takes the picture and measures the sheet. Tests that put things straight onto
 * the stage or into the root's layers never make a sheet, so for them save only takes the picture.
 * Each test runs once per screen size.
 */
#include "services/AssetRepository.h"
#include "state/UserInfo.h"
#include "ui/InfoRows.h"
#include "ui/Interface.h"
#include "ui/Slots.h"
#include "ui/UIComponentFactory.h"
#include "ui/UIParticleAnimationFactory.h"

using namespace UIComponentFactory;

namespace {

// The first is exactly 4:3 (852 / 639), the second nearly 16:9 (1136 / 640 = 1.775), so pages are
// tried on a narrow and on a wide stage.
constexpr Pilot::Options screens[] = {{852, 639}, {1136, 640}};

// Pictures of every part and every layer, to be looked at. What a picture shows is also there to be tapped
// and measured: nothing on a page may reach beyond it.
class Gallery : public testing::TestWithParam<Pilot::Options>, protected Interface {
protected:
    Gallery() : Interface(GetParam()) { stage().setColor(0x54704A); }

    // A sheet for parts, in the middle of the stage.
    static constexpr double width = 800, height = 600, margin = 40;
    // Made on the first call and kept. The spare room of the stage is halved on both axes to
    // centre it; parts then use the sheet's own coordinates, 0 to 800 and 0 to 600, whatever the
    // screen.
    MPSprite& sheet() {
        if (sheet_) return *sheet_;
        sheet_ = stage().add<MPSprite>();
        sheet_->add<WindowBackground>(width, height, height - 26, 12);
        sheet_->setPosition((stage().stageWidth() - width) / 2, (stage().stageHeight() - height) / 2);
        return *sheet_;
    }
    // Puts things into a row, from a place to the right.
    template <class Make>
    void row(double y, int count, const Make& make, double x = margin, double gap = 20) {
        // make gets the index and returns the finished part; the next x follows from the width
        // that part reports now. Four parts 165 wide, from 40 with gaps of 20, stand at 40, 225,
        // 410 and 595, and the last ends at 760, just the margin away from the edge.
        for (int i = 0; i < count; ++i) {
            const std::shared_ptr<velum::DisplayObject> part = make(i);
            // The createAndAdd functions and sheet().add have already put their part on the sheet;
            // parts made loose still need adding.
            if (part->parent() != &sheet()) sheet().addChild(part);
            part->setPosition(x, y);
            x += part->width() + gap;
        }
    }
    void save(const std::string& name, double seconds = 0.1) {
        // Waiting layouts are drawn and the stage is rendered in the frame handler of Interface,
        // so time must pass before the picture is taken and the parts are measured.
        pilot.play(seconds);
        // Ends in the screen's width, as in buttons-852 and buttons-1136; without it both screens
        // would write under the same name.
        pilot.save(name + "-" + std::to_string(GetParam().width));
        if (!sheet_) return;
        // Only direct children are measured, each by its whole bounds, so whatever sticks out of a
        // part counts too. The background is a child as well and has to fit like the rest.
        for (const auto& part : sheet_->children()) {
            const Rect area = part->bounds();
            EXPECT_TRUE(area.x >= 0 && area.y >= 0 && area.right() <= width && area.bottom() <= height)
                << part->name() << part->shownText() << " at " << area.x << ", " << area.y;
        }
        // Used as a walk, not as a search: the answer is false for each part, so nothing matches
        // and texts nested inside parts are reached. A text is measured in its own coordinates, so
        // scaling further up does not matter, and it may be one unit wider than its box before it
        // counts as cut off.
        sheet_->find([](velum::DisplayObject& part) {
            if (const auto* text = dynamic_cast<velum::TextRenderer*>(&part)) {
                EXPECT_LE(text->textWidth(), text->bounds(text).width + 1) << text->text() << " is cut off";
            }
            return false;
        });
    }

private:
    // Null until sheet is first called. gtest makes a new fixture for each test, so no page holds
    // the parts of another.
    std::shared_ptr<MPSprite> sheet_;
};

// Needs a constructor without arguments, because the list is given only the type.
struct Row : MPItemRenderer {
    Row() : MPItemRenderer(true) {
        setWidth(150);
        setHeight(60);
    }
};
// The constructor sets only the width; the height of 216 comes from layOut. On the rows page two
// cards start at y 350 and so end at 566, inside the sheet's 600.
struct Card : BaseItemRenderer {
    explicit Card(bool isEnabled) {
        setWidth(170);
        initBackground();
        toggleBackground(isEnabled);
    }
    Size layOut() override { return {170, 216}; }
};
// Fixes both measures itself. At y 215 its 120 end at 335, which leaves 15 free above the cards at
// 350.
struct Framed : BaseFrameRenderer {
    explicit Framed(bool isEnabled) {
        setWidth(170);
        setHeight(120);
        initBackground();
        toggleBackground(isEnabled);
    }
};

// Declared ahead because the params take the window type as a template argument, while its class
// is defined after them.
class TabbedExample;
struct TabbedExampleParams : WindowParamsOf<TabbedExample, TabbedExampleParams> {
    // The panels and tab buttons are placed by hand for this size, so the numbers have to change
    // together.
    TabbedExampleParams() : WindowParamsOf(620, 420) {}
};
class TabbedExample : public ButtonTabbedWindow {
public:
    using ButtonTabbedWindow::ButtonTabbedWindow;

protected:
    // The base sets up its layout first, then the tabs are added, and only then can tab 0 be
    // activated. Each panel starts at x 25 and its frame is 570 wide, so it ends at 595 and leaves
    // 25 of the 620 free on the right, as on the left.
    void initLayout() override {
        ButtonTabbedWindow::initLayout();
        setHeader("A window with tabs");
        for (const char* name : {"Reports", "News"}) {
            const auto panel = std::make_shared<MPSprite>();
            panel->add<FrameView>(570, 220, "What happened");
            addTab(*this, name, panel, {25, 155}, 150, &getTextFormat(22, velum::TextAlign::center));
        }
        activateTab(0);
        validateLayout();
    }
    // Runs the base's drawLayout first, so that the places given here are the ones that stay.
    // Buttons 150 wide stand 160 apart, at 25 and 185, which leaves a gap of 10. The 2 has to
    // match the number of names in initLayout.
    void drawLayout() override {
        ButtonTabbedWindow::drawLayout();
        for (std::size_t i = 0; i < 2; ++i) tabButton(i).setPosition(25 + 160.0 * static_cast<double>(i), 85);
    }
};

class FullScreenExample;
// Gives no size, unlike the params of the tabbed window.
struct FullScreenExampleParams : FullScreenWindowParamsOf<FullScreenExample, FullScreenExampleParams> {};
class FullScreenExample : public FullScreenWithResourcesWindow {
public:
    using FullScreenWithResourcesWindow::FullScreenWithResourcesWindow;

protected:
    void initLayout() override {
        FullScreenWithResourcesWindow::initLayout();
        setHeader("As large as the stage allows, with a header that goes on");
        validateLayout();
    }
};

}  // namespace

// Names the runs by width, as in Screens/Gallery.buttons/852. gtest demands unique names, so two
// screens of equal width cannot both stand in the list.
INSTANTIATE_TEST_SUITE_P(Screens, Gallery, testing::ValuesIn(screens),
                         [](const auto& screen) { return std::to_string(screen.param.width); });

TEST_P(Gallery, buttons) {
    const std::uint32_t colors[] = {Colors::green, Colors::red, Colors::blue, 0xF975F0};
    const std::string words[] = {"Attack", "Retreat", "120", "A rather long label"};
    // Index 2 pairs a short number with an icon, while index 3 puts a long label into the same
    // 165, where save checks that it is not cut off.
    row(40, 4, [&](int i) {
        return createButton<LargeButton>(
            {.width = 165, .color = colors[i], .label = words[i], .iconAssetId = i == 2 ? "MFDiamond" : ""});
    });
    row(125, 4, [&](int i) {
        return createButton<MediumButton>(
            {.width = 165, .color = colors[i], .label = words[i], .iconAssetId = i == 2 ? "SpeedUp" : ""});
    });
    // Index 1 is chosen and index 2 is switched off; the two at either end are left alone and show
    // the usual look to compare with.
    row(190, 4, [&](int i) {
        auto button = createButton<LargeButton>({.width = 165,
                                                 .color = Colors::green,
                                                 .label = i == 1   ? "Chosen"
                                                          : i == 2 ? "Off"
                                                                   : "On"},
                                                true);
        if (i == 1) button->setSelected(true);
        if (i == 2) button->setEnabled(false);
        return button;
    });
    // Indices 0 to 2 are ability slots, 3 and 4 hero abilities. Index 1 is selected, and 2 and 4
    // are disabled, so both kinds are seen enabled and disabled. The return type is spelled out
    // because the lambda makes two kinds of button.
    row(275, 5, [&](int i) -> std::shared_ptr<velum::DisplayObject> {
        // The tag argument carries the button type: T is deduced from std::type_identity<T>, which
        // spares the caller the form make.template operator()<T>().
        const auto make = [&]<class T>(std::type_identity<T>) {
            auto button = createButton<T>({.width = 111, .color = i < 3 ? 0xFFFFFFu : 0x9BE34Au}, true);
            const auto picture = getDisplayObject("Troop101Portrait");
            // Brings the portrait to a height of 98 whatever the size of its picture, with the
            // width in proportion: one 196 high gets the scale 0.5.
            picture->setScale(98 / picture->height());
            button->icons().byDefault(picture);
            button->setIconPlace(velum::Button::IconPlace::centred);
            button->setSelected(i == 1);
            button->setEnabled(i != 2 && i != 4);
            return button;
        };
        // The cast gives both branches of the conditional one type, the one the lambda returns.
        return i < 3 ? std::shared_ptr<velum::DisplayObject>(make(std::type_identity<AbilitySlotButton>()))
                     : make(std::type_identity<HeroAbilityButton>());
    });
    // Even indices are selected and odd ones are not, while the first two use the tab skin and the
    // last two the subTab skin, so each skin is seen in both states.
    row(415, 4, [&](int i) {
        auto button =
            createAndAddTabButton(sheet(), 150, i < 2 ? ButtonSkins::tab : ButtonSkins::subTab,
                                  i % 2 ? "News" : "Reports", &getTextFormat(22, velum::TextAlign::center));
        button->setSelected(i % 2 == 0);
        return button;
    });
    // Seven small controls share this row: two rigid buttons, two switches (the first on, the
    // second off), a mainframe button and two stat buttons. row spaces them by their own widths,
    // so they need not be equally wide.
    row(495, 7, [&](int i) -> std::shared_ptr<velum::DisplayObject> {
        const std::string ids[] = {"WindowCloseButton", "InfoButton"};
        if (i < 2) return std::make_shared<MPRigidButton>(ids[i], ids[i]);
        if (i < 4) {
            auto toggle = createAndAddToggleSwitch(sheet());
            toggle->setSelected(i == 2);
            return toggle;
        }
        if (i == 4) return createAndAddMainframeButton(sheet(), {"MFSmallGrayButtonBg", "MFSettings"});
        const bool speed = i == 5;
        return createButton<StatButton>({.width = 46,
                                         .color = speed ? 0xF975F0u : 0x97D637u,
                                         .iconAssetId = speed ? "SpeedUp" : "UpgradeWhite"});
    });
    save("buttons");
}

TEST_P(Gallery, barsAndSlots) {
    const MPTextFormat &centred = getTextFormat(20, velum::TextAlign::center),
                       &small = getTextFormat(14, velum::TextAlign::center);
    // Runs down the left column: place moves it on by 62, so the four bars stand at 40, 102, 164
    // and 226. The other parts start at x 420 or further right, in rows of their own.
    double y = margin;
    const auto place = [&]<class T>(std::type_identity<T>, const std::string& text,
                                    const ProgressLook& look) {
        const auto bar = createAndAddProgressBarWithLabel<T>(sheet(), look);
        bar->setPosition(margin, y);
        bar->label().setText(text);
        // The back bar goes 15 further than the front one, so the stretch between 45 and 60 shows
        // it alone.
        bar->progressBar().setValue(45);
        bar->backProgressBar().setValue(60);
        bar->validateLayout();
        y += 62;
    };
    place(std::type_identity<MPProgressBarWithLabel>(), "45 of 100",
          {.width = 300, .height = 30, .format = &centred});
    place(std::type_identity<MainframeProgressBar>(), "12 500",
          {.width = 180, .height = 34, .format = &getTextFormat(20)});
    place(std::type_identity<MainframeProgressBar>(), "12 500",
          {.width = 180, .height = 34, .format = &centred, .fillColor = 0xB571EE, .backFillColor = 0xE2C4FF});
    place(std::type_identity<OverlayProgressBar>(), "1m 20s", {.width = 120, .height = 20, .format = &small});
    // A row of one, used just for its placing. Both bars stand at 40 here, so the back one has
    // nothing to show beyond the front.
    row(
        margin, 1,
        [&](int) {
            const auto war = createAndAddProgressBarWithLabel<InteractableMainframeProgressBar>(
                sheet(), {.width = 106, .height = 107});
            war->progressBar().setValue(40);
            war->backProgressBar().setValue(40);
            return war;
        },
        420);
    // Progress grows with the index: 0.3, 0.6 and 0.9. The last badge also gets a level of three
    // digits, 104, against 7 for the others.
    row(
        180, 3,
        [&](int i) {
            auto badge = sheet().add<LevelProgressBar>();
            badge->updateWithHero(i ? "Hero1Profile" : "Hero6Profile");
            badge->updateWithLevel(i == 2 ? 104 : 7);
            badge->updateWithXp(0.3 + 0.3 * i);
            return badge;
        },
        420);
    row(
        330, 4,
        [&](int i) {
            const char* pictures[] = {"Troop103Portrait", "Spell202Portrait", "Spell204Portrait",
                                      "Troop101Portrait"};
            const std::uint32_t colors[] = {0x869383, 0xBAE42A, 0x5094EC, 0x869383};
            auto slot = sheet().add<GenericSlotView>(70, colors[i]);
            slot->updateWithVisual(pictures[i]);
            return slot;
        },
        420);
    // Comes after the slots so that the markers lie over them: they start 12 above the slots and
    // 55 into the first one. A marker 27 wide with the gap of 63 gives a step of 90, the same as
    // slots 70 wide with gaps of 20. The counts have one, two and three digits.
    row(
        318, 3,
        [&](int i) {
            auto marker = sheet().add<MarkerView>();
            marker->updateCount(i == 0 ? 3 : i == 1 ? 12 : 120);
            return marker;
        },
        420 + 55, 63);
    save("bars", 3);
}

TEST_P(Gallery, rowsListsAndInputs) {
    // Each row tries another case: a value that rises, one that stays, a negative one that falls
    // further, and one with a fraction.
    const Comparison values[] = {{100, 120, 200}, {5, 5, 5}, {-10, -15, -30}, {1250.5, 1400, 3000}};
    const char* names[] = {"Health", "Range", "Attack period", "A property with a name"};
    const char* icons[] = {"Health", "Range", "Speed", "ResourceCapacity"};
    for (int i = 0; i < 4; ++i) {
        const auto bar = sheet().add<ProgressSpecificInfoView>(
            ProgressSpecificInfoView::Look{.name = names[i], .iconAssetId = icons[i]}, values[i]);
        bar->setPosition(margin - 10, margin + 40 * i);
    }
    // Added before its lines, which are children of the sheet and not of the frame, so that they
    // are drawn over it. The frame spans x 470 to 760; the lines, 270 wide from 480, end at 750
    // and keep 10 free on either side.
    auto frame = sheet().add<FrameView>(290, 150, "Now and later");
    frame->setPosition(width - margin - 290, margin);
    for (int i = 0; i < 3; ++i) {
        // The values are 0.125, 25.125 and 50.125, so decimals have to find room; the middle line
        // alone gets false for its flag.
        const auto line =
            sheet().add<LabelSpecificInfoView>(names[i], icons[i], 270, 25 * i + 0.125, i != 1, 100);
        line->setPosition(width - margin - 280, margin + 20 + 41 * i);
    }
    const auto text = createAndAddTextInput(sheet(), 220);
    text->setDefaultText("Your name");
    text->setPosition(margin, 215);
    const auto area =
        createAndAddTextArea(sheet(), 220, 110, getTextFormat(18, velum::TextAlign::left, Colors::label));
    area->setText("A letter to those who\nkeep the city running.");
    area->setPosition(margin, 290);
    row(
        215, 2, [&](int i) { return std::make_shared<Framed>(i == 0); }, 300);
    row(
        350, 2, [&](int i) { return std::make_shared<Card>(i == 0); }, 300);
    const auto list = sheet().addChild(createList(Direction::vertical, 100, 140));
    list->setRenderer<Row>();
    // Five default-made items, each shown by a row 60 high, need 300, more than either measure
    // given to the list, so they cannot all be in view at once.
    list->setDataProvider(
        std::make_shared<velum::ListCollection>(std::vector<velum::ListCollection::Item>(5)));
    list->setPosition(margin, 420);
    createAndAddSeparator(sheet(), 140, 4)->setPosition(margin + 130, 420);
    save("rows");
}

TEST_P(Gallery, windows) {
    // Mapped before the windows are shown, since mediators are told of a view at the moment it
    // comes onto the stage.
    mediators().map<ButtonTabbedWindowMediator<TabbedExample>>();
    mediators().map<GenericWindowMediator<FullScreenExample>>();
    // Set before the window with resources opens, so that the amount is there when it first
    // appears.
    context.get<UserInfo>().gemAmount = 500;
    showWindow<FullScreenExampleParams>(bus());
    // Shown second so that it lies on top, which both the tap and the cast below rely on.
    showWindow<TabbedExampleParams>(bus());
    save("windows", 0.5);
    pilot.tap("News");
    // A cast to a reference throws std::bad_cast if another window is on top, so the test fails
    // instead of reading the wrong one. Tabs count from 0, which makes News 1.
    EXPECT_EQ(dynamic_cast<TabbedExample&>(*root->windowLayer().topWindow()).activeTab(), 1u);
}

// In a language that needs more room.
const std::string sentence =
    "Deine Bauarbeiter sind noch mit der Truppenausbildungsstätte beschäftigt, und es fehlen 999 999 999 "
    "Gold.";

TEST_P(Gallery, prompts) {
    // Closes everything once the picture is taken, so that the next prompt does not come up over
    // the last one.
    const auto show = [&](const std::shared_ptr<const WindowParams>& prompt, const std::string& name) {
        bus().dispatch(WindowEvent::SHOW, {prompt});
        save(name, 0.5);
        bus().dispatch(WindowCloseEvent::CLOSE_ALL);
    };
    show(leaveGamePrompt(), "prompt");
    const auto ask = [](const std::string& question, int gems) { return gemPrompt(question, gems, {}); };
    show(ask("You lack 1200 gold, and your builder is busy. Settle both for gems and begin at once?", 64),
         "prompt-gems");
    // Joins the long sentence to a further question and adds a price of nine digits, so that both
    // the text and the price are tried at length.
    show(ask(sentence + " Sollen sie sofort fertig werden und gleich damit beginnen?", 999'999'999),
         "prompt-long");
}

TEST_P(Gallery, tooltips) {
    using Arrow = BaseTooltip::Arrow;
    for (const Arrow arrow : {Arrow::left, Arrow::right, Arrow::top, Arrow::bottom}) {
        const auto tooltip =
            std::make_shared<BaseTooltip>(BaseTooltip::Look{.width = 250, .height = 100, .arrow = arrow});
        // Only the tooltip with its arrow at the top gets a third text, so the picture shows the
        // box with and without one.
        tooltip->setText("Level 7", "Every finished building work brings experience.",
                         arrow == Arrow::top ? "120 of 400 experience" : "");
        const int i = static_cast<int>(arrow);
        // i % 2 picks the column and i / 2 the row: an arrow with the value 3 goes to 80 + 400 =
        // 480 and 120 + 260 = 380.
        tooltip->setPosition(80 + i % 2 * 400, 120 + i / 2 * 260);
        stage().addChild(tooltip);
    }
    save("tooltips");
}

// The layers belong to one root and stay between pictures, so each step but the last clears away
// what it showed, by hiding it or by letting time pass, before the next begins.
TEST_P(Gallery, layers) {
    bus().dispatch(UINotificationEvent::SHOW_WARNING, {"You do not have enough gems"});
    bus().dispatch(UINotificationEvent::SHOW_INFO, {"Your Gold Mine is finished"});
    save("notices", 0.5);
    pilot.play(3);
    bus().dispatch(UINotificationEvent::SHOW_WARNING, {sentence});
    bus().dispatch(UINotificationEvent::SHOW_INFO, {sentence});
    save("notices-long", 0.5);
    pilot.play(3);

    root->tutorialLayer().poseLayer().show(
        {}, "There you are, commander! I'm Brida. Raiders have made camp right beside our city.");
    save("tutorial", 2);
    root->tutorialLayer().poseLayer().setVisible(false);

    // Index 0 puts the button beneath the root, so the mask and its arrow are drawn over it.
    const auto button =
        stage().addChildAt(createButton({.width = 200, .color = Colors::green, .label = "Build"}), 0);
    button->setPosition(300, 300);
    const TutorialMaskLayer::Arrow arrow;
    root->tutorialLayer().maskLayer().update(button, &arrow, true);
    save("arrow", 0.3);
    // Empties the mask before its button is removed, so that the layer is not left with a target
    // that is off the stage.
    root->tutorialLayer().maskLayer().update({}, nullptr, false);
    button->removeFromParent();

    root->loadingLayer().show();
    save("loading", 1);
    root->loadingLayer().hide();
    pilot.play(1);

    root->battleTransitionLayer().show("To battle!", true,
                                       "Towers aim at whoever draws the most fire. Send Grunts first.");
    save("curtain", 2);
    root->battleTransitionLayer().hide();
    pilot.play(2);

    // Spans the stage and is the first child of sky, so sparks launched later are drawn over it.
    const auto night = createQuad(stage().stageWidth(), stage().stageHeight(), 0x101828);
    const auto sky = std::make_shared<MPSprite>();
    sky->addChild(night);
    // sky joins the root ahead of the effects, so they start on a sprite that is already on the
    // stage.
    root->celebrate(RootScreen::Celebration::titleUnlocked, sky);
    UIParticleAnimationFactory::createSparkles(*sky, 1, 200, 300);
    // Spread out to x 350, 520 and 690 and y 180, 240 and 300, each in its own colour, so they can
    // be told apart.
    for (int i = 0; i < 3; ++i)
        UIParticleAnimationFactory::createFirework(*sky, 1,
                                                   i == 0   ? 0xFFFFC93F
                                                   : i == 1 ? 0xFF4DB6F2
                                                            : 0xFFF975F0,
                                                   350 + 170 * i, 180 + 60 * i);
    save("sparkles", 0.3);
    // Nothing is launched in between: the same effects are pictured again 0.3 + 0.9 = 1.2 seconds
    // after their start.
    save("fireworks", 0.9);
}

// The longest things that a language or a rich player may put into each part.
TEST_P(Gallery, longTexts) {
    const std::string turkish = "Şehir surlarını güçlendir", german = "Truppenausbildungsstätte",
                      number = "999 999 999";
    const MPTextFormat &centred = getTextFormat(20, velum::TextAlign::center), &plain = getTextFormat(20);
    // The nine digits come once without and once with spaces, both beside an icon that takes room
    // from the label; the two words have no icon.
    row(40, 4, [&](int i) {
        const std::string words[] = {turkish, german, "999999999", number};
        return createButton<LargeButton>({.width = 165,
                                          .color = Colors::green,
                                          .label = words[i],
                                          .iconAssetId = i >= 2 ? "MFDiamond" : ""});
    });
    row(115, 4, [&](int i) {
        const std::string words[] = {turkish, german, "999999999", number};
        return createButton<MediumButton>({.width = 165,
                                           .color = Colors::green,
                                           .label = words[i],
                                           .iconAssetId = i >= 2 ? "SpeedUp" : ""});
    });
    // Unlike in barsAndSlots, y stays put and x is passed in: bars 165, 140, 140 and 120 wide,
    // from 40, 225, 385 and 545, stand 20 apart and end at 665, just before the badge at 675.
    double y = 170;
    const auto place = [&]<class T>(std::type_identity<T>, const std::string& text, const ProgressLook& look,
                                    double x = margin) {
        const auto bar = createAndAddProgressBarWithLabel<T>(sheet(), look);
        bar->setPosition(x, y);
        bar->label().setText(text);
        bar->validateLayout();
    };
    place(std::type_identity<MPProgressBarWithLabel>(), turkish,
          {.width = 165, .height = 30, .format = &centred});
    place(std::type_identity<MainframeProgressBar>(), number, {.width = 140, .height = 34, .format = &plain},
          225);
    place(std::type_identity<MainframeProgressBar>(), number,
          {.width = 140, .height = 34, .format = &centred}, 385);
    place(std::type_identity<OverlayProgressBar>(), "364d 23h 59m 59s",
          {.width = 120, .height = 20, .format = &getTextFormat(14, velum::TextAlign::center)}, 545);
    auto badge = sheet().add<LevelProgressBar>();
    badge->updateWithLevel(1000);
    badge->updateWithXp(0.6);
    badge->setPosition(675, 170);
    for (int i = 0; i < 3; ++i) {
        // The point in 1'999'999'998. makes the whole choice a double. As an int that depends on i
        // it would need a narrowing conversion, which braces refuse.
        const auto bar = sheet().add<ProgressSpecificInfoView>(
            ProgressSpecificInfoView::Look{.name = i ? turkish : german, .iconAssetId = "Health"},
            Comparison{999'999'999, i == 2 ? 1'999'999'998. : 999'999'999, 1.999e9});
        bar->setPosition(margin - 10, 225 + 40 * i);
    }
    // Continues the column of the bars above, which stand at 225, 265 and 305.
    const auto shortRow = sheet().add<ShortLabelSpecificInfoView>(german, "Health", 999'999'999, 200);
    shortRow->setPosition(margin - 10, 345);
    const auto line = sheet().add<LabelSpecificInfoView>(turkish, "Health", 290, 999'999'999, true, 100);
    line->setPosition(470, 270);
    auto frame = sheet().add<FrameView>(290, 60, turkish);
    frame->setPosition(470, 320);
    row(390, 3, [&](int i) {
        auto button =
            createAndAddTabButton(sheet(), 150, i < 2 ? ButtonSkins::tab : ButtonSkins::subTab,
                                  i % 2 ? german : turkish, &getTextFormat(22, velum::TextAlign::center));
        button->setSelected(true);
        return button;
    });
    const auto text = createAndAddTextInput(sheet(), 220);
    text->setText(turkish);
    text->setPosition(margin, 450);
    const auto marker = sheet().add<MarkerView>();
    marker->updateCount(999'999'999);
    marker->setPosition(730, 385);
    const auto resources = sheet().add<ResourcesPanel>();
    resources->updateWithResourceInfo(999'999'999, 999'999'999);
    resources->setPosition(300, 460);
    // Goes onto the sheet, unlike those on the tooltips page, so save measures it: 250 by 100 from
    // 510, 430 ends at 760 and 530.
    const auto tooltip = std::make_shared<BaseTooltip>(BaseTooltip::Look{.width = 250, .height = 100});
    tooltip->setText(german + " " + number, turkish, number + " / " + number);
    tooltip->setPosition(510, 430);
    sheet().addChild(tooltip);
    save("long-texts", 3);
}
