#pragma once

#include <cstdint>
#include <optional>
#include <vector>

#include "server/Database.h"
#include "wire/BattleMessages.h"
#include "wire/ForeignCity.h"

// A battle with all that is needed to fight it again.
struct FoughtBattle {
    wire::BattleReport report;  // as the attacker reads it; without a result until it has been judged
    wire::GetBattleDetailResponseMessage detail;  // the record, the city and the army as they were

    std::int64_t id() const { return *report.battleDetailId; }
    // As players remember it: computer-run cities have ids of their own, which those of accounts must not
    // hide.
    std::int64_t target() const {
        return *report.battleType == wire::BattleType::PVP ? *report.defenderId : -*report.defenderId;
    }
};

// What is kept of battles: their records, and what each side was told. Ids rise with the time. Of each player
// the newest reports stay, for a month, and a record as long as one of its reports.
class BattleArchive {
public:
    static constexpr int keptReports = 30;
    static constexpr double keptTime = 30 * 24 * 3'600'000.0;

    explicit BattleArchive(Database& database);
    std::int64_t newId(double now);

    // A battle is over, and waits for its judge. It is taken up again if the server ends before.
    void keep(const FoughtBattle& battle);
    std::vector<FoughtBattle> unjudged();
    // Its result. Belongs into one step with what it changes for the players.
    void close(const FoughtBattle& battle, const std::vector<wire::BattleReport>& reports);

    std::vector<wire::BattleReport> reportsOf(std::int64_t owner);  // the newest first
    // Only for those who were in it.
    std::optional<wire::GetBattleDetailResponseMessage> detail(std::int64_t id, std::int64_t owner);

private:
    Database& database_;
    std::int64_t lastId_ = 0;
};
