#include "game/hud/HudParts.h"

#include "services/AssetRepository.h"
#include "ui/StageCover.h"
#include "ui/UIComponentFactory.h"
#include "velum/Velum.h"

using namespace UIComponentFactory;

std::shared_ptr<velum::DisplayObject> pictureOfHeight(const std::string& assetId, double height) {
    auto picture = getDisplayObject(assetId);
    picture->setScale(height / picture->height());
    return picture;
}

void pulse(velum::DisplayObject& object, double rest, double factor) {
    velum::Juggler& juggler = velum::theJuggler();
    juggler.removeTweens(object);
    object.setScale(rest);
    juggler.tween(object, 0.1).scale(rest * factor).onEnd(object, [&object, rest] { object.setScale(rest); });
}

Point partOfStage(Point at) {
    const auto [width, height] = stageSize();
    return {at.x / width, at.y / height};
}

ResourceBackground::ResourceBackground(double width, const std::string& iconAssetId, double height)
    : trough_(addChild(getScale3DisplayObject("MFProgressBarBg"))),
      icon_(addChild(pictureOfHeight(iconAssetId, height))),
      text_(createAndAddAutoSizingTextField(*this, width - icon_->width(),
                                            getTextFormat(20, velum::TextAlign::center))) {
    trough_->setWidth(width);
    validateLayout();
}
void ResourceBackground::setText(const std::string& text) {
    text_->setText(text);
    validateLayout();
}
void ResourceBackground::drawLayout() {
    icon_->setPosition(-icon_->width() / 3, (trough_->height() - icon_->height()) / 2);
    text_->setPosition(icon_->width() * 2 / 3, (trough_->height() - text_->height()) / 2 + 1);
}
