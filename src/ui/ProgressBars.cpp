/*
 * Draws the game's bars and the level badge and moves them with the juggler. A labelled bar is
 * built in steps: construction with a style, initLayout() for bars and label, createSkins() for
 * the pictures. After that, updateValue() brings the front and back bar to one value at different
 * speeds. ResourceProgressBar adds a counting label, and LevelProgressBar turns its ring in a
 * chain of tweens that call step() as they end.
 */
#include "ui/ProgressBars.h"

#include <cmath>

#include "base/NumberUtil.h"
#include "base/Numbers.h"
#include "services/AssetRepository.h"
#include "services/UiSounds.h"
#include "ui/Layout.h"
#include "ui/Pie.h"
#include "ui/Tint.h"
#include "ui/UIComponentFactory.h"
#include "velum/Velum.h"

namespace Badge = Layout::Badge;

namespace {

using Picture = ProgressBarStyle::Picture;

std::shared_ptr<velum::DisplayObject> makePicture(std::string_view id, Picture kind) {
    const std::string name(id);
    return kind == Picture::plain    ? getDisplayObject(name)
           : kind == Picture::scale3 ? getScale3DisplayObject(name)
                                     : getScale9DisplayObject(name);
}

}  // namespace

void NoBgProgressBar::backgroundRefreshed(velum::DisplayObject* background) {
    if (background) background->setVisible(false);
}

// The fill covers what lies below the value: at a ratio of 0.7 and an inner height of 100 it
// starts 70 down and is 30 high.
void BattleHealthProgressBar::laidOut(velum::DisplayObject*, const Rect& inner) {
    if (!fillSkin()) return;
    const double lost = ratio() * inner.height;
    fillSkin()->setClipRect({});
    fillSkin()->setPosition(inner.x, inner.y + lost);
    fillSkin()->setHeight(inner.height - lost);
}

// --- ProgressBarFillSkin

ProgressBarFillSkin::ProgressBarFillSkin(const ProgressBarStyle& style, double height) {
    fill_ = addChild(makePicture(style.fill, style.fillKind));
    if (!style.fillLight.empty()) light_ = addChild(makePicture(style.fillLight, style.fillKind));
    if (style.vertical) return;
    // The padding counts above and below: a height of 20 with padding 3 leaves 14.
    for (const auto& part : {fill_, light_})
        if (part) part->setHeight(height - 2 * style.padding);
}
void ProgressBarFillSkin::setWidth(double width) {
    if (std::abs(fill_->width() - width) < 0.01) return;
    fill_->setWidth(width);
    if (light_) light_->setWidth(width);
}
void ProgressBarFillSkin::setColor(std::uint32_t color) {
    tint(*fill_, color);
}

// --- MPProgressBarWithLabel

std::shared_ptr<velum::ProgressBar> MPProgressBarWithLabel::makeBackBar() const {
    return std::make_shared<velum::ProgressBar>();
}
std::shared_ptr<velum::ProgressBar> MPProgressBarWithLabel::makeFrontBar() const {
    return std::make_shared<NoBgProgressBar>();
}

// Must run before skins, values or label are touched, since those calls use its members unchecked.
// It is not part of the constructor because makeBackBar() and makeFrontBar() are virtual, and
// overrides are not reached from there.
void MPProgressBarWithLabel::initLayout() {
    back_ = addChild(makeBackBar());
    front_ = addChild(makeFrontBar());
    filter_ = std::make_shared<ColorFilter>();
    front_->setFilter(filter_);
    const auto direction =
        style_.vertical ? velum::ProgressBar::Direction::vertical : velum::ProgressBar::Direction::horizontal;
    for (const auto& bar : {back_, front_}) {
        bar->setDirection(direction);
        bar->setPadding(style_.padding);
    }
    label_ = addChild(UIComponentFactory::createTextField<AutoSizingTextField>());
    validateLayout();
}

void MPProgressBarWithLabel::createSkins(double height) {
    for (const auto& bar : {back_, front_}) {
        bar->setBackgroundSkin(makePicture(style_.background, style_.backgroundKind));
        bar->setHeight(height);
        bar->setFillSkin(std::make_shared<ProgressBarFillSkin>(style_, height));
    }
}

void MPProgressBarWithLabel::setLabelOffsetX(double x) {
    labelOffsetX_ = x;
    validateLayout();
}
void MPProgressBarWithLabel::setLabelOffsetY(double y) {
    labelOffsetY_ = y;
    validateLayout();
}
void MPProgressBarWithLabel::setLabelWidth(double width) {
    label_->setWidth(width);
    validateLayout();
}

