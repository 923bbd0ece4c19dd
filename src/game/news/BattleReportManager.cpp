#include "game/news/BattleReportManager.h"

#include "base/Int64Text.h"
#include "game/AnswerCommand.h"
#include "game/news/LastSeen.h"
#include "state/BattleRecords.h"
#include "state/StateEvents.h"
#include "state/UserInfo.h"

void BattleReportManager::getBattleReports() {
    wire::GetBattleReportsMessage message;
    message.userId = int64From(user->gameProfile.gameId);
    server->send(message);
}

void BattleReportManager::setBattleReports(std::vector<wire::BattleReport> reports) {
    battleReports_ = std::move(reports);
    for (const wire::BattleReport& report : battleReports_)
        battleDetailIdReportMap_.insert_or_assign(*report.battleDetailId, report);
    bus->dispatch(ModelUpdateEvent::BATTLE_REPORTS_UPDATED);
}

void BattleReportManager::addNewBattleReport(const wire::BattleReport& report) {
    battleReports_.insert(battleReports_.begin(), report);
    battleDetailIdReportMap_.insert_or_assign(*report.battleDetailId, report);
    updateReadBattleReportId();
    bus->dispatch(ModelUpdateEvent::BATTLE_REPORTS_UPDATED);
}

void BattleReportManager::updateReadBattleReportId() {
    rememberLastSeen(ConfigFileNameUtil::KEY_LAST_SEEN_BATTLE_REPORT_ID, battleReports_);
}

int BattleReportManager::unreadCount() const {
    return countUnread(ConfigFileNameUtil::KEY_LAST_SEEN_BATTLE_REPORT_ID, battleReports_);
}

bool BattleReportManager::isTitleDue() const {
    return user->hasTitleUnlockAnimation && !battleReports_.empty();
}

const wire::BattleReport* BattleReportManager::reportOfBattle(std::int64_t battleDetailId) const {
    const auto found = battleDetailIdReportMap_.find(battleDetailId);
    return found == battleDetailIdReportMap_.end() ? nullptr : &found->second;
}

void BattleReportManager::getBattleDetail(std::int64_t battleDetailId, const Owner& asker) {
    askers_[battleDetailId] = asker.life;
    wire::GetBattleDetailMessage message;
    message.battleDetailId = battleDetailId;
    server->send(message);
}

bool BattleReportManager::isGivenUp(std::int64_t battleDetailId) const {
    const auto found = askers_.find(battleDetailId);
    return found != askers_.end() && found->second.expired();
}

namespace {

class HandleGetBattleReportsResponseMessageCommand : public AnswerCommand {
public:
    using AnswerCommand::AnswerCommand;
    void execute(const wire::GetBattleReportsResponseMessage& answer) {
        if (!isRefused(answer)) context().get<BattleReportManager>().setBattleReports(answer.battleReports);
    }
};

}  // namespace

void bindBattleReports(ServerMessages& messages) {
    messages.map<wire::GetBattleReportsResponseMessage, HandleGetBattleReportsResponseMessageCommand>();
}
