#include "game/windows/CardRenderer.h"

#include "game/windows/Pictures.h"
#include "services/AssetRepository.h"
#include "ui/UIComponentFactory.h"

using namespace UIComponentFactory;

CardRenderer::CardRenderer() : BaseItemRenderer(false) {
    setWidth(cardWidth);
    setHeight(cardHeight);
    initBackground();
    picture_ = add<velum::Container>();
    name_ =
        createAndAddAutoSizingTextField(*this, cardWidth - 110, getTextFormat(20, velum::TextAlign::center));
    warningBand_ = addChild(getScale3DisplayObject("ErrorBg"));
    warningBand_->setWidth(cardWidth - 20);
    warning_ = createAndAddTextField(*this, cardWidth - 36, getTextFormat(16, velum::TextAlign::center));
    warning_->setWordWrap(true);
    marker_ = add<MarkerView>();
    marker_->updateCount(0);
    showWarning({});
}

void CardRenderer::setGrey(bool isGrey) {
    picture_->setFilter(isGrey ? getGrayscaleFilter() : nullptr);
    toggleBackground(!isGrey);
}

void CardRenderer::showWarning(const std::string& text, bool isGrey) {
    warning_->setText(text);
    warning_->setVisible(!text.empty());
    warningBand_->setVisible(!text.empty());
    warningBand_->setFilter(isGrey ? getGrayscaleFilter() : nullptr);
}

void CardRenderer::drawLayout() {
    constexpr double pictureTop = 44, pictureHeight = 122, margin = 30;
    name_->setPosition((cardWidth - name_->width()) / 2, 14);
    fitInto(*picture_, {margin, pictureTop}, {cardWidth - 2 * margin, pictureHeight});
    warningBand_->setPosition(10, cardHeight - 70);
    warning_->setPosition(18, cardHeight - 70 + (warningBand_->height() - warning_->height()) / 2);
    marker_->setPosition(cardWidth - 36, 4);
}

std::shared_ptr<MPList> createCardList(double windowWidth) {
    auto list = createList(Direction::horizontal, windowWidth - 40, 2 * CardRenderer::cardHeight + 14, false);
    list->setLayout({.kind = velum::ListLayout::Kind::tiledColumns, .gap = 12, .perLine = 2});
    list->setSelectable(false);
    return list;
}
