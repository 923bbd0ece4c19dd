#include "server/GameService.h"

#include <algorithm>

#include "base/Clock.h"
#include "base/Error.h"
#include "base/Log.h"
#include "server/Experience.h"
#include "server/Season.h"
#include "wire/BuildingMessages.h"
#include "wire/DeviceMessages.h"
#include "wire/LoginMessages.h"

using wire::MessageTypes;
using wire::ResultCodes;

namespace {
constexpr auto success = ResultCodes::RESULT_SUCCESS;
constexpr int playersInPage = 50;
constexpr std::int64_t timeToSeeNews = 5000;  // from the answer to the celebration
double now() {
    return theClock().wallTime();
}
}  // namespace

GameService::GameService(const Content& content, Accounts& accounts, BattleJudges judges,
                         BattleService::Worker worker)
    : content_(content),
      accounts_(accounts),
      lastLook_(now()),
      seasonPhase_(Season::phaseAt(now())),
      battles_(content, accounts, *this, std::move(judges), std::move(worker)) {
    bindCity();
    bindArmy();
    bindPlayer();
    bindBattle();

    std::vector<Ranking::Ranked> neighbours;
    for (const Content::City& city : content.computerCities())
        neighbours.push_back(
            {-std::int64_t{city.plan.id}, city.name, city.fame, Experience::upTo(city.level), city.level});
    accounts.rankAlso(neighbours);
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
    on<wire::ChangeNameMessage, wire::ChangeNameResponseMessage>([this](Player& player, const auto& wish,
                                                                        auto&) {
        return player.changeName(
            *wish.name, [&](const std::string& name) { return accounts_.takeName(player.state().id, name); });
    });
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

void GameService::bindBattle() {
    on<wire::NextTargetMessage, wire::NextTargetResponseMessage>(
        [this](Player& player, const auto& wish, auto& answer) {
            return battles_.nextTarget(player, *wish.topOffResources, answer);
        });
    on<wire::StartBattleMessage, wire::StartBattleResponseMessage>(
        [this](Player& player, const auto& wish, auto&) {
            return battles_.start(player, *wish.battleConfigVersion);
        });
    // Many in each battle. Nothing of them counts before the end.
    handlers_[wire::AddBattleFragmentMessage::messageType] = [this](Session& session, const Bytes& data) {
        battles_.record(*session.player, *wire::decode<wire::AddBattleFragmentMessage>(data).fragment);
    };
    handlers_[wire::EndBattleMessage::messageType] = [this](Session& session, const Bytes& data) {
        wire::EndBattleResponseMessage refusal;
        refusal.resultCode = battles_.end(*session.player, wire::decode<wire::EndBattleMessage>(data));
        if (refusal.resultCode != success) keepAndTell(session, Notice(refusal));
    };
    on<wire::GetBattleReportsMessage, wire::GetBattleReportsResponseMessage>(
        [this](Player& player, const auto&, auto& answer) {
            answer.battleReports = battles_.reportsOf(player.state().id);
            return success;
        });
    on<wire::GetBattleDetailMessage, wire::GetBattleDetailResponseMessage>(
        [this](Player& player, const auto& wish, auto& answer) {
            return battles_.detail(player, *wish.battleDetailId, answer);
        });
}

// --- Sessions

void GameService::receive(Peer& client, MessageTypes type, const Bytes& data) {
    try {
        lookAtClock();
        if (type == wire::ServerAuthMessage::messageType) return logIn(client, data);
        const auto found = sessions_.find(&client);
        if (found == sessions_.end()) return client.close();  // a stranger
        Session& session = found->second;
        if (type == wire::UserStatusMessage::messageType) {
            if (!session.player) return arrive(session);
            battles_.leave(session.id);
            return showAll(session);
        }

        const auto handler = handlers_.find(type);
        if (handler == handlers_.end())
            return log(LoggerContexts::NETWORK,
                       "Nobody answers messages of type " + std::to_string(static_cast<int>(type)));
        passTime(session);
        if (session.player) handler->second(session, data);
    } catch (const StorageError& error) {
        // They come back by way of the login, which says that the server is being mended.
        log(LoggerContexts::GAME, error.what());
        client.close();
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
    const auto id = accounts_.ownerOf({*wish.id, *wish.gameToken});
    if (!id) {
        // They hang up by themselves. If we did, the player would read that instead of the answer.
        answer.resultCode = ResultCodes::INVALID_GAME_TOKEN;
        return client.send(answer);
    }
    client.welcome();
    // One city, one player: the newest device counts.
    left(client);
    if (const auto old = playing_.find(*id); old != playing_.end()) {
        Peer& device = *old->second->client;
        left(device);
        device.close();
    }
    playing_[*id] = &sessions_.emplace(&client, Session{&client, *id, ++visits_}).first->second;
    answer.resultCode = success;
    answer.userId = *id;
    client.send(answer);
}

void GameService::arrive(Session& session) {
    if (std::exchange(session.isArriving, true)) return;
    battles_.comeHome(loadOrFound(session.id), [this, id = session.id](std::unique_ptr<Player>& player) {
        const auto here = playing_.find(id);
        if (here == playing_.end()) return false;
        Session& arrived = *here->second;
        const bool isTheLatest = !arrived.player;  // else a battle of theirs has been booked meanwhile
        if (isTheLatest) arrived.player = std::move(player);
        arrived.isArriving = false;
        showAll(arrived);
        return isTheLatest;
    });
}

void GameService::showAll(Session& session) {
    session.player->passTime(now());
    session.shownAt = theClock().now();
    wire::UserStatusResponseMessage answer;
    answer.resultCode = success;
    answer.snapshot = session.player->returnHome();
    answer.currentTimeInMillis = static_cast<std::int64_t>(now());
    keepAndTell(session, Notice(answer));
}

void GameService::left(Peer& client) {
    const auto session = sessions_.find(&client);
    if (session == sessions_.end()) return;
    battles_.leave(session->second.id);
    if (session->second.isWaiting) confirm();
    if (auto& player = session->second.player) {  // from now on they are away
        player->passTime(now());
        if (client.lastSign() < session->second.shownAt + timeToSeeNews) player->takeNewsBack();
        away_[session->second.id] = {std::move(player), true};
    }
    playing_.erase(session->second.id);
    sessions_.erase(session);
}

void GameService::keepAndTell(Session& session, std::optional<Notice> answer) {
    for (Notice& notice : session.player->takeNotices(std::move(answer)))
        session.unsaid.push_back(std::move(notice));
    if (!std::exchange(session.isWaiting, true)) waiting_.push_back(&session);
}

bool GameService::giveGems(std::int64_t id, std::int64_t gems, std::function<void()> write) {
    const auto here = playing_.find(id);
    if (here != playing_.end() && (here->second->player || here->second->isArriving)) {
        Player* const player = find(id);
        if (!player) return false;
        player->receiveGems(gems);
        keepAndTell(*here->second);
    } else {  // whoever is only at the door finds them at home
        auto player = loadOrFound(id);
        player->receiveGems(gems);
        away_[id] = {std::move(player), true};
    }
    alsoKeep(std::move(write));
    return confirm();
}

void GameService::sendAway(std::int64_t id) {
    if (const auto here = playing_.find(id); here != playing_.end()) left(*here->second->client);
}

void GameService::sendAllAway() {
    while (!sessions_.empty()) left(*sessions_.begin()->first);
    confirm();
}

bool GameService::confirm() {
    std::vector<const PlayerState*> states;
    for (const Session* session : waiting_) states.push_back(&session->player->state());
    for (const auto& [id, away] : away_) {
        if (!away.hasChanged) continue;
        away.player->setNewsAside();
        states.push_back(&away.player->state());
    }
    const auto writes = std::exchange(alsoKept_, {});
    bool isKept = true;
    if (states.empty() && writes.empty()) {
        away_.clear();
        return isKept;
    }
    try {
        accounts_.database().inOneStep([&] {
            accounts_.savePlayers(states);
            for (const auto& write : writes) write();
        });
    } catch (const std::exception& error) {
        log(LoggerContexts::GAME, error.what());
        isKept = false;
    }
    isKeeping_ = isKept;
    away_.clear();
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
    return isKept;
}

// One that is set back takes nobody the time that they have waited.
void GameService::lookAtClock() {
    const double time = now(), before = std::exchange(lastLook_, time);
    if (time >= before) return;
    for (auto& [client, session] : sessions_) {
        if (!session.player) continue;
        session.player->passTime(before);
        session.player->passTime(time);
        keepAndTell(session);
    }
}

void GameService::passTime() {
    lookAtClock();
    const double time = now();
    const int phase = Season::phaseAt(time);
    const bool isSeasonNews = phase != std::exchange(seasonPhase_, phase);
    if (isSeasonNews && !Season::isPausing(time)) alsoKeep([this] { accounts_.beginSeason(); });
    for (auto& [client, session] : sessions_) {
        if (!session.player) continue;
        if (isSeasonNews || session.player->nextEvent() <= time) passTime(session);
        if (!isSeasonNews) continue;
        session.player->tellSeason();
        keepAndTell(session);
    }
    battles_.passTime();
}

void GameService::passTime(Session& session) {
    if (!session.player) return;
    const double time = now();
    const bool isSomethingDue = session.player->nextEvent() <= time;
    session.player->passTime(time);
    if (isSomethingDue) keepAndTell(session);
}

// --- Players as others meet them

std::unique_ptr<Player> GameService::load(std::int64_t id) {
    if (const auto met = away_.extract(id)) return std::move(met.mapped().player);
    std::optional<PlayerState> stored = accounts_.loadPlayer(id);
    if (!stored) return nullptr;
    auto player = std::make_unique<Player>(content_.rules(), std::move(*stored));
    if (!battles_.isUnderAttack(id)) player->takeStakeBack();  // the battle ended with the server
    return player;
}

std::unique_ptr<Player> GameService::loadOrFound(std::int64_t id) {
    if (auto player = load(id)) return player;
    PlayerState newcomer = Player::newcomer(content_.rules(), id, now());
    newcomer.tutorialCompleted = !teachesNewcomers;
    return std::make_unique<Player>(content_.rules(), std::move(newcomer));
}

Player* GameService::find(std::int64_t id) {
    try {
        if (const auto here = playing_.find(id); here != playing_.end()) {
            std::unique_ptr<Player>& player = here->second->player;
            if (!player) {
                player = loadOrFound(id);
                player->setAwayFromHome();  // they are still at the door
            }
            return player.get();
        }
        const auto met = away_.find(id);
        if (met != away_.end()) return met->second.player.get();
        auto player = load(id);
        if (!player) return nullptr;
        player->passTime(now());
        return (away_[id] = {std::move(player)}).player.get();
    } catch (const StorageError& error) {
        log(LoggerContexts::GAME, error.what());  // a damaged city is no trouble of whoever meets it
        return nullptr;
    }
}

void GameService::keepAndTell(std::int64_t id, std::optional<Notice> answer) {
    if (const auto here = playing_.find(id); here != playing_.end())
        return keepAndTell(*here->second, std::move(answer));
    if (const auto met = away_.find(id); met != away_.end()) met->second.hasChanged = true;
}

std::optional<GameService::Known> GameService::playing(std::int64_t id, const std::string& address) const {
    const auto here = playing_.find(id);
    if (here == playing_.end()) return {};
    const Session& session = *here->second;
    if (!session.player || session.client->address() != address) return {};
    return Known{session.player->state().name, session.visit};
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
    const auto by = *wish.scoreboardType == wire::ScoreboardType::XP_SCOREBOARD ? Ranking::Score::experience
                                                                                : Ranking::Score::fame;
    Ranking::Country country;
    if (*wish.filterType == wire::ScoreboardFilterType::LOCAL)
        country = accounts_.ranking().countryOf(session.id);
    const int own = accounts_.ranking().rankOf(session.id, by, country);
    answer.userRanking = own;
    answer.general = rankingFrom(1, by, country);
    // Whoever is not among the best sees their own neighbourhood below them.
    if (own > playersInPage)
        answer.aroundUser = rankingFrom(std::max(playersInPage + 1, own - playersInPage / 2), by, country);
    return answer;
}

wire::RankingPage GameService::rankingFrom(int firstRank, Ranking::Score by,
                                           const Ranking::Country& country) {
    wire::RankingPage page;
    page.firstRankInPage = firstRank;
    page.pageSize = playersInPage;
    for (const Ranking::Ranked& player : accounts_.ranking().from(firstRank, playersInPage, by, country)) {
        wire::RankingInfo& row = page.rankingInfos.emplace_back();
        row.entityId = player.id;
        row.entityName = player.name.empty() ? "A newcomer" : player.name;
        row.entityScore = by == Ranking::Score::fame ? player.fame : player.experience;
        row.countryCode = player.country;
        row.level = player.level;
        row.entityTitleId = Player::titleId(content_.rules(), player.fame);
    }
    return page;
}