// A color of 0 leaves both bars alone, whatever backColor is. A fill of another type, such as the
// quad of the battle health bar, fails the cast and is skipped.
void MPProgressBarWithLabel::updateFillSkinColor(std::uint32_t color, std::uint32_t backColor) {
    if (color == 0) return;
    if (auto* skin = dynamic_cast<ProgressBarFillSkin*>(front_->fillSkin().get())) skin->setColor(color);
    if (auto* skin = dynamic_cast<ProgressBarFillSkin*>(back_->fillSkin().get())) skin->setColor(backColor);
}

void MPProgressBarWithLabel::drawLayout() {
    const bool centred = label_->textRenderer().textAlign() == velum::TextAlign::center;
    const Point nudge = centred ? Point{} : style_.labelNudge;
    // velum::unset is a NaN, so isnan() tells an offset that nobody has set from a real 0.
    double x = labelOffsetX_, y = labelOffsetY_;
    const double left = (std::isnan(x) ? Layout::Bar::labelX : x) + nudge.x;
    // The limit comes before the positions, because a narrower label may shrink its letters and so
    // change the sizes read below.
    label_->setMaxWidth(back_->width() - left - Layout::Bar::labelX);
    if (std::isnan(y)) y = half(back_->height() - label_->height());
    if (std::isnan(x)) x = centred ? half(back_->width() - label_->width()) : Layout::Bar::labelX;
    label_->setPosition(front_->x() + x + nudge.x, front_->y() + y + nudge.y);
}

void MPProgressBarWithLabel::updateMinMax(double minimum, double maximum) {
    front_->setRange(minimum, maximum);
    back_->setRange(minimum, maximum);
}

void MPProgressBarWithLabel::moveBar(velum::ProgressBar& bar, double value, double seconds) {
    velum::Juggler& juggler = velum::theJuggler();
    juggler.removeTweens(bar);
    if (seconds <= 0) return bar.setValue(value);
    juggler.tween(std::static_pointer_cast<velum::ProgressBar>(bar.shared_from_this()), seconds)
        .to<&velum::ProgressBar::value, &velum::ProgressBar::setValue>(value);
}

// At most once a second: the tween without a number holds the place until then.
void MPProgressBarWithLabel::flash(double brightnessDuration) {
    velum::Juggler& juggler = velum::theJuggler();
    if (juggler.hasTweens(*filter_)) return;
    juggler.tween(filter_, brightnessDuration)
        .to<&ColorFilter::brightness, &ColorFilter::setBrightness>(0.8)
        .repeat(2, true);
    // With 0.2 this waits 0.2 seconds and runs for 0.8, so hasTweens() stays true for a whole
    // second.
    juggler.tween(filter_, 1 - brightnessDuration).after(brightnessDuration);
}

// A gain from 40 to 70 puts the back bar at 70 at once and lets the front one glide up to it; a
// loss from 70 to 40 drops the front one and lets the back one follow.
void MPProgressBarWithLabel::updateValue(double value, double barDuration, double brightnessDuration) {
    const double before = std::exchange(storedValue_, value);
    // With the default ratio of 0 this never holds, not even for an equal value. With 0.05 and a
    // maximum of 100, a change of 4 is set at once and one of 5 is animated.
    if (std::abs(value - before) < animationThresholdRatio * front_->maximum()) {
        moveBar(*front_, value, 0);
        moveBar(*back_, value, 0);
        return;
    }
    flash(brightnessDuration);
    // The same value again has flashed by now, but a glide still under way is left to finish.
    if (value == before) return;
    moveBar(*front_, value, value > before ? barDuration : 0);
    moveBar(*back_, value, value > before ? 0 : barDuration);
}

// --- BattleHealthProgressBarWithLabel

std::shared_ptr<velum::ProgressBar> BattleHealthProgressBarWithLabel::makeBackBar() const {
    return std::make_shared<velum::ProgressBar>(velum::ProgressBar::VerticalFill::fromTop);
}
std::shared_ptr<velum::ProgressBar> BattleHealthProgressBarWithLabel::makeFrontBar() const {
    return std::make_shared<BattleHealthProgressBar>();
}

void BattleHealthProgressBarWithLabel::createSkins(double height) {
    MPProgressBarWithLabel::createSkins(height);
    // The front bar becomes a bare white band, invisible until flash() raises its alpha; laidOut()
    // gives it the height of what is left.
    front_->setBackgroundSkin(nullptr);
    front_->setFillSkin(UIComponentFactory::createQuad(1, 1, 0xFFFFFF));
    front_->fillSkin()->setAlpha(0);
}
void BattleHealthProgressBarWithLabel::setHeroAssetId(const std::string& portrait) {
    back_->setBackgroundSkin(getDisplayObject(portrait));
}

