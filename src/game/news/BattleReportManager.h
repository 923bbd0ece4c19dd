#pragma once

#include <map>
#include <vector>

#include "base/Owner.h"
#include "context/Context.h"
#include "net/ServerMessages.h"
#include "wire/BattleMessages.h"

struct UserInfo;

// Who attacked the player, and whom the player attacked.
class BattleReportManager : public Service {
public:
    using Service::Service;

    // The newest first.
    const std::vector<wire::BattleReport>& battleReports() const { return battleReports_; }
    // Also one that has left the list meanwhile: its recording may still be on the way. Null if there was
    // none.
    const wire::BattleReport* reportOfBattle(std::int64_t battleDetailId) const;
    void getBattleReports();
    void setBattleReports(std::vector<wire::BattleReport> reports);
    // The player's own battle has ended. Whoever was there has seen it, and counts as having seen what lies
    // below.
    void addNewBattleReport(const wire::BattleReport& report);
    // The player has seen them all.
    void updateReadBattleReportId();
    int unreadCount() const;
    // A new title waits for the report of its battle, and is celebrated then. After a month there may be no
    // report any more.
    bool isTitleDue() const;

    // The recording of a battle. A replay begins when it comes, unless whoever has asked is gone by then.
    void getBattleDetail(std::int64_t battleDetailId, const Owner& asker);
    bool isGivenUp(std::int64_t battleDetailId) const;

private:
    std::vector<wire::BattleReport> battleReports_;
    std::map<std::int64_t, wire::BattleReport> battleDetailIdReportMap_;  // all that ever came
    std::map<std::int64_t, std::weak_ptr<const void>> askers_;            // by battleDetailId
    Needs<ServerMessages> server{this};
    Needs<EventBus> bus{this};
    Needs<UserInfo> user{this};
};

void bindBattleReports(ServerMessages& messages);
