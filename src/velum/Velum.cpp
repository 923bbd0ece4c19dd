/*
 * Runs the display list frame by frame and keeps a pointer to the velum made last, which the free
 * functions read. Platform touches arrive in px, are turned into stage units and go straight to
 * the stage, while a mouse position waits for the next advance. Drawing records the stage into the
 * painter only when something has changed, and the GPU painter then shows that record.
 */
#include "velum/Velum.h"

#include <cassert>

#include "base/Clock.h"
#include "platform/NativeStage.h"
#include "velum/GpuPainter.h"
#include "velum/TextPages.h"

namespace velum {

namespace {

Velum* current = nullptr;

TouchPhase phaseOf(platform::Touch::Phase phase) {
    switch (phase) {
        case platform::Touch::Phase::began:
            return TouchPhase::began;
        case platform::Touch::Phase::moved:
            return TouchPhase::moved;
        case platform::Touch::Phase::ended:
            break;
    }
    return TouchPhase::ended;
}

}  // namespace

Velum& theVelum() {
    assert(current);
    return *current;
}
bool hasVelum() {
    return current != nullptr;
}
double contentScaleFactor() {
    return current ? current->contentScaleFactor() : 1;
}

Velum::Velum(const Options& options)
    : options_(options),
      contentScaleFactor_(options.viewport.width / options.stage.width),
      stage_(std::make_shared<Stage>(options.stage.width, options.stage.height)),
      lastStep_(theClock().now()) {
    current = this;
    if (platform::theStage().isOpen()) gpu_ = std::make_unique<GpuPainter>();
    // Px to units: a viewport 2272 px wide over a stage of 1136 units gives a factor of 2, so px
    // 200 becomes unit 100.
    connections_ += platform::theStage().touch.add([this](const platform::Touch& touched) {
        touch(touched.id, phaseOf(touched.phase), touched.position * (1 / contentScaleFactor_));
    });
    connections_ += platform::theStage().touchesLost.add([this] { stage_->endAllTouches(); });
    connections_ += platform::theStage().mouseHover.add(
        [this](Point position) { mouse_ = position * (1 / contentScaleFactor_); });
}

Velum::~Velum() {
    // Goes first, since the handlers capture this and use the stage that is taken down below.
    connections_.disconnectAll();
    stage_->endAllTouches();
    stage_->removeChildren(true);
    stage_.reset();
    forgetTextPages();
    // A newer velum may have been made before this one ends; its pointer must stay.
    if (current == this) current = nullptr;
}

void Velum::resize(Size stage, Size viewport) {
    options_.stage = stage;
    options_.viewport = viewport;
    contentScaleFactor_ = viewport.width / stage.width;
    stage_->endAllTouches();
    stage_->resize(stage.width, stage.height);
}

void Velum::advance() {
    const std::int64_t now = theClock().now();
    // The clock counts in milliseconds: 16 of them make a step of 0.016 seconds.
    const double seconds = static_cast<double>(now - lastStep_) / 1000;
    lastStep_ = now;
    stage_->answer_.reset();
    // Taking the position out leaves mouse_ empty, so many moves between two frames cause one
    // hover, at the last place.
    if (const auto mouse = std::exchange(mouse_, {})) stage_->hover(*mouse);
    juggler_.advance(seconds);
    advanced(seconds);
    // Comes last, so that what tweens and listeners have changed in this step is validated before
    // it is drawn.
    validating();
}

void Velum::clear() {
    if (gpu_) gpu_->clear(stage_->color());
}

void Velum::draw() {
    if (!gpu_) return;
    // If neither the stage nor a colour filter has changed, the record of the last frame is shown
    // again.
    const bool isNew = stage_->looksOld_ || filterChanges_ != ColorMatrixFilter::changeCount();
    if (isNew) {
        // Before drawing: a text may be laid out anew while it is drawn.
        stage_->looksOld_ = false;
        filterChanges_ = ColorMatrixFilter::changeCount();
        painter_.begin(contentScaleFactor_, options_.viewport);
        painter_.child(*stage_);
        painter_.end();
    }
    gpu_->show(painter_, options_.viewport, isNew);
}

void Velum::touch(int id, TouchPhase phase, Point position) {
    stage_->touch(id, phase, position);
}

bool Velum::tap(DisplayObject& object) {
    if (object.stage() != stage_.get()) return false;
    // What is seen is cut by the stage, then by the clip of the object and of each ancestor. An
    // object 100 wide at x = 1100 on a stage of 1136 keeps 36, and its middle is at 1118.
    Rect seen = object.bounds(nullptr).intersection({0, 0, stage_->width(), stage_->height()});
    for (DisplayObject* clipping = &object; clipping; clipping = clipping->parent())
        if (clipping->clipRect())
            seen = seen.intersection(clipping->transformation(nullptr).bounds(*clipping->clipRect()));
    const Point middle{seen.x + seen.width / 2, seen.y + seen.height / 2};
    const DisplayObject* hit = seen.isEmpty() ? nullptr : stage_->hitTest(middle, true);
    // A child of the object may be hit, or an ancestor that answers for it. The stage is an
    // ancestor of everything on it, so it must be ruled out by itself.
    if (!hit || !(hit->isInside(object) || object.isInside(*hit)) || hit == stage_.get()) return false;
    touch(0, TouchPhase::began, middle);
    touch(0, TouchPhase::ended, middle);
    return true;
}

}  // namespace velum
