#include "net/MessageMap.h"

#include <algorithm>

using enum wire::MessageTypes;

namespace {

constexpr bool onlyInCity = true, always = false;

// clang-format off

// All by number. What only concerns the home city is of no use elsewhere: the next user status brings it again.
constexpr IncomingRoute fromServers[] = {
    {TYPE_PARSE_ERROR_RESPONSE_MSG, &wire::ParseErrorResponseMessage::messageClass, always},
    {TYPE_SERVER_AUTH_RESPONSE_MSG, &wire::ServerAuthResponseMessage::messageClass, always},
    {TYPE_STATUS_RESPONSE_MSG, &wire::UserStatusResponseMessage::messageClass, always},
    {TYPE_CONSTRUCT_BUILDING_RESPONSE_MSG, &wire::ConstructBuildingResponseMessage::messageClass, always},
    {TYPE_UPGRADE_BUILDING_RESPONSE_MSG, &wire::UpgradeBuildingResponseMessage::messageClass, always},
    {TYPE_MOVE_BUILDING_RESPONSE_MSG, &wire::MoveBuildingResponseMessage::messageClass, always},
    {TYPE_CANCEL_CONSTRUCTION_RESPONSE_MSG, &wire::CancelConstructionResponseMessage::messageClass, always},
    {TYPE_HARVEST_RESOURCES_RESPONSE_MSG, &wire::HarvestResourcesResponseMessage::messageClass, always},
    {TYPE_FINISH_CONSTRUCTION_RESPONSE_MSG, &wire::FinishConstructionResponseMessage::messageClass, always},
    {TYPE_UPGRADE_SPELL_RESPONSE_MSG, &wire::UpgradeSpellResponseMessage::messageClass, always},
    {TYPE_TRAIN_TROOP_RESPONSE_MSG, &wire::TrainTroopResponseMessage::messageClass, always},
    {TYPE_FINISH_SPELL_UPGRADE_RESPONSE_MSG, &wire::FinishSpellUpgradeResponseMessage::messageClass, always},
    {TYPE_FINISH_TROOP_TRAINING_RESPONSE_MSG, &wire::FinishTroopTrainingResponseMessage::messageClass, always},
    {TYPE_UNLOCK_HERO_RESPONSE_MSG, &wire::UnlockHeroResponseMessage::messageClass, always},
    {TYPE_ACTIVATE_HERO_RESPONSE_MSG, &wire::ActivateHeroResponseMessage::messageClass, always},
    {TYPE_RESTORE_REST_RESPONSE_MSG, &wire::RestoreRestResponseMessage::messageClass, always},
    {TYPE_CHANGE_HERO_SLOT_RESPONSE_MSG, &wire::ChangeHeroSlotResponseMessage::messageClass, always},
    {TYPE_START_BATTLE_RESPONSE_MSG, &wire::StartBattleResponseMessage::messageClass, always},
    {TYPE_END_BATTLE_RESPONSE_MSG, &wire::EndBattleResponseMessage::messageClass, always},
    {TYPE_GET_BATTLE_REPORTS_RESPONSE_MSG, &wire::GetBattleReportsResponseMessage::messageClass, always},
    {TYPE_CHANGE_TOWER_CLASS_RESPONSE_MSG, &wire::ChangeTowerClassResponseMessage::messageClass, always},
    {TYPE_NEXT_TARGET_RESPONSE_MSG, &wire::NextTargetResponseMessage::messageClass, always},
    {TYPE_GET_SCOREBOARD_RESPONSE_MSG, &wire::GetScoreboardResponseMessage::messageClass, always},
    {TYPE_GET_BATTLE_DETAIL_RESPONSE_MSG, &wire::GetBattleDetailResponseMessage::messageClass, always},
    {TYPE_CANCEL_SPELL_UPGRADE_RESPONSE_MSG, &wire::CancelSpellUpgradeResponseMessage::messageClass, always},
    {TYPE_CANCEL_TROOP_TRAINING_RESPONSE_MSG, &wire::CancelTroopTrainingResponseMessage::messageClass, always},
    {TYPE_CHANGE_NAME_RESPOMSE_MSG, &wire::ChangeNameResponseMessage::messageClass, always},
    {TYPE_UPGRADE_STAT_RESPONSE_MSG, &wire::UpgradeStatResponseMessage::messageClass, always},
    {TYPE_FINISH_STAT_UPGRADE_RESPONSE_MSG, &wire::FinishStatUpgradeResponseMessage::messageClass, always},
    {TYPE_CANCEL_STAT_UPGRADE_RESPONSE_MSG, &wire::CancelStatUpgradeResponseMessage::messageClass, always},
    {TYPE_UPDATE_TUTORIAL_PROGRESS_RESPONSE_MSG, &wire::UpdateTutorialProgressResponseMessage::messageClass, onlyInCity},
    {TYPE_MARK_TUTORIAL_AS_COMPLETED_RESPONSE_MSG, &wire::MarkTutorialAsCompletedResponseMessage::messageClass, always},
    {TYPE_CLAIM_ACHIEVEMENT_RESPONSE_MSG, &wire::ClaimAchievementResponseMessage::messageClass, always},
    {TYPE_CONSTRUCTION_EVENT_NOTIFICATION, &wire::ConstructionEventNotification::messageClass, onlyInCity},
    {TYPE_HARD_CURRENCY_CHANGED_EVENT_NOTIFICATION, &wire::HardCurrencyAmountChangedEventNotification::messageClass, always},
    {TYPE_SPELL_UPGRADE_EVENT_NOTIFICATION, &wire::SpellUpgradeEventNotification::messageClass, onlyInCity},
    {TYPE_TROOP_TRAINING_EVENT_NOTIFICATION, &wire::TroopTrainingEventNotification::messageClass, onlyInCity},
    {TYPE_RESOURCES_HARVESTED_EVENT_NOTIFICATION, &wire::ResourcesHarvestedEventNotification::messageClass, onlyInCity},
    {TYPE_RESOURCE_AMOUNTS_CHANGED_EVENT_NOTIFICATION, &wire::ResourceAmountsChangedEventNotification::messageClass, always},
    {TYPE_XP_AMOUNT_CHANGED_EVENT_NOTIFICATION, &wire::XPAmountChangedEventNotification::messageClass, onlyInCity},
    {TYPE_USER_LEVEL_INCREASED_EVENT_NOTIFICATION, &wire::UserLevelIncreasedEventNotification::messageClass, onlyInCity},
    {TYPE_FAME_AMOUNT_CHANGED_EVENT_NOTIFICATION, &wire::FameAmountChangedEventNotification::messageClass, onlyInCity},
    {TYPE_STAR_AMOUNT_CHANGED_EVENT_NOTIFICATION, &wire::StarAmountChangedEventNotification::messageClass, onlyInCity},
    {TYPE_REST_STATUS_CHANGED_EVENT_NOTIFICATION, &wire::RestStatusChangedEventNotification::messageClass, onlyInCity},
    {TYPE_SEASON_STARTED_EVENT_NOTIFICATION, &wire::SeasonStartedEventNotification::messageClass, onlyInCity},
    {TYPE_SEASON_ENDED_EVENT_NOTIFICATION, &wire::SeasonEndedEventNotification::messageClass, onlyInCity},
    {TYPE_TOWER_CLASS_CHANGED_EVENT_NOTIFICATION, &wire::TowerClassChangedEventNotification::messageClass, onlyInCity},
    {TYPE_TOWER_CLASS_CHANGE_STARTED_EVENT_NOTIFICATION, &wire::TowerClassChangeStartedEventNotification::messageClass, onlyInCity},
    {TYPE_TOWER_CLASS_CHANGE_CANCELED_EVENT_NOTIFICATION, &wire::TowerClassChangeCanceledEventNotification::messageClass, onlyInCity},
    {TYPE_ACHIEVEMENT_PROGRESS_UPDATED_EVENT_NOTIFICATION, &wire::AchievementProgressUpdatedEventNotification::messageClass, onlyInCity},
    {TYPE_HERO_SLOTS_OF_ACTIVE_HERO_CHANGED_EVENT_NOTIFICATION, &wire::HeroSlotsOfActiveHeroChangedEventNotification::messageClass, onlyInCity},
    {TYPE_STAT_UPGRADE_EVENT_NOTIFICATION, &wire::StatUpgradeEventNotification::messageClass, onlyInCity},
    {TYPE_TITLE_UP_EVENT_NOTIFICATION, &wire::TitleUpEventNotification::messageClass, always},
    {TYPE_NEW_FEATURE_UNLOCKED_EVENT_NOTIFICATION, &wire::NewFeatureUnlockedEventNotification::messageClass, onlyInCity},
    {TYPE_HERO_ACTIVATED_EVENT_NOTIFICATION, &wire::HeroActivatedEventNotification::messageClass, onlyInCity},
    {TYPE_CHAT_CONNECT_RESPONSE_MSG, &wire::ConnectChatResponse::messageClass, always},
    {TYPE_CHAT_NOTIFICATION, &wire::ChatMessageNotification::messageClass, always},
};
constexpr OutgoingRoute toServers[] = {
    {TYPE_SERVER_AUTH_MSG, &wire::ServerAuthMessage::messageClass},
    {TYPE_STATUS_MSG, &wire::UserStatusMessage::messageClass},
    {TYPE_CONSTRUCT_BUILDING_MSG, &wire::ConstructBuildingMessage::messageClass},
    {TYPE_UPGRADE_BUILDING_MSG, &wire::UpgradeBuildingMessage::messageClass},
    {TYPE_MOVE_BUILDING_MSG, &wire::MoveBuildingMessage::messageClass},
    {TYPE_CANCEL_CONSTRUCTION_MSG, &wire::CancelConstructionMessage::messageClass},
    {TYPE_HARVEST_RESOURCES_MSG, &wire::HarvestResourcesMessage::messageClass},
    {TYPE_FINISH_CONSTRUCTION_MSG, &wire::FinishConstructionMessage::messageClass},
    {TYPE_UPGRADE_SPELL_MSG, &wire::UpgradeSpellMessage::messageClass},
    {TYPE_TRAIN_TROOP_MSG, &wire::TrainTroopMessage::messageClass},
    {TYPE_FINISH_SPELL_UPGRADE_MSG, &wire::FinishSpellUpgradeMessage::messageClass},
    {TYPE_FINISH_TROOP_TRAINING_MSG, &wire::FinishTroopTrainingMessage::messageClass},
    {TYPE_UNLOCK_HERO_MSG, &wire::UnlockHeroMessage::messageClass},
    {TYPE_ACTIVATE_HERO_MSG, &wire::ActivateHeroMessage::messageClass},
    {TYPE_RESTORE_REST_MSG, &wire::RestoreRestMessage::messageClass},
    {TYPE_CHANGE_HERO_SLOT_MSG, &wire::ChangeHeroSlotMessage::messageClass},
    {TYPE_START_BATTLE_MSG, &wire::StartBattleMessage::messageClass},
    {TYPE_END_BATTLE_MSG, &wire::EndBattleMessage::messageClass},
    {TYPE_GET_BATTLE_REPORTS_MSG, &wire::GetBattleReportsMessage::messageClass},
    {TYPE_CHANGE_TOWER_CLASS_MSG, &wire::ChangeTowerClassMessage::messageClass},
    {TYPE_NEXT_TARGET_MSG, &wire::NextTargetMessage::messageClass},
    {TYPE_GET_SCOREBOARD_MSG, &wire::GetScoreboardMessage::messageClass},
    {TYPE_ADD_BATTLE_FRAGMENT_MSG, &wire::AddBattleFragmentMessage::messageClass},
    {TYPE_GET_BATTLE_DETAIL_MSG, &wire::GetBattleDetailMessage::messageClass},
    {TYPE_CANCEL_CHANGE_TOWER_CLASS_MSG, &wire::CancelChangeTowerClassMessage::messageClass},
    {TYPE_FINISH_CHANGE_TOWER_CLASS_MSG, &wire::FinishChangeTowerClassMessage::messageClass},
    {TYPE_CANCEL_SPELL_UPGRADE_MSG, &wire::CancelSpellUpgradeMessage::messageClass},
    {TYPE_CANCEL_TROOP_TRAINING_MSG, &wire::CancelTroopTrainingMessage::messageClass},
    {TYPE_CHANGE_DEVICE_INFO_MSG, &wire::ChangeDeviceInfoMessage::messageClass},
    {TYPE_CHANGE_NAME_MSG, &wire::ChangeNameMessage::messageClass},
    {TYPE_UPGRADE_STAT_MSG, &wire::UpgradeStatMessage::messageClass},
    {TYPE_FINISH_STAT_UPGRADE_MSG, &wire::FinishStatUpgradeMessage::messageClass},
    {TYPE_CANCEL_STAT_UPGRADE_MSG, &wire::CancelStatUpgradeMessage::messageClass},
    {TYPE_UPDATE_TUTORIAL_PROGRESS_MSG, &wire::UpdateTutorialProgressMessage::messageClass},
    {TYPE_MARK_TUTORIAL_AS_COMPLETED_MSG, &wire::MarkTutorialAsCompletedMessage::messageClass},
    {TYPE_CLAIM_ACHIEVEMENT_MSG, &wire::ClaimAchievementMessage::messageClass},
    {TYPE_CHAT_CONNECT_MSG, &wire::ConnectChat::messageClass},
    {TYPE_CHAT_SEND_MSG, &wire::SendChat::messageClass},
};

constexpr IncomingRoute fromWeb[] = {
    {TYPE_PARSE_ERROR_RESPONSE_MSG, &wire::ParseErrorResponseMessage::messageClass, always},
    {TYPE_WEB_AUTH_RESPONSE_MSG, &wire::WebAuthResponseMessage::messageClass, always},
    {TYPE_LOGIN_AS_RESPONSE_MSG, &wire::LoginAsResponseMessage::messageClass, always},
    {TYPE_UPDATE_PROFILE_RESPONSE_MSG, &wire::UpdateProfileResponseMessage::messageClass, always},
    {TYPE_MERGE_USER_RESPONSE_MSG, &wire::MergeUserResponseMessage::messageClass, always},
    {TYPE_INIT_PAYMENT_RESPONSE_MSG, &wire::InitPaymentResponseMessage::messageClass, always},
    {TYPE_PURCHASE_PAYMENT_RESPONSE_MSG, &wire::PurchasePaymentResponseMessage::messageClass, always},
    {TYPE_CONSUME_PAYMENT_RESPONSE_MSG, &wire::ConsumePaymentResponseMessage::messageClass, always},
    {TYPE_SEND_TICKET_RESPONSE_MSG, &wire::SendTicketResponseMessage::messageClass, always},
    {TYPE_GET_GAME_TOKEN_RESPONSE_MSG, &wire::GetGameTokenResponseMessage::messageClass, always},
    {TYPE_SET_CLIENT_SETTINGS_RESPONSE_MSG, &wire::SetClientSettingsResponseMessage::messageClass, always},
    {TYPE_GET_ANNOUNCEMENTS_RESPONSE_MSG, &wire::GetAnnouncementsResponseMessage::messageClass, always},
    {TYPE_SET_PUSH_TOKEN_RESPONSE_MSG, &wire::SetPushTokenResponseMessage::messageClass, always},
    {TYPE_LIKE_US_RESPONSE_MSG, &wire::LikeUsResponseMessage::messageClass, always},
};
constexpr OutgoingRoute toWeb[] = {
    {TYPE_LOGIN_AS_MSG, &wire::LoginAsMessage::messageClass},
    {TYPE_AUTH_MSG, &wire::AuthenticationMessage::messageClass},
    {TYPE_UPDATE_PROFILE_MSG, &wire::UpdateProfileMessage::messageClass},
    {TYPE_MERGE_USER_MSG, &wire::MergeUserMessage::messageClass},
    {TYPE_SEND_CLIENT_EXCEPTION_MSG, &wire::SendClientExceptionMessage::messageClass},
    {TYPE_INIT_PAYMENT_MSG, &wire::InitPaymentMessage::messageClass},
    {TYPE_PURCHASE_PAYMENT_MSG, &wire::PurchasePaymentMessage::messageClass},
    {TYPE_CONSUME_PAYMENT_MSG, &wire::ConsumePaymentMessage::messageClass},
    {TYPE_SEND_TICKET_MSG, &wire::SendTicketMessage::messageClass},
    {TYPE_GET_GAME_TOKEN_MSG, &wire::GetGameTokenMessage::messageClass},
    {TYPE_SET_CLIENT_SETTINGS_MSG, &wire::SetClientSettingsMessage::messageClass},
    {TYPE_GET_ANNOUNCEMENTS_MSG, &wire::GetAnnouncementsMessage::messageClass},
    {TYPE_SET_PUSH_TOKEN_MSG, &wire::SetPushTokenMessage::messageClass},
    {TYPE_LIKE_US_MSG, &wire::LikeUsMessage::messageClass},
};

// clang-format on

}  // namespace

constinit const MessageMap serverMessageMap{fromServers, toServers, "BootstrapServerMessagingCommand"};
constinit const MessageMap webMessageMap{fromWeb, toWeb, "BootstrapWebMessagingCommand"};

const IncomingRoute* MessageMap::routeFor(wire::MessageTypes type) const {
    const auto found = std::ranges::lower_bound(incoming, type, {}, &IncomingRoute::type);
    return found != incoming.end() && found->type == type ? &*found : nullptr;
}

std::optional<wire::MessageTypes> MessageMap::typeOf(const wire::MessageClass& message) const {
    const auto found = std::ranges::find(outgoing, &message, &OutgoingRoute::message);
    return found == outgoing.end() ? std::nullopt : std::optional(found->type);
}
