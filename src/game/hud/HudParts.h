#pragma once

#include "ui/MPSprite.h"
#include "ui/TextFields.h"

// What the HUDs of city and battle share.

std::shared_ptr<velum::DisplayObject> pictureOfHeight(const std::string& assetId, double height);

// Grows from its middle and springs back.
void pulse(velum::DisplayObject& object, double rest, double factor);

// Both between 0 and 1, as the scene wants to know where rewards fly.
Point partOfStage(Point at);

// A trough with an icon on its left end and a text.
class ResourceBackground : public MPSprite {
public:
    ResourceBackground(double width, const std::string& iconAssetId, double iconHeight);
    void setText(const std::string& text);

protected:
    void drawLayout() override;

private:
    std::shared_ptr<velum::DisplayObject> trough_, icon_;
    std::shared_ptr<AutoSizingTextField> text_;
};
