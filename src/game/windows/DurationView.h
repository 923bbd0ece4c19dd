#pragma once

#include "ui/MPSprite.h"
#include "ui/TextFields.h"

// A clock and how long something takes.
class DurationView : public MPSprite {
public:
    DurationView();
    void updateWithSeconds(double seconds);

private:
    std::shared_ptr<MPTextField> text_;
};
