#include <gtest/gtest.h>

#include "game/news/BattleReportManager.h"
#include "services/Kept.h"

namespace {

constexpr int player = 7, neighbour = 8;

wire::BattleReport battle(int id, int attacker) {
    wire::BattleReport report;
    report.id = report.battleDetailId = id;
    report.ownerId = player;
    report.attackerId = attacker;
    return report;
}

}  // namespace

TEST(BattleReports, tellOfRaidsUntilTheyAreRead) {
    const Kept kept;
    Context context;
    BattleReportManager& reports = context.get<BattleReportManager>();
    reports.setBattleReports({battle(3, neighbour), battle(2, neighbour), battle(1, player)});
    EXPECT_EQ(reports.unreadCount(), 3);
    reports.updateReadBattleReportId();
    EXPECT_EQ(reports.unreadCount(), 0);
    reports.setBattleReports({battle(4, neighbour), battle(3, neighbour)});
    EXPECT_EQ(reports.unreadCount(), 1);
    EXPECT_TRUE(reports.reportOfBattle(2)) << "its replay may be on the way";
    reports.addNewBattleReport(battle(5, player));
    EXPECT_EQ(reports.unreadCount(), 0) << "the player was there";
}
