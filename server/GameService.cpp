#include "server/GameService.h"

#include <algorithm>

#include "base/Clock.h"
#include "base/Error.h"
#include "base/Log.h"

using wire::MessageTypes;
using wire::ResultCodes;

namespace {
constexpr auto success = ResultCodes::RESULT_SUCCESS;
constexpr int playersInPage = 50;
double now() {
    return theClock().wallTime();
}
}  // namespace

GameService::GameService(const Content& content, Accounts& accounts)
    : content_(content), accounts_(accounts) {
    bindCity();
    bindArmy();
    bindPlayer();
    bindBattle();
}

template <class Request, class Answer, class Act>
void GameService::on(MessageTypes request, MessageTypes answer, Act act) {
    handlers_[request] = [this, answer, act](Session& session, const Bytes& data) {
        Answer message;
        message.resultCode = act(*session.player, wire::decode<Request>(data), message);
        keepAndTell(session, Notice{answer, wire::encode(message)});
    };
}
template <class Request, class Act>
void GameService::on(MessageTypes request, Act act) {
    handlers_[request] = [this, act](Session& session, const Bytes& data) {
        act(*session.player, wire::decode<Request>(data));
        keepAndTell(session);
    };
}

void GameService::bindCity() {
    using enum MessageTypes;
    on<wire::ConstructBuildingMessage, wire::ConstructBuildingResponseMessage>(
        TYPE_CONSTRUCT_BUILDING_MSG, TYPE_CONSTRUCT_BUILDING_RESPONSE_MSG,
        [](Player& player, const auto& wish, auto&) { return player.construct(wish); });
    on<wire::UpgradeBuildingMessage, wire::UpgradeBuildingResponseMessage>(
        TYPE_UPGRADE_BUILDING_MSG, TYPE_UPGRADE_BUILDING_RESPONSE_MSG,
        [](Player& player, const auto& wish, auto&) { return player.upgrade(wish); });
    on<wire::MoveBuildingMessage, wire::MoveBuildingResponseMessage>(
        TYPE_MOVE_BUILDING_MSG, TYPE_MOVE_BUILDING_RESPONSE_MSG,
        [](Player& player, const auto& wish, auto& answer) {
            const ResultCodes result = player.move(*wish.instanceId, *wish.targetPosition);
            answer.instanceId = *wish.instanceId;
            for (const CityBuilding& building : player.state().buildings)
                if (building.instanceId == *wish.instanceId)
                    answer.finalPosition = wire::ParcelPosition{building.x, building.y, {}};
            return result;
        });
    on<wire::CancelConstructionMessage, wire::CancelConstructionResponseMessage>(
        TYPE_CANCEL_CONSTRUCTION_MSG, TYPE_CANCEL_CONSTRUCTION_RESPONSE_MSG,
        [](Player& player, const auto& wish, auto& answer) {
            answer.instanceId = *wish.instanceId;
            return player.cancelConstruction(*wish.instanceId);
        });
    on<wire::HarvestResourcesMessage, wire::HarvestResourcesResponseMessage>(
        TYPE_HARVEST_RESOURCES_MSG, TYPE_HARVEST_RESOURCES_RESPONSE_MSG,
        [](Player& player, const auto& wish, auto&) { return player.harvest(*wish.instanceId); });
    on<wire::FinishConstructionMessage, wire::FinishConstructionResponseMessage>(
        TYPE_FINISH_CONSTRUCTION_MSG, TYPE_FINISH_CONSTRUCTION_RESPONSE_MSG,
        [](Player& player, const auto& wish, auto&) { return player.finishConstruction(*wish.instanceId); });
    on<wire::ChangeTowerClassMessage, wire::ChangeTowerClassResponseMessage>(
        TYPE_CHANGE_TOWER_CLASS_MSG, TYPE_CHANGE_TOWER_CLASS_RESPONSE_MSG,
        [](Player& player, const auto& wish, auto& answer) {
            answer.instanceId = *wish.instanceId;
            answer.towerClassId = *wish.towerClassId;
            return player.changeTowerClass(wish);
        });
    on<wire::CancelChangeTowerClassMessage>(
        TYPE_CANCEL_CHANGE_TOWER_CLASS_MSG,
        [](Player& player, const auto& wish) { player.cancelTowerClass(*wish.instanceId); });
    on<wire::FinishChangeTowerClassMessage>(
        TYPE_FINISH_CHANGE_TOWER_CLASS_MSG,
        [](Player& player, const auto& wish) { player.finishTowerClass(*wish.instanceId); });
}

