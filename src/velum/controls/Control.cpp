#include "velum/controls/Control.h"

#include <cmath>
#include <vector>

#include "platform/Loop.h"
#include "velum/Velum.h"
#include "velum/controls/Theme.h"

namespace velum {

// The controls on the stage that have to be laid out before the next drawing.
class ValidationQueue {
public:
    void add(Control& control) {
        if (control.queued_) return;
        control.queued_ = true;
        waiting_.push_back(std::static_pointer_cast<Control>(control.shared_from_this()));
        // Each run of the game has a display list of its own, and inherits what waited when the last one
        // ended.
        if (!steps_.isConnected() && hasVelum()) steps_ = theVelum().validating.add([this] { run(); });
    }

private:
    void run() {
        // By index: laying one out may add others, and they belong to the same step.
        for (std::size_t i = 0; i < waiting_.size(); ++i) {
            const std::shared_ptr<Control> control = std::move(waiting_[i]);
            control->queued_ = false;
            if (control->stage()) platform::theLoop().guarded([&] { control->validate(); });
        }
        waiting_.clear();
    }

    std::vector<std::shared_ptr<Control>> waiting_;
    Connection steps_;
};

namespace {
ValidationQueue queue;
}

double Control::width() const {
    upToDate();
    return size_.width;
}
double Control::height() const {
    upToDate();
    return size_.height;
}

void Control::setWidth(double width) {
    if (given_.width == width || (std::isnan(width) && std::isnan(given_.width))) return;
    given_.width = width;
    invalidate();
}
void Control::setHeight(double height) {
    if (given_.height == height || (std::isnan(height) && std::isnan(given_.height))) return;
    given_.height = height;
    invalidate();
}
double Control::widthOr(double measured) const {
    return std::isnan(given_.width) ? measured : given_.width;
}
double Control::heightOr(double measured) const {
    return std::isnan(given_.height) ? measured : given_.height;
}

void Control::setEnabled(bool enabled) {
    if (enabled_ == enabled) return;
    enabled_ = enabled;
    invalidate();
}

void Control::invalidate() {
    if (layingOut_) return;
    valid_ = false;
    changed();
    if (stage()) queue.add(*this);
}

void Control::validate() {
    if (!valid_ && !layingOut_) {
        // One that fails is tried again after the next change, and not in every frame.
        struct Done {
            Control& control;
            ~Done() {
                control.layingOut_ = false;
                control.valid_ = true;
            }
        } done{*this};
        layingOut_ = true;
        const Size measured = layOut();
        size_ = {widthOr(measured.width), heightOr(measured.height)};
    }
    if (!complete_ && stage() && !layingOut_) {
        complete_ = true;
        creationComplete.dispatch();
    }
}

void Control::onAddedToStage() {
    if (!themed_) {
        themed_ = true;
        if (Theme* theme = Theme::current()) theme->initialize(*this);
    }
    if (!valid_ || !complete_) queue.add(*this);
}

Rect Control::boundsThrough(const Matrix& matrix) const {
    upToDate();
    return matrix.bounds({0, 0, size_.width, size_.height});
}

Rect Control::touchArea() const {
    upToDate();
    const double width = std::max(size_.width, minTouchSize_.width);
    const double height = std::max(size_.height, minTouchSize_.height);
    return {(size_.width - width) / 2, (size_.height - height) / 2, width, height};
}

}  // namespace velum
