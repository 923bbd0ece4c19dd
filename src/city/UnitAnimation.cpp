/*
 * Plays a unit's named actions by walking from frame to frame and showing the picture that fits
 * the frame and the direction on its body parts. bind() takes the frame count from UnitData and
 * the actions from the mind, and config() starts the first action. That has to happen before
 * addPart(), because showFrame() reads the current frame. Sprites are held weakly, so the view
 * remains free to destroy them.
 */
#include "city/UnitAnimation.h"

#include <algorithm>

#include "city/BaseUnitAI.h"
#include "city/UnitData.h"
#include "moraki/GameRoot.h"

// With a mirrorSum of 5, directions 3, 4 and 5 show the pictures of 2, 1 and 0 in a mirror.
const Directions Directions::six{6, 3, 5, {1, -4.0 / 15, -15.0 / 4}};
// With a mirrorSum of 8, directions 5, 6 and 7 mirror 3, 2 and 1, while 0 and 4 have no mirrored
// partner.
const Directions Directions::eight{8, 5, 8, {5.0 / 3, 3.0 / 5, -12.0 / 65, -65.0 / 12}};

// Counts the limits that the slope has fallen to or below, starting from the last direction for x
// > 0 and from `behind` for x < 0. With six directions, (1, 0) passes one limit: (1 + 5) % 6 is 0.
// For (-1, 0) it is 1 + 2, so 3. A zero x is handled first, as it has no slope.
int Directions::towards(double x, double y) const {
    const int behind = count / 2 - 1;
    if (x == 0) return y > 0 ? count - 1 : behind;
    const double slope = y / x;
    const auto passed =
        std::count_if(slopes.begin(), slopes.end(), [&](double limit) { return slope <= limit; });
    return (static_cast<int>(passed) + (x > 0 ? count - 1 : behind)) % count;
}

void UnitAnimation::bind() {
    DirectedAnimation::bind();
    if (const UnitData* data = owner()->get<UnitData>())
        framesPerDirection_ = data->dio.unitVisualTypeDIO->frames;
    if (const BaseUnitAI* mind = owner()->get<BaseUnitAI>()) rawActions = mind->rawActions;
}

void UnitAnimation::config() {
    if (initialized) return;
    DirectedAnimation::config();
    setAction(rawActions.front()->name);
}

void UnitAnimation::destroy() {
    parts_.clear();
    DirectedAnimation::destroy();
}

// --- The body

void UnitAnimation::addPart(GameSprite& sprite, const std::string& rootName) {
    std::erase_if(parts_, [](const Part& part) { return part.sprite.expired(); });
    Part part{hold(&sprite), {}};
    // The pictures lie direction by direction, the order in which showFrame() computes its index.
    // A missing one must keep its place.
    for (int direction = 0; direction < directions.drawn; ++direction)
        for (int frame = 0; frame < framesPerDirection_; ++frame)
            part.frames.push_back(sprite.gameRoot->atlasReference(
                rootName + "-d" + std::to_string(direction) + "-f" + std::to_string(frame)));
    parts_.push_back(std::move(part));
    showFrame();
}

void UnitAnimation::showFrame() {
    const bool mirrored = direction_ >= directions.drawn;
    const int drawn = mirrored ? directions.mirrorSum - direction_ : direction_;
    // With six directions and 17 frames each, frame 3 of direction 4 is drawn as direction 1, so
    // the index is 17 + 3 = 20, mirrored.
    const auto index = static_cast<std::size_t>(drawn * framesPerDirection_ + frame_->index);
    for (const Part& part : parts_) {
        const auto sprite = part.sprite.lock();
        const AtlasReference* picture = index < part.frames.size() ? part.frames[index] : nullptr;
        if (sprite && sprite->view && picture)
            sprite->view->setAtlasReference(mirrored ? picture->yReflect() : picture);
    }
}

// --- Directions

void UnitAnimation::setDirection(int direction) {
    if (direction == direction_) return;
    direction_ = direction;
    showFrame();
}

void UnitAnimation::faceTo(Point point) {
    const Point way = point - *ownerSprite->position->point;
    turn(way.x, way.y);
}

// --- Actions

Action* UnitAnimation::action(std::string_view name) const {
    // Of two with one name the later one counts.
    const auto found =
        std::find_if(rawActions.rbegin(), rawActions.rend(), [&](auto& a) { return a->name == name; });
    return found == rawActions.rend() ? nullptr : found->get();
}

void UnitAnimation::setAction(std::string_view name) {
    Action* wanted = action(name);
    // An unknown name leaves the present action running.
    if (!wanted) return;
    action_ = wanted;
    frame_ = &wanted->frames.front();
    frameCounter = 0;
    showFrame();
    enable();
}

void UnitAnimation::update() {
    frameCounter += precise() * action_->modifier->value;
    const ActionFrame* shown = frame_;
    std::size_t framesWithoutTime = 0;
    // One long update may pass several frames: with durations of 4, a counter of 9 moves on two
    // frames and leaves 1. The rest is carried over, so the speed does not depend on the update
    // rate.
    while (frameCounter > frame_->duration) {
        // An action that takes no time at all would go round for ever.
        framesWithoutTime = frame_->duration > 0 ? 0 : framesWithoutTime + 1;
        if (framesWithoutTime > action_->frames.size()) break;

        frameCounter -= frame_->duration;
        if (!frame_->next) return stopAnimation();
        frame_ = frame_->next;
        // Whoever hears it may set another action, which begins anew.
        if (const auto entered = frame_->action) entered->dispatch();
        // A listener may have removed the unit, and then nothing here may be touched any more.
        if (!ownerSprite) return;
    }
    if (frame_ != shown) showFrame();
}

void UnitAnimation::disable() {
    // setAction() enables the animation, so the base class has to disable it afterwards. During
    // destruction no new action is begun.
    if (!isBeingDestroyed() && !owner()->isBeingDestroyed()) setAction("Stand");
    DirectedAnimation::disable();
}
