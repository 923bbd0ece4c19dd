#pragma once

#include "ui/Lists.h"
#include "ui/Slots.h"
#include "ui/TextFields.h"

// A card in a list of things to choose from: a picture, its name, and a band that says what stands in the
// way.
class CardRenderer : public BaseItemRenderer {
public:
    static constexpr double cardWidth = 246, cardHeight = 216;
    CardRenderer();

protected:
    velum::Container& picture() const { return *picture_; }
    void showName(const std::string& name) { name_->setText(name); }
    void setGrey(bool isGrey);
    void showWarning(const std::string& text, bool isGrey = false);  // no text, no band
    void showMarker(int count) { marker_->updateCount(count); }
    void drawLayout() override;

private:
    std::shared_ptr<velum::Container> picture_;
    std::shared_ptr<AutoSizingTextField> name_;
    std::shared_ptr<MPTextField> warning_;
    std::shared_ptr<velum::DisplayObject> warningBand_;
    std::shared_ptr<MarkerView> marker_;
};

// Two rows of cards that go on to the right.
std::shared_ptr<MPList> createCardList(double windowWidth);
