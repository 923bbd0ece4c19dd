#pragma once

#include "base/Signal.h"
#include "context/Mediator.h"
#include "velum/Container.h"
#include "velum/Touch.h"

namespace velum {

// The root of all that is shown. Its size does not depend on what stands on it.
class Stage : public Container {
public:
    static constexpr double slipOfATap = 20;  // px

    Stage(double width, double height);
    ~Stage() override;

    double stageWidth() const { return width_; }
    double stageHeight() const { return height_; }
    double width() const override { return width_; }
    double height() const override { return height_; }
    std::uint32_t color() const { return color_; }
    void setColor(std::uint32_t color);

    // A view stands on the stage with all its children, or is about to leave. This is where mediators come
    // from.
    Signal<View&> viewCame, viewLeaves;

    // What a new touch at this point belongs to: the stage itself if it meets nothing, none if the stage is
    // untouchable. A new touch makes one hit test only, so whoever asks first does it for all.
    DisplayObject* touchTarget(Point position);

    // Whoever takes the touches away, as the scene does, also takes those that are held: they tap no more.
    void setTouchable(bool touchable) override;

    // The stage itself is hit wherever nothing else is.
    DisplayObject* hitTest(Point local, bool forTouch) override;

private:
    friend class Container;
    friend class DisplayObject;
    friend class Velum;
    void resize(double width, double height);
    void came(DisplayObject& top);
    void leaves(DisplayObject& top);
    void touch(int id, TouchPhase phase, Point position);
    void endAllTouches();
    void hover(Point position);

    double width_, height_;
    std::uint32_t color_ = 0;
    bool looksOld_ = true;  // what was drawn last no longer fits
    std::vector<Touch> touches_;
    std::weak_ptr<DisplayObject> hovered_;
    struct Answer {
        Point position;
        std::weak_ptr<DisplayObject> target;
    };
    std::optional<Answer> answer_;
};

}  // namespace velum
