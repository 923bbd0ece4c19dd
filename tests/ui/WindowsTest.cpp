/*
 * Opens, stacks and closes windows, mostly by events on the bus, and looks at what the window
 * layer, the mediators and the listeners keep of them. `open` sends the parameters of a window and
 * returns the window that was built for them, `pilot` taps and lets time pass, and the layer is
 * then asked what is still there. The dim layer is a child of the window layer too, so two
 * children mean one window. `CLOSE_ALL` has to act at once, while single windows get some time to
 * close before they are checked.
 */
#include "base/Error.h"
#include "state/StateEvents.h"
#include "ui/Interface.h"

namespace {

inline constexpr EventType<> somethingHappens{"test:somethingHappens"};

class TestWindow;
struct TestWindowParams : WindowParamsOf<TestWindow, TestWindowParams> {
    using WindowParamsOf::WindowParamsOf;
};
class TestWindow : public GenericWindow {
public:
    using GenericWindow::GenericWindow;

protected:
    void initLayout() override {
        GenericWindow::initLayout();
        setHeader("A window");
        validateLayout();
    }
};

class TestWindowMediator : public GenericWindowMediator<TestWindow> {
public:
    using GenericWindowMediator::GenericWindowMediator;
    void start() override {
        GenericWindowMediator::start();
        // The listener does nothing, but holds a copy of `listeners`: the use count goes up with
        // each one that lives and falls again once the bus has let go of it.
        listen(somethingHappens, [held = listeners] {});
    }
    static inline std::shared_ptr<int> listeners = std::make_shared<int>();
};

class BrokenWindow;
struct BrokenWindowParams : WindowParamsOf<BrokenWindow, BrokenWindowParams> {};
class BrokenWindow : public GenericWindow {
public:
    using GenericWindow::GenericWindow;

protected:
    void initLayout() override {
        GenericWindow::initLayout();
        // Thrown after the base layout is done, so a half built window has to be cleared away.
        throw Error("it cannot be built");
    }
};

class Windows : public testing::Test, protected Interface {
protected:
    Windows() {
        mediators().map<TestWindowMediator>();
        connections += bus().listen(ModalEvent::MODAL_HIDDEN, [this] { ++timesHidden; });
    }

    std::shared_ptr<GenericWindow> open(const std::shared_ptr<WindowParams>& params) {
        bus().dispatch(WindowEvent::SHOW, {params});
        // Read right after the dispatch, so the event has to build and add its window before
        // `dispatch` returns.
        return std::static_pointer_cast<GenericWindow>(layer().lastAddedWindow()->shared_from_this());
    }
    WindowLayer& layer() { return root->windowLayer(); }
    // The windows stand in the middle of a stage of 1136 x 640, so this corner is beside them:
    // even one 700 wide begins at x = 218.
    void tapBeside() { pilot.tap(Point{5, 5}); }

    int timesHidden = 0;
};

}  // namespace

TEST_F(Windows, leaveNothingBehind) {
    const std::size_t mediatorsBefore = mediators().mediatorCount();
    const long listenersBefore = TestWindowMediator::listeners.use_count();
    // Weak, so that the list itself keeps no window alive.
    std::vector<std::weak_ptr<GenericWindow>> windows;

    for (int i = 0; i < 50; ++i) {
        // They peek out from under one another, and are tapped while they come and go.
        windows.push_back(open(i % 5 == 4
                                   ? std::const_pointer_cast<GenericPromptWindowParams>(leaveGamePrompt())
                                   : std::shared_ptr<WindowParams>(std::make_shared<TestWindowParams>(
                                         300 + i * 37 % 400, 200 + i * 53 % 300))));
        pilot.play(0.05 * (i % 8));
        if (i % 3 != 0) tapBeside();
        if (i % 4 == 1)
            if (GenericWindow* top = layer().topWindow(); top->closeButton())
                pilot.tap(top->closeButton()->localToGlobal({20, 20}));
        // Happens for i = 16 and i = 33, so the 16 windows after that are left to the taps.
        if (i % 17 == 16) bus().dispatch(WindowCloseEvent::CLOSE_ALL);
    }
    EXPECT_GT(layer().numChildren(), 3) << "some have to be open for the rest of the test";
    while (layer().hasWindows()) {
        tapBeside();
        pilot.play(0.1);
    }
    pilot.play(1);
    bus().dispatch(somethingHappens);  // forgets who no longer listens

    EXPECT_EQ(layer().numChildren(), 1) << "the dim layer";
    EXPECT_FALSE(layer().modalLayer().isVisible());
    EXPECT_EQ(mediators().mediatorCount(), mediatorsBefore);
    EXPECT_EQ(TestWindowMediator::listeners.use_count(), listenersBefore);
    EXPECT_EQ(std::ranges::count_if(windows, [](const auto& window) { return !window.expired(); }), 0);
}

