/*
 * Checks how a battle report becomes the row that the game shows. The fixture builds one report,
 * in which the owner himself attacks, and a set of own versions that goes with it. A test bends a
 * few values of these and calls battleReportRow again with the rules of SmallCity. Such changes
 * add up within a test, so the order of its steps counts.
 */
#include "state/BattleRecords.h"

#include <gmock/gmock.h>

#include "SmallCity.h"

class BattleReportRow : public testing::Test, protected SmallCity {
protected:
    BattleReportRow() {
        report.ownerId = 7;
        report.attackerId = 7;
        report.damagePercent = 0.75;
        report.remainingDurationInSeconds = 30;
        report.battleScoreInfo.edit().starGain = 3;
        wire::BattleSetup& setup = report.battleSetup.edit();
        setup.attackerHeroId = 1;
        setup.defenderHeroId = 6;
        setup.attackerRestPercentage = 0.5;
        for (const auto& [type, id] :
             {std::pair{wire::HeroSlotType::TROOP, 102}, std::pair{wire::HeroSlotType::EMPTY, 0},
              std::pair{wire::HeroSlotType::SPELL, 201}}) {
            wire::HeroSlot& slot = setup.attackerHeroSlots.edit().slots.emplace_back();
            slot.slotType = type;
            slot.id = id;
        }
        report.battleConfigVersion.edit().appVersion = "1.0";
        report.battleConfigVersion.edit().clientConfigFiles = {file("dom", 4), file("old", 1),
                                                               file("cli", 2)};
    }
    static wire::ClientConfigFile file(const char* name, int version) {
        wire::ClientConfigFile file;
        file.name = name;
        file.version = version;
        return file;
    }

    wire::BattleReport report;
    wire::BattleConfigVersion own{.appVersion = "1.0", .clientConfigFiles = {file("dom", 4), file("cli", 2)}};
};

TEST_F(BattleReportRow, showsWhoFoughtWithWhat) {
    const BattleReportViewDTO row = battleReportRow(report, domain, own);
    EXPECT_EQ(row.attackerHeroVisual, "Hero1");
    EXPECT_EQ(row.defenderHeroVisual, "Hero6");
    // The empty slot leaves no gap: three slots give two pictures, the troop's portraitVisual and
    // the spell's visualAvatar, in the order of the slots.
    EXPECT_THAT(row.attackerAbilityVisuals, testing::ElementsAre("Troop102", "HealAvatar"));
    // A hero rested by half gets 90 of the 180 seconds. 30 of them were left at the end, so the
    // battle took 60,000 milliseconds.
    EXPECT_EQ(row.battleDurationInMillis, 180'000 * 0.5 - 30'000);
}

TEST_F(BattleReportRow, countsTheStarsOfADefenderByTheDamage) {
    EXPECT_EQ(*battleReportRow(report, domain, own).battleReport.battleScoreInfo->starGain, 3)
        << "as the server said";
    // The owner, 7, now defends, so the stars come from the rules: a damage of 0.75 just reaches
    // the threshold for 2, which replaces the server's 3.
    report.attackerId = 8;
    const BattleReportViewDTO row = battleReportRow(report, domain, own);
    EXPECT_FALSE(row.isAttackerMe);
    EXPECT_EQ(*row.battleReport.battleScoreInfo->starGain, 2);
}

TEST_F(BattleReportRow, offersAReplayOnlyOfBattlesFoughtByTheSameRules) {
    // Captures this and not the values, so a later call sees what was changed in report and own.
    const auto met = [this] { return battleReportRow(report, domain, own).configVersionsMet; };
    EXPECT_TRUE(met()) << "a file that we don't have does not count";

    own.clientConfigFiles[1].version = 3;
    EXPECT_FALSE(met()) << "another version of a file";
    own.clientConfigFiles[1] = file("vis", 2);
    EXPECT_FALSE(met()) << "a file that the battle did not have";
    // Leaves dom 4, which matches, so that the version of the program is the one difference.
    own.clientConfigFiles.pop_back();
    own.appVersion = "1.1";
    EXPECT_FALSE(met()) << "another program";
    own.appVersion = "";
    report.battleConfigVersion = {};
    EXPECT_FALSE(met()) << "nothing known of the battle";
}
