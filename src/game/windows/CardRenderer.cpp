#include "game/windows/CardRenderer.h"

#include <algorithm>

#include "game/windows/Pictures.h"
#include "services/AssetRepository.h"
#include "ui/UIComponentFactory.h"

using namespace UIComponentFactory;

namespace {
// Of the cards in a list: the rows overlap a little, the columns stand apart.
constexpr double overlap = 4, besideCard = 16;
}  // namespace

CardRenderer::CardRenderer() {
    setWidth(cardWidth);
    setHeight(cardHeight);
    initBackground();
    setWidth(cardWidth + besideCard);
    picture_ = add<velum::Container>();
    name_ = createAndAddAutoSizingTextField(*this, cardWidth - 110,
                                            getPaperTextFormat(20, velum::TextAlign::center));
    for (FigureView* figure : {&left_, &right_})
        *figure = {add<velum::Container>(),
                   createAndAddAutoSizingTextField(*this, 76, getPaperTextFormat(20))};
    warningBand_ = addChild(getScale3DisplayObject("ErrorBg"));
    warningBand_->setWidth(cardWidth - 20);
    warningBand_->setHeight(44);  // two lines, and as much of the picture as can be
    warning_ = createAndAddTextField(*this, cardWidth - 36, getTextFormat(16, velum::TextAlign::center));
    warning_->setWordWrap(true);
    marker_ = add<MarkerView>();
    marker_->updateCount(0);
    showWarning({});
}

void CardRenderer::showPictureAt(double scale, double middleY) {
    pictureScale_ = scale;
    pictureMiddle_ = middleY;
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
    view.text->setText(figure.text);
    if (figure.iconAssetId.empty()) return;
    auto icon = view.icon->addChild(getDisplayObject(figure.iconAssetId));
    icon->setScale(iconHeight / icon->height());
}

void CardRenderer::drawLayout() {
    name_->setPosition((cardWidth - name_->width()) / 2, 14);
    placeIn(*picture_, {0, pictureMiddle_}, {cardWidth, 0}, pictureScale_);
    const double bandTop = cardHeight - warningBand_->height() - 10;
    warningBand_->setPosition(10, bandTop);
    warning_->setPosition(18, bandTop + (warningBand_->height() - warning_->height()) / 2);
    marker_->setPosition(cardWidth - 36, 4);
    constexpr double footMiddle = 189;
    const auto place = [](const FigureView& figure, double x) {
        figure.icon->setPosition(x, footMiddle - figure.icon->height() / 2);
        const double below = figure.icon->numChildren() > 0 ? 0 : 6;  // a line above it, in place of the icon
        figure.text->setPosition(x + 38, footMiddle + below - figure.text->height() / 2);
    };
    place(left_, 14);
    place(right_, rightFigureX - 38);
}

std::shared_ptr<MPList> createCardList(double windowWidth) {
    constexpr double height = 480, besides = 24;
    constexpr double above = (height - 2 * CardRenderer::cardHeight + overlap) / 2;
    auto list = createList(Direction::horizontal, windowWidth - 10, height, false);
    list->setLayout({.kind = velum::ListLayout::Kind::tiledColumns,
                     .gap = -overlap,
                     .padding = besides,
                     .paddingTop = above - besides,
                     .perLine = 2});
    list->setSelectable(false);
    return list;
}

void showInList(MPList& list, std::vector<velum::ListCollection::Item> cards) {
    velum::ListCollection* const shown = list.dataProvider().get();
    if (shown && shown->count() == static_cast<int>(cards.size())) {  // the same ones, with other values
        for (int i = 0; i < shown->count(); ++i) shown->replace(cards[static_cast<std::size_t>(i)], i);
        return;
    }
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