TEST_F(Windows, areTappedNoMoreWhileTheyClose) {
    const auto window = open(std::make_shared<TestWindowParams>());
    int taps = 0;
    // Counts each touch event, so even a `began` would show.
    window->add<velum::Quad>(300, 200, 0xFFFFFF)->touched().add([&](auto&) { ++taps; });
    pilot.play(0.5);
    bus().dispatch(WindowCloseEvent::CLOSE, {window});
    pilot.play(0.05);
    pilot.tap(window->localToGlobal({150, 100}));
    pilot.play(0.5);
    EXPECT_EQ(taps, 0);
    EXPECT_FALSE(layer().hasWindows());
}

TEST_F(Windows, closeOneAfterTheOtherHoweverFastTheyAreAsked) {
    for (int i = 0; i < 3; ++i) open(std::make_shared<TestWindowParams>());
    pilot.play(0.5);
    // No time passes between the two, so the second has to mean the next window and not the one
    // that is already closing.
    for (int i = 0; i < 2; ++i) bus().dispatch(WindowEvent::ASK_TOP_WINDOW_TO_CLOSE);
    pilot.play(0.1);
    tapBeside();  // too soon to be meant for the last one
    pilot.play(0.5);
    EXPECT_EQ(layer().numChildren(), 2);
}

TEST_F(Windows, closeOneAtATimeForASlowDoubleTap) {
    for (int i = 0; i < 2; ++i) open(std::make_shared<TestWindowParams>());
    pilot.play(0.5);
    tapBeside();
    pilot.play(0.2);
    pilot.hold({5, 5}, {5, 5}, 0.2);  // the upper one has gone before the finger rises
    // A press that began while the upper window was there must not close the lower one when it is
    // released.
    pilot.release();
    pilot.play(0.5);
    EXPECT_EQ(layer().numChildren(), 2);
}

TEST_F(Windows, closeAllAtOnce) {
    for (int i = 0; i < 3; ++i) open(std::make_shared<TestWindowParams>());
    bus().dispatch(WindowCloseEvent::CLOSE_ALL);
    EXPECT_FALSE(layer().hasWindows() || layer().modalLayer().isVisible());
}

TEST_F(Windows, hideThoseBelowIfTheyWantTo) {
    const auto bottom = open(std::make_shared<TestWindowParams>(600, 400));
    const auto params = std::make_shared<TestWindowParams>(500, 300);
    // Hides what lies below this window, not what comes above it: `bottom` goes, `top` stays, and
    // `bottom` returns when this one has closed.
    params->showWindowsUnder = false;
    const auto middle = open(params);
    const auto top = open(std::make_shared<TestWindowParams>());
    EXPECT_TRUE(top->isVisible() && middle->isVisible());
    EXPECT_FALSE(bottom->isVisible());

    bus().dispatch(WindowCloseEvent::CLOSE, {middle});
    pilot.play(0.5);
    EXPECT_TRUE(bottom->isVisible());
    // From the back: `bottom` 0, the dim layer 1, `top` 2.
    EXPECT_EQ(layer().childIndex(layer().modalLayer()), 1) << "it darkens all but the topmost";
}

