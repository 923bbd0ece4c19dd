/*
 * Tests how the layers of the root screen stack, let taps through and time what they show:
 * notices, tooltips, curtain, tutorial mask and fireworks. The tests drive them by bus events or
 * direct calls, let the pilot pass time or tap, and then look at the tree, at bounds or at what
 * was tapped. addButton puts its button beneath the root, so a tap arrives only if the layers
 * above give way, and the button then adds its label to a shared string.
 */
#include "base/i18n.h"
#include "ui/Interface.h"
#include "ui/UIParticleAnimationFactory.h"

namespace {
class Layers : public testing::Test, protected Interface {
protected:
    std::shared_ptr<LargeButton> addButton(const std::string& label, Point at) {
        auto button = UIComponentFactory::createButton(
            {.width = 200, .color = UIComponentFactory::Colors::green, .label = label});
        button->setPosition(at.x, at.y);
        stage().addChildAt(button, 0);
        button->triggered.add([this, label] { tapped += label; });
        return button;
    }
    std::string tapped;
};
}  // namespace

TEST_F(Layers, standInTheirOrder) {
    const auto screen = std::make_shared<BaseScreen>();
    const auto hud = std::make_shared<UILayer>();
    root->changeScreen(screen);
    root->changeHud(hud);
    using enum RootScreen::Celebration;
    const auto title = std::make_shared<MPSprite>(), hero = std::make_shared<MPSprite>(),
               better = std::make_shared<MPSprite>();
    root->celebrate(titleUnlocked, title);
    root->celebrate(heroUnlocked, hero);
    // Child 0 is the lowest: celebrations stand above the screen and the hud but below the
    // windows.
    const velum::DisplayObject* order[] = {screen.get(), hud.get(), title.get(), hero.get(),
                                           &root->windowLayer()};
    for (int i = 0; i < 5; ++i) EXPECT_EQ(&root->childAt(i), order[i]) << i;

    root->celebrate(titleUnlocked, better);
    EXPECT_FALSE(title->stage()) << "two of a kind never stand there together";
    root->endCelebration(titleUnlocked);
    root->endCelebration(titleUnlocked);
    EXPECT_EQ(root->celebration(titleUnlocked), nullptr);
    // Without the title, the screen, hud and hero take 0 to 2, so the windows move down to 3;
    // ending the title twice has removed nothing more.
    EXPECT_EQ(root->childIndex(root->windowLayer()), 3);
}

TEST_F(Layers, giveWayFromATooltipToWhatLiesBelow) {
    addButton("below", {100, 100});
    const auto tooltip = std::make_shared<BaseTooltip>(BaseTooltip::Look{.width = 250, .height = 100});
    tooltip->setText("Header", "Text");
    bus().dispatch(TooltipEvent::SHOW_TOOLTIP, {tooltip, 400, 300});
    pilot.play(0.1);
    // The box spans x 400 to 650 and y 300 to 400, so this tap lands inside and has to leave it
    // open.
    pilot.tap(Point{450, 330});
    EXPECT_TRUE(tooltip->stage());
    pilot.tap("below");
    EXPECT_FALSE(tooltip->stage());
    EXPECT_EQ(tapped, "below");
}

TEST_F(Layers, pointWithATooltipAtItsAnchor) {
    constexpr double anchor = 400;
    const auto tooltip = std::make_shared<BaseTooltip>(
        BaseTooltip::Look{.width = 250, .height = 120, .arrow = BaseTooltip::Arrow::bottom});
    tooltip->setText("Header", "Text that takes more than one line of such a small box");
    // Puts the lower edge of the box at the anchor: 400 - 120 gives y 280. The bounds then have to
    // end at 397, give or take 1.
    bus().dispatch(TooltipEvent::SHOW_TOOLTIP, {tooltip, 400, anchor - tooltip->height()});
    pilot.play(0.2);
    EXPECT_NEAR(tooltip->bounds(nullptr).bottom(), anchor - 3, 1);
}

TEST_F(Layers, keepATooltipOnTheStage) {
    const double right = velum::theVelum().stage().stageWidth();
    const auto tooltip = std::make_shared<BaseTooltip>(
        BaseTooltip::Look{.width = 300, .height = 120, .arrow = BaseTooltip::Arrow::top, .arrowX = 50});
    tooltip->setText("Header", "Text that takes more than one line of such a small box");
    // Taken literally, this place would let the box reach 200 past the edge: -100 + 300.
    bus().dispatch(TooltipEvent::SHOW_TOOLTIP, {tooltip, right - 100, 300});
    pilot.play(0.1);
    EXPECT_LT(tooltip->bounds(nullptr).right(), right);
}

TEST_F(Layers, keepAStandingNoticeAgainstOthers) {
    // A notice may still be in the tree with no alpha left, so finding it is not enough.
    const auto seen = [&](const char* text) { return pilot.sees(text) && pilot.find(text).alpha() > 0; };
    bus().dispatch(UINotificationEvent::SHOW_INFO, {"passing"});
    pilot.play(0.5);
    EXPECT_TRUE(seen("passing"));
    bus().dispatch(UINotificationEvent::SHOW_STATIC_INFO, {"standing", 1});
    bus().dispatch(UINotificationEvent::SHOW_INFO, {"lost"});
    pilot.play(5);
    EXPECT_TRUE(seen("standing"));
    EXPECT_FALSE(pilot.sees("lost"));
    bus().dispatch(ModalEvent::MODAL_SHOWN);
    EXPECT_FALSE(seen("standing")) << "it would lie across the window";
    bus().dispatch(ModalEvent::MODAL_HIDDEN);
    EXPECT_TRUE(seen("standing"));
    bus().dispatch(UINotificationEvent::HIDE_STATIC_INFO);
    // Shown and taken back with no time between, so it has to stay unseen through the two seconds
    // that follow.
    bus().dispatch(UINotificationEvent::SHOW_STATIC_INFO, {"too late", 1});
    bus().dispatch(UINotificationEvent::HIDE_STATIC_INFO);
    pilot.play(2);
    EXPECT_FALSE(seen("too late")) << "taken back before its time";
}

