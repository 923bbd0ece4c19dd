/*
 * Draws an on/off switch and flips it when a touch ends on it. The state in selected_ changes at
 * once, while thumbPlace_ follows between 0 and 1 through a tween; each step invalidates the
 * control, and layOut derives the thumb, the clipping of the tracks and the visible label from
 * that place. Listeners of selectionChanged may therefore see the new state before the thumb
 * arrives.
 */
#include "velum/controls/ToggleSwitch.h"

#include <utility>

#include "platform/NativeStage.h"
#include "velum/Velum.h"

namespace velum {

ToggleSwitch::ToggleSwitch() {
    const auto part = [this](const char* style) {
        auto button = add<Button>();
        button->setStyleName(style);
        button->setTouchable(false);
        return button;
    };
    offTrack_ = part(offTrackStyle);
    onTrack_ = part(onTrackStyle);
    offLabel_ = add<Label>();
    onLabel_ = add<Label>();
    thumb_ = part(thumbStyle);
}

void ToggleSwitch::setSelectedSilently(bool selected) {
    selected_ = selected;
    // A slide still running would go on moving the thumb away from the place set here.
    if (hasVelum()) theVelum().juggler().removeTweens(*this);
    setThumbPlace(selected ? 1 : 0);
}
void ToggleSwitch::setSelected(bool selected) {
    if (selected_ == selected) return;
    selected_ = selected;
    slide();
    selectionChanged.dispatch();
}
void ToggleSwitch::setTexts(std::string on, std::string off) {
    onLabel_->setText(std::move(on));
    offLabel_->setText(std::move(off));
    invalidate();
}
void ToggleSwitch::setLabelFormat(const ElementFormat& format) {
    onLabel_->textRenderer().setElementFormat(format);
    offLabel_->textRenderer().setElementFormat(format);
    invalidate();
}
void ToggleSwitch::setPadding(double left, double right) {
    paddingLeft_ = left;
    paddingRight_ = right;
    invalidate();
}

void ToggleSwitch::setThumbPlace(double place) {
    thumbPlace_ = place;
    invalidate();
}
void ToggleSwitch::slide() {
    const double end = selected_ ? 1 : 0;
    if (!hasVelum() || !stage()) return setThumbPlace(end);
    Juggler& juggler = theVelum().juggler();
    // An earlier slide must go first, or two tweens would write thumbPlace_ toward opposite ends.
    juggler.removeTweens(*this);
    juggler.tween(*this, 0.15).to<&ToggleSwitch::thumbPlace, &ToggleSwitch::setThumbPlace>(end).ease(easeOut);
}

void ToggleSwitch::onTouch(const TouchEvent& event) {
    // Lifting the finger outside the touch area leaves the state alone.
    const Touch* ended = event.touchOn(*this, TouchPhase::ended);
    if (isEnabled() && ended && touchArea().contains(ended->positionIn(*this))) setSelected(!selected_);
}

void ToggleSwitch::onHover(bool isOver) {
    // Calls the stage only when the hover state turns, so a switch removed without the mouse over
    // it leaves the hand cursor alone.
    if (std::exchange(isUnderMouse_, isOver) != isOver) platform::theStage().showHand(isOver);
}
void ToggleSwitch::onRemovedFromStage() {
    Control::onRemovedFromStage();
    onHover(false);
}

DisplayObject* ToggleSwitch::hitTest(Point local, bool forTouch) {
    if (forTouch && (!isVisible() || !isTouchable())) return nullptr;
    return touchArea().contains(local) ? this : nullptr;
}

// The two tracks meet below the thumb, each shown only on its own side of it.
Size ToggleSwitch::layOut() {
    const double width = widthOr(offTrack_->width());
    const double height = heightOr(std::max(offTrack_->height(), thumb_->height()));
    // The distance the thumb can travel. With width 100, a thumb of 30 and paddings of 5 it is 60;
    // at place 0.5 thumbX is 35 and middle 50, so the on track shows 0 to 50 and the off track 50
    // to 100.
    const double way = width - thumb_->width() - paddingLeft_ - paddingRight_;
    const double thumbX = paddingLeft_ + way * thumbPlace_, middle = thumbX + thumb_->width() / 2;
    thumb_->setPosition(thumbX, (height - thumb_->height()) / 2);
    for (const auto& track : {onTrack_, offTrack_}) {
        track->setWidth(width);
        track->setPosition(0, (height - track->height()) / 2);
    }
    onTrack_->setClipRect(Rect{0, 0, middle, onTrack_->height()});
    offTrack_->setClipRect(Rect{middle, 0, std::max(0.0, width - middle), offTrack_->height()});
    // Each label stands where the thumb leaves room at its end, and the thumb slides over it.
    onLabel_->setPosition(paddingLeft_ + (way - onLabel_->width()) / 2, (height - onLabel_->height()) / 2);
    // Centred in the room right of a thumb at place 0: with those numbers around 65, between 35
    // and 95.
    offLabel_->setPosition(width - paddingRight_ - (way + offLabel_->width()) / 2,
                           (height - offLabel_->height()) / 2);
    onLabel_->setVisible(thumbPlace_ > 0.5);
    offLabel_->setVisible(thumbPlace_ <= 0.5);
    return {width, height};
}

}  // namespace velum
