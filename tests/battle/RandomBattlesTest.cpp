// Battles that nobody would have thought of: any army against any city, taps without sense, frames of any
// length. Each one has a number and is always the same. The test plays a few of them; to play others, name
// the first and the last:
//
//     VARN_BATTLES=1000-1999 build-test/battle_tests --gtest_filter='RandomBattles.*'
//
// It then prints one number for how all of them went, which has to be the same with every compiler.
#include <cmath>
#include <cstdio>
#include <cstdlib>
#include <random>
#include <set>

#include "../city/City.h"
#include "Battle.h"
#include "battle/ArmedBattleParts.h"
#include "battle/BattleFieldController.h"
#include "battle/BattleHash.h"
#include "battle/DeployManager.h"
#include "battle/EnergyManager.h"
#include "city/BaseUnitAI.h"
#include "city/BuildingAI.h"
#include "state/LoadBattle.h"
#include "state/LoadSnapshot.h"
#include "state/ReadCityLayout.h"
#include "wire/Codec.h"

namespace {

// The standard fixes the numbers of mt19937 but not those of its distributions, so the remainder
// is taken by hand. That keeps a battle the same with every compiler. Each call draws exactly one
// number, so an added, dropped or moved call changes all that follows in that battle.
class Dice {
public:
    explicit Dice(unsigned seed) : engine_(seed) {}
    // Includes the highest: upTo(3) gives 0, 1, 2 or 3. It must not be negative, since -1 would
    // divide by zero.
    int upTo(int highest) { return static_cast<int>(engine_() % (static_cast<unsigned>(highest) + 1)); }
    bool oneIn(int chances) { return upTo(chances - 1) == 0; }
    template <class List>
    auto oneOf(const List& list) {
        // Returns a copy. The list must not be empty.
        return list[static_cast<std::size_t>(upTo(static_cast<int>(std::size(list)) - 1))];
    }

private:
    std::mt19937 engine_;
};

// Everything costs next to nothing, and heroes hardly die: so many fight at once, and for long.
const DomainInfo& generousRules() {
    // Made once and shared by all battles that use it, as reading the rules takes time. Being
    // static, it also outlives them.
    static const std::unique_ptr<DomainInfo> rules = [] {
        GameDataFiles files = gameContent();
        for (const char* kind : {"troops", "spells", "heroAbilities"})
            for (Json& entry : files.client[kind])
                if (entry.contains("energyCost")) entry["energyCost"] = 1;
        for (Json& hero : files.client["heroes"])
            for (Json& life : hero["lifePerLevelv2"]) life = life.get<int>() * 10;
        auto read = std::make_unique<DomainInfo>();
        read->init(files);
        return read;
    }();
    return *rules;
}

const Json& computerCities() {
    static const Json cities = Json::parse(std::ifstream(sourceFolder() + "/content/NPC-Cities.json"));
    return cities;
}

StatLevels anyLevels(Dice& dice) {
    StatLevels levels;
    // Drawn once for the whole set, so some sets are all zero and others reach up to 30, instead
    // of all being middling.
    const int most = dice.oneOf(std::array{0, 5, 30});
    for (int stat = 1; stat < 10; ++stat) levels.set(stat, dice.upTo(most));
    return levels;
}

struct RandomBattle {
    explicit RandomBattle(unsigned seed)
        : dice(seed), rules(seed % 3 == 0 ? gameRules() : generousRules()), setting(anyHero(), rules) {
        // The number alone decides the kind of battle. Number 6 can be divided by 3 and is even,
        // so it has the real rules and a computer city; number 7 has the generous rules and a city
        // built at random.
        seed % 2 == 0 ? takeComputerCity(seed / 2 % computerCities().size()) : buildAnyCity();
        raiseAnyArmy();
        // The full time, a half, a third or a quarter of it.
        setting.attack.battleDuration = rules.getBattleDuration() / (1 + dice.upTo(3));
    }

    int anyHero() { return dice.oneOf(std::array{UnitType::SEEKER, UnitType::KETHERAN_DA_DORVALE}); }