void GameService::bindArmy() {
    using enum MessageTypes;
    const auto sameStat = [](const auto& wish, auto& answer) {
        answer.statType = *wish.statType;
        answer.unitId = *wish.unitId;
        answer.statId = *wish.statId;
    };
    on<wire::UpgradeStatMessage, wire::UpgradeStatResponseMessage>(
        TYPE_UPGRADE_STAT_MSG, TYPE_UPGRADE_STAT_RESPONSE_MSG,
        [=](Player& player, const auto& wish, auto& answer) {
            sameStat(wish, answer);
            return player.upgradeStat(wish);
        });
    on<wire::FinishStatUpgradeMessage, wire::FinishStatUpgradeResponseMessage>(
        TYPE_FINISH_STAT_UPGRADE_MSG, TYPE_FINISH_STAT_UPGRADE_RESPONSE_MSG,
        [=](Player& player, const auto& wish, auto& answer) {
            sameStat(wish, answer);
            return player.finishStat(static_cast<int>(*wish.statType), *wish.unitId, *wish.statId);
        });
    on<wire::CancelStatUpgradeMessage, wire::CancelStatUpgradeResponseMessage>(
        TYPE_CANCEL_STAT_UPGRADE_MSG, TYPE_CANCEL_STAT_UPGRADE_RESPONSE_MSG,
        [=](Player& player, const auto& wish, auto& answer) {
            sameStat(wish, answer);
            return player.cancelStat(static_cast<int>(*wish.statType), *wish.unitId, *wish.statId);
        });
    on<wire::TrainTroopMessage, wire::TrainTroopResponseMessage>(
        TYPE_TRAIN_TROOP_MSG, TYPE_TRAIN_TROOP_RESPONSE_MSG, [](Player& player, const auto& wish, auto&) {
            return player.trainTroop(*wish.troopId, *wish.topOffResources);
        });
    on<wire::FinishTroopTrainingMessage, wire::FinishTroopTrainingResponseMessage>(
        TYPE_FINISH_TROOP_TRAINING_MSG, TYPE_FINISH_TROOP_TRAINING_RESPONSE_MSG,
        [](Player& player, const auto& wish, auto&) { return player.finishTroop(*wish.troopId); });
    on<wire::CancelTroopTrainingMessage, wire::CancelTroopTrainingResponseMessage>(
        TYPE_CANCEL_TROOP_TRAINING_MSG, TYPE_CANCEL_TROOP_TRAINING_RESPONSE_MSG,
        [](Player& player, const auto& wish, auto& answer) {
            answer.troopId = *wish.troopId;
            return player.cancelTroop(*wish.troopId);
        });
    on<wire::UpgradeSpellMessage, wire::UpgradeSpellResponseMessage>(
        TYPE_UPGRADE_SPELL_MSG, TYPE_UPGRADE_SPELL_RESPONSE_MSG, [](Player& player, const auto& wish, auto&) {
            return player.upgradeSpell(*wish.spellId, *wish.topOffResources);
        });
    on<wire::FinishSpellUpgradeMessage, wire::FinishSpellUpgradeResponseMessage>(
        TYPE_FINISH_SPELL_UPGRADE_MSG, TYPE_FINISH_SPELL_UPGRADE_RESPONSE_MSG,
        [](Player& player, const auto& wish, auto&) { return player.finishSpell(*wish.spellId); });
    on<wire::CancelSpellUpgradeMessage, wire::CancelSpellUpgradeResponseMessage>(
        TYPE_CANCEL_SPELL_UPGRADE_MSG, TYPE_CANCEL_SPELL_UPGRADE_RESPONSE_MSG,
        [](Player& player, const auto& wish, auto& answer) {
            answer.spellId = *wish.spellId;
            return player.cancelSpell(*wish.spellId);
        });
    on<wire::UnlockHeroMessage, wire::UnlockHeroResponseMessage>(
        TYPE_UNLOCK_HERO_MSG, TYPE_UNLOCK_HERO_RESPONSE_MSG,
        [](Player& player, const auto& wish, auto& answer) {
            answer.unlockedHeroId = *wish.heroId;
            answer.hiring = *wish.isHiring;
            return player.unlockHero(*wish.heroId, *wish.isHiring);
        });
    on<wire::ActivateHeroMessage, wire::ActivateHeroResponseMessage>(
        TYPE_ACTIVATE_HERO_MSG, TYPE_ACTIVATE_HERO_RESPONSE_MSG,
        [](Player& player, const auto& wish, auto&) { return player.activateHero(*wish.heroId); });
    on<wire::ChangeHeroSlotMessage, wire::ChangeHeroSlotResponseMessage>(
        TYPE_CHANGE_HERO_SLOT_MSG, TYPE_CHANGE_HERO_SLOT_RESPONSE_MSG,
        [](Player& player, const auto& wish, auto& answer) {
            return player.changeHeroSlot(*wish.changedSlot, answer.changedSlots);
        });
    on<wire::RestoreRestMessage, wire::RestoreRestResponseMessage>(
        TYPE_RESTORE_REST_MSG, TYPE_RESTORE_REST_RESPONSE_MSG, [](Player& player, const auto&, auto& answer) {
            const ResultCodes result = player.restoreRest();
            answer.remainingDurationToRest = static_cast<std::int64_t>(player.state().rest);
            return result;
        });
}

