#include "ui/layers/FloatingTextLayer.h"

#include <algorithm>

#include "base/Numbers.h"
#include "base/Text.h"
#include "services/AssetRepository.h"
#include "services/UiSounds.h"
#include "state/InterfaceEvents.h"
#include "ui/Layout.h"
#include "ui/UIComponentFactory.h"
#include "velum/Velum.h"

using velum::theJuggler;
namespace Notice = Layout::Notice;

// --- NoticeStrip

NoticeStrip::NoticeStrip(const std::string& plateAssetId) {
    plate_ = addChild(getScale9DisplayObject(plateAssetId));
    label_ = UIComponentFactory::createAndAddTextField(
        *this, velum::unset,
        getTextFormat(Notice::text, velum::TextAlign::center, Notice::color, TextFormats::NO_FILTER));
    label_->setWordWrap(true);
    setAlpha(0);
}

void NoticeStrip::drawLayout() {
    const double stageWidth = velum::theVelum().stage().stageWidth();
    label_->setMaxWidth(std::min(Notice::widest, stageWidth - 2 * Notice::corner));
    label_->setPosition(Notice::sides, Notice::above);
    plate_->setWidth(label_->width() + 2 * Notice::sides);
    plate_->setHeight(label_->height() + 2 * Notice::above);
    setX(half(stageWidth - plate_->width()));
}

bool NoticeStrip::isShown() const {
    return alpha() > 0 || theJuggler().hasTweens(*this);
}

void NoticeStrip::begin(const std::string& text) {
    theJuggler().removeTweens(*this);
    label_->setText(text);
    validateLayout();
}
void NoticeStrip::comeAndGo(const std::string& text, double delay) {
    begin(text);
    const double seconds = std::max(2.0, static_cast<double>(utf16Length(text)) * Notice::secondsPerLetter);
    theJuggler().tween(*this, 0.1).alpha(1).after(delay).ease(velum::easeOut);
    theJuggler().tween(*this, 0.7).alpha(0).y(y() - Notice::rise).after(delay + seconds).ease(velum::easeOut);
}
void NoticeStrip::stay(const std::string& text, double delay) {
    begin(text);
    theJuggler().tween(*this, 0).alpha(1).after(delay);
}
void NoticeStrip::leave() {
    theJuggler().removeTweens(*this);
    setAlpha(0);
}

// --- FloatingTextLayer

FloatingTextLayer::FloatingTextLayer() : top_(Notice::top) {
    warning_ = add<NoticeStrip>("MarkerBg");
    info_ = add<NoticeStrip>("OverlayProgressBg");
}

// Where there are two, the newer one stands below.
void FloatingTextLayer::place(NoticeStrip& strip, const NoticeStrip& other) {
    strip.setY(other.isShown() ? other.bounds().bottom() + Notice::gap : top_);
}

void FloatingTextLayer::showWarningNotification(const std::string& text, double delay) {
    playSFX("s_error");
    place(*warning_, *info_);
    warning_->comeAndGo(text, delay);
}
void FloatingTextLayer::showInfoNotification(const std::string& text, double delay) {
    if (isInfoStatic_) return;
    place(*info_, *warning_);
    info_->comeAndGo(text, delay);
}

void FloatingTextLayer::showStaticInfoNotification(const std::string& text, double delay) {
    isInfoStatic_ = true;
    place(*info_, *warning_);
    info_->stay(text, delay);
}
void FloatingTextLayer::hideStaticInfoNotification() {
    if (!isInfoStatic_) return;
    isInfoStatic_ = false;
    info_->leave();
}

void FloatingTextLayerMediator::start() {
    listen(UINotificationEvent::SHOW_WARNING,
           [this](const UINotificationEvent& e) { view.showWarningNotification(e.message, e.delay); });
    listen(UINotificationEvent::SHOW_INFO,
           [this](const UINotificationEvent& e) { view.showInfoNotification(e.message, e.delay); });
    listen(UINotificationEvent::SHOW_STATIC_INFO,
           [this](const UINotificationEvent& e) { view.showStaticInfoNotification(e.message, e.delay); });
    listen(UINotificationEvent::HIDE_STATIC_INFO, [this] { view.hideStaticInfoNotification(); });
}
