#pragma once

#include <cstdint>
#include <memory>
#include <optional>
#include <string>
#include <string_view>

#include "base/Geometry.h"
#include "base/Signal.h"

namespace velum {

class ColorMatrixFilter;
class Container;
class Painter;
class Stage;
class TouchEvent;

// Something that can be shown. It has its place in its parent's coordinates, and lives as long as its parent
// or anyone else holds it, so it is always made by std::make_shared.
//
// Derived classes say how large they are (boundsThrough) and how they look (draw), and call changed() when
// that differs from what was drawn before.
class DisplayObject : public std::enable_shared_from_this<DisplayObject> {
public:
    DisplayObject() = default;
    DisplayObject(const DisplayObject&) = delete;
    DisplayObject& operator=(const DisplayObject&) = delete;
    virtual ~DisplayObject();

    // --- Place. Units, and radians clockwise. A negative scale mirrors. The pivot is the own point that
    // stands at (x, y) and stays there when the object turns or grows.
    double x() const { return x_; }
    double y() const { return y_; }
    double scaleX() const { return scaleX_; }
    double scaleY() const { return scaleY_; }
    double rotation() const { return rotation_; }
    double pivotX() const { return pivotX_; }
    double pivotY() const { return pivotY_; }
    virtual void setX(double x);
    virtual void setY(double y);
    virtual void setScaleX(double scale);
    virtual void setScaleY(double scale);
    void setRotation(double radians);
    void setPivotX(double x);
    void setPivotY(double y);
    void setPosition(double x, double y) { setX(x), setY(y); }
    void setScale(double scale) { setScaleX(scale), setScaleY(scale); }

    // --- Size: what it takes up in its parent now. Writing it scales the object, unless its kind knows
    // better.
    virtual double width() const { return bounds().width; }
    virtual double height() const { return bounds().height; }
    virtual void setWidth(double width);
    virtual void setHeight(double height);

    // --- Looks and touches.
    double alpha() const { return alpha_; }
    bool isVisible() const { return visible_; }
    bool isTouchable() const { return touchable_; }
    const std::shared_ptr<ColorMatrixFilter>& filter() const { return filter_; }
    // In its own coordinates. What lies outside is neither shown nor touched, and does not count in its size.
    const std::optional<Rect>& clipRect() const { return clipRect_; }
    void setAlpha(double alpha);  // 0 to 1
    virtual void setVisible(bool visible);
    virtual void setTouchable(bool touchable);  // an untouchable container disables everything in it
    void setFilter(std::shared_ptr<ColorMatrixFilter> filter);
    void setClipRect(std::optional<Rect> rect);

    // --- Relatives.
    Container* parent() const { return parent_; }
    Stage* stage() const { return stage_; }  // none while it is not on the stage
    void removeFromParent(bool dispose = false);
    bool isInside(const DisplayObject& ancestor) const;  // or the same
    // The first of a type on the way up, itself included; the list row of a button, say.
    template <class T>
    T* nearest();

    // For tests and for finding one's way in a large view.
    const std::string& name() const { return name_; }
    void setName(std::string name) { name_ = std::move(name); }
    // What a player can read on it, if it is a text.
    virtual std::string_view shownText() const { return {}; }

    // --- Space. `space` is the object itself or one of its ancestors; none means the stage, or the topmost
    // ancestor of what is not on the stage.
    Rect bounds() const { return boundsIn(nullptr, true); }  // in the parent
    Rect bounds(const DisplayObject* space) const { return boundsIn(space, false); }
    Matrix transformation(const DisplayObject* space) const;
    const Matrix& matrix() const;  // from here to the parent
    Point localToGlobal(Point p) const { return transformation(nullptr).apply(p); }
    Point globalToLocal(Point p) const { return transformation(nullptr).inverse().apply(p); }

    // --- Events. Each is made when somebody first asks for it; derived classes override the functions below.
    Signal<const TouchEvent&>& touched() { return signals().touched; }  // on it or on any of its descendants
    Signal<>& addedToStage() { return signals().addedToStage; }
    Signal<>& removedFromStage() { return signals().removedFromStage; }

    // What lies under a point of its own coordinates: itself, a descendant or nothing. For a touch, what is
    // invisible or untouchable is looked through.
    virtual DisplayObject* hitTest(Point local, bool forTouch);

    // Lets go of handlers, filter and whatever a derived class holds. It can still be read afterwards.
    virtual void dispose();
    bool isDisposed() const { return disposed_; }

    // Its extent, seen through a matrix that leads from its own coordinates to somewhere.
    virtual Rect boundsThrough(const Matrix& matrix) const = 0;
    // Adds its pictures. The painter already stands in its coordinates.
    virtual void draw(Painter& painter) const = 0;

protected:
    // Called before the signal of the same name, with parents before their children.
    virtual void onAddedToStage() {}
    virtual void onRemovedFromStage() {}  // it still stands on the stage
    // Also when only the px of a unit have changed.
    virtual void onStageResized(Size /*before*/) {}
    virtual void onTouch(const TouchEvent&) {}
    virtual void onHover(bool /*isOver*/) {}  // the mouse has come to rest on it, or left it

    // It looks different from now on.
    void changed();

private:
    friend class Container;
    friend class Painter;
    friend class Stage;
    struct Signals {
        Signal<const TouchEvent&> touched;
        Signal<> addedToStage, removedFromStage;
    };
    Signals& signals();
    Rect boundsIn(const DisplayObject* space, bool inParent) const;
    void moved();

    double x_ = 0, y_ = 0, scaleX_ = 1, scaleY_ = 1, rotation_ = 0, pivotX_ = 0, pivotY_ = 0, alpha_ = 1;
    mutable Matrix matrix_;
    mutable bool matrixIsOld_ = false;
    bool visible_ = true, touchable_ = true, disposed_ = false;
    bool announced_ = false;  // it has been told that it is on the stage
    Container* parent_ = nullptr;
    Stage* stage_ = nullptr;
    std::shared_ptr<ColorMatrixFilter> filter_;
    std::optional<Rect> clipRect_;
    std::unique_ptr<Signals> signals_;
    std::string name_;
};

}  // namespace velum

// Complete, so that parent() can be used.
#include "velum/Container.h"