    void takeComputerCity(std::size_t number) {
        const Json& entry = computerCities()[number];
        const wire::CityLayout layout = readCityLayout(entry["id"], entry);
        loadCityConstructions(setting.city.basic, *layout.buildings, rules);
        // The properties are JSON within a string and need a second parse. A city without a
        // defending hero gets 0 for both values.
        const Json more = Json::parse(*layout.cityProperties);
        loadComputerHero(setting.attack, more.value("defendingHeroId", 0),
                         more.value("defendingHeroLevel", 0));
    }
    void buildAnyCity() {
        std::set<std::pair<int, int>> taken;
        // This counts attempts and not buildings, because a place that is taken is given up
        // without another try. The city may also stay empty.
        const int wanted = dice.upTo(60);
        for (int attempt = 0; attempt < wanted; ++attempt) {
            // Half of the attempts are towers, which would otherwise be rare among all the types.
            const BuildingTypeDIO& type = dice.oneIn(2) ? *rules.getBuilding(BuildingTypeInfo::TOWER)
                                                        : *dice.oneOf(rules.getBuildings());
            const int x = dice.upTo(36) - 20, y = dice.upTo(36) - 20;
            if (!take(taken, x, y, type.baseSize)) continue;
            setting.build(type.id, x, y, dice.upTo(type.maxLevel));
            // One tower in ten stays without a class, as a battle has to bear that too.
            if (type.id == BuildingTypeInfo::TOWER && !dice.oneIn(10))
                setting.city.basic.buildings.back()->towerType = dice.oneOf(rules.getTowerTypes());
        }
        setting.attack.defendingHeroId = dice.upTo(7);
        setting.attack.defendingHeroLevel = dice.upTo(10);
        setting.attack.defendingHeroStatLevels = anyLevels(dice);
        for (const HeroAbilityTypeDIO* ability : rules.getHeroAbilities())
            setting.attack.defendingHeroAbilityStatLevels[ability->id] = anyLevels(dice);
    }
    static bool take(std::set<std::pair<int, int>>& taken, int x, int y, int size) {
        std::set<std::pair<int, int>> cells;
        // Walks over the square: size 2 at 5, 5 gives (5,5), (5,6), (6,5) and (6,6). All cells are
        // checked before any is marked, so a refused building leaves no trace.
        for (int i = 0; i < size * size; ++i) cells.emplace(x + i / size, y + i % size);
        for (const auto& cell : cells)
            if (taken.contains(cell)) return false;
        taken.merge(cells);
        return true;
    }
    void raiseAnyArmy() {
        HomeCityInfo& home = setting.city.home;
        home.activeHero->level = dice.upTo(10);
        home.activeHero->statLevels = anyLevels(dice);
        for (const int id : {SpellTypeInfo::BLITZ, HeroAbilityTypeInfo::ABSORB}) {
            wire::HeroSlot& slot = home.activeHero->slotsOfHero.emplace_back();
            slot.slotType = wire::HeroSlotType::SPELL;
            slot.id = id;
        }
        for (const auto& troop : home.troops) troop->statLevels = anyLevels(dice);
        for (const auto& spell : home.spells) spell->statLevels = anyLevels(dice);
        for (const HeroAbilityTypeDIO* ability : rules.getHeroAbilities())
            home.getHeroAbilityInfoByTypeId(ability->id)->statLevels = anyLevels(dice);
    }

    // Must stay the first member. Members are built in this order, and the setting already draws
    // its hero from the dice.
    Dice dice;
    const DomainInfo& rules;
    Setting setting;
};

// Watches over a battle from frame to frame.
class Referee {
public:
    explicit Referee(const BattleManager& battle) : battle_(battle) {
        battle.root().context().get<GameRootHolder>().sceneFailed.add(
            [](const std::exception_ptr&) { ADD_FAILURE() << "an error left the scene"; });
    }
    void look() {
        // There is nothing to look at before the battle has its combatants or once it has ended.
        if (!battle_.bec || !battle_.isRunning()) return;
        EXPECT_TRUE(std::isfinite(battle_.energy()) && battle_.energy() >= 0);
        EXPECT_TRUE(battle_.bec->cityHealthRatio >= 0 && battle_.bec->cityHealthRatio <= 1);
        for (int side = SIDE_NONE; side <= SIDE_HOST; ++side)
            for (const auto& each : battle_.bec->combatants[static_cast<std::size_t>(side)]) {
                // Keeps a share in everybody ever seen, so the fallen can still be examined after
                // the battle has dropped them.
                seen_.insert(each);
                EXPECT_EQ(each->currentSide, side);
                // One point above the maximum is tolerated.
                EXPECT_TRUE(each->healthPoint > 0 && each->healthPoint <= each->maxHealthPoint + 1);
                const Point3& at = *each->positionMiddleIsoPoint;
                EXPECT_TRUE(std::abs(at.x) < 40 && std::abs(at.y) < 40 && std::abs(at.z) < 100)
                    << at.x << ", " << at.y << ", " << at.z;
                EXPECT_FALSE(each->died || each->isDestroyed());
            }
        // Goes over all the fallen again in each frame, so one who comes back to life later is
        // noticed as well.
        for (const auto& each : seen_)
            if (each->died) expectAtRest(*each);
        // The search over the whole field is costly, so it is done only in every sixteenth frame.
        // It must not find anybody who has died.
        if (battle_.root().frameNum % 16 != 0) return;
        for (const Side side : {SIDE_GUEST, SIDE_HOST})
            for (const auto& each : battle_.bfc->getAllCombatantEntitiesInRange({}, 50, side))
                EXPECT_FALSE(each->died);
    }
    // Gives the shares away. Otherwise the referee itself would keep the fighters alive, and a
    // test could not see whether the battle has released them.
    std::set<std::shared_ptr<Combatant>> takeSeen() { return std::move(seen_); }

private:
    static void expectAtRest(const Combatant& fallen) {
        EXPECT_EQ(fallen.healthPoint, 0);
        // A sprite that is gone or going needs no further check. One that stays, such as a ruin,
        // must have lost its AI, or the dead would go on fighting.
        if (!fallen.sprite() || fallen.sprite()->isBeingDestroyed()) return;
        EXPECT_FALSE(fallen.sprite()->get<BaseUnitAI>() || fallen.sprite()->get<BuildingAI>());
    }

