#pragma once

#include <string>

#include "context/EventBus.h"
#include "state/GlobalInfo.h"

// What scene, battle and services ask the interface to show. None of it knows how that looks.

// Texts written across the screen: red warnings, white notices, and notices that stay until they are taken
// away.
struct UINotificationEvent {
    std::string message = {};  // already in the player's language
    double delay = 0;          // seconds

    static const EventType<UINotificationEvent> SHOW_WARNING;
    static const EventType<UINotificationEvent> SHOW_INFO;
    static const EventType<UINotificationEvent> SHOW_STATIC_INFO;
    static const EventType<UINotificationEvent> HIDE_STATIC_INFO;
};
inline constexpr EventType<UINotificationEvent> UINotificationEvent::SHOW_WARNING{
    "showWarningUINotification"};
inline constexpr EventType<UINotificationEvent> UINotificationEvent::SHOW_INFO{"showInfoUINotification"};
inline constexpr EventType<UINotificationEvent> UINotificationEvent::SHOW_STATIC_INFO{
    "showStaticInfoUINotification"};
inline constexpr EventType<UINotificationEvent> UINotificationEvent::HIDE_STATIC_INFO{
    "hideStaticInfoUINotification"};

// Asks for another screen.
struct ActivateScreenEvent {
    ScreenType screen = ScreenType::CITY;

    static const EventType<ActivateScreenEvent> ACTIVATE;
};
inline constexpr EventType<ActivateScreenEvent> ActivateScreenEvent::ACTIVATE{"activate"};

// The curtain between city and battle.
struct BattleTransitionLayerEvent {
    std::string header = {}, advice = {};

    static const EventType<BattleTransitionLayerEvent> SHOW_LAYER;
    static const EventType<BattleTransitionLayerEvent> HIDE_LAYER;
    static const EventType<BattleTransitionLayerEvent> CHECK_LAYER_FOR_ZOOM;
};
inline constexpr EventType<BattleTransitionLayerEvent> BattleTransitionLayerEvent::SHOW_LAYER{
    "showTransitionLayer"};
inline constexpr EventType<BattleTransitionLayerEvent> BattleTransitionLayerEvent::HIDE_LAYER{
    "hideTransitionLayer"};
inline constexpr EventType<BattleTransitionLayerEvent> BattleTransitionLayerEvent::CHECK_LAYER_FOR_ZOOM{
    "checkLayerForZoomTransitionLayer"};

// The layers that celebrate something.
struct NewFeatureUnlockedLayerEvent {
    double delay = 0.9;  // seconds

    static const EventType<NewFeatureUnlockedLayerEvent> CONSUME;
    static const EventType<NewFeatureUnlockedLayerEvent> HIDE;
};
inline constexpr EventType<NewFeatureUnlockedLayerEvent> NewFeatureUnlockedLayerEvent::CONSUME{
    "showNewFeatureUnlockedLayer"};
inline constexpr EventType<NewFeatureUnlockedLayerEvent> NewFeatureUnlockedLayerEvent::HIDE{
    "hideNewFeatureUnlockedLayer"};

namespace TitleUnlockedLayerEvent {
inline constexpr EventType<> SHOW{"showTitleUnlockedLayer"};
inline constexpr EventType<> HIDE{"hideTitleUnlockedLayer"};
}  // namespace TitleUnlockedLayerEvent

struct HeroUnlockedLayerEvent {
    int heroId = -1;

    static const EventType<HeroUnlockedLayerEvent> SHOW;
    static const EventType<HeroUnlockedLayerEvent> HIDE;
};
inline constexpr EventType<HeroUnlockedLayerEvent> HeroUnlockedLayerEvent::SHOW{"showHeroUnlockedLayer"};
inline constexpr EventType<HeroUnlockedLayerEvent> HeroUnlockedLayerEvent::HIDE{"hideHeroUnlockedLayer"};

// Something that flew to a counter has arrived, or a cost could not be paid.
namespace UIAnimationEvent {
inline constexpr EventType<> RESOURCE_ANIMATED{"resourceAnimationAnimated"};
inline constexpr EventType<> XP_ANIMATED{"xpAnimationAnimated"};
inline constexpr EventType<> ENERGY_ANIMATED{"energyAnimationAnimated"};
}  // namespace UIAnimationEvent
