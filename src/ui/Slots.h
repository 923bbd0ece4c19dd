#pragma once

#include <cstdint>
#include <memory>
#include <string>

#include "ui/Layout.h"
#include "ui/MPSprite.h"
#include "ui/TextFields.h"

// A square portrait: a tinted plate in a frame, with a picture fitted inside.
class GenericSlotView : public MPSprite {
public:
    explicit GenericSlotView(double width, std::uint32_t fillColor = 0x869383);
    void updateWithVisual(const std::string& assetId, double margin = Layout::Slot::pictureMargin);
    void clearVisual();
    void setFillColor(std::uint32_t color);

protected:
    void drawLayout() override;

private:
    std::shared_ptr<velum::DisplayObject> plate_, picture_, frame_;
};

// A small count on the corner of something, shown while there is anything to count.
class MarkerView : public MPSprite {
public:
    MarkerView();
    void updateCount(int count);

protected:
    void drawLayout() override;

private:
    std::shared_ptr<velum::DisplayObject> plate_;
    std::shared_ptr<MPTextField> label_;
};

// A number that counts to its new value.
class ResourceTextField : public MPTextField {
public:
    void animateText(int amount, double seconds = 2.5);

private:
    int shown() const { return shown_; }
    void setShown(int amount);
    int shown_ = -1;
};
