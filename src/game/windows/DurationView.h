#pragma once

#include <string>

#include "ui/MPSprite.h"
#include "ui/TextFields.h"

// A clock and how long something takes, on a plate that is as wide as they need.
class DurationView : public MPSprite {
public:
    enum class Plate { dark, frame };
    explicit DurationView(Plate plate = Plate::dark);
    void updateWithSeconds(double seconds);  // from a minute on without its seconds
    void setText(const std::string& text);

protected:
    void drawLayout() override;

private:
    std::shared_ptr<velum::DisplayObject> plate_, icon_;
    std::shared_ptr<MPTextField> text_;
};
