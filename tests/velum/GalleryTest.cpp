/*
 * Fills one page with buttons, switches, bars, text fields, filters, tweens and a long list, plays
 * on it by tap and drag, and saves the result as a picture. The fixture hands Pilot a callback
 * that creates the interface, draws it in each turn of the loop, waits for the textures and puts
 * the theme in force. The panels come after that, since they look up textures by name and the
 * switches take skins from the theme. The checks cover the list's selection, its reuse of rows and
 * its scrolling; the rest is left to the eye.
 */
#include <gtest/gtest.h>

#include <cmath>
#include <numbers>

#include "pilot/Pilot.h"
#include "platform/Files.h"
#include "platform/Loop.h"
#include "velum/AssetManager.h"
#include "velum/ColorMatrixFilter.h"
#include "velum/Frames.h"
#include "velum/Image.h"
#include "velum/Quad.h"
#include "velum/TextRenderer.h"
#include "velum/controls/Button.h"
#include "velum/controls/List.h"
#include "velum/controls/ProgressBar.h"
#include "velum/controls/ScrollContainer.h"
#include "velum/controls/SlicedImage.h"
#include "velum/controls/TextInput.h"
#include "velum/controls/Theme.h"
#include "velum/controls/ToggleSwitch.h"

using namespace velum;

namespace {

// Stage and viewport both get this size, so a unit is a pixel, and the panels' fixed places leave
// a margin of 20: the list's panel ends at 1108 + 472 = 1580.
constexpr int width = 1600, height = 900;
constexpr std::uint32_t white = 0xFFFFFF, ink = 0x4A2A16, green = 0x86C232, gold = 0xFFB52E, grey = 0xA8A29A,
                        blue = 0x3FA7E0;
const TextFilter darkGlow{.color = 0x2A1A10, .blur = 3};

// The list holds its items as ListItem; a row gets the number back through dataAs<City>().
struct City : ListItem {
    explicit City(int n) : number(n) {}
    int number;
};

// All that velum can show on one page, to be looked at.
class Gallery : public testing::Test {
protected:
    // The pilot is the last member, so the others are already constructed whenever it calls
    // open().
    Gallery() : pilot([this] { open(); }, {width, height}) {}
    // The order matters: the theme in force is a pointer to a member, and the frame callback holds
    // a reference to *game. Both must be withdrawn before what they point to goes.
    ~Gallery() override {
        Theme::use(nullptr);
        frames.disconnectAll();
        game.reset();
    }

    void open() {
        game = std::make_unique<Velum>(Velum::Options{.stage = {width, height}, .viewport = {width, height}});
        frames += showFrames(*game);
        game->stage().setColor(0x31465A);
        assets.enqueue((platform::installFolder() / "sd/Ui").string());
        assets.enqueueWithName((platform::installFolder() / "sd/Ui.xml").string(), "description");
        // Loading goes on while the loop turns, so the wait has to turn it. Until the queue is
        // done, assets.texture() can't be relied on for the skins below.
        assets.loadQueue([](double) {});
        while (assets.isLoading()) platform::theLoop().turn();

        // The inner function runs later, when a switch makes its parts, so it copies the skin's
        // name; a reference to the parameter would dangle by then.
        const auto track = [this](const char* style, const char* skin) {
            theme.forStyle<Button>(style,
                                   [=, this](Button& part) { part.skins().byDefault(row(skin, 17, 10)); });
        };
        track(ToggleSwitch::onTrackStyle, "ToggleSwitchOnSkin");
        track(ToggleSwitch::offTrackStyle, "ToggleSwitchOffSkin");
        theme.forStyle<Button>(ToggleSwitch::thumbStyle, [this](Button& thumb) {
            thumb.skins().byDefault(picture("ToggleSwitchThumbSkin"));
        });
        Theme::use(&theme);
    }

