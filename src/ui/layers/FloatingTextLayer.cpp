#include "ui/layers/FloatingTextLayer.h"

#include "services/UiSounds.h"
#include "state/InterfaceEvents.h"
#include "ui/Layout.h"
#include "ui/UIComponentFactory.h"
#include "velum/Velum.h"

using velum::theJuggler;
namespace Notice = Layout::Notice;

namespace {
const velum::Stage& stageOf() {
    return velum::theVelum().stage();
}
}  // namespace

FloatingTextLayer::FloatingTextLayer() {
    const auto addLabel = [this](std::uint32_t color) {
        auto label = UIComponentFactory::createAndAddTextField(
            *this, stageOf().stageWidth() - 2 * Notice::margin,
            getTextFormat(Notice::text, velum::TextAlign::center, color, TextFormats::CAPTION_FILTERS));
        label->setWordWrap(true);
        label->setAlpha(0);
        return label;
    };
    warning_ = addLabel(0xFF0000);
    info_ = addLabel(0xFFFFFF);
    validateLayout();
}

void FloatingTextLayer::drawLayout() {
    for (const auto& label : {warning_, info_}) label->setWidth(stageOf().stageWidth() - 2 * Notice::margin);
    warning_->setPosition(Notice::margin, Notice::warningY);
    if (!isInfoStatic_) info_->setPosition(Notice::margin, stageOf().stageHeight() - Notice::infoBottom);
}

void FloatingTextLayer::comeAndGo(MPTextField& label, const std::string& text, double delay) {
    theJuggler().removeTweens(label);
    label.setText(text);
    drawLayout();
    theJuggler().tween(label, 0.1).alpha(1).after(delay).ease(velum::easeOut);
    theJuggler().tween(label, 0.7).alpha(0).y(label.y() - Notice::rise).after(delay + 2).ease(velum::easeOut);
}

void FloatingTextLayer::showWarningNotification(const std::string& text, double delay) {
    playSFX("s_error");
    comeAndGo(*warning_, text, delay);
}
void FloatingTextLayer::showInfoNotification(const std::string& text, double delay) {
    if (!isInfoStatic_) comeAndGo(*info_, text, delay);
}

void FloatingTextLayer::showStaticInfoNotification(const std::string& text, double delay) {
    theJuggler().removeTweens(*info_);
    if (waiting_) waiting_->cancel();
    isInfoStatic_ = true;
    info_->setText(text);
    info_->setPosition(Notice::margin, (stageOf().stageHeight() - info_->height()) / 2);
    waiting_ = theJuggler().call(delay, [label = info_] { label->setAlpha(1); });
}
void FloatingTextLayer::hideStaticInfoNotification() {
    if (!isInfoStatic_) return;
    if (waiting_) waiting_->cancel();
    isInfoStatic_ = false;
    info_->setAlpha(0);
    info_->setText("");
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
