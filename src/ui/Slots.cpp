/*
 * Lays out portraits and count markers and runs numbers up to a new amount. The two views create
 * their parts in the constructor and place them in drawLayout(), which follows from
 * validateLayout() after a change of picture or count. ResourceTextField instead lets a tween
 * write through setShown(), which keeps number and text together.
 */
#include "ui/Slots.h"

#include <algorithm>

#include "base/NumberUtil.h"
#include "base/Numbers.h"
#include "services/AssetRepository.h"
#include "ui/Layout.h"
#include "ui/Tint.h"
#include "ui/UIComponentFactory.h"
#include "velum/Velum.h"

namespace Slot = Layout::Slot;

GenericSlotView::GenericSlotView(double width, std::uint32_t fillColor) {
    plate_ = addChild(getScale3DisplayObject("TroopPortraitFill"));
    // The plate is centred later, so the frame reaches one unit past it on either side.
    plate_->setWidth(width - 2);
    frame_ = addChild(getScale3DisplayObject("TroopPortraitFrame"));
    frame_->setWidth(width);
    setFillColor(fillColor);
    validateLayout();
}
void GenericSlotView::setFillColor(std::uint32_t color) {
    tint(*plate_, color);
}
void GenericSlotView::clearVisual() {
    if (picture_) removeChild(*picture_, true);
    picture_.reset();
}
void GenericSlotView::updateWithVisual(const std::string& assetId, double margin) {
    clearVisual();
    picture_ = addChildAt(getDisplayObject(assetId), childIndex(*frame_));
    const double width = picture_->width(), height = picture_->height();
    // The longer side decides: a picture of 100 by 200 in a frame 60 high with margin 10 gets
    // scale 50 / 200 = 0.25 and becomes 25 by 50.
    picture_->setScale(height > width ? (frame_->height() - margin) / height
                                      : (frame_->width() - margin) / width);
    validateLayout();
}
void GenericSlotView::drawLayout() {
    for (const auto& part : {plate_, picture_})
        if (part)
            part->setPosition((frame_->width() - part->width()) / 2, (frame_->height() - part->height()) / 2);
}

MarkerView::MarkerView() {
    plate_ = addChild(getScale9DisplayObject("MarkerBg"));
    plate_->setHeight(Slot::markerHeight);
    label_ = UIComponentFactory::createAndAddTextField(*this, velum::unset, getTextFormat(Slot::markerText));
    validateLayout();
}
// It grows to the left for a long number, away from what it sits on the corner of.
void MarkerView::drawLayout() {
    const double width = std::max(Slot::markerWidth, label_->width() + Slot::markerPadding);
    plate_->setWidth(width);
    // The right edge stays at markerWidth: if that is 20 and the number needs 30, the plate starts
    // at -10.
    plate_->setX(Slot::markerWidth - width);
    label_->setPosition(plate_->x() + (width - label_->width()) / 2,
                        (Slot::markerHeight - label_->height()) / 2);
}
void MarkerView::updateCount(int count) {
    label_->setText(std::to_string(count));
    validateLayout();
    setVisible(count > 0);
}

void ResourceTextField::setShown(int amount) {
    shown_ = amount;
    setText(NumberUtil::format(amount));
}
void ResourceTextField::animateText(int amount, double seconds) {
    velum::Juggler& juggler = velum::theJuggler();
    // The old count stops even when the amount is already shown; otherwise it would run on past
    // it.
    juggler.removeTweens(*this);
    if (shown_ != amount)
        juggler.tween(*this, seconds).to<&ResourceTextField::shown, &ResourceTextField::setShown>(amount);
}
