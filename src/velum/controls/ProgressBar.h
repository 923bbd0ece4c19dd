#pragma once

#include <memory>

#include "velum/controls/Control.h"

namespace velum {

// Shows a number between two others as a fill that is cut off where the number stands.
class ProgressBar : public Control {
public:
    enum class Direction { horizontal, vertical };
    enum class VerticalFill { fromTop, fromBottom };

    explicit ProgressBar(VerticalFill fill = VerticalFill::fromBottom) : verticalFill_(fill) {}

    double value() const { return value_; }
    double minimum() const { return minimum_; }
    double maximum() const { return maximum_; }
    void setValue(double value);  // held within the range
    void setRange(double minimum, double maximum);
    double ratio() const;  // 0 to 1; an empty range is 0

    Direction direction() const { return direction_; }
    void setDirection(Direction direction);
    void setPadding(double padding);

    using Skin = std::shared_ptr<DisplayObject>;
    void setBackgroundSkin(Skin skin) { replace(background_, std::move(skin)); }
    void setBackgroundDisabledSkin(Skin skin) { replace(backgroundDisabled_, std::move(skin)); }
    void setFillSkin(Skin skin) { replace(fill_, std::move(skin)); }
    void setFillDisabledSkin(Skin skin) { replace(fillDisabled_, std::move(skin)); }
    const Skin& fillSkin() const { return fill_; }

protected:
    // Hooks after the background and the fill have been chosen, and after all is placed.
    virtual void backgroundRefreshed(DisplayObject*) {}
    virtual void fillRefreshed(DisplayObject*) {}
    virtual void laidOut(DisplayObject* /*fill*/, const Rect& /*inner*/) {}
    Size layOut() override;

private:
    void replace(Skin& slot, Skin skin);
    DisplayObject* shown(const Skin& normal, const Skin& disabled);

    Skin background_, backgroundDisabled_, fill_, fillDisabled_;
    double value_ = 0, minimum_ = 0, maximum_ = 1, padding_ = 0;
    double naturalHeight_ = -1;  // of the fill, as it was when first shown
    Direction direction_ = Direction::horizontal;
    VerticalFill verticalFill_;
};

}  // namespace velum
