#include "net/MessageMap.h"

#include <algorithm>

#include "wire/MessageTypes.h"

using enum wire::MessageTypes;

namespace {

constexpr wire::MessageTypes onlyForHomeCity[] = {
    TYPE_UPDATE_TUTORIAL_PROGRESS_RESPONSE_MSG,
    TYPE_CONSTRUCTION_EVENT_NOTIFICATION,
    TYPE_SPELL_UPGRADE_EVENT_NOTIFICATION,
    TYPE_TROOP_TRAINING_EVENT_NOTIFICATION,
    TYPE_RESOURCES_HARVESTED_EVENT_NOTIFICATION,
    TYPE_XP_AMOUNT_CHANGED_EVENT_NOTIFICATION,
    TYPE_USER_LEVEL_INCREASED_EVENT_NOTIFICATION,
    TYPE_FAME_AMOUNT_CHANGED_EVENT_NOTIFICATION,
    TYPE_STAR_AMOUNT_CHANGED_EVENT_NOTIFICATION,
    TYPE_REST_STATUS_CHANGED_EVENT_NOTIFICATION,
    TYPE_SEASON_STARTED_EVENT_NOTIFICATION,
    TYPE_SEASON_ENDED_EVENT_NOTIFICATION,
    TYPE_TOWER_CLASS_CHANGED_EVENT_NOTIFICATION,
    TYPE_TOWER_CLASS_CHANGE_STARTED_EVENT_NOTIFICATION,
    TYPE_TOWER_CLASS_CHANGE_CANCELED_EVENT_NOTIFICATION,
    TYPE_ACHIEVEMENT_PROGRESS_UPDATED_EVENT_NOTIFICATION,
    TYPE_HERO_SLOTS_OF_ACTIVE_HERO_CHANGED_EVENT_NOTIFICATION,
    TYPE_STAT_UPGRADE_EVENT_NOTIFICATION,
    TYPE_NEW_FEATURE_UNLOCKED_EVENT_NOTIFICATION,
    TYPE_HERO_ACTIVATED_EVENT_NOTIFICATION,
};

bool isOfWeb(wire::MessageTypes type) {
    return type >= TYPE_WEB_AUTH_MSG && type <= TYPE_LIKE_US_RESPONSE_MSG;
}
// The schema names messages for who says them: an answer, a notice, or else a request.
bool comesFromServer(const wire::MessageClass& message) {
    return message.name().find("Response") != std::string_view::npos ||
           message.name().ends_with("Notification");
}

}  // namespace

const wire::MessageClass* MessageMap::classOf(wire::MessageTypes type) const {
    // A request that could not be read is answered in the same way everywhere.
    if (isOfWeb(type) != isForWeb && type != TYPE_PARSE_ERROR_RESPONSE_MSG) return nullptr;
    const wire::MessageClass* message = wire::messageClassOf(type);
    return message && comesFromServer(*message) ? message : nullptr;
}

bool MessageMap::mayBeSent(const wire::MessageClass& message) const {
    const bool isOnlyAPart = message.number() == wire::MessageTypes{};
    return !isOnlyAPart && isOfWeb(message.number()) == isForWeb && !comesFromServer(message);
}

bool isOnlyForHomeCity(wire::MessageTypes type) {
    return std::ranges::find(onlyForHomeCity, type) != std::end(onlyForHomeCity);
}
bool isOfUseWithoutCity(wire::MessageTypes type) {
    return type == TYPE_PARSE_ERROR_RESPONSE_MSG || type == TYPE_CHAT_CONNECT_RESPONSE_MSG ||
           type == TYPE_CHAT_NOTIFICATION;
}
