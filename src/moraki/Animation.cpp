#include "moraki/Animation.h"

#include "moraki/FpsSync.h"
#include "moraki/GameRoot.h"

namespace {

std::vector<ActionFrame> framesOf(const GameRoot& root, const std::string& rootName, int first, int last) {
    std::vector<ActionFrame> frames;
    for (int i = first; i <= last; ++i)
        frames.push_back({.index = i, .reference = root.atlasReference(rootName + std::to_string(i))});
    return frames;
}

}  // namespace

void Animation::bind() {
    ownerSprite = &GameSprite::of(*this);
    view = ownerSprite->view;
    root_ = owner()->root();
}

double Animation::precise() const {
    return root_->sync().precise;
}

void Animation::update() {
    frameCounter += precise();
}

void Animation::destroy() {
    Behavior::destroy();
    ownerSprite = nullptr;
    view = nullptr;
}

Action::Action(std::string actionName, double frameDuration, std::vector<ActionFrame> actionFrames,
               const Options& options)
    : name(std::move(actionName)),
      frames(std::move(actionFrames)),
      loop(options.loop),
      modifier(options.modifier ? options.modifier : std::make_shared<NumberContainer>()) {
    for (std::size_t i = 0; i < frames.size(); ++i) {
        frames[i].duration = options.frameDurations.empty() ? frameDuration : options.frameDurations.at(i);
        frames[i].next = i + 1 < frames.size() ? &frames[i + 1] : loop ? &frames[0] : nullptr;
    }
}

// --- ActionAnimation

ActionAnimation::ActionAnimation(std::string rootName, int start, int last, int duration)
    : startFrame(start),
      stopFrame(last),
      assetRootName_(std::move(rootName)),
      startIndex_(start),
      lastIndex_(last) {
    frameDuration = duration;
}

void ActionAnimation::config() {
    if (initialized) return;
    frames_ = framesOf(*ownerSprite->gameRoot, assetRootName_, startIndex_, lastIndex_);
    for (ActionFrame& each : frames_) each.duration = frameDuration;
    startEnabled = false;
    Animation::config();
}

void ActionAnimation::startAnimation() {
    buildRun();
    enable();
}

void ActionAnimation::setForward(bool forward) {
    way_ = forward ? 1 : -1;
    buildRun();
}

void ActionAnimation::setFrame(int picture) {
    current_ = &frame(picture);
}

void ActionAnimation::buildRun() {
    ActionFrame& first = frame(startFrame);
    ActionFrame& last = frame(stopFrame);
    for (ActionFrame* each = &first; each != &last; each = each->next) {
        int next = each->index + way_;
        if (next > lastIndex_) next = startIndex_;
        if (next < startIndex_) next = lastIndex_;
        each->next = &frame(next);
    }
    last.next = current_ = &first;
    stop_ = loop ? nullptr : &last;
}

void ActionAnimation::update() {
    frameCounter += precise();
    while (frameCounter > current_->duration) {
        if (current_ == stop_) {
            disable();
            animationFinished.dispatch();
            return;
        }
        frameCounter -= current_->duration;
        current_ = current_->next;
    }
    if (shown_ == current_) return;
    shown_ = current_;
    if (view) view->setAtlasReference(current_->reference);
}

void ActionAnimation::destroy() {
    animationFinished.removeAll();
    Animation::destroy();
}

// --- LoopAnimation

void LoopAnimation::config() {
    if (initialized) return;
    action_ = std::make_unique<Action>("LoopAnimation", frameDuration,
                                       framesOf(*ownerSprite->gameRoot, assetRootName, startIndex, lastIndex),
                                       Action::Options{.frameDurations = frameDurations});
    // Pictures that last no time at all would never let the update end.
    double length = 0;
    for (const ActionFrame& frame : action_->frames) length += frame.duration;
    startEnabled = length > 0;
    if (startEnabled) current_ = &action_->frames.front();
    Animation::config();
}

void LoopAnimation::update() {
    frameCounter += precise();
    while (frameCounter > current_->duration) {
        frameCounter -= current_->duration;
        current_ = current_->next;
        if (current_->action) current_->action->dispatch();
    }
    if (current_->index == shownPicture_) return;
    shownPicture_ = current_->index;
    if (view) view->setAtlasReference(current_->reference);
}
