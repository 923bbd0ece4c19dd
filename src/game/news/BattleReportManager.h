#pragma once

#include <vector>

#include "context/Context.h"
#include "net/ServerMessages.h"
#include "wire/Messages.h"

// Who attacked the player, and whom the player attacked.
class BattleReportManager : public Service {
public:
    using Service::Service;
    void start() override;

    const std::vector<wire::BattleReport>& battleReports() const {
        return battleReports_;
    }  // the newest first
    void getBattleReports();
    // The player has seen them all.
    void updateReadBattleReportId();

private:
    std::vector<wire::BattleReport> battleReports_;
};
