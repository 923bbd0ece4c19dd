#include "server/BattleJudge.h"

#include <gtest/gtest.h>

#include <cstdlib>

#include "data/TypeIds.h"
#include "server/Visit.h"
#include "wire/Disturbance.h"

using namespace wire;

namespace {

FoughtBattle battleOver(const Player& owner) {
    FoughtBattle battle;
    battle.report.battleType = BattleType::PVP;
    battle.report.battleSetup.edit();
    battle.detail.foreignCity = owner.asTarget();
    return battle;
}

void change(FoughtBattle& battle, const std::function<void(DeploymentMessage&)>& act) {
    Bytes& last = battle.detail.battleDetail.edit().deploys.back();
    auto deployment = decode<DeploymentMessage>(last);
    act(deployment);
    last = encode(deployment);
}

}  // namespace

TEST(BattleJudge, believesOnlyWhatTheRecordShows) {
    const BattleJudges judges = judgesBy(content());
    const Player owner(content().rules(), Player::newcomer(content().rules(), 1, 0));
    FoughtBattle fought = battleOver(owner);
    const BattleVerdict verdict = judges.storm(fought, 3, 7);
    ASSERT_GT(verdict.damage, 0.3);
    ASSERT_GT(fought.detail.battleDetail->deploys.size(), 2u);
    fought.report.damagePercent = 1;

    struct Case {
        const char* what;
        std::function<void(FoughtBattle&)> change;
        double damage;
    } const cases[] = {
        {"as it was", [](auto&) {}, verdict.damage},
        {"nothing recorded", [](auto& battle) { battle.detail.battleDetail = BattleFragment{}; }, 0},
        {"nobody sent", [](auto& battle) { battle.detail.battleDetail.edit().deploys.clear(); }, 0},
        {"a troop that stayed at home",
         [](auto& battle) { change(battle, [](auto& troop) { troop.deployType = 106; }); }, 0},
        {"paid with energy that was not there",
         [](auto& battle) {
             auto& all = battle.detail.battleDetail.edit().deploys;
             all.insert(all.end(), 20, all.back());
         },
         0},
        {"somebody unheard of",
         [](auto& battle) { change(battle, [](auto& troop) { troop.deployType = 4711; }); }, 0},
        {"cut in the middle of a number",
         [](auto& battle) {
             battle.detail.battleDetail.edit().deltaTimes = {Bytes{18, 1, 0xFF}};
         },
         0},
    };
    for (const Case& c : cases) {
        FoughtBattle told = fought;
        c.change(told);
        EXPECT_EQ(judges.judge(told).damage, c.damage) << c.what;
    }
}

// They count for an achievement.
TEST(BattleJudge, countsOnlySpellsThatWerePaid) {
    const BattleJudges judges = judgesBy(content());
    const Player owner(content().rules(), Player::newcomer(content().rules(), 1, 0));
    FoughtBattle fought = battleOver(owner);
    judges.storm(fought, 3, 7);
    std::vector<Bytes>& told = fought.detail.battleDetail.edit().deploys;
    const auto cast = std::ranges::count_if(told, [](const Bytes& bytes) {
        const int id = *decode<DeploymentMessage>(bytes).deployType;
        return isSpell(id) || isHeroAbility(id);
    });
    ASSERT_GT(cast, 0);
    EXPECT_EQ(judges.judge(fought).counts.spellsCast, cast);
    for (int i = 0; i < 400; ++i)
        told.push_back(
            encode(DeploymentMessage{.deployType = HeroAbilityTypeInfo::VARN_GRENADE, .frameNum = 100}));
    EXPECT_LT(judges.judge(fought).counts.spellsCast, cast + 10) << "of a record that breaks off";
    fought.report.damagePercent = 1;
    EXPECT_EQ(judges.judge(fought).counts.spellsCast, 0);
}

// A record that brought it down would do so again at each start of the server.
TEST(BattleJudge, standsEveryRecord) {
    const BattleJudges judges = judgesBy(content());
    const Player owner(content().rules(), Player::newcomer(content().rules(), 1, 0));
    FoughtBattle fought = battleOver(owner);
    judges.storm(fought, 3, 7);
    Disturbance wild(1);
    int accepted = 0;
    const char* rounds = std::getenv("VARN_WILD_ROUNDS");
    for (int round = rounds ? std::atoi(rounds) : 100; round > 0; --round) {
        FoughtBattle told = fought;
        const Bytes record = encode(*fought.detail.battleDetail);
        told.detail.battleDetail =
            decode<BattleFragment>(wild.disturbed(BattleFragment::messageClass, record, 100));
        const BattleVerdict verdict = judges.judge(told);
        EXPECT_TRUE(verdict.damage >= 0 && verdict.damage <= 1);
        accepted += verdict.damage > 0;
    }
    EXPECT_GT(accepted, 0) << "some changes do not matter";
}