    const BattleManager& battle_;
    std::set<std::shared_ptr<Combatant>> seen_;
};

// Taps and frames, until the time is over.
std::vector<std::uint64_t> play(RandomBattle& plan, Battle& battle, Referee& referee) {
    // Also such as there are not, or not yet.
    constexpr int anybody[] = {1,   2,   6,   101, 102, 103, 104, 105, 106, 107, 201,
                               202, 203, 204, 205, 206, 301, 302, 311, 312, 315};
    // One row is chosen for the whole battle. They range from a steady pace to empty frames and a
    // standstill of five seconds.
    constexpr std::array<int, 6> paces[] = {{16, 17, 17, 16, 17, 17},
                                            {16, 17, 200, 16, 17, 16},
                                            {0, 1, 16, 17, 33, 200},
                                            {17, 16, 5000, 0, 16, 1}};
    Dice& dice = plan.dice;
    const auto& pace = dice.oneOf(paces);
    // With 1 there is a tap in every frame, with 30 only in about one of thirty.
    const int eagerness = dice.oneOf(std::array{1, 5, 30});
    std::vector<std::uint64_t> hashes;
    if (dice.oneIn(8)) battle.battle().startBattle();  // the time before it is over
    double time = 0;
    // The second condition ends the loop even if no hero ever lands and the battle never starts.
    while (!battle.isOver() && time < plan.setting.attack.battleDuration) {
        // Both numbers are drawn within braces, where the order is fixed from left to right. As
        // arguments in parentheses they could be drawn in either order, and compilers would
        // disagree. The range is -25 to 25 in steps of a hundredth.
        const Point at{dice.upTo(5000) / 100.0 - 25, dice.upTo(5000) / 100.0 - 25};
        // No energyManager means that the hero has not landed. The chance of one in five makes the
        // moment of his arrival vary.
        if (!battle.battle().deployManager->energyManager && dice.oneIn(5))
            battle.deploy(plan.setting.city.home.activeHero->heroId, at);
        if (dice.oneIn(eagerness)) battle.deploy(dice.oneOf(anybody), at);
        const int step = dice.oneOf(pace);
        time += step;
        battle.step(step);
        // Frames before the fight leave no hash, so an empty result means that nobody came.
        if (!battle.battle().bec) continue;
        referee.look();
        hashes.push_back(hashOf(battle.battle()));
    }
    return hashes;
}

// With pictures, sounds and idle archers, at the pace of real time. The state when the record has ended.
std::uint64_t replayOnTheScreen(const Setting& setting, const RecordedBattle& record) {
    City city({}, std::make_shared<ArmedBattleParts>());
    city.state = setting.city;
    city.context.get<AttackInfo>() = setting.attack;
    city.show(CanvasMode::REPLAY);
    // The record has to be in place before the replay starts.
    city.core.setReplayDetails(record);
    city.core.startReplay();
    const int frames = static_cast<int>(record.steps().size());
    std::uint64_t hash = 0;
    // The state is taken at the beginning of the pass after the last recorded step, before that
    // pass can change it. For 100 steps this is when frameNum is 100. The address of hash serves
    // as the key for removal.
    city.root->passBegins.add(&hash, [&] {
        if (city.root->frameNum == frames) hash = hashOf(*BattleManager::of(*city.root));
    });
    while (city.root->frameNum <= frames) city.run();
    // The listener refers to local variables and must be gone before this function returns.
    city.root->passBegins.remove(&hash);

    // Held weakly, so this does not keep the battle alive. Once a new city has replaced it and a
    // pass has run, anybody who still owns it makes the check below fail.
    const std::weak_ptr<Component> battle = hold(BattleManager::of(*city.root));
    city.core.createCity();
    city.run();
    EXPECT_TRUE(battle.expired());
    return hash;
}

void playAndReplay(unsigned seed, std::uint64_t& course) {
    SCOPED_TRACE("battle " + std::to_string(seed));
    RandomBattle plan(seed);
    Battle battle(plan.setting);
    Referee referee(battle.battle());
    const std::vector<std::uint64_t> hashes = play(plan, battle, referee);
    if (hashes.empty()) return;  // nobody came
    const BattleOutcome outcome = battle.end();

    // The record goes through the wire format and back before it is replayed, so whatever is lost
    // in encoding shows up as a different battle.
    const auto record = RecordedBattle::fromFragment(
        wire::decode<wire::BattleFragment>(wire::encode(battle.record().toFragment())), plan.rules);
    ASSERT_TRUE(record);
    std::size_t frame = 0;
    const BattleOutcome again =
        HeadlessBattle::replay(plan.rules, plan.setting, *record, [&](const BattleManager& replayed) {
            // ASSERT only leaves this lambda, not the replay around it. Without this line every
            // later frame would report the same failure again.
            if (testing::Test::HasFatalFailure()) return;  // once is enough
            ASSERT_LT(frame, hashes.size());
            ASSERT_EQ(hashOf(replayed), hashes[frame]) << "after frame " << frame;
            ++frame;
        });
    // Catches a replay that ends too early, which the comparison of single frames cannot see.
    EXPECT_EQ(frame, hashes.size());
    EXPECT_EQ(again.hash, outcome.hash);
    EXPECT_EQ(again.result.damagePercent, outcome.result.damagePercent);
    EXPECT_TRUE(again.isComplete && again.wasAccepted);
    // Only for the real rules, as the scene is handed the setting and the record but not the rules
    // of the plan.
    if (&plan.rules == &gameRules()) {
        EXPECT_EQ(replayOnTheScreen(plan.setting, *record), outcome.hash);
    }
    // Multiplying after each step makes the order of the battles count, too. The overflow is
    // intended: unsigned numbers wrap around in the same way everywhere.
    course = (course ^ outcome.hash) * 1099511628211u;
}

// Another city comes while everybody fights. Nothing stands there, so only its first citizens are seen.
constexpr std::size_t twoCitizens = 6;

void playAndLeave(unsigned seed) {
    SCOPED_TRACE("battle " + std::to_string(seed) + ", left");
    RandomBattle plan(seed);
    // Up to a minute, so the city is left at very different stages. With 0 not a single frame is
    // played before it. This has to be set before the battle is built.
    plan.setting.attack.battleDuration = 1000 * plan.dice.upTo(60);
    Battle battle(plan.setting);
    CanvasGameRoot& root = battle.battle().root();
    Referee referee(battle.battle());
    play(plan, battle, referee);

    const std::weak_ptr<Component> left = hold(&battle.battle());
    std::vector<std::weak_ptr<Combatant>> fighters;
    // Only weak pointers remain after this loop, since the set taken from the referee ends with
    // it.
    for (const auto& each : referee.takeSeen()) fighters.emplace_back(each);
    // Emptied before the new city is made, so the number of sprites at the end is known.
    root.context().get<CityInfo>().basic = {};
    root.context().get<CoreManager>().createCity(CanvasMode::NORMAL);
    // Gives everything that is being destroyed a second to go. After that neither the battle nor
    // any of its fighters may have an owner.
    battle.play(1);
    EXPECT_TRUE(left.expired());
    for (const auto& each : fighters) EXPECT_TRUE(each.expired());
    EXPECT_EQ(spritesSeenIn(root), twoCitizens);
}

}  // namespace

TEST(RandomBattles, replayTheSameAndLeaveNothing) {
    const char* wanted = std::getenv("VARN_BATTLES");
    unsigned first = 0, last = 39;
    if (wanted) {
        // Both numbers are required: 1000-1999 is read as two, while 1000 alone gives one and
        // fails.
        ASSERT_EQ(std::sscanf(wanted, "%u-%u", &first, &last), 2) << wanted;
    }
    std::uint64_t course = 0;
    // Stops at the first fatal failure, whose trace names the battle. Each number builds its
    // battle afresh, so a failing one can be played alone.
    for (unsigned seed = first; seed <= last && !HasFatalFailure(); ++seed) {
        playAndReplay(seed, course);
        playAndLeave(seed);
    }
    // The battles that are left early do not enter this number; playAndReplay alone adds to it.
    if (wanted) std::printf("Battles %s: %016llx\n", wanted, static_cast<unsigned long long>(course));
}
