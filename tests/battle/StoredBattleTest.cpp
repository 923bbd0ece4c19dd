// Players look at battles that were fought long ago, and the server plays again what they report. So a record
// must end in the same way forever. Here are two of them, with rules of their own: strengths and prices may
// change, what becomes of them may not.
//
// Whoever wants another outcome raises the version in CMakeLists.txt, or the server will not believe players
// who still have the old one, and stores new battles:
//
//     VARN_STORE_BATTLES=1 build-test/battle_tests --gtest_filter='StoredBattles.*'
#include <cstdlib>
#include <fstream>

#include "Play.h"
#include "base/Base64.h"
#include "wire/Codec.h"

namespace {

const std::string& storePath() {
    static const std::string path = sourceFolder() + "/tests/battle/StoredBattles.json";
    return path;
}

// A value for a level beyond the end of its list is the last one, so short lists will do.
Json shortened(const Json& data) {
    Json copy = data;
    if (copy.is_array() && copy.size() > 4 && copy[4].is_number()) copy.erase(copy.begin() + 4, copy.end());
    if (copy.is_structured())
        for (Json& entry : copy) entry = shortened(entry);
    return copy;
}

constexpr std::size_t betweenHashes = 500;  // frames

Json fought(int heroId, const DomainInfo& rules) {
    const Play play(heroId, rules);
    Battle battle(play.setting);
    const std::vector<std::uint64_t> hashes = play.fight(battle);
    Json stored{{"hero", heroId}, {"end", battle.end().hash}};
    for (std::size_t frame = 0; frame < hashes.size(); frame += betweenHashes)
        stored["onTheWay"].push_back(hashes[frame]);
    stored["record"] = toBase64(wire::encode(battle.record().toFragment()));
    return stored;
}

std::unique_ptr<DomainInfo> readRules(const Json& files) {
    auto rules = std::make_unique<DomainInfo>();
    rules->init({files["domain"], files["client"], files["visual"], files["achievement"]});
    return rules;
}

void storeBattles() {
    GameDataFiles now = gameContent();
    // What no battle needs.
    now.visual["terrain"]["tiles"].clear();
    now.achievement["achievementDefinitions"].clear();
    Json store;
    store["rules"] = {{"domain", shortened(now.domain)},
                      {"client", shortened(now.client)},
                      {"visual", shortened(now.visual)},
                      {"achievement", now.achievement}};
    const auto rules = readRules(store["rules"]);
    for (const int hero : {UnitType::SEEKER, UnitType::KETHERAN_DA_DORVALE})
        store["battles"].push_back(fought(hero, *rules));
    std::ofstream(storePath()) << store.dump() << '\n';
}

}  // namespace

TEST(StoredBattles, endAsTheyAlwaysDid) {
    if (std::getenv("VARN_STORE_BATTLES")) storeBattles();
    const Json store = Json::parse(std::ifstream(storePath()));
    const auto rules = readRules(store["rules"]);
    for (const Json& stored : store["battles"]) {
        const Play play(stored["hero"], *rules);
        const auto record = RecordedBattle::fromFragment(
            wire::decode<wire::BattleFragment>(fromBase64(stored["record"].get<std::string>())), *rules);
        ASSERT_TRUE(record);
        std::size_t frame = 0;
        const BattleOutcome outcome =
            HeadlessBattle::replay(*rules, play.setting, *record, [&](const BattleManager& battle) {
                if (frame % betweenHashes == 0) {
                    ASSERT_EQ(hashOf(battle), stored["onTheWay"][frame / betweenHashes]) << "frame " << frame;
                }
                ++frame;
            });
        EXPECT_EQ(outcome.hash, stored["end"]);
        EXPECT_TRUE(outcome.isComplete && outcome.wasAccepted);
    }
}
