#include <set>
#include <thread>
#include <vector>

#include "../city/City.h"
#include "Battle.h"
#include "battle/ArmedBattleParts.h"
#include "battle/BattleHash.h"
#include "state/BattleEvents.h"

namespace {

// A small town with all that defends one, and taps without much sense.
struct Play {
    explicit Play(int heroId = UnitType::SEEKER) : setting(heroId) {
        // Strong enough to meet the defending hero, who is the other one.
        for (const auto stat :
             {AbilitySpecificInfoType::DAMAGE_PER_LEVEL, AbilitySpecificInfoType::LIFE_PER_LEVEL})
            setting.city.home.activeHero->statLevels.set(static_cast<int>(stat), 10);
        setting.attack.defendingHeroId = UnitType::SEEKER + UnitType::KETHERAN_DA_DORVALE - heroId;
        setting.attack.defendingHeroLevel = 1;
        setting.build(BuildingTypeInfo::CITY_CENTER, -2, -2)
            .build(BuildingTypeInfo::WORKSHOP, 8, 8)
            .build(BuildingTypeInfo::STUN_TRAP, 9, 3)
            .build(BuildingTypeInfo::ENERGY_TRAP, 8, 2);
        for (int i = 0; i < 6; ++i) setting.buildTower(TowerTypeInfo::LONG_BOW + i, -15 + 5 * i, -9);
    }
    // The state after each frame.
    std::vector<std::uint64_t> fight(Battle& battle) const {
        const int lengths[] = {16, 17, 17, 1, 33, 0, 16, 200, 16, 16};
        std::vector<std::uint64_t> hashes;
        battle.deploy(setting.city.home.activeHero->heroId, {12.3456789, 9.1});
        int troop = UnitType::RANGER;
        for (int frame = 0; frame < 8000 && !battle.isOver(); ++frame) {
            // One of each troop after the other, as soon as there is energy for it.
            if (frame % 70 == 3 && battle.deploy(troop, {frame % 23 - 11.7, frame % 17 - 8.3}))
                troop = troop == UnitType::HAMMER ? UnitType::RANGER : troop + 1;
            if (frame % 900 == 0) battle.deploy(SpellTypeInfo::HEAL, {});
            if (frame % 400 == 5)
                battle.deploy(SpellTypeInfo::PYROBLAST + frame % 3, {frame % 19 - 9.3, -7.5});
            if (frame % 1100 == 500) {
                battle.deploy(HeroAbilityTypeInfo::VARN_GRENADE, {});
                battle.deploy(HeroAbilityTypeInfo::GREEK_FIRE, {});
            }
            battle.step(lengths[frame % 10]);
            hashes.push_back(hashOf(battle.battle()));
        }
        return hashes;
    }
    Setting setting;
};

}  // namespace

class Replay : public testing::TestWithParam<int> {};
INSTANTIATE_TEST_SUITE_P(Heroes, Replay, testing::Values(UnitType::SEEKER, UnitType::KETHERAN_DA_DORVALE));

TEST_P(Replay, goesTheSameWayFrameByFrame) {
    const Play play(GetParam());
    Battle live(play.setting);
    const std::vector<std::uint64_t> hashes = play.fight(live);
    const BattleOutcome outcome = live.end();
    EXPECT_GT(outcome.result.damagePercent, 0.1);
    EXPECT_TRUE(live.rosters().defendingHeroCombatant);
    std::set<int> fighters;
    for (const auto& deployment : live.record().deployments) fighters.insert(*deployment.deployType);
    for (int troop = UnitType::RANGER; troop <= UnitType::HAMMER; ++troop)
        EXPECT_TRUE(fighters.contains(troop)) << troop;

    // As the server keeps it.
    const auto record = RecordedBattle::fromFragment(live.record().toFragment(), gameRules());
    ASSERT_TRUE(record);
    std::size_t frame = 0;
    const BattleOutcome again =
        HeadlessBattle::replay(gameRules(), play.setting, *record, [&](const BattleManager& battle) {
            ASSERT_LT(frame, hashes.size());
            ASSERT_EQ(hashOf(battle), hashes[frame]) << "after frame " << frame;
            ++frame;
        });
    EXPECT_EQ(frame, hashes.size());
    EXPECT_EQ(again.hash, outcome.hash);
    EXPECT_EQ(again.result.remainingDurationInSeconds, outcome.result.remainingDurationInSeconds);
    EXPECT_TRUE(again.isComplete);
    EXPECT_TRUE(again.wasAccepted);
}

// On the screen there are pictures, sounds, idle archers and a player who looks around before he begins. None
// of it may count.
TEST(BattleOnTheScreen, isReplayedWithoutOne) {
    Play play;
    City city({}, std::make_shared<ArmedBattleParts>());
    city.state = play.setting.city;
    city.context.get<AttackInfo>() = play.setting.attack;
    RecordedBattle record;
    auto& bus = city.context.get<EventBus>();
    bus.listen(DeltaTimePackEvent::READY, [&](auto& news) { record.deltaTimes.push_back(news.pack); });
    bus.listen(DeploymentEvent::DEPLOYED, [&](auto& news) { record.deployments.push_back(news.deployment); });
    city.show(CanvasMode::VISIT);
    city.play(7);

    const BattleManager& battle = *BattleManager::of(*city.root);
    city.tap({11.3, 4.7});
    city.core.setDeployTargetId(UnitType::GRUNT);
    std::vector<std::uint64_t> hashes;
    for (int frame = 0; frame < 5000 && battle.isRunning(); ++frame) {
        if (frame % 200 == 0) city.tap({frame % 23 - 11.7, frame % 17 - 8.3});
        if (frame % 300 == 0) city.core.gainResource(8);
        city.run();
    }
    const std::uint64_t hash = hashOf(battle);
    city.core.endBattle();
    const BattleOutcome again = HeadlessBattle::replay(gameRules(), play.setting, record);
    EXPECT_EQ(again.hash, hash);
    EXPECT_TRUE(again.isComplete && again.wasAccepted);
    EXPECT_GT(record.deployments.size(), 3u);
}

TEST(Battles, goOnSideBySideOnAnyThreads) {
    const Play play;
    Battle alone(play.setting);
    const std::vector<std::uint64_t> expected = play.fight(alone);
    std::vector<std::vector<std::uint64_t>> hashes(4);
    std::vector<std::jthread> threads;
    for (auto& each : hashes)
        threads.emplace_back([&play, &each] {
            Battle battle(play.setting);
            each = play.fight(battle);
        });
    threads.clear();
    for (const auto& each : hashes) EXPECT_EQ(each, expected);
}
