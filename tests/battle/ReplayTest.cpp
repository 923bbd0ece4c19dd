/*
 * Fights battles live and plays them again from what was recorded, comparing hashes of the
 * battle's state on the way or at the end. Play supplies the setting and the scripted fight, which
 * returns a hash for each frame. The record of frame lengths and deployments goes to
 * HeadlessBattle::replay together with the same setting. The later tests take the record from the
 * events of a city on the screen, and run one fight on several threads at once.
 */
#include <set>
#include <thread>
#include <vector>

#include "../city/City.h"
#include "Play.h"
#include "battle/ArmedBattleParts.h"
#include "state/BattleEvents.h"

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
    for (const TroopTypeDIO* troop : gameRules().getTroops())
        EXPECT_TRUE(fighters.contains(troop->id)) << "troop " << troop->id << " is to join in: see Play.h";
    // The comparison works both ways: a passive spell must be missing from the deployments, and
    // every other one must be there.
    for (const SpellTypeDIO* spell : gameRules().getSpells())
        EXPECT_EQ(fighters.contains(spell->id), spell->usageType != AbilityUsageType::PASSIVE)
            << "spell " << spell->id << " is to join in: see Play.h";

    // As the server keeps it.
    const auto record = RecordedBattle::fromFragment(live.record().toFragment(), gameRules());
    ASSERT_TRUE(record);
    std::size_t frame = 0;
    const BattleOutcome again =
        HeadlessBattle::replay(gameRules(), play.setting, *record, [&](const BattleManager& battle) {
            // A failed ASSERT leaves only this lambda, so the replay itself goes on. The length is
            // checked first because the next line reads hashes[frame].
            ASSERT_LT(frame, hashes.size());
            ASSERT_EQ(hashOf(battle), hashes[frame]) << "after frame " << frame;
            ++frame;
        });
    // A replay that stopped early would pass each check above, so the frames are counted too.
    EXPECT_EQ(frame, hashes.size());
    EXPECT_EQ(again.hash, outcome.hash);
    EXPECT_EQ(again.result.remainingDurationInSeconds, outcome.result.remainingDurationInSeconds);
    EXPECT_TRUE(again.isComplete);
    EXPECT_TRUE(again.wasAccepted);
}

// On the screen there are pictures, sounds, idle archers and a player who looks around before he begins, and
// who has not closed the game for weeks. None of it may count.
TEST(BattleOnTheScreen, isReplayedWithoutOne) {
    Play play;
    City city({}, std::make_shared<ArmedBattleParts>());
    city.state = play.setting.city;
    city.context.get<AttackInfo>() = play.setting.attack;
    RecordedBattle record;
    auto& bus = city.context.get<EventBus>();
    bus.listen(DeltaTimePackEvent::READY, [&](auto& news) { record.deltaTimes.push_back(news.pack); });
    bus.listen(DeploymentEvent::DEPLOYED, [&](auto& news) { record.deployments.push_back(news.deployment); });
    for (int fortnight = 0; fortnight < 2; ++fortnight) {
        // Two steps, because 14 days are 1,209,600,000 ms and still fit an int, while 28 days in
        // one product would overflow it.
        city.clock.advance(14 * 24 * 60 * 60 * 1000);
        city.run();
    }
    city.show(CanvasMode::VISIT);
    city.play(7);

    const BattleManager& battle = *BattleManager::of(*city.root);
    city.tap({11.3, 4.7});
    EXPECT_NEAR(battle.attack().battleStartTime, static_cast<double>(city.clock.now()), 20);
    city.core.setDeployTargetId(UnitType::GRUNT);
    std::vector<std::uint64_t> hashes;
    for (int frame = 0; frame < 5000 && battle.isRunning(); ++frame) {
        // The taps wander over the map: frame 0 hits (-11.7, -8.3) and frame 200 hits (4.3, 4.7).
        if (frame % 200 == 0) city.tap({frame % 23 - 11.7, frame % 17 - 8.3});
        if (frame % 300 == 0) city.core.gainResource(8);
        city.run();
    }
    // Taken before endBattle, so that it is the state after the last frame played.
    const std::uint64_t hash = hashOf(battle);
    city.core.endBattle();
    const BattleOutcome again = HeadlessBattle::replay(gameRules(), play.setting, record);
    EXPECT_EQ(again.hash, hash);
    EXPECT_TRUE(again.isComplete && again.wasAccepted);
    EXPECT_TRUE(RecordedBattle::fromFragment(record.toFragment(), gameRules())) << "the server takes it";
    EXPECT_GT(record.deployments.size(), 3u);
}

TEST(Battles, goOnSideBySideOnAnyThreads) {
    const Play play;
    Battle alone(play.setting);
    const std::vector<std::uint64_t> expected = play.fight(alone);
    std::vector<std::vector<std::uint64_t>> hashes(4);
    std::vector<std::jthread> threads;
    // The vector has its full size before the first thread starts, so the references stay valid
    // and each thread writes to its own element.
    for (auto& each : hashes)
        threads.emplace_back([&play, &each] {
            Battle battle(play.setting);
            each = play.fight(battle);
        });
    // Destroying a jthread joins it. Without this the hashes would be read while the threads still
    // write them.
    threads.clear();
    for (const auto& each : hashes) EXPECT_EQ(each, expected);
}
