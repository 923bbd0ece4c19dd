#include "game/hud/GaugeButton.h"

#include <utility>

#include "game/hud/HudParts.h"
#include "services/AssetRepository.h"
#include "services/UiSounds.h"
#include "ui/UIComponentFactory.h"
#include "velum/Velum.h"

using namespace UIComponentFactory;

namespace {
constexpr Size buttonSize{106, 107};
constexpr double ribbonRise = 28, clockScale = 0.7, ribbonRoom = 78;
}  // namespace

GaugeButton::GaugeButton(const std::string& iconAssetId)
    : gauge_(createAndAddProgressBarWithLabel<InteractableMainframeProgressBar>(
          *this, {.width = buttonSize.width, .height = buttonSize.height, .maximum = 1})),
      icon_(add<MPSprite>()),
      ribbon_(addChild(getDisplayObject("ButtonTimeBg"))),
      clock_(addChild(getDisplayObject("Supply"))),
      text_(createAndAddAutoSizingTextField(*this, velum::unset, getTextFormat(16))) {
    auto picture = icon_->addChild(getDisplayObject(iconAssetId));
    picture->setPosition(-picture->width() / 2, -picture->height() / 2);
    icon_->setPosition(buttonSize.width / 2, buttonSize.height / 2);
    clock_->setScale(clockScale);
    setAnimated(true);
    fill(1);
    showReady("");
}

void GaugeButton::fill(double fraction) {
    gauge_->progressBar().setValue(fraction);
    gauge_->backProgressBar().setValue(fraction);
}

void GaugeButton::showWaiting(double fraction, const std::string& timeLeft) {
    fill(fraction);
    ribbon_->setVisible(true);
    clock_->setVisible(true);
    text_->setText(timeLeft);
    validateLayout();
}

void GaugeButton::showReady(const std::string& text) {
    fill(1);
    ribbon_->setVisible(!text.empty());
    clock_->setVisible(false);
    text_->setText(text);
    validateLayout();
}

void GaugeButton::showPrice(int gold, bool isAffordable) {
    const std::pair price{gold, isAffordable};
    if (std::exchange(shownPrice_, price) == price) return;
    if (price_) removeChild(*price_, true);
    price_ = add<MPSprite>();
    price_->setTouchable(false);
    const auto plate = price_->addChild(getScale3DisplayObject("EnergyCostBg"));
    const auto icon = price_->addChild(pictureOfHeight("Ore", 22));
    const auto amount = createAndAddTextField(
        *price_, velum::unset,
        getTextFormat(16, velum::TextAlign::left, isAffordable ? 0xFFFFFF : Colors::tooDear),
        std::to_string(gold));
    constexpr double margin = 7, bottom = 3;
    icon->setPosition(margin, (plate->height() - icon->height()) / 2);
    amount->setPosition(margin + icon->width() + 3, (plate->height() - amount->height()) / 2);
    plate->setWidth(amount->x() + amount->width() + margin);
    price_->setPosition((buttonSize.width - plate->width()) / 2,
                        buttonSize.height - bottom - plate->height());
}

void GaugeButton::drawLayout() {
    const double rise = ribbon_->isVisible() ? ribbonRise : 0;  // hidden, it makes the button no higher
    ribbon_->setPosition((buttonSize.width - ribbon_->width()) / 2, -rise);
    const double gap = clock_->isVisible() ? clock_->width() + 2 : 0;
    text_->setMaxWidth(ribbonRoom - gap);
    const double left = (buttonSize.width - gap - text_->width()) / 2;
    const double middle = ribbon_->y() + ribbon_->height() / 2 - 3;
    clock_->setPosition(left, middle - clock_->height() / 2);
    text_->setPosition(left + gap, middle - text_->height() / 2);
}

void GaugeButton::shine() {
    velum::Juggler& juggler = velum::theJuggler();
    juggler.removeTweens(*icon_);
    juggler.removeTweens(*light_);
    icon_->setScale(1);
    icon_->setFilter(light_);
    juggler.tween(*icon_, 0.06).scale(0.9).after(0.5).onStart([] { playSFX("s_notification_1"); });
    juggler.tween(*icon_, 0.06).scale(1.1).after(0.56);
    juggler.tween(*icon_, 0.08).scale(1).after(0.62);
    juggler.tween(light_, 0.56)
        .to<&ColorFilter::brightness, &ColorFilter::setBrightness>(0.6)
        .after(0.7)
        .repeat(2, true)
        .onEnd(*this, [this] { icon_->setFilter(nullptr); });
}
