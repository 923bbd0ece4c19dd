/*
 * Names the events by which changes of the state, the game's clock and the building overlays are
 * announced over the event bus. Most are EventType<> constants without a payload, so a listener
 * has to fetch the new values itself. GameTickEvent and BuildingOverlayStateUpdated are payloads
 * instead, and each holds the event constants that carry it. Every constant is inline, so all
 * files that include this header share one object.
 */
#pragma once

#include "context/EventBus.h"
#include "state/BuildingOverlayStateType.h"

// News of the player's state. They carry nothing: whoever shows the state reads it anew.
namespace ModelUpdateEvent {
// The string need not match the constant: this one is "userInfoUpdated". When tracing an event,
// search for both.
inline constexpr EventType<> STATUS_UPDATED{"userInfoUpdated"};
inline constexpr EventType<> BUILDING_TYPES_UPDATED{"buildingTypesUpdated"};
inline constexpr EventType<> HARD_CURRENCY_AMOUNT_UPDATED{"hardCurrencyAmountUpdated"};
inline constexpr EventType<> RESOURCES_UPDATED{"resourcesUpdated"};
inline constexpr EventType<> RESOURCE_CAPACITY_UPDATED{"resourceCapacityUpdated"};
inline constexpr EventType<> BUILDING_UPGRADE_JOBS_UPDATED{"buildingUpgradeJobsUpdated"};
inline constexpr EventType<> UNIT_UPGRADE_JOBS_UPDATED{"unitUpgradeJobsUpdated"};
inline constexpr EventType<> STAT_UPGRADE_JOBS_UPDATED{"statUpgradeJobsUpdated"};
inline constexpr EventType<> XP_INFO_UPDATED{"xpInfoUpdated"};
inline constexpr EventType<> LEVEL_INFO_UPDATED{"levelInfoUpdated"};
inline constexpr EventType<> TITLE_INFO_UPDATED{"titleInfoUpdated"};
inline constexpr EventType<> HERO_INFO_UPDATED{"heroInfoUpdated"};
inline constexpr EventType<> ACTIVE_HERO_INFO_UPDATED{"activeHeroInfoUpdated"};
inline constexpr EventType<> STARS_UPDATED{"starsUpdated"};
inline constexpr EventType<> JOB_STARTED{"jobStarted"};
inline constexpr EventType<> BATTLE_REPORTS_UPDATED{"battleReportsUpdated"};
inline constexpr EventType<> REST_DURATION_UPDATED{"restDurationUpdated"};
inline constexpr EventType<> SHOW_WINDOW_TWEEN_COMPLETED{"showWindowTweenCompleted"};
inline constexpr EventType<> LOOTABLE_RESOURCE_UPDATED{"lootableResourceUpdated"};
inline constexpr EventType<> BATTLE_CONTEXT_UPDATED{"battleContextUpdated"};
inline constexpr EventType<> ANNOUNCEMENTS_UPDATED{"announcementsUpdated"};
inline constexpr EventType<> NAME_UPDATED{"nameUpdated"};
inline constexpr EventType<> WAR_BUTTON_TRIGGERED{"warButtonTriggered"};
inline constexpr EventType<> ACHIEVEMENTS_UPDATED{"achievementsUpdated"};
inline constexpr EventType<> CHAT_CONNECTION_UPDATED{"chatConnectionUpdated"};
inline constexpr EventType<> NETWORK_REACHABILITY_CHANGED{"networkReachabilityChanged"};
inline constexpr EventType<> REDIRECT_FACEBOOK_APP_PAGE{"redirectFbAppPage"};
}  // namespace ModelUpdateEvent

// GlobalInfo::gameMode has changed.
namespace GameModeChangedEvent {
// Carries no mode, neither the old nor the new one, so a listener reads GlobalInfo::gameMode when
// it is told.
inline constexpr EventType<> CHANGE{"gameModeChange"};
}

// The game's clock: START sets it going, TICK comes every second.
struct GameTickEvent {
    double timeDifferenceFromServer = 0;  // ms

    // Only declared here, because GameTickEvent is not a complete type until its closing brace.
    // The definitions with their strings follow the struct, and a new event needs both parts.
    static const EventType<GameTickEvent> START;
    static const EventType<GameTickEvent> STOP;
    static const EventType<GameTickEvent> TICK;
};
inline constexpr EventType<GameTickEvent> GameTickEvent::START{"start"};
inline constexpr EventType<GameTickEvent> GameTickEvent::STOP{"stop"};
inline constexpr EventType<GameTickEvent> GameTickEvent::TICK{"tick"};

// Tells of one building's overlay or of all at once, depending on the event it is sent with.
// BUILDING_OVERLAY_STATE_UPDATED needs both fields filled in, as the defaults name no real change:
// instance -1 and NO_OVERLAY.
struct BuildingOverlayStateUpdated {
    int instanceId = -1;  // of no meaning to the two that concern all buildings
    BuildingOverlayStateType newStateType = BuildingOverlayStateType::NO_OVERLAY;

    static const EventType<BuildingOverlayStateUpdated> BUILDING_OVERLAY_STATE_UPDATED;
    static const EventType<BuildingOverlayStateUpdated> CLOSE_ALL_OVERLAY_VIEWS;
    static const EventType<BuildingOverlayStateUpdated> SHOW_ALL_OVERLAY_VIEWS;
};
// Defined after the struct for the same reason as the clock's events: the payload type has to be
// complete first.
inline constexpr EventType<BuildingOverlayStateUpdated>
    BuildingOverlayStateUpdated::BUILDING_OVERLAY_STATE_UPDATED{"buildingOverlayStateUpdated"};
inline constexpr EventType<BuildingOverlayStateUpdated> BuildingOverlayStateUpdated::CLOSE_ALL_OVERLAY_VIEWS{
    "closeAllOverlayViews"};
inline constexpr EventType<BuildingOverlayStateUpdated> BuildingOverlayStateUpdated::SHOW_ALL_OVERLAY_VIEWS{
    "showAllOverlayViews"};

// The player has looked at the inbox.
namespace NotificationSeenEvent {
// Not to be mixed up with BATTLE_REPORTS_UPDATED in ModelUpdateEvent: that one tells of changed
// reports, this one of the player having seen them.
inline constexpr EventType<> BATTLE_REPORTS_SEEN{"battleReportsSeenEvent"};
inline constexpr EventType<> ANNOUNCEMENTS_SEEN{"announcementsSeenEvent"};
}  // namespace NotificationSeenEvent
