#pragma once

#include <string>

#include "ui/MPSprite.h"
#include "ui/TextFields.h"

// An icon on a dark plate, and a figure beside it.
class FigureView : public MPSprite {
public:
    explicit FigureView(const std::string& iconAssetId);
    void setText(const std::string& text) { text_->setText(text); }

private:
    std::shared_ptr<MPTextField> text_;
};

// A clock and how long something takes.
class DurationView : public FigureView {
public:
    DurationView() : FigureView("Time") {}
    void updateWithSeconds(double seconds);
};
