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
void GameService::on(Act act) {
    handlers_[Request::messageType] = [this, act](Session& session, const Bytes& data) {
        Answer message;
        message.resultCode = act(*session.player, wire::decode<Request>(data), message);
        keepAndTell(session, Notice(message));
    };
}
template <class Request, class Act>
void GameService::on(Act act) {
    handlers_[Request::messageType] = [this, act](Session& session, const Bytes& data) {
        act(*session.player, wire::decode<Request>(data));
        keepAndTell(session);
    };
}

void GameService::bindCity() {
    on<wire::ConstructBuildingMessage, wire::ConstructBuildingResponseMessage>(
        [](Player& player, const auto& wish, auto&) { return player.construct(wish); });
    on<wire::UpgradeBuildingMessage, wire::UpgradeBuildingResponseMessage>(
        [](Player& player, const auto& wish, auto&) { return player.upgrade(wish); });
    on<wire::MoveBuildingMessage, wire::MoveBuildingResponseMessage>(
        [](Player& player, const auto& wish, auto& answer) {
            const ResultCodes result = player.move(*wish.instanceId, *wish.targetPosition);
            answer.instanceId = *wish.instanceId;
            for (const CityBuilding& building : player.state().buildings)
                if (building.instanceId == *wish.instanceId)
                    answer.finalPosition = wire::ParcelPosition{building.x, building.y, {}};
            return result;
        });
    on<wire::CancelConstructionMessage, wire::CancelConstructionResponseMessage>(
        [](Player& player, const auto& wish, auto& answer) {
            answer.instanceId = *wish.instanceId;
            return player.cancelConstruction(*wish.instanceId);
        });
    on<wire::HarvestResourcesMessage, wire::HarvestResourcesResponseMessage>(
        [](Player& player, const auto& wish, auto&) { return player.harvest(*wish.instanceId); });
    on<wire::FinishConstructionMessage, wire::FinishConstructionResponseMessage>(
        [](Player& player, const auto& wish, auto&) { return player.finishConstruction(*wish.instanceId); });
    on<wire::ChangeTowerClassMessage, wire::ChangeTowerClassResponseMessage>(
        [](Player& player, const auto& wish, auto& answer) {
            answer.instanceId = *wish.instanceId;
            answer.towerClassId = *wish.towerClassId;
            return player.changeTowerClass(wish);
        });
    on<wire::CancelChangeTowerClassMessage>(
        [](Player& player, const auto& wish) { player.cancelTowerClass(*wish.instanceId); });
    on<wire::FinishChangeTowerClassMessage>(
        [](Player& player, const auto& wish) { player.finishTowerClass(*wish.instanceId); });
}

void GameService::bindArmy() {
    const auto sameStat = [](const auto& wish, auto& answer) {
        answer.statType = *wish.statType;
        answer.unitId = *wish.unitId;
        answer.statId = *wish.statId;
    };
    on<wire::UpgradeStatMessage, wire::UpgradeStatResponseMessage>(
        [=](Player& player, const auto& wish, auto& answer) {
            sameStat(wish, answer);
            return player.upgradeStat(wish);
        });
    on<wire::FinishStatUpgradeMessage, wire::FinishStatUpgradeResponseMessage>(
        [=](Player& player, const auto& wish, auto& answer) {
            sameStat(wish, answer);
            return player.finishStat(static_cast<int>(*wish.statType), *wish.unitId, *wish.statId);
        });
    on<wire::CancelStatUpgradeMessage, wire::CancelStatUpgradeResponseMessage>(
        [=](Player& player, const auto& wish, auto& answer) {
            sameStat(wish, answer);
            return player.cancelStat(static_cast<int>(*wish.statType), *wish.unitId, *wish.statId);
        });
    on<wire::TrainTroopMessage, wire::TrainTroopResponseMessage>([](Player& player, const auto& wish, auto&) {
        return player.trainTroop(*wish.troopId, *wish.topOffResources);
    });
    on<wire::FinishTroopTrainingMessage, wire::FinishTroopTrainingResponseMessage>(
        [](Player& player, const auto& wish, auto&) { return player.finishTroop(*wish.troopId); });
    on<wire::CancelTroopTrainingMessage, wire::CancelTroopTrainingResponseMessage>(
        [](Player& player, const auto& wish, auto& answer) {
            answer.troopId = *wish.troopId;
            return player.cancelTroop(*wish.troopId);
        });
    on<wire::UpgradeSpellMessage, wire::UpgradeSpellResponseMessage>(
        [](Player& player, const auto& wish, auto&) {
            return player.upgradeSpell(*wish.spellId, *wish.topOffResources);
        });
    on<wire::FinishSpellUpgradeMessage, wire::FinishSpellUpgradeResponseMessage>(
        [](Player& player, const auto& wish, auto&) { return player.finishSpell(*wish.spellId); });
    on<wire::CancelSpellUpgradeMessage, wire::CancelSpellUpgradeResponseMessage>(
        [](Player& player, const auto& wish, auto& answer) {
            answer.spellId = *wish.spellId;
            return player.cancelSpell(*wish.spellId);
        });
    on<wire::UnlockHeroMessage, wire::UnlockHeroResponseMessage>(
        [](Player& player, const auto& wish, auto& answer) {
            answer.unlockedHeroId = *wish.heroId;
            answer.hiring = *wish.isHiring;
            return player.unlockHero(*wish.heroId, *wish.isHiring);
        });
    on<wire::ActivateHeroMessage, wire::ActivateHeroResponseMessage>(
        [](Player& player, const auto& wish, auto&) { return player.activateHero(*wish.heroId); });
    on<wire::ChangeHeroSlotMessage, wire::ChangeHeroSlotResponseMessage>(
        [](Player& player, const auto& wish, auto& answer) {
            return player.changeHeroSlot(*wish.changedSlot, answer.changedSlots);
        });
    on<wire::RestoreRestMessage, wire::RestoreRestResponseMessage>(
        [](Player& player, const auto&, auto& answer) {
            const ResultCodes result = player.restoreRest();
            answer.remainingDurationToRest = static_cast<std::int64_t>(player.state().rest);
            return result;
        });
}

