#pragma once

#include "base/Geometry.h"
#include "context/EventBus.h"
#include "state/Payment.h"
#include "wire/CommonRecords.h"

// What happens on the scene, and what the player asks for there.

// A building of the player's city has been selected: its options are to be shown.
struct CanvasSelectEvent {
    int instanceId = -1;
    bool byTap = false;  // else the program did it

    static const EventType<CanvasSelectEvent> CANVAS_SELECT;
};
inline constexpr EventType<CanvasSelectEvent> CanvasSelectEvent::CANVAS_SELECT{"canvasSelect"};

// No building is selected any more. Whoever shows options brings an event of his own for that.
namespace BuildingOptionsEvent {
inline constexpr EventType<> CLOSE{"buildingOptionsClose"};
// True while the building looks for its place, which may be where its options are.
inline constexpr EventType<bool> MAKE_WAY{"buildingOptionsMakeWay"};
}  // namespace BuildingOptionsEvent

// What hangs over a building has to follow it: see CoreManager::overlayPoint().
struct BuildingOverlayViewEvent {
    int instanceId = -1;

    static const EventType<BuildingOverlayViewEvent> MOVE_OVERLAY_VIEWS;
};
inline constexpr EventType<BuildingOverlayViewEvent> BuildingOverlayViewEvent::MOVE_OVERLAY_VIEWS{
    "moveUpgradeTooltip"};

// The panel beside a building that is being placed. SHOW wants all windows closed and a new panel whose
// buttons call CoreManager::confirmCanvasOperation() and cancelCanvasOperation().
struct CanvasOptionsPanelEvent {
    Point position = {};  // of the building, on the canvas

    static const EventType<CanvasOptionsPanelEvent> SHOW;
    static const EventType<CanvasOptionsPanelEvent> MOVE;
    static const EventType<> CLOSE;
    static const EventType<> DISABLE_OK_BUTTON;
    static const EventType<> ENABLE_OK_BUTTON;
};
inline constexpr EventType<CanvasOptionsPanelEvent> CanvasOptionsPanelEvent::SHOW{"showCanvasOptionsPanel"};
inline constexpr EventType<CanvasOptionsPanelEvent> CanvasOptionsPanelEvent::MOVE{"moveCanvasOptionsPanel"};
inline constexpr EventType<> CanvasOptionsPanelEvent::CLOSE{"closeCanvasOptionsPanel"};
inline constexpr EventType<> CanvasOptionsPanelEvent::DISABLE_OK_BUTTON{"disableOkButton"};
inline constexpr EventType<> CanvasOptionsPanelEvent::ENABLE_OK_BUTTON{"enableOkButton"};

// For the tutorial: a building is being placed, and the player has confirmed its place.
namespace BuildModeEvent {
inline constexpr EventType<> STARTED{"buildModeStarted"};
inline constexpr EventType<> FINISHED{"buildModeFinished"};
}  // namespace BuildModeEvent

// --- What the player asks for.

// A building was put down at a free place.
struct MoveBuildingEvent {
    int instanceId = -1;
    int x = 0, y = 0;

    static const EventType<MoveBuildingEvent> MOVE;
};
inline constexpr EventType<MoveBuildingEvent> MoveBuildingEvent::MOVE{"moveBuilding"};

// Take the gold out of a mine.
struct HarvestResourcesEvent {
    int instanceId = -1;

    static const EventType<HarvestResourcesEvent> HARVEST;
};
inline constexpr EventType<HarvestResourcesEvent> HarvestResourcesEvent::HARVEST{"harvest"};

// A new building where its silhouette stands.
struct ConstructBuildingEvent {
    int typeId = 0;
    wire::ParcelPosition parcelPosition = {};
    Payment payment = {};  // what the player has agreed to

    static const EventType<ConstructBuildingEvent> CONSTRUCT;
};
inline constexpr EventType<ConstructBuildingEvent> ConstructBuildingEvent::CONSTRUCT{"constructBuilding"};
