/*
 * Turns touches and hovering into a button state, and a completed tap into onTrigger. Setters
 * mostly just store a value and invalidate; layOut later picks the skin, icon and label format for
 * the current state and selection, and placeContent arranges them. The field heldBy_ ties the
 * touch handling together: while it holds an id, only that touch can press, release or trigger the
 * button.
 */
#include "velum/controls/Button.h"

#include <cmath>

#include "platform/NativeStage.h"
#include "velum/controls/Theme.h"
#include "velum/controls/TouchClaim.h"

namespace velum {

// Invalidates before the caller has changed anything, so fetch the table anew for each change: one
// made later through a kept reference does not invalidate.
ByState<Button::Picture>& Button::skins() {
    invalidate();
    return skins_;
}
ByState<Button::Picture>& Button::icons() {
    invalidate();
    return icons_;
}
ByState<ElementFormat>& Button::labelFormats() {
    invalidate();
    return formats_;
}

void Button::setLabel(std::string label) {
    if (label_ == label) return;
    label_ = std::move(label);
    invalidate();
}
// Made on first use, so a button without a label need not have a renderer.
TextRenderer& Button::labelRenderer() {
    if (!renderer_) setLabelRenderer(Theme::makeTextRenderer());
    return *renderer_;
}
void Button::setLabelRenderer(std::shared_ptr<TextRenderer> renderer) {
    if (renderer_) removeChild(*renderer_);
    renderer_ = addChild(std::move(renderer));
    invalidate();
}

void Button::setIconPlace(IconPlace place, double gap) {
    iconPlace_ = place;
    gap_ = gap;
    invalidate();
}
void Button::setIconOffset(double x, double y) {
    iconOffset_ = {x, y};
    invalidate();
}
void Button::setLabelPadding(double left, double right) {
    paddingLeft_ = left;
    paddingRight_ = right;
    invalidate();
}

// Sends no signal, and invalidates even if the selection stays the same.
void Button::setSelectedSilently(bool selected) {
    selected_ = selected;
    invalidate();
}
void Button::setSelected(bool selected) {
    if (selected_ == selected) return;
    setSelectedSilently(selected);
    selectionChanged.dispatch();
}
void Button::setEnabled(bool enabled) {
    if (enabled == isEnabled()) return;
    Control::setEnabled(enabled);
    setTouchable(enabled);
    // Must follow Control::setEnabled, because letGo picks the state from isEnabled(). It also
    // drops a touch that is still held.
    letGo();
}

void Button::setState(ButtonState state) {
    if (state_ == state) return;
    state_ = state;
    invalidate();
}

void Button::letGo() {
    heldBy_ = -1;
    // Disabled goes before hover, and hover before up.
    setState(!isEnabled() ? ButtonState::disabled : isUnderMouse_ ? ButtonState::hover : ButtonState::up);
}
void Button::onRemovedFromStage() {
    onHover(false);
    // Needed besides onHover, which returns early if the mouse was not over the button and leaves
    // a held button alone.
    letGo();
}
void Button::onHover(bool isOver) {
    if (isUnderMouse_ == isOver) return;
    isUnderMouse_ = isOver;
    platform::theStage().showHand(isOver);
    if (heldBy_ < 0) letGo();
}

// It gives way about its middle, and a finger at its rim has not left it by that.
bool Button::isOver(const Touch& touch) {
    const Rect own = boundsThrough({});
    const Point middle{own.x + own.width / 2, own.y + own.height / 2};
    // Local distances grow as the button shrinks: at scale 0.9, a finger 45 units from the middle
    // reads as 50. Multiplying by the scale gives 45 again, which is compared with the area at
    // full size.
    return touchArea().contains(middle + (touch.positionIn(*this) - middle) * scaleX());
}

void Button::onTouch(const TouchEvent& event) {
    if (!isEnabled()) return letGo();
    // A free button is taken only by a touch that begins on it. One that is held ignores other
    // fingers, since its own touch then comes as unchanged.
    if (heldBy_ < 0) {
        const Touch* begun = event.touchOn(*this, TouchPhase::began);
        if (!begun) return;
        heldBy_ = begun->id;
        setState(ButtonState::down);
        return;
    }
    const Touch* held = event.touchOn(*this, heldBy_);
    if (!held) return;
    // A touch that has been taken away releases the button without triggering it.
    if (TouchClaim::isTakenFrom(held->id, *this)) return letGo();
    // Sliding off changes only the state. The touch is still held, so sliding back presses the
    // button again.
    if (held->phase == TouchPhase::moved) setState(isOver(*held) ? ButtonState::down : ButtonState::up);
    if (held->phase == TouchPhase::ended) {
        // Measured before letGo, as a change of state may change the scale that isOver uses.
        const bool tapped = isOver(*held);
        letGo();
        // Stays last: a listener may have dropped the button, and onTrigger keeps it alive only
        // until it returns.
        if (tapped) onTrigger();
    }
}

void Button::onTrigger() {
    // A listener may take the button away.
    const std::shared_ptr<DisplayObject> self = shared_from_this();
    triggered.dispatch();
    if (toggle_) setSelected(!selected_);
}

DisplayObject* Button::hitTest(Point local, bool forTouch) {
    if (forTouch && (!isVisible() || !isTouchable())) return nullptr;
    if (clipRect() && !clipRect()->contains(local)) return nullptr;
    // Answers for its children too: a touch on the label or icon hits the button itself.
    return touchArea().contains(local) ? this : nullptr;
}

void Button::show(Picture& shown, const ByState<Picture>& table, int index) {
    const Picture* wanted = table.find(state_, selected_);
    const Picture next = wanted ? *wanted : nullptr;
    // A picture that serves several states stays where it is, and is not removed and added again.
    if (next == shown) return;
    if (shown) removeChild(*shown);
    shown = next;
    if (shown) addChildAt(shown, index);
}

Size Button::layOut() {
    show(skin_, skins_, 0);
    // NaN means that no width was given; the skin then keeps its own.
    if (skin_ && skinsFollowWidth_ && !std::isnan(givenWidth()) &&
        std::abs(skin_->width() - givenWidth()) > 0.01)
        skin_->setWidth(givenWidth());
    skinRefreshed();

    // The skin lies at the bottom, with the icon right above it.
    show(icon_, icons_, skin_ ? 1 : 0);
    iconRefreshed();

    // An empty label makes no renderer, but one that exists must still be told, or it would go on
    // showing the old text.
    if (!label_.empty() || renderer_) {
        TextRenderer& renderer = labelRenderer();
        renderer.setText(label_);
        renderer.setEnabled(isEnabled());
        if (const ElementFormat* format = formats_.find(state_, selected_)) {
            renderer.setElementFormat(*format);
            renderer.setDisabledElementFormat(*format);
        }
    }
    labelRefreshed();

    const double gap = icon_ && !label_.empty() ? gap_ : 0;
    double width = skin_ ? skin_->width() : 0, height = skin_ ? skin_->height() : 0;
    // Without a skin the content sets the size: icon 20, gap 5, label 60 and paddings of 10 each
    // make a width of 105.
    if (!skin_) {
        if (icon_) width = icon_->width(), height = icon_->height();
        if (!label_.empty())
            width += gap + renderer_->width(), height = std::max(height, renderer_->height());
        width += paddingLeft_ + paddingRight_;
    }
    width = widthOr(width);
    height = heightOr(height);
    placeContent(width, height);
    laidOut();
    return {width, height};
}

void Button::placeContent(double width, double height) {
    const bool beside = icon_ && iconPlace_ != IconPlace::centred;
    // A centred icon takes no room, so the label is placed as if there were none.
    const double iconRoom = beside ? icon_->width() + (label_.empty() ? 0 : gap_) : 0;
    double labelWidth = 0;
    if (renderer_) {
        // Never wider than the button: what can shrink does, the rest is cut.
        renderer_->setWidth(unset);
        const double room = std::max(0.0, width - paddingLeft_ - paddingRight_ - iconRoom);
        if (renderer_->width() > room) renderer_->setWidth(room);
        labelWidth = label_.empty() ? 0 : renderer_->width();
    }
    const double inner = width - paddingLeft_ - paddingRight_;
    // Icon and label are centred as one block. With width 200, no padding, icon 20, gap 5 and
    // label 75, x is 50: a left icon stands at 50 and the label at 75, or the label at 50 and a
    // right icon at 130.
    double x = paddingLeft_ + (inner - iconRoom - labelWidth) / 2;
    if (beside && iconPlace_ == IconPlace::left) {
        icon_->setPosition(x + iconOffset_.x, (height - icon_->height()) / 2 + iconOffset_.y);
        x += iconRoom;
    }
    if (renderer_) renderer_->setPosition(x, (height - renderer_->height()) / 2);
    if (beside && iconPlace_ == IconPlace::right)
        icon_->setPosition(x + labelWidth + (label_.empty() ? 0 : gap_) + iconOffset_.x,
                           (height - icon_->height()) / 2 + iconOffset_.y);
    if (icon_ && !beside)
        icon_->setPosition((width - icon_->width()) / 2 + iconOffset_.x,
                           (height - icon_->height()) / 2 + iconOffset_.y);
}

}  // namespace velum
