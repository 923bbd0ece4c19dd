#include "ui/layers/FloatingTextLayer.h"

#include "base/Numbers.h"
#include "services/UiSounds.h"
#include "state/InterfaceEvents.h"
#include "ui/Layout.h"
#include "ui/StageCover.h"
#include "ui/UIComponentFactory.h"
#include "ui/windows/WindowLayer.h"
#include "velum/Velum.h"

using velum::theJuggler;
namespace Notice = Layout::Notice;

FloatingTextLayer::FloatingTextLayer() {
    // On ground of many colours the outline alone would get lost around red letters.
    warning_ = addLabel(0xFF0000, {{}, {.color = 0xFFFFFF, .blur = Notice::halo}});
    info_ = addLabel(0xFFFFFF, TextFormats::CAPTION_FILTERS);
    validateLayout();
}

std::shared_ptr<MPTextField> FloatingTextLayer::addLabel(std::uint32_t color,
                                                         const FilterDefinitions& filters) {
    auto label = UIComponentFactory::createAndAddTextField(
        *this, velum::unset, getTextFormat(Notice::text, velum::TextAlign::center, color, filters));
    label->setWordWrap(true);
    label->setAlpha(0);
    return label;
}

void FloatingTextLayer::drawLayout() {
    const auto [width, height] = stageSize();
    for (const auto& label : {warning_, info_}) {
        label->setWidth(width - 2 * Notice::sides);
        label->setX(Notice::sides);
    }
    // More lines grow upwards, away from what the curtain says and from what the player can tap.
    const auto line = [](const MPTextField& label) {
        return label.height() / std::max(1, label.textRenderer().lineCount());
    };
    warning_->setY(std::max(0.0, Notice::warningY + line(*warning_) - warning_->height()));
    info_->setVisible(!isInfoStatic_ || !areWindowsOpen_);
    if (isInfoStatic_) return info_->setY(half(height - info_->height()));
    info_->setY(height - std::max(Notice::infoBottom - line(*info_), takenBelow()) - info_->height());
}

void FloatingTextLayer::say(MPTextField& label, const std::string& text) {
    theJuggler().removeTweens(label);
    label.setText(text);
    label.setPivotY(0);
    validateLayout();
}
void FloatingTextLayer::comeAndGo(MPTextField& label, double delay) {
    theJuggler().tween(label, 0.1).alpha(1).after(delay).ease(velum::easeOut);
    // It rises by its pivot, since drawLayout() may place it again meanwhile.
    theJuggler()
        .tween(label, 0.7)
        .alpha(0)
        .to<&MPTextField::pivotY, &MPTextField::setPivotY>(Notice::rise)
        .after(delay + 2)
        .ease(velum::easeOut);
}

void FloatingTextLayer::showWarningNotification(const std::string& text, double delay) {
    playSFX("s_error");
    say(*warning_, text);
    comeAndGo(*warning_, delay);
}
void FloatingTextLayer::showInfoNotification(const std::string& text, double delay) {
    if (isInfoStatic_) return;
    say(*info_, text);
    comeAndGo(*info_, delay);
}

void FloatingTextLayer::showStaticInfoNotification(const std::string& text, double delay) {
    isInfoStatic_ = true;
    say(*info_, text);
    theJuggler().tween(*info_, 0).alpha(1).after(delay);
}
void FloatingTextLayer::hideStaticInfoNotification() {
    if (!isInfoStatic_) return;
    isInfoStatic_ = false;
    say(*info_, "");
    info_->setAlpha(0);
}
void FloatingTextLayer::makeRoomForWindows(bool areOpen) {
    areWindowsOpen_ = areOpen;
    validateLayout();
}

void FloatingTextLayerMediator::start() {
    listen(UINotificationEvent::SHOW_WARNING,
           [this](const UINotificationEvent& e) { view.showWarningNotification(e.message, e.delay); });
    listen(UINotificationEvent::SHOW_INFO,
           [this](const UINotificationEvent& e) { view.showInfoNotification(e.message, e.delay); });
    listen(UINotificationEvent::SHOW_STATIC_INFO,
           [this](const UINotificationEvent& e) { view.showStaticInfoNotification(e.message, e.delay); });
    listen(UINotificationEvent::HIDE_STATIC_INFO, [this] { view.hideStaticInfoNotification(); });
    listen(ModalEvent::MODAL_SHOWN, [this] { view.makeRoomForWindows(true); });
    listen(ModalEvent::MODAL_HIDDEN, [this] { view.makeRoomForWindows(false); });
    listen(WindowCloseEvent::CLOSE_ALL, [this] { view.makeRoomForWindows(false); });
}