TEST_F(Layers, letLongWarningsGrowUpwards) {
    const auto bottomOf = [&](const std::string& warning) {
        bus().dispatch(UINotificationEvent::SHOW_WARNING, {warning});
        pilot.play(0.5);
        return pilot.find(warning).bounds(nullptr).bottom();
    };
    const double one = bottomOf("Refused.");
    // Bottoms are compared, not tops: a text of more lines has to keep its lower edge within 1 of
    // the short one's.
    EXPECT_NEAR(bottomOf(i18n("ui.error.1006") + " " + i18n("ui.error.901")), one, 1)
        << "the curtain's words are right below";
}

TEST_F(Layers, letAFadingNoticeRise) {
    bus().dispatch(UINotificationEvent::SHOW_WARNING, {"fading"});
    const auto top = [&] { return pilot.find("fading").bounds(nullptr).y; };
    pilot.play(1);
    const double rest = top();
    pilot.play(1.4);
    const double risen = top();
    EXPECT_LT(risen, rest - 5);
    bus().dispatch(UINotificationEvent::SHOW_INFO, {"another"});
    // No time passes between the two measurements, so they can be compared exactly.
    EXPECT_EQ(top(), risen) << "it does not jump back";
}

TEST_F(Layers, drawTheCurtainAgainBeforeItHasGone) {
    BattleTransitionLayer& curtain = root->battleTransitionLayer();
    std::string done;
    // With no curtain up the answer is true and the callback is not kept; with one up the answer
    // is false and the callback waits until the curtain has gone.
    EXPECT_TRUE(curtain.checkBattleTransitionLayer(*root, [&] { done += "never"; }));
    curtain.show("To battle!", true);
    EXPECT_FALSE(curtain.checkBattleTransitionLayer(*root, [&] { done += "1"; }));
    pilot.play(2);
    curtain.hide();
    pilot.play(1.2);
    // Shown again 1.2 seconds into hiding, so the first callback has to go on waiting; both run in
    // order at the end, which gives 12.
    curtain.show("Heading home", true, "Your hero needs a rest.");
    EXPECT_FALSE(curtain.checkBattleTransitionLayer(*root, [&] { done += "2"; }));
    pilot.play(3);
    EXPECT_TRUE(curtain.isVisible() && pilot.sees("Heading home") && pilot.sees("Your hero needs a rest."));
    EXPECT_EQ(done, "");
    curtain.hide();
    pilot.play(1);
    curtain.hide();
    // This is 1.7 seconds after the first hide but only 0.7 after the second, so a second call
    // that started over would be noticed.
    pilot.play(0.7);
    EXPECT_FALSE(curtain.isVisible()) << "asking twice does not keep it there";
    EXPECT_EQ(done, "12");
}

TEST_F(Layers, waitForAPauseWhenTheCurtainHasGone) {
    const auto hud = std::make_shared<UILayer>();
    root->changeHud(hud);
    const auto next = addButton("next", {100, 300});
    hud->addChild(next);
    next->triggered.add([&] {
        root->battleTransitionLayer().show("Another city", true);
        root->battleTransitionLayer().hide();
    });
    // Twelve taps over three seconds: only the first may count, and the rest fall on the curtain
    // or into the pause after it.
    for (int i = 0; i < 12; ++i) {
        pilot.tap(Point{200, 330});
        pilot.play(0.25);
    }
    EXPECT_FALSE(root->battleTransitionLayer().isVisible());
    EXPECT_EQ(tapped, "next") << "who taps on has not seen the next city";
    pilot.play(0.5);
    pilot.tap("next");
    EXPECT_EQ(tapped, "nextnext");
}

TEST_F(Layers, leaveTheTutorialOneButton) {
    const auto next = addButton("next", {100, 300});
    addButton("other", {500, 300});
    TutorialMaskLayer& mask = root->tutorialLayer().maskLayer();
    const TutorialMaskLayer::Arrow arrow;
    const auto tapBoth = [&] {
        tapped.clear();
        pilot.tap(Point{200, 330});
        pilot.tap(Point{600, 330});
        return tapped;
    };
    mask.update(next, &arrow, false);
    EXPECT_EQ(tapBoth(), "nextother");
    mask.update(next, &arrow, true);
    EXPECT_EQ(tapBoth(), "next");
    // A mask whose button has left the stage has to open again, or the other button would stay out
    // of reach.
    next->removeFromParent();
    tapped.clear();
    pilot.play(0.6);
    pilot.tap("other");
    EXPECT_EQ(tapped, "other") << "the player is not locked in";
}

TEST_F(Layers, launchFireworksOnlyWhereThereIsAPlace) {
    const auto sky = stage().add<MPSprite>();
    UIParticleAnimationFactory::createSparkles(*sky, 1, 100, 100);
    EXPECT_EQ(sky->numChildren(), 0);
    UIParticleAnimationFactory::createFirework(*sky, 0, 0xFFFFC93F, 300, 200);
    pilot.play(0.8);
    EXPECT_EQ(sky->numChildren(), 2) << "tail and ball";
    UIParticleAnimationFactory::createFirework(*sky, 0, 0xFFFFC93F, 300, 200);
    // Disposes of the sky with a firework just launched; the two seconds that follow let any
    // remaining steps run without it.
    sky->removeFromParent(true);
    pilot.play(2);
}