    // --- Pictures of the game: as they are, and sliced into three or nine.
    std::shared_ptr<Image> picture(const char* name, double size = 0) {
        // The size is a height, and one scale for both axes keeps the proportions: a picture 48
        // high asked for 24 gets the scale 0.5. Zero leaves it as it is.
        auto image = std::make_shared<Image>(assets.texture(name));
        if (size > 0) image->setScale(size / image->height());
        return image;
    }
    std::shared_ptr<SlicedImage> row(const char* name, double first, double middle = 6) {
        return std::make_shared<SlicedImage>(assets.texture(name), first, middle);
    }
    // The middle is given as x, y, width and height in the texture. A side of zero in the size
    // keeps its natural length, independently of the other. The size is set as width and height,
    // not as a scale, so that the corners keep theirs.
    std::shared_ptr<SlicedImage> plate(const char* name, const Rect& middle, const Size& size = {}) {
        auto image = std::make_shared<SlicedImage>(assets.texture(name), middle);
        if (size.width > 0) image->setWidth(size.width);
        if (size.height > 0) image->setHeight(size.height);
        return image;
    }
    // A coloured body with a rim above it.
    std::shared_ptr<DisplayObject> buttonSkin(double wide, std::uint32_t color) {
        // Only the body takes the colour; the rim is added later and so lies above it. The body is
        // inset by one on either side: at a width of 104 it runs from 1 to 103 beneath the rim.
        // Each call makes a new object, as a skin can't hang in two buttons at once.
        auto skin = std::make_shared<Container>();
        auto body = skin->addChild(row("MediumButtonBg", 11)),
             rim = skin->addChild(row("MediumButtonFg", 11));
        body->setColor(color);
        body->setPosition(1, 1);
        body->setWidth(wide - 2);
        rim->setWidth(wide);
        return skin;
    }

    // What is added to the returned panel is placed relative to its corner, so a panel can be
    // moved without touching its contents.
    std::shared_ptr<Container> panel(double x, double y, double wide, double high, const std::string& title) {
        auto panel = game->stage().add<Container>();
        panel->setPosition(x, y);
        panel->addChild(plate("WindowFg", {37, 37, 6, 6}, {wide, high}));
        write(*panel, 24, 14, 20, title, ink);
        return panel;
    }
    // Returns the text, so that a caller can go on to give it a width, wrapping or an alignment.
    std::shared_ptr<TextRenderer> write(Container& onto, double x, double y, double size,
                                        const std::string& words, std::uint32_t color = ink,
                                        std::vector<TextFilter> filters = {}) {
        auto text = onto.add<TextRenderer>(words);
        text->setElementFormat({FontFace::normal, size, color});
        text->setNativeFilters(std::move(filters));
        text->setPosition(x, y);
        return text;
    }
    // Begins a touch in the object's middle and doesn't end it, so a button stays down for the
    // picture. The object must already have its place and size. A button at x = 262 in a panel at
    // 20, 104 wide, is touched at 20 + 262 + 52 = 334. Touches held together need different
    // fingers.
    void hold(int finger, DisplayObject& object) {
        const Rect place = object.bounds(nullptr);
        game->touch(finger, TouchPhase::began, {place.x + place.width / 2, place.y + place.height / 2});
    }

    void buttons();
    void switchesAndBars();
    void inputs();
    void texts();
    void filtersAndClips();
    std::shared_ptr<List> cities();
    void tweens();

