#include "ui/MPButton.h"

#include "services/AssetRepository.h"
#include "services/UiSounds.h"
#include "ui/Layout.h"

using velum::ButtonState;

MPButton::MPButton(bool isToggle) {
    setToggle(isToggle);
}

void MPButton::setPaddings(double left, double right, double top, double bottom) {
    left_ = left, right_ = right, top_ = top, bottom_ = bottom;
    invalidate();
}
void MPButton::laidOut() {
    // Only the sizes are known to the button; the room is shared out evenly on both sides.
    if (left_ + right_ + top_ + bottom_ == 0) return;
    const double width = shownSkin() ? shownSkin()->width() : 0,
                 height = shownSkin() ? shownSkin()->height() : 0;
    setMinTouchSize(widthOr(width) + left_ + right_, heightOr(height) + top_ + bottom_);
}

void MPButton::playSound() {
    if (isEnabled()) playSFX(sound_);
}
void MPButton::onTrigger() {
    playSound();
    Button::onTrigger();
}
void MPButton::onTouch(const velum::TouchEvent& event) {
    if (event.first().phase == velum::TouchPhase::began) pressed.dispatch();
    Button::onTouch(event);
}

void MPButton::setState(ButtonState next) {
    const ButtonState before = state();
    if (before == next) return;
    Button::setState(next);
    if (!animated_ || !velum::hasVelum() || !stage()) return;
    if (next == ButtonState::down)
        squeeze();
    else if (before == ButtonState::down)
        next == ButtonState::disabled ? settle() : springBack();
}

MPRigidButton::MPRigidButton(std::string normalSkinId, std::string tapSkinId)
    : normal_(std::move(normalSkinId)), tap_(std::move(tapSkinId)) {
    setName(normal_);
    constexpr double around = Layout::Button::touchPadding;
    setPaddings(around, around, around, around);
}
void MPRigidButton::laidOut() {
    MPButton::laidOut();
    // A picture of its own on the button goes down with it.
    const bool alone = (shownIcon() != nullptr) != !label().empty();
    if (!alone || state() != ButtonState::down) return;
    velum::DisplayObject* content = shownIcon() ? shownIcon() : labelRendererIfAny();
    if (content) content->setY(content->y() + Layout::Button::pressedDepth);
}

AbilitySlotButton::AbilitySlotButton(bool isToggle) : MPButton(isToggle) {
    corner_ = addChild(getDisplayObject("AbilityButtonCorner"));
    corner_->setVisible(false);
}
void AbilitySlotButton::setSelected(bool selected) {
    MPButton::setSelected(selected);
    corner_->setVisible(isSelected());  // whoever heard of it may have taken it back
}
void AbilitySlotButton::setEnabled(bool enabled) {
    const int heldBy = heldBy_;
    MPButton::setEnabled(enabled);
    heldBy_ = heldBy;  // energy may come or go under the finger
    setTouchable(true);
}
void AbilitySlotButton::laidOut() {
    MPButton::laidOut();
    setChildIndex(*corner_, numChildren() - 1);
}

void AbilitySlotButton::onTouch(const velum::TouchEvent& event) {
    if (isEnabled()) return MPButton::onTouch(event);
    if (heldBy_ < 0) {
        if (const velum::Touch* begun = event.touchOn(*this, velum::TouchPhase::began)) heldBy_ = begun->id;
        return;
    }
    const velum::Touch* held = event.touchOn(*this, heldBy_);
    if (!held || held->phase != velum::TouchPhase::ended) return;
    const bool tapped = isOver(*held);
    letGo();
    if (tapped) onTrigger();
}