void GameService::bindPlayer() {
    using enum MessageTypes;
    on<wire::ChangeNameMessage, wire::ChangeNameResponseMessage>(
        TYPE_CHANGE_NAME_MSG, TYPE_CHANGE_NAME_RESPOMSE_MSG,
        [](Player& player, const auto& wish, auto&) { return player.changeName(*wish.name); });
    on<wire::ClaimAchievementMessage, wire::ClaimAchievementResponseMessage>(
        TYPE_CLAIM_ACHIEVEMENT_MSG, TYPE_CLAIM_ACHIEVEMENT_RESPONSE_MSG,
        [](Player& player, const auto& wish, auto& answer) {
            answer.achievementId = *wish.achievementId;
            return player.claimAchievement(*wish.achievementId);
        });
    on<wire::UpdateTutorialProgressMessage, wire::UpdateTutorialProgressResponseMessage>(
        TYPE_UPDATE_TUTORIAL_PROGRESS_MSG, TYPE_UPDATE_TUTORIAL_PROGRESS_RESPONSE_MSG,
        [](Player& player, const auto& wish, auto&) { return player.keepTutorial(wish.content); });
    on<wire::MarkTutorialAsCompletedMessage, wire::MarkTutorialAsCompletedResponseMessage>(
        TYPE_MARK_TUTORIAL_AS_COMPLETED_MSG, TYPE_MARK_TUTORIAL_AS_COMPLETED_RESPONSE_MSG,
        [](Player& player, const auto&, auto&) {
            player.completeTutorial();
            return success;
        });
    on<wire::ChangeDeviceInfoMessage>(TYPE_CHANGE_DEVICE_INFO_MSG, [](Player&, const auto&) {});
    handlers_[TYPE_GET_SCOREBOARD_MSG] = [this](Session& session, const Bytes& data) {
        const auto wish = wire::decode<wire::GetScoreboardMessage>(data);
        keepAndTell(session,
                    Notice{TYPE_GET_SCOREBOARD_RESPONSE_MSG, wire::encode(scoreboard(wish, session))});
    };
}

