#include "game/windows/CardRenderer.h"

#include <algorithm>
#include <cmath>

#include "game/windows/Pictures.h"
#include "services/AssetRepository.h"
#include "ui/UIComponentFactory.h"

using namespace UIComponentFactory;

CardRenderer::CardRenderer() {
    setWidth(cardWidth);
    setHeight(cardHeight);
    initBackground();
    picture_ = add<velum::Container>();
    name_ = createAndAddAutoSizingTextField(*this, cardWidth - 110,
                                            getPaperTextFormat(20, velum::TextAlign::center));
    for (FigureView* figure : {&left_, &right_})
        *figure = {add<velum::Container>(),
                   createAndAddAutoSizingTextField(*this, 76, getPaperTextFormat(20))};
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

void CardRenderer::showFigures(const Figure& left, const Figure& right) {
    show(left_, left);
    show(right_, right);
}
void CardRenderer::show(const FigureView& view, const Figure& figure) {
    constexpr double iconHeight = 31;
    view.icon->removeChildren();
    view.text->setText(figure.iconAssetId.empty() ? "" : figure.text);
    if (figure.iconAssetId.empty()) return;
    auto icon = view.icon->addChild(getDisplayObject(figure.iconAssetId));
    icon->setScale(iconHeight / icon->height());
    view.text->setFormat(getPaperTextFormat(20, velum::TextAlign::left,
                                            figure.isWarning ? 0xB3261E : TextFormats::COLOR_DARK_BROWN));
}

void CardRenderer::drawLayout() {
    constexpr double pictureTop = 44, margin = 30;
    const double pictureHeight = warningBand_->isVisible() ? 97 : 122;  // the band would cut off its foot
    name_->setPosition((cardWidth - name_->width()) / 2, 14);
    fitInto(*picture_, {margin, pictureTop}, {cardWidth - 2 * margin, pictureHeight});
    warningBand_->setPosition(10, cardHeight - 70);
    warning_->setPosition(18, cardHeight - 70 + (warningBand_->height() - warning_->height()) / 2);
    marker_->setPosition(cardWidth - 36, 4);
    constexpr double footMiddle = 189;
    const auto place = [](const FigureView& figure, double x) {
        figure.icon->setPosition(x, footMiddle - figure.icon->height() / 2);
        figure.text->setPosition(x + 38, footMiddle - figure.text->height() / 2);
    };
    place(left_, 14);
    place(right_, cardWidth - 118);
}

namespace {
constexpr double cardGap = 12, listMargin = 20;
}

std::shared_ptr<MPList> createCardList(double windowWidth) {
    auto list = createList(Direction::horizontal, windowWidth - 2 * listMargin,
                           2 * CardRenderer::cardHeight + 14, false);
    list->setLayout({.kind = velum::ListLayout::Kind::tiledColumns, .gap = cardGap, .perLine = 2});
    list->setSelectable(false);
    return list;
}

void showInList(MPList& list, std::vector<velum::ListCollection::Item> cards, double cardWidth,
                double windowWidth) {
    const velum::ListLayout& layout = list.layout();
    const int perColumn = layout.kind == velum::ListLayout::Kind::tiledColumns ? layout.perLine : 1;
    const double columns = std::ceil(static_cast<double>(cards.size()) / perColumn);
    list.setWidth(std::min(windowWidth - 2 * listMargin, columns * (cardWidth + layout.gap) - layout.gap));
    const Point seen = list.scrollPosition();  // stays where it is when cards are shown anew
    list.setDataProvider(std::make_shared<velum::ListCollection>(std::move(cards)));
    list.validate();
    list.scrollTo(seen);
}

std::vector<velum::ListCollection::Item> inLines(const std::vector<velum::ListCollection::Item>& cards) {
    constexpr std::size_t perPage = 6;
    std::vector<velum::ListCollection::Item> ordered;
    for (std::size_t page = 0; page < cards.size(); page += perPage) {
        const std::size_t count = std::min(perPage, cards.size() - page), perLine = (count + 1) / 2;
        for (std::size_t column = 0; column < perLine; ++column) {
            ordered.push_back(cards[page + column]);
            if (column + perLine < count) ordered.push_back(cards[page + column + perLine]);
        }
    }
    return ordered;
}