void GameService::bindPlayer() {
    on<wire::ChangeNameMessage, wire::ChangeNameResponseMessage>(
        [](Player& player, const auto& wish, auto&) { return player.changeName(*wish.name); });
    on<wire::ClaimAchievementMessage, wire::ClaimAchievementResponseMessage>(
        [](Player& player, const auto& wish, auto& answer) {
            answer.achievementId = *wish.achievementId;
            return player.claimAchievement(*wish.achievementId);
        });
    on<wire::UpdateTutorialProgressMessage, wire::UpdateTutorialProgressResponseMessage>(
        [](Player& player, const auto& wish, auto&) { return player.keepTutorial(wish.content); });
    on<wire::MarkTutorialAsCompletedMessage, wire::MarkTutorialAsCompletedResponseMessage>(
        [](Player& player, const auto&, auto&) {
            player.completeTutorial();
            return success;
        });
    on<wire::ChangeDeviceInfoMessage>([](Player&, const auto&) {});
    handlers_[wire::GetScoreboardMessage::messageType] = [this](Session& session, const Bytes& data) {
        const auto wish = wire::decode<wire::GetScoreboardMessage>(data);
        keepAndTell(session, Notice(scoreboard(wish, session)));
    };
}

// There is nobody to fight yet, and so nothing to report.
void GameService::bindBattle() {
    on<wire::NextTargetMessage, wire::NextTargetResponseMessage>(
        [](Player&, const auto&, auto&) { return ResultCodes::NO_OPPONENT_FOUND; });
    on<wire::GetBattleReportsMessage, wire::GetBattleReportsResponseMessage>(
        [](Player&, const auto&, auto&) { return success; });
    on<wire::GetBattleDetailMessage, wire::GetBattleDetailResponseMessage>(
        [](Player&, const auto&, auto&) { return ResultCodes::BATTLE_DETAIL_NOT_FOUND; });
    on<wire::StartBattleMessage, wire::StartBattleResponseMessage>(
        [](Player&, const auto&, auto&) { return ResultCodes::ATTACKER_IS_NOT_IN_BATTLE; });
    on<wire::EndBattleMessage, wire::EndBattleResponseMessage>(
        [](Player&, const auto&, auto&) { return ResultCodes::ATTACKER_IS_NOT_IN_BATTLE; });
}

// --- Sessions

void GameService::receive(Peer& client, MessageTypes type, const Bytes& data) {
    try {
        if (type == wire::ServerAuthMessage::messageType) return logIn(client, data);
        const auto found = sessions_.find(&client);
        if (found == sessions_.end()) return client.close();  // a stranger
        Session& session = found->second;
        if (type == wire::UserStatusMessage::messageType) return showAll(session);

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
        return client.send(answer);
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
    client.send(answer);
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
    keepAndTell(session, Notice(answer));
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
