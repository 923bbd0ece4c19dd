#include "velum/controls/ProgressBar.h"

#include <algorithm>

namespace velum {

void ProgressBar::setValue(double value) {
    value = std::clamp(value, minimum_, std::max(minimum_, maximum_));
    if (value_ == value) return;
    value_ = value;
    invalidate();
}
void ProgressBar::setRange(double minimum, double maximum) {
    minimum_ = minimum;
    maximum_ = maximum;
    setValue(value_);
    invalidate();
}
double ProgressBar::ratio() const {
    return maximum_ > minimum_ ? (value_ - minimum_) / (maximum_ - minimum_) : 0;
}
void ProgressBar::setDirection(Direction direction) {
    direction_ = direction;
    invalidate();
}
void ProgressBar::setPadding(double padding) {
    padding_ = padding;
    invalidate();
}

void ProgressBar::replace(Skin& slot, Skin skin) {
    if (slot && slot->parent() == this) removeChild(*slot);
    slot = std::move(skin);
    if (&slot == &fill_) naturalHeight_ = -1;
    if (slot) {
        slot->setVisible(false);
        const bool behind = &slot == &background_ || &slot == &backgroundDisabled_;
        addChildAt(slot, behind ? 0 : numChildren());
    }
    invalidate();
}

DisplayObject* ProgressBar::shown(const Skin& normal, const Skin& disabled) {
    const Skin& wanted = !isEnabled() && disabled ? disabled : normal;
    for (const Skin& skin : {normal, disabled})
        if (skin) skin->setVisible(skin == wanted);
    return wanted.get();
}

Size ProgressBar::layOut() {
    DisplayObject* background = shown(background_, backgroundDisabled_);
    const Size size{widthOr(background ? background->width() : 0),
                    heightOr(background ? background->height() : 0)};
    if (background) {
        background->setWidth(size.width);
        background->setHeight(size.height);
    }
    backgroundRefreshed(background);

    DisplayObject* fill = shown(fill_, fillDisabled_);
    fillRefreshed(fill);
    const Rect inner{padding_, padding_, size.width - 2 * padding_, size.height - 2 * padding_};
    if (fill) {
        fill->setClipRect({});
        fill->setPosition(inner.x, inner.y);
        if (direction_ == Direction::vertical) {
            fill->setWidth(inner.width);
            fill->setHeight(inner.height);
            if (naturalHeight_ < 0) naturalHeight_ = fill->height();
            const double height = ratio() * naturalHeight_;
            fill->setClipRect(Rect{0, verticalFill_ == VerticalFill::fromTop ? 0 : fill->height() - height,
                                   fill->width(), height});
        } else {
            fill->setWidth(inner.width);
            fill->setClipRect(Rect{0, 0, ratio() * inner.width, fill->height()});
        }
    }
    laidOut(fill, inner);
    return size;
}

}  // namespace velum