    AssetManager assets;
    Theme theme;
    std::unique_ptr<Velum> game;
    Connections frames;
    Pilot pilot;
};

// A grid with a column for each state and a line for each kind. Columns are 112 apart and skins
// 104 wide, which leaves a gap of 8.
void Gallery::buttons() {
    auto page = panel(20, 20, 500, 260, "Buttons");
    const char* const states[] = {"up", "down", "disabled"};
    for (int column = 0; column < 3; ++column) write(*page, 150 + column * 112, 20, 14, states[column]);
    for (int line = 0; line < 3; ++line) {
        const bool selected = line == 1;
        write(*page, 24, 58 + line * 62, 15, line == 0 ? "plain" : selected ? "selected" : "with an icon");
        for (int column = 0; column < 3; ++column) {
            auto button = page->add<Button>(line == 2 ? "120" : "Attack");
            // A selected button has skins of its own for down and disabled too, so the gold line
            // stays distinct from the green ones in all three columns.
            button->skins()
                .byDefault(buttonSkin(104, green))
                .bySelected(buttonSkin(104, gold))
                .in(ButtonState::down, buttonSkin(104, 0x5E8F1C))
                .inSelected(ButtonState::down, buttonSkin(104, 0xC97F10))
                .in(ButtonState::disabled, buttonSkin(104, grey))
                .inSelected(ButtonState::disabled, buttonSkin(104, 0xC9B48C));
            button->labelFormats()
                .byDefault({FontFace::normal, 18, white})
                .in(ButtonState::disabled, {FontFace::normal, 18, 0xE4DFD6});
            button->labelRenderer().setNativeFilters({darkGlow});
            if (line == 2) button->icons().byDefault(picture("MFDiamond", 24));
            button->setIconPlace(Button::IconPlace::left, 6);
            button->setPosition(150 + column * 112, 50 + line * 62);
            button->setSelected(selected);
            button->setEnabled(column != 2);
            // Comes last, because the touch is aimed at where the button stands now. The fingers
            // are 10, 11 and 12, one for each line.
            if (column == 1) hold(10 + line, *button);
        }
    }
}

// The test calls this after everything else: the fourth switch starts to slide here, and the
// picture must be taken before it arrives.
void Gallery::switchesAndBars() {
    auto page = panel(20, 294, 500, 280, "Switches and bars");
    for (int i = 0; i < 4; ++i) {
        auto toggle = page->add<ToggleSwitch>();
        toggle->setWidth(84);
        toggle->setTexts("On", "Off");
        toggle->setLabelFormat({FontFace::normal, 15, white});
        // Sets the resting state of the switches: the second is on, the others off. The fourth is
        // switched further down by setSelected, which lets it slide.
        toggle->setSelectedSilently(i == 1);
        toggle->setPosition(24 + i * 112, 52);
        if (i == 2) {
            toggle->setEnabled(false);
            auto faded = std::make_shared<ColorMatrixFilter>();
            faded->adjustSaturation(-1);
            toggle->setFilter(faded);
        }
        if (i == 3) toggle->setSelected(true);  // still on its way when the picture is taken
        write(*page, 30 + i * 112, 94, 13, i == 0 ? "off" : i == 1 ? "on" : i == 2 ? "disabled" : "sliding");
    }
    for (int i = 0; i < 4; ++i) {
        auto bar = page->add<ProgressBar>();
        bar->setBackgroundSkin(row("ProgressbarBg", 9));
        // A bar takes one fill for use and another for its disabled state, so each call makes a
        // separate skin from the same texture.
        const auto fill = [&](std::uint32_t color) {
            auto skin = row("ProgressbarFill", 8);
            skin->setColor(color);
            return skin;
        };
        bar->setFillSkin(fill(blue));
        bar->setFillDisabledSkin(fill(grey));
        bar->setPadding(1);
        bar->setWidth(280);
        bar->setRange(0, 3);
        // Gives 1, 2, 3 and again 1 of the range 0 to 3 set just before.
        bar->setValue(i % 3 + 1);
        bar->setEnabled(i != 3);
        bar->setPosition(24, 124 + i * 36);
        // The fourth bar is disabled by now and still gets a new value, so the picture shows
        // whether its fill follows: two thirds, not one.
        if (i == 3) bar->setValue(2);
        write(*page, 314, 129 + i * 36, 13, i == 3 ? "disabled" : std::to_string(i + 1) + " of 3");
    }
    // Two upright bars with the same value, one growing from its foot and one from its top. They
    // keep the range a bar has from the start.
    for (auto filling : {ProgressBar::VerticalFill::fromBottom, ProgressBar::VerticalFill::fromTop}) {
        const bool up = filling == ProgressBar::VerticalFill::fromBottom;
        auto bar = page->add<ProgressBar>(filling);
        bar->setDirection(ProgressBar::Direction::vertical);
        bar->setBackgroundSkin(plate("OverlayProgressBg", {7, 7, 5, 5}));
        // The fill is made as large as the whole bar, 26 by 120; the bar shows the part that the
        // value calls for.
        auto fill = plate("OverlayProgressFg", {7, 7, 5, 5}, {26, 120});
        fill->setColor(up ? green : gold);
        bar->setFillSkin(fill);
        bar->setWidth(26);
        bar->setHeight(120);
        bar->setValue(0.6);
        bar->setPosition(up ? 398 : 438, 126);
        write(*page, up ? 400 : 436, 250, 13, up ? "up" : "down");
    }
}

// Three single-line fields on the left, with the closed one at the bottom, a field of several
// lines to their right, and a row of pictures below.
void Gallery::inputs() {
    auto page = panel(20, 588, 500, 292, "Text inputs and a row that scrolls");
    struct Field {
        const char* text;
        bool multiline, enabled;
        Rect place;
    };
    // The second text has letters beyond ASCII, and the test finds the field by it, so it must
    // match the words tapped there.
    const Field fields[] = {
        {"Cloudhaven", false, true, {24, 50, 215, 42}},
        {"Ærøskøbing", false, true, {24, 102, 215, 42}},
        {"closed", false, false, {24, 154, 215, 42}},
        {"Several lines wrap where the field ends, and\nbreak where the player wants.",
         true,
         true,
         {258, 50, 218, 146}},
    };
    for (const Field& field : fields) {
        auto input = page->add<TextInput>(field.multiline);
        const Rect middle{8, 8, 6, 6};
        // The three states share one texture and differ by tint, so each needs its own plate; the
        // normal one stays untinted.
        auto focusedSkin = plate("TextBoxBg", middle), disabledSkin = plate("TextBoxBg", middle);
        focusedSkin->setColor(0xFFF0B0);
        disabledSkin->setColor(0xC8BCA8);
        input->setSkin(TextInput::State::normal, plate("TextBoxBg", middle));
        input->setSkin(TextInput::State::focused, focusedSkin);
        input->setSkin(TextInput::State::disabled, disabledSkin);
        input->setFormat({FontFace::normal, 18, ink});
        input->setText(field.text);
        input->setPosition(field.place.x, field.place.y);
        input->setWidth(field.place.width);
        input->setHeight(field.place.height);
        input->setEnabled(field.enabled);
    }
    auto shelf = page->add<ScrollContainer>();
    // Eleven pictures 52 high, if about as wide, take 11 * 52 + 10 * 10 = 672, more than the 452
    // given below, so there is something to scroll.
    shelf->setLayout({.kind = ListLayout::Kind::row, .gap = 10});
    for (const char* name : {"Ore", "MFDiamond", "MFStore", "MFSettings", "MFAchievement", "MFLeaderboard",
                             "MFProtection", "PlayerLevel", "MFWar", "Health", "Damage"})
        shelf->addItem(picture(name, 52));
    shelf->setPosition(24, 212);
    shelf->setWidth(452);
    // Stops in the middle of a picture, so that the cut at the left edge can be seen.
    shelf->scrollTo({34, 0});
}

// The sizes go down the left side, and the wrapped, shrunk and cut texts stand on the right.
void Gallery::texts() {
    auto page = panel(534, 20, 560, 330, "Texts");
    double y = 46;
    for (int size : {10, 14, 18, 24, 32, 40}) {
        // The glow grows with the letters: a blur of 1.25 at size 10 and 5 at size 40.
        write(*page, 24, y, size, "Varn " + std::to_string(size), white,
              {{.color = 0x2A1A10, .blur = size / 8.0}});
        // Each line moves on by its own height and a gap of 4: size 10 at 46, size 14 at 62, size
        // 18 at 82.8. After size 40, y is 235.6, where the two lines below begin.
        y += size * 1.2 + 4;
    }
    write(*page, 24, y, 26, "White glow", 0x8A2B12, {{.color = white, .blur = 6}});
    write(*page, 24, y + 34, 26, "Drop shadow", 0x2E6E9E,
          {{.kind = TextFilter::Kind::dropShadow, .distance = 3}});

    struct Wrapped {
        const char* name;
        TextAlign align;
        double y;
    };
    // The first element names its type, which settles it for the bare braces that follow. The
    // boxes are 66 high and 72 apart.
    for (const Wrapped& text : {Wrapped{"Left", TextAlign::left, 46},
                                {"Centred", TextAlign::center, 118},
                                {"Right", TextAlign::right, 190}}) {
        page->addChild(plate("VerticalListItemBg", {15, 16, 6, 6}, {300, 66}))->setPosition(236, text.y);
        auto wrapped = write(*page, 246, text.y + 8, 16,
                             std::string(text.name) + ", of more words than there is room for on one line.");
        wrapped->setWordWrap(true);
        // The box is 300 wide and the text starts 10 inside it, so 280 leaves the same margin on
        // the right and shows the alignment fairly.
        wrapped->setWidth(280);
        wrapped->setTextAlign(text.align);
    }
    auto shrunk = write(*page, 236, 262, 26, "This one shrinks until it fits on its line");
    shrunk->setWordWrap(true);
    // Shrinking takes the place of breaking: size 26 is the upper limit, and the width of 300 set
    // next is what the line must fit.
    shrunk->setShrinksToOneLine(true);
    shrunk->setWidth(300);
    write(*page, 236, 286, 18, "This one is cut off where its room ends")->setWidth(300);
}

void Gallery::filtersAndClips() {
    auto page = panel(534, 364, 560, 210, "Filters, clips and masks");
    struct Filter {
        const char* name;
        // A plain function pointer is enough, as the lambdas in the table capture nothing.
        void (*change)(ColorMatrixFilter&);
    };
    const Filter filters[] = {
        {"plain", [](ColorMatrixFilter&) {}},
        {"grey", [](ColorMatrixFilter& f) { f.adjustSaturation(-1); }},
        {"bright", [](ColorMatrixFilter& f) { f.adjustBrightness(0.4); }},
        {"dark", [](ColorMatrixFilter& f) { f.adjustBrightness(-0.35); }},
        {"tinted", [](ColorMatrixFilter& f) { f.tint(0x66D0FF); }},
    };
    double x = 24;
    for (const Filter& filter : filters) {
        auto star = page->addChild(picture("VictoryStar", 62));
        star->setPosition(x, 46);
        // Each star has its own filter, since a shared one would gather the changes of all the
        // stars before it.
        auto colors = std::make_shared<ColorMatrixFilter>();
        filter.change(*colors);
        star->setFilter(colors);
        write(*page, x + 12, 110, 13, filter.name);
        x += 66;
    }

    auto clipped = page->add<Container>();
    clipped->setPosition(370, 46);
    clipped->addChild(picture("VictoryStar", 90));
    write(*clipped, 8, 26, 26, "clipped", white, {darkGlow});
    // The clip is in the container's own units and cuts all its children, the text as well: of a
    // star 90 high, the part from 14 to 64 remains.
    clipped->setClipRect(Rect{0, 14, 76, 50});

    auto pie = page->add<Container>();
    pie->setPosition(452, 44);
    pie->setScale(0.85);
    pie->addChild(picture("LevelProgressBarBg"));
    pie->addChild(picture("LevelProgressBarFill"))->setPosition(6, 6);
    // The slice starts at the centre of the pie and then follows a circle around it, clockwise
    // from the top, to seven tenths of a turn. Taking off 0.25 puts turn 0 at the top: it gives
    // (49, -25), and turn 0.25 gives (124, 50).
    std::vector<Point> slice{{49, 50}};
    for (double turn : {0.0, 0.125, 0.25, 0.375, 0.5, 0.7}) {
        const double angle = (turn - 0.25) * 2 * std::numbers::pi;
        // The edges between the points are straight, so the radius must be larger than the pie's.
        // On the widest step, from 0.5 to 0.7, the edge comes as near as 75 * cos(36°), about
        // 60.7.
        slice.push_back({49 + 75 * std::cos(angle), 50 + 75 * std::sin(angle)});
    }
    pie->setMask(slice);
    write(*page, 376, 110, 13, "a clip");
    write(*page, 472, 132, 13, "a mask");

    for (int i = 0; i < 5; ++i) {
        auto turned = page->add<Container>();
        turned->setPosition(54 + i * 80, 164);
        // Runs from -0.5 to 0.5. The plate is 64 by 36 and hangs at (-32, -18), so it turns, and
        // in the last case is mirrored, around its middle.
        turned->setRotation(0.25 * (i - 2));
        turned->setScaleX(i == 4 ? -1 : 1);
        turned->addChild(plate("RankingSelfBg", {15, 16, 6, 6}, {64, 36}))->setPosition(-32, -18);
        write(*turned, -24, -11, 16, i == 4 ? "mirror" : "turned");
    }
}

std::shared_ptr<List> Gallery::cities() {
    // A row is built once and then filled again for other cities as the list scrolls, so setData
    // and setSelected must set everything that differs between two rows.
    struct Row : ItemRenderer {
        explicit Row(Gallery& gallery) {
            setWidth(420);
            // The plates are 60 high, which leaves a gap of 4 between rows.
            setHeight(64);
            plain = addChild(gallery.plate("VerticalListItemBg", {15, 16, 6, 6}, {420, 60}));
            chosen = addChild(gallery.plate("RankingSelfBg", {15, 16, 6, 6}, {420, 60}));
            addChild(gallery.picture("PlayerLevel", 48))->setPosition(10, 6);
            level = gallery.write(*this, 10, 19, 17, "", white, {darkGlow});
            level->setWidth(48);
            level->setTextAlign(TextAlign::center);
            name = gallery.write(*this, 74, 17, 20, "");
            addChild(gallery.picture("Enter", 42))->setPosition(370, 8);
        }
        // The base class comes first, because dataAs reads the item it has stored. The items must
        // be cities.
        void setData(Item data) override {
            ItemRenderer::setData(data);
            const int number = dataAs<City>()->number;
            name->setText("City " + std::to_string(number) + " of 1000");
            // Spreads the levels over 1 to 40: city 3 gets 21 % 40 + 1 = 22, and city 40 gets 1.
            level->setText(std::to_string(number * 7 % 40 + 1));
        }
        // Both plates lie at the same place, so exactly one is shown after each call.
        void setSelected(bool selected) override {
            ItemRenderer::setSelected(selected);
            plain->setVisible(!selected);
            chosen->setVisible(selected);
        }
        std::shared_ptr<DisplayObject> plain, chosen;
        std::shared_ptr<TextRenderer> name, level;
    };
    auto page = panel(1108, 20, 472, 554, "A list of 1000 rows");
    auto list = page->add<List>();
    list->setRendererFactory([this] { return std::make_shared<Row>(*this); });
    list->setPosition(26, 48);
    list->setWidth(420);
    list->setHeight(480);
    auto items = std::make_shared<ListCollection>();
    // Numbers start at 1 and indices at 0, so City 3 has the index 2.
    for (int i = 1; i <= 1000; ++i) items->add(std::make_shared<City>(i));
    list->setDataProvider(items);
    return list;
}

// Each star stands where the same tween is a tenth of its time later.
void Gallery::tweens() {
    // Needs no running time: each star is moved at once to its point on the curve and left there.
    auto page = panel(534, 588, 1046, 292, "Tweens, from their start to their end");
    double y = 56;
    for (auto [name, curve] : {std::pair{"linear", &linear},
                               {"easeIn", &easeIn},
                               {"easeOut", &easeOut},
                               {"easeInOut", &easeInOut},
                               {"easeInBack", &easeInBack},
                               {"easeOutBounce", &easeOutBounce}}) {
        write(*page, 24, y, 16, name);
        // The line is 750 long, as is the way of the stars from 237 to 987. They start 13 to its
        // left, so that their middles travel along it.
        page->add<Quad>(750, 2, 0xD9B98C)->setPosition(250, y + 11);
        for (int i = 0; i <= 10; ++i) {
            auto star = page->addChild(picture("TitleStar", 24));
            star->setPosition(237, y);
            // Fades in along the way, from 0.3 at the start to 1 at the end.
            star->setAlpha(0.3 + i * 0.07);
            // A juggler of its own for each star: it is advanced by i of 10 seconds and then goes,
            // with the tween unfinished, so the star stays. The linear one stands at 237 + 0.3 *
            // 750 = 462 for i = 3.
            Juggler juggler;
            juggler.tween(star, 10).x(987).ease(curve);
            juggler.advance(i);
        }
        y += 36;
    }
}

}  // namespace

TEST_F(Gallery, isWorthALook) {
    buttons();
    inputs();
    texts();
    filtersAndClips();
    tweens();
    auto list = cities();
    // Gives the list some frames to make and place its rows before one is looked for by its text.
    pilot.play(0.1);

    pilot.tap("City 3 of 1000");
    EXPECT_EQ(list->selectedIndex(), 2);
    // The finger moves up by 320, so a position beyond 320 afterwards can only come from coasting.
    pilot.drag({1300, 500}, {1300, 180}, 0.2);
    pilot.play(0.1);
    // At 64 each, 480 shows 7.5 rows, so at most nine are in view at once. Fewer than twelve
    // renderers for 1000 items means they are reused.
    EXPECT_LT(list->renderers().size(), 12u);
    EXPECT_GT(list->scrollPosition().y, 320) << "it coasts";
    // Ends the coasting at a known place, so the picture doesn't depend on how far it went. The
    // tap that follows gives the field its focused skin.
    list->scrollTo({0, 90});
    pilot.tap("Ærøskøbing");

    switchesAndBars();
    // Long enough for some frames, but short enough to catch the last switch on its way.
    pilot.play(0.03);
    pilot.save("controls");
}