void BattleHealthProgressBarWithLabel::flash(double brightnessDuration) {
    velum::Juggler& juggler = velum::theJuggler();
    const velum::ProgressBar::Skin& band = front_->fillSkin();
    if (juggler.hasTweens(*band)) return;
    band->setAlpha(0.8);
    juggler.tween(band, brightnessDuration).alpha(0);
    juggler.tween(band, 1 - brightnessDuration).after(brightnessDuration);
}

// --- ResourceProgressBar

void ResourceProgressBar::animateText(int amount, double duration, bool shouldPlaySFX) {
    velum::Juggler& juggler = velum::theJuggler();
    juggler.removeTweens(*this);
    // counted_ begins at -1, so even a first amount of 0 differs and gets written.
    if (counted_ != amount)
        juggler.tween(*this, duration)
            .to<&ResourceProgressBar::counted, &ResourceProgressBar::setCounted>(amount)
            .ease(velum::easeIn)
            .onStep(*this, [this, shouldPlaySFX] {
                const std::string text = NumberUtil::format(counted_);
                // Several steps can give the same text, and the sound goes only with a visible
                // change.
                if (text == label().text()) return;
                if (shouldPlaySFX) playSFX("s_counter_increase", {.allowInterrupt = false});
                label().setText(text);
            });
    updateValue(amount, duration);
}

// Goes past updateValue(), so nothing flashes; moveBar() with 0 seconds also ends a glide still
// under way.
void ResourceProgressBar::updateWithoutAnimation(int amount) {
    velum::theJuggler().removeTweens(*this);
    counted_ = amount;
    label().setText(NumberUtil::format(amount));
    moveBar(*front_, amount, 0);
    moveBar(*back_, amount, 0);
}

// --- LevelProgressBar

LevelRing::LevelRing() {
    addChild(getDisplayObject("LevelProgressBarFill"));
    setVisible(false);
}
void LevelRing::setFraction(double fraction) {
    fraction_ = fraction;
    setVisible(fraction > 0);
    // The mask is centred in the ring's own coordinates; 0.25 leaves the quarter from twelve to
    // three o'clock.
    if (fraction > 0) setMask(pieSlice({Badge::radius, Badge::radius}, Badge::radius, fraction));
}

LevelProgressBar::LevelProgressBar() {
    background_ = addChild(getDisplayObject("LevelProgressBarBg"));
    ring_ = add<LevelRing>();
    ring_->setPosition(half(background_->width() - ring_->width()),
                       half(background_->height() - ring_->height()));
    // ribbonY counts from the top of the badge but the clip from the top of the ring, so the ring
    // must be placed first: a ribbon at 80 and a ring at 5 leave 75.
    ring_->setClipRect(Rect{0, 0, ring_->width(), Badge::ribbonY - ring_->y()});
    label_ = UIComponentFactory::createAndAddTextField(*this, velum::unset,
                                                       getTextFormat(Badge::text, velum::TextAlign::center));
    validateLayout();
}

void LevelProgressBar::updateWithHero(const std::string& portraitAssetId) {
    if (portrait_) removeChild(*portrait_);
    portrait_ = addChildAt(getDisplayObject(portraitAssetId), childIndex(*label_));
    validateLayout();
}

// Call updateWithLevel() first: it only stores the level, and the movement started here reads it.
void LevelProgressBar::updateWithXp(double fraction) {
    targetPie_ = fraction;
    step();
}

// Does one leg of the movement and runs again when its tween ends. From level 3 at 0.6 to level 5
// at 0.2 the ring fills, restarts at 0 as level 4, fills, restarts as level 5 and turns to 0.2. A
// first level, or one not above the shown one, is taken over without such rounds.
void LevelProgressBar::step() {
    velum::Juggler& juggler = velum::theJuggler();
    const auto turnTo = [&](double fraction) {
        juggler.removeTweens(*ring_);
        juggler.tween(*ring_, 1).to<&LevelRing::fraction, &LevelRing::setFraction>(fraction).onEnd(
            *this, [this] { step(); });
    };
    if (targetLevel_ <= shownLevel_ || shownLevel_ == 0) {
        shownLevel_ = targetLevel_;
        // Without this test the last leg would start again each time it ended.
        if (piePercentage() != targetPie_)
            turnTo(targetPie_);
        else
            juggler.removeTweens(*ring_);
    } else if (piePercentage() == 1) {
        setPiePercentage(0);
        ++shownLevel_;
        step();
    } else {
        turnTo(1);
    }
    label_->setText(std::to_string(shownLevel_));
    validateLayout();
}

void LevelProgressBar::drawLayout() {
    label_->setPosition(half(background_->width() - label_->width()) + Badge::textX, Badge::textY);
    if (portrait_) portrait_->setPosition(Badge::portraitX, Badge::portraitY);
}
