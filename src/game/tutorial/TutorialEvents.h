#pragma once

#include <memory>
#include <optional>

#include "context/EventBus.h"
#include "ui/layers/TutorialLayer.h"

// A step with something to say has begun.
struct TutorialUpdateLayerEvent {
    int stepId = 0;

    static const EventType<TutorialUpdateLayerEvent> UPDATE_LAYER;
};
inline constexpr EventType<TutorialUpdateLayerEvent> TutorialUpdateLayerEvent::UPDATE_LAYER{
    "tutorial:updateLayer"};

// What the player shall use next. Without an object nothing is pointed at any more.
struct TutorialMaskEvent {
    std::weak_ptr<velum::DisplayObject> masked = {};
    std::optional<TutorialMaskLayer::Arrow> arrow = {};
    bool force = false;  // everything else takes no touches

    static const EventType<TutorialMaskEvent> MASK;
};
inline constexpr EventType<TutorialMaskEvent> TutorialMaskEvent::MASK{"tutorial:mask"};

// The arrow that moves with the scene.
struct TutorialArrowEvent {
    std::optional<Point> field = {};  // a place on the canvas
    bool okButton = false;            // beside a building that is being placed

    static const EventType<TutorialArrowEvent> ARROW;
};
inline constexpr EventType<TutorialArrowEvent> TutorialArrowEvent::ARROW{"tutorial:arrow"};

// Which parts of the HUD are there: see UILayer::showParts().
struct TutorialVisibleItemsEvent {
    unsigned parts = ~0u;

    static const EventType<TutorialVisibleItemsEvent> VISIBLE_ITEMS;
};
inline constexpr EventType<TutorialVisibleItemsEvent> TutorialVisibleItemsEvent::VISIBLE_ITEMS{
    "tutorial:visibleItems"};

// Something has happened that may move the tutorial on.
namespace TutorialTriggerEvent {
inline constexpr EventType<> DEFAULT{"tutorial:trigger:default"};
inline constexpr EventType<> POSE_LAYER_TRIGGERED{"tutorial:trigger:poseLayerTriggered"};
}  // namespace TutorialTriggerEvent