// There is nobody to fight yet, and so nothing to report.
void GameService::bindBattle() {
    using enum MessageTypes;
    on<wire::NextTargetMessage, wire::NextTargetResponseMessage>(
        TYPE_NEXT_TARGET_MSG, TYPE_NEXT_TARGET_RESPONSE_MSG,
        [](Player&, const auto&, auto&) { return ResultCodes::NO_OPPONENT_FOUND; });
    on<wire::GetBattleReportsMessage, wire::GetBattleReportsResponseMessage>(
        TYPE_GET_BATTLE_REPORTS_MSG, TYPE_GET_BATTLE_REPORTS_RESPONSE_MSG,
        [](Player&, const auto&, auto&) { return success; });
    on<wire::GetBattleDetailMessage, wire::GetBattleDetailResponseMessage>(
        TYPE_GET_BATTLE_DETAIL_MSG, TYPE_GET_BATTLE_DETAIL_RESPONSE_MSG,
        [](Player&, const auto&, auto&) { return ResultCodes::BATTLE_DETAIL_NOT_FOUND; });
    on<wire::StartBattleMessage, wire::StartBattleResponseMessage>(
        TYPE_START_BATTLE_MSG, TYPE_START_BATTLE_RESPONSE_MSG,
        [](Player&, const auto&, auto&) { return ResultCodes::ATTACKER_IS_NOT_IN_BATTLE; });
    on<wire::EndBattleMessage, wire::EndBattleResponseMessage>(
        TYPE_END_BATTLE_MSG, TYPE_END_BATTLE_RESPONSE_MSG,
        [](Player&, const auto&, auto&) { return ResultCodes::ATTACKER_IS_NOT_IN_BATTLE; });
}

// --- Sessions

void GameService::receive(Peer& client, MessageTypes type, const Bytes& data) {
    try {
        if (type == MessageTypes::TYPE_SERVER_AUTH_MSG) return logIn(client, data);
        const auto found = sessions_.find(&client);
        if (found == sessions_.end()) return client.close();  // a stranger
        Session& session = found->second;
        if (type == MessageTypes::TYPE_STATUS_MSG) return showAll(session);

        const auto handler = handlers_.find(type);
        if (handler == handlers_.end()) return;
        passTime(session);
        if (session.player) handler->second(session, data);
    } catch (const std::exception& error) {
        log(LoggerContexts::NETWORK,
            "A message of type " + std::to_string(static_cast<int>(type)) + " was dropped: " + error.what());
        // Nonsense from one who plays costs only itself. But nobody shall wait for a city that does not come.
        const auto found = sessions_.find(&client);
        if (found == sessions_.end() || !found->second.player) client.close();
    }
}

void GameService::logIn(Peer& client, const Bytes& data) {
    const auto wish = wire::decode<wire::ServerAuthMessage>(data);
    wire::ServerAuthResponseMessage answer;
    if (!accounts_.isTokenRight(*wish.id, *wish.gameToken)) {
        // They hang up by themselves. If we did, the player would read that instead of the answer.
        answer.resultCode = ResultCodes::INVALID_GAME_TOKEN;
        return client.send(MessageTypes::TYPE_SERVER_AUTH_RESPONSE_MSG, answer);
    }
    client.welcome();
    // One city, one player: the newest device counts.
    left(client);
    const auto old = std::ranges::find_if(sessions_, [&](const auto& s) { return s.second.id == *wish.id; });
    if (old != sessions_.end()) {
        Peer& device = *old->first;
        left(device);
        device.close();
    }
    sessions_.emplace(&client, Session{&client, *wish.id});
    answer.resultCode = success;
    answer.userId = *wish.id;
    client.send(MessageTypes::TYPE_SERVER_AUTH_RESPONSE_MSG, answer);
}

void GameService::showAll(Session& session) {
    if (!session.player) {
        std::optional<PlayerState> stored = accounts_.loadPlayer(session.id);
        if (!stored) stored = Player::newcomer(content_.rules(), session.id, now());
        session.player = std::make_unique<Player>(content_.rules(), std::move(*stored));
    }
    session.player->passTime(now());
    wire::UserStatusResponseMessage answer;
    answer.resultCode = success;
    answer.snapshot = session.player->snapshot();
    answer.currentTimeInMillis = static_cast<std::int64_t>(now());
    keepAndTell(session, Notice{MessageTypes::TYPE_STATUS_RESPONSE_MSG, wire::encode(answer)});
}

