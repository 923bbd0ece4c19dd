#pragma once

#include <limits>
#include <string>

#include "velum/Container.h"

namespace velum {

inline constexpr double unset = std::numeric_limits<double>::quiet_NaN();

// A part of the interface that knows its own size and places what it holds. It does so once per step at the
// most, before it is drawn, or as soon as somebody asks for its size.
//
// Width and height do not count its scale. One that was not set is what layOut() measures.
class Control : public Container {
public:
    double width() const override;
    double height() const override;
    void setWidth(double width) override;  // `unset`: as large as it needs
    void setHeight(double height) override;

    // Touches around it count too, as far as these reach beyond its size.
    void setMinTouchSize(double width, double height) { minTouchSize_ = {width, height}; }

    bool isEnabled() const { return enabled_; }
    virtual void setEnabled(bool enabled);

    // The theme knows special parts by this name.
    const std::string& styleName() const { return styleName_; }
    void setStyleName(std::string name) { styleName_ = std::move(name); }

    // Its looks are old: it lays itself out again before the next drawing, or in validate() at once.
    void invalidate();
    void validate();
    Signal<> creationComplete;  // once, when it is first laid out on the stage

    Rect boundsThrough(const Matrix& matrix) const override;

protected:
    // Places the children and tells how large the control would like to be.
    virtual Size layOut() = 0;
    void onAddedToStage() override;
    void onStageResized(Size) override { invalidate(); }  // texts are a little wider or narrower now

    // For layOut(): what the owner has set, or `unset`.
    double givenWidth() const { return given_.width; }
    double givenHeight() const { return given_.height; }
    double widthOr(double measured) const;
    double heightOr(double measured) const;

    // The rectangle that takes touches.
    Rect touchArea() const;

private:
    friend class ValidationQueue;
    void upToDate() const { const_cast<Control*>(this)->validate(); }

    Size given_{unset, unset}, size_, minTouchSize_;
    std::string styleName_;
    bool enabled_ = true, valid_ = false, layingOut_ = false, themed_ = false, complete_ = false,
         queued_ = false;
};

}  // namespace velum
