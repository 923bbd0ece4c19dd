#include "game/windows/DurationView.h"

#include "base/DateTimeUtil.h"
#include "services/AssetRepository.h"
#include "ui/UIComponentFactory.h"

DurationView::DurationView(Plate plate) {
    constexpr double iconHeight = 36, frameHeight = 32;
    const bool isDark = plate == Plate::dark;
    plate_ = addChild(isDark ? getScale3DisplayObject("TimeBg") : getScale9DisplayObject("FSLineFrame"));
    if (!isDark) plate_->setHeight(frameHeight);
    icon_ = addChild(getDisplayObject("Time"));
    icon_->setScale(iconHeight / icon_->height());
    text_ = UIComponentFactory::createAndAddTextField(*this, velum::unset,
                                                      isDark ? getTextFormat(20) : getPaperTextFormat(20));
}

void DurationView::updateWithSeconds(double seconds) {
    const double ms = seconds * 1000;
    setText(seconds < 60 ? DateTimeUtil::getUserFriendlyTime(ms)
                         : DateTimeUtil::getUserFriendlyTimeWithoutSeconds(ms));
}
void DurationView::setText(const std::string& text) {
    text_->setText(text);
    validateLayout();
}

void DurationView::drawLayout() {
    constexpr double besideText = 34, plateX = 12;
    plate_->setWidth(text_->width() + besideText);
    plate_->setPosition(plateX, (icon_->height() - plate_->height()) / 2);
    text_->setPosition(plateX + besideText - 8, (icon_->height() - text_->height()) / 2);
}