TEST_F(Windows, closeByATapBesideThemUnlessTheyMustBeAnswered) {
    open(std::make_shared<TestWindowParams>());
    const auto params = std::make_shared<TestWindowParams>();
    params->modalLayerEnabled = false;
    const auto must = open(params);
    pilot.play(0.5);
    tapBeside();
    pilot.play(0.5);
    EXPECT_EQ(layer().topWindow(), must.get());

    pilot.tap("WindowCloseButton");
    pilot.play(0.5);
    tapBeside();
    pilot.play(0.5);
    EXPECT_FALSE(layer().hasWindows());
    // One, though two windows have closed: the event comes when the last is gone.
    EXPECT_EQ(timesHidden, 1);
}

TEST_F(Windows, areNotMeantByTheClicksThatOpenThem) {
    const auto button = root->add<LargeButton>();
    UIComponentFactory::skinButton(*button, {.width = 200, .color = 0xFFFFFF, .label = "Ask"});
    // Puts the button behind the window layer, so that an open window can cover it.
    root->setChildIndex(*button, 0);
    int pressed = 0;
    connections += button->triggered.add([&] {
        const auto price = open(std::make_shared<TestWindowParams>(600, 400))->add<MPSprite>();
        price->add<velum::Quad>(600, 400, 0xFFFFFF);
        connections += price->tapped.add([&] { ++pressed; });
    });
    struct Case {
        const char* what;
        Point at;
    };
    // A window of 600 x 400 covers x 268 to 868 and y 120 to 520. The first point lies inside,
    // where a tap would press the price, the second outside, where it would close the window.
    // Neither may happen for the quick taps.
    for (const Case& c : {Case{"its price comes under the pointer", {500, 300}}, {"beside it", {100, 30}}}) {
        button->setPosition(c.at.x - 50, c.at.y - 20);
        pressed = 0;
        for (const double pause : {0.0, 0.05, 0.2, 0.4}) {
            pilot.play(pause);
            pilot.tap(c.at);
        }
        pilot.play(0.6);
        EXPECT_TRUE(layer().hasWindows()) << c.what;
        EXPECT_EQ(pressed, 0) << c.what;
        pilot.tap(c.at);
        pilot.play(0.6);
        // After 0.6 s without a tap the same point counts again: inside it presses the price,
        // beside it closes the window.
        EXPECT_TRUE(pressed == 1 || !layer().hasWindows()) << c.what << ", after a pause";
        layer().removeAllWindows();
    }
}

TEST_F(Windows, goAgainIfTheyCannotBeBuilt) {
    const auto below = open(std::make_shared<TestWindowParams>());
    showWindow<BrokenWindowParams>(bus());
    pilot.play(0.5);
    // The window that failed must leave the layer, or it would stand on top and keep the dim layer
    // from going with the last window.
    EXPECT_EQ(layer().topWindow(), below.get());
    tapBeside();
    pilot.play(0.5);
    EXPECT_FALSE(layer().hasWindows() || layer().modalLayer().isVisible());
}

TEST_F(Windows, standInTheMiddleWhereverTheyComeFrom) {
    const auto window = open(std::make_shared<TestWindowParams>(400, 300));
    EXPECT_EQ(window->alpha(), 0);
    pilot.play(0.5);
    EXPECT_EQ(window->alpha(), 1);
    // x and y are those of the upper left corner: 368 and 170.
    EXPECT_EQ(window->x(), (1136 - 400) / 2);
    EXPECT_EQ(window->y(), (640 - 300) / 2);
}

