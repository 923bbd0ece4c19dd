#pragma once

#include <memory>
#include <optional>

#include "context/EventBus.h"
#include "ui/layers/TutorialLayer.h"
#include "wire/Messages.h"

// The tutorial stands at a new step.
struct TutorialUpdateLayerEvent {
    std::shared_ptr<const wire::Tutorial> tutorial = {};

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

// Something has happened that may move the tutorial on.
namespace TutorialTriggerEvent {
inline constexpr EventType<> DEFAULT{"tutorial:trigger:default"};
inline constexpr EventType<> POSE_LAYER_TRIGGERED{"tutorial:trigger:poseLayerTriggered"};
}  // namespace TutorialTriggerEvent
