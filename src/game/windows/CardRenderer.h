#pragma once

#include "ui/Lists.h"
#include "ui/Slots.h"
#include "ui/TextFields.h"

// A card in a list of things to choose from: a picture, its name, two figures along its foot, and a band over
// them that says what stands in the way.
class CardRenderer : public BaseItemRenderer {
public:
    static constexpr double cardWidth = 246, cardHeight = 216;
    CardRenderer();

protected:
    struct Figure {
        std::string iconAssetId, text;
        bool isWarning = false;  // in red
    };
    velum::Container& picture() const { return *picture_; }
    void showName(const std::string& name) { name_->setText(name); }
    void setGrey(bool isGrey);
    void showWarning(const std::string& text, bool isGrey = false);  // no text, no band
    // None has no icon.
    void showFigures(const Figure& left, const Figure& right);
    void showMarker(int count) { marker_->updateCount(count); }
    void drawLayout() override;

private:
    struct FigureView {
        std::shared_ptr<velum::Container> icon;
        std::shared_ptr<AutoSizingTextField> text;
    };
    void show(const FigureView& view, const Figure& figure);

    std::shared_ptr<velum::Container> picture_;
    FigureView left_, right_;
    std::shared_ptr<AutoSizingTextField> name_;
    std::shared_ptr<MPTextField> warning_;
    std::shared_ptr<velum::DisplayObject> warningBand_;
    std::shared_ptr<MarkerView> marker_;
};

// Two rows of cards that go on to the right.
std::shared_ptr<MPList> createCardList(double windowWidth);
// The list becomes as wide as its cards, if all of them have room in the window.
void showInList(MPList& list, std::vector<velum::ListCollection::Item> cards, double cardWidth,
                double windowWidth);
// Such a list fills each column first. This order puts the cards into lines of three, and page after page.
std::vector<velum::ListCollection::Item> inLines(const std::vector<velum::ListCollection::Item>& cards);