TEST_F(Windows, haveRoomForLongTexts) {
    const std::string header = "Die Truppenausbildungsstätte auf Stufe 12";
    const auto window = open(std::make_shared<TestWindowParams>(600, 300));
    window->setHeader(header);
    window->validateLayout();
    pilot.play(0.5);
    EXPECT_LT(pilot.find(header).bounds(nullptr).right(), window->closeButton()->bounds(nullptr).x);

    const std::string question =
        "Deine Bauarbeiter sind noch mit einem anderen Gebäude beschäftigt, und es fehlen 12 500 Gold. "
        "Sollen "
        "sie dort sofort fertig werden und gleich hier weitermachen? Beides zusammen kostet Kristalle.";
    bus().dispatch(WindowEvent::SHOW, {gemPrompt(question, 7, {})});
    pilot.play(0.5);
    const Rect text = pilot.find(question).bounds(nullptr);
    EXPECT_GT(text.y, layer().topWindow()->y());
    // The text has to end above the button that holds the price, with one unit of tolerance.
    EXPECT_LT(text.bottom(), pilot.find("7").nearest<LargeButton>()->bounds(nullptr).y + 1);
}

TEST_F(Windows, askForGemsWhileThereIsSomethingToPayFor) {
    bool matters = true;
    // The last function is asked when jobs have changed: while it says true the prompt stays, and
    // the same event closes it once it says false.
    bus().dispatch(WindowEvent::SHOW, {gemPrompt("Finish now?", 12345, {}, [&] { return matters; })});
    pilot.play(0.5);
    bus().dispatch(ModelUpdateEvent::STAT_UPGRADE_JOBS_UPDATED);
    pilot.play(0.5);
    EXPECT_TRUE(pilot.sees("12345")) << "some other work has ended";
    matters = false;
    bus().dispatch(ModelUpdateEvent::STAT_UPGRADE_JOBS_UPDATED);
    pilot.play(0.5);
    EXPECT_FALSE(layer().hasWindows()) << "there is nothing left to hurry";
}

TEST_F(Windows, askOnlyOnceWhetherToLeave) {
    bus().dispatch(LeaveGameWindowEvent::SHOW);
    pilot.play(0.1);
    bus().dispatch(LeaveGameWindowEvent::SHOW);
    pilot.play(0.5);
    // The dim layer and one prompt: the second request came 0.1 s after the first and added
    // nothing.
    EXPECT_EQ(layer().numChildren(), 2);
    pilot.tap("Cancel");
    pilot.play(0.5);
    EXPECT_FALSE(layer().hasWindows());
}

TEST_F(Windows, sendWhatTheirAnswersSay) {
    int yes = 0;
    connections += bus().listen(somethingHappens, [&] { ++yes; });
    const auto ask = [&](bool autoClose) {
        // An action is a button, the event it sends and whether the prompt closes by itself. `No`
        // sends nothing and just closes. The events listed last close the prompt from outside,
        // which is what ends it when `autoClose` is false.
        open(std::make_shared<GenericPromptWindowParams>(
            600, 180, "Sure?",
            std::vector<PromptAction>{{makePromptButton("No")},
                                      {makePromptButton("Yes"), somethingHappens, autoClose}},
            std::vector{ModelUpdateEvent::RESOURCES_UPDATED}));
        pilot.play(0.5);
    };
    ask(true);
    pilot.tap("No");
    pilot.play(0.5);
    EXPECT_EQ(yes, 0);
    EXPECT_FALSE(layer().hasWindows());

    ask(true);
    pilot.tap("Yes");
    pilot.tap("Yes");  // while it closes
    pilot.play(0.5);
    EXPECT_EQ(yes, 2);
    EXPECT_FALSE(layer().hasWindows());

    ask(false);
    pilot.tap("Yes");
    pilot.play(0.5);
    EXPECT_TRUE(layer().hasWindows()) << "it waits for the outcome";
    bus().dispatch(ModelUpdateEvent::RESOURCES_UPDATED);
    pilot.play(0.5);
    EXPECT_FALSE(layer().hasWindows());
}