void GameService::left(Peer& client) {
    const auto session = sessions_.find(&client);
    if (session == sessions_.end()) return;
    if (session->second.isWaiting) confirm();
    sessions_.erase(session);
}

void GameService::keepAndTell(Session& session, std::optional<Notice> answer) {
    for (Notice& notice : session.player->takeNotices(std::move(answer)))
        session.unsaid.push_back(std::move(notice));
    if (!std::exchange(session.isWaiting, true)) waiting_.push_back(&session);
}

void GameService::confirm() {
    if (waiting_.empty()) return;
    std::vector<const PlayerState*> states;
    for (const Session* session : waiting_) states.push_back(&session->player->state());
    bool isKept = true;
    try {
        accounts_.savePlayers(states);
    } catch (const std::exception& error) {
        log(LoggerContexts::GAME, error.what());
        isKept = false;
    }
    for (Session* session : std::exchange(waiting_, {})) {
        session->isWaiting = false;
        const std::vector<Notice> unsaid = std::exchange(session->unsaid, {});
        if (isKept) {
            for (const Notice& notice : unsaid) session->client->send(notice.type, notice.data);
        } else {
            // What cannot be kept has not happened. The client has to begin again with what is on the disk.
            session->player.reset();
            session->client->close();
        }
    }
}

void GameService::passTime() {
    const double time = now();
    for (auto& [client, session] : sessions_)
        if (session.player && session.player->nextEvent() <= time) passTime(session);
}

void GameService::passTime(Session& session) {
    if (!session.player) return;
    const double time = now();
    const bool isSomethingDue = session.player->nextEvent() <= time;
    session.player->passTime(time);
    if (isSomethingDue) keepAndTell(session);
}

std::optional<GameService::Known> GameService::playing(std::int64_t id, const std::string& address) const {
    for (const auto& [client, session] : sessions_)
        if (session.id == id && session.player && client->address() == address)
            return Known{session.player->state().name};
    return {};
}

// Everybody at this server is a neighbour. There are neither alliances nor friends yet.
wire::GetScoreboardResponseMessage GameService::scoreboard(const wire::GetScoreboardMessage& wish,
                                                           const Session& session) {
    wire::GetScoreboardResponseMessage answer;
    answer.resultCode = success;
    answer.scoreboardType = *wish.scoreboardType;
    answer.filterType = *wish.filterType;
    if (*wish.scoreboardType == wire::ScoreboardType::ALLIANCE_SCOREBOARD ||
        *wish.filterType == wire::ScoreboardFilterType::FRIENDS)
        return answer;
    const auto by = *wish.scoreboardType == wire::ScoreboardType::XP_SCOREBOARD ? Accounts::Score::experience
                                                                                : Accounts::Score::fame;
    const int own = accounts_.rankOf(session.id, by);
    answer.userRanking = own;
    answer.general = rankingFrom(1, by);
    // Who is not among the best sees their own neighbourhood below them.
    if (own > playersInPage)
        answer.aroundUser = rankingFrom(std::max(playersInPage + 1, own - playersInPage / 2), by);
    return answer;
}

wire::RankingPage GameService::rankingFrom(int firstRank, Accounts::Score by) {
    wire::RankingPage page;
    page.firstRankInPage = firstRank;
    page.pageSize = playersInPage;
    for (const Accounts::Ranked& player : accounts_.ranking(by, firstRank, playersInPage)) {
        wire::RankingInfo& row = page.rankingInfos.emplace_back();
        row.entityId = player.id;
        row.entityName = player.name;
        row.entityScore = by == Accounts::Score::fame ? player.fame : player.experience;
        row.level = player.level;
        row.entityTitleId = Player::titleId(content_.rules(), player.fame);
    }
    return page;
}
