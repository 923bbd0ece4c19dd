#include "game/windows/DurationView.h"

#include "base/DateTimeUtil.h"
#include "services/AssetRepository.h"
#include "ui/UIComponentFactory.h"

FigureView::FigureView(const std::string& iconAssetId) {
    constexpr double iconHeight = 36;
    auto plate = addChild(getScale3DisplayObject("TimeBg"));
    plate->setWidth(150);
    plate->setPosition(8, 1);
    auto icon = addChild(getDisplayObject(iconAssetId));
    icon->setScale(iconHeight / icon->height());
    text_ = UIComponentFactory::createAndAddTextField(*this, 110, getTextFormat(20));
    text_->setPosition(44, 7);
}

void DurationView::updateWithSeconds(double seconds) {
    setText(DateTimeUtil::getCompactUserFriendlyTime(seconds * 1000));
}
