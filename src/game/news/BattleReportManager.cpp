#include "game/news/BattleReportManager.h"

#include "game/news/LastSeen.h"
#include "state/StateEvents.h"
#include "state/UserInfo.h"

void BattleReportManager::start() {
    context().get<ServerMessages>().on<wire::GetBattleReportsResponseMessage>(
        [this](const wire::GetBattleReportsResponseMessage& answer) {
            EventBus& bus = context().get<EventBus>();
            if (answer.resultCode != wire::ResultCodes::RESULT_SUCCESS)
                return bus.dispatch(ResultCodeHandleEvent::HANDLE_RESULT_CODE,
                                    {static_cast<int>(*answer.resultCode)});
            battleReports_ = answer.battleReports;
            bus.dispatch(ModelUpdateEvent::BATTLE_REPORTS_UPDATED);
        });
}

void BattleReportManager::getBattleReports() {
    wire::GetBattleReportsMessage message;
    message.userId = std::stoll(context().get<UserInfo>().gameProfile.gameId);
    context().get<ServerMessages>().send(message);
}

void BattleReportManager::updateReadBattleReportId() {
    rememberLastSeen(ConfigFileNameUtil::KEY_LAST_SEEN_BATTLE_REPORT_ID, battleReports_);
}
