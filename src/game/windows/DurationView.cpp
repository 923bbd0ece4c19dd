#include "game/windows/DurationView.h"

#include "base/DateTimeUtil.h"
#include "services/AssetRepository.h"
#include "ui/UIComponentFactory.h"

DurationView::DurationView() {
    auto plate = addChild(getScale3DisplayObject("TimeBg"));
    plate->setWidth(150);
    plate->setPosition(8, 1);
    addChild(getDisplayObject("Time"));
    text_ = UIComponentFactory::createAndAddTextField(*this, 110, getTextFormat(20));
    text_->setPosition(44, 7);
}
void DurationView::updateWithSeconds(double seconds) {
    text_->setText(DateTimeUtil::getCompactUserFriendlyTime(seconds * 1000));
}
