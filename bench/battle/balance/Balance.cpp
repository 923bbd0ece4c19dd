// Shows how strong everybody is. Run it before and after a change of content/balance.py:
//
//     battle_balance [threads] [battles for each column of the second table]
//
// The first table lets the usual army of each headquarters attack the cities that it would be offered, from
// eight sides each. "Best" is for players who think: the stars from the best side. The next one shows what a
// well-aimed spell takes without any army. Another lands in the middle of the cities, too, and shows how much
// more falls for whoever finds the place where a city is weakest. The last one throws armies and towers
// together, and says how much more of a city falls, in percent of the city, when this one is there.
//
// What it said when the numbers were last tuned: two thirds to three quarters of a city fall at most levels.
// Of ten battles hardly one brings no star, five bring one, three two, and one or two all three; from the
// best side it is two on average. Fire alone takes three quarters, but for the first days, when cities are
// small. Whoever finds the weakest place destroys a tenth more. Nobody makes a difference of more than ten
// percent, but for the Grunt in the first days, when he has no rival. Chance alone makes two percent with
// 1000 battles a column.
#include <array>
#include <atomic>
#include <cstdio>
#include <cstdlib>
#include <functional>
#include <map>
#include <numbers>
#include <random>
#include <span>
#include <thread>

#include "SourceFolder.h"
#include "base/JsonRead.h"
#include "battle/BattleEntityController.h"
#include "battle/BattleFieldController.h"
#include "battle/BattleManager.h"
#include "battle/Combatant.h"
#include "battle/DeployManager.h"
#include "data/BattleRules.h"
#include "data/CityRules.h"
#include "data/SpecificInfo.h"
#include "data/TypeIds.h"
#include "server/Content.h"
#include "server/Raid.h"
#include "server/Spoils.h"
#include "state/LoadBattle.h"

namespace {

constexpr int sides = 8;
constexpr int highest = 10;

const Content& content() {
    static const Content content(sourceFolder() + "/content");
    return content;
}
const DomainInfo& rules() {
    return content().rules();
}

struct Fight {
    Raid::Army army;
    const Content::City* city = nullptr;
    Point landing;
    std::vector<int> towerClasses = {};  // in turn; none: as they are

    BattleOutcome outcome = {};
    int sent = 0, fallen = 0;  // troops

    double damage() const { return outcome.result.damagePercent; }
    double seconds() const {
        return rules().getBattleDuration() / 1000 - outcome.result.remainingDurationInSeconds;
    }
    bool heroFell() const { return damage() < 1 && outcome.result.remainingDurationInSeconds > 0; }
    double loot() const {
        return city->loot - BattleRules::lootLeft(city->loot, 1 - damage(), outcome.stars);
    }
    int fame() const {
        return Spoils::fameWon(Spoils::fameToWin(army.level, city->headquarters), outcome.stars);
    }
};
using Fights = std::vector<Fight>;

Point fromSide(double side) {
    return Raid::landing(side * 2 * std::numbers::pi / sides);
}

// --- One battle

BattleSetting settingOf(const Fight& fight) {
    wire::ForeignCitySnapshot city;
    city.constructions = *fight.city->plan.buildings;
    if (!fight.towerClasses.empty())
        for (std::size_t i = 0; wire::TowerSnapshot & tower : city.constructions.edit().towers)
            tower.towerType = fight.towerClasses[i++ % fight.towerClasses.size()];
    wire::BattleSetup setup;
    wire::BattleRelatedMilitarySnapshot stats;
    Raid::enlist(fight.army, rules(), setup, stats);

    BattleSetting setting;
    loadDefender(setting.city, setting.attack, city, rules());
    loadComputerHero(setting.attack, fight.city->heroId, fight.city->heroLevel);
    loadAttackingArmy(setting.city.home, setup, stats);
    setRest(setting.attack, 1, rules());
    return setting;
}

void play(Fight& fight) {
    HeadlessBattle battle(rules(), settingOf(fight));
    int standing = 0;
    Raid::storm(battle, fight.army, fight.landing, [&](const BattleManager& now) {
        if (!now.hasEnded()) standing = static_cast<int>(now.bec->attackingUnits.size());
    });
    fight.outcome = battle.end();
    fight.sent = static_cast<int>(std::ranges::count_if(
        battle.record().deployments, [](const auto& sent) { return *sent.deployType / 100 == 1; }));
    fight.fallen = fight.sent - standing + !fight.heroFell();
}

void playAll(Fights& fights, int threads) {
    std::atomic<std::size_t> next = 0;
    std::vector<std::jthread> workers;
    for (int i = 0; i < threads; ++i)
        workers.emplace_back([&] {
            for (std::size_t mine; (mine = next++) < fights.size();) play(fights[mine]);
        });
}

double meanOf(const Fights& fights, const auto& value) {
    double sum = 0;
    for (const Fight& fight : fights) sum += std::invoke(value, fight);
    return sum / static_cast<double>(fights.size());
}

// --- The usual army

void showUsualBattles(int threads) {
    std::printf("Level   0*  1*  2*  3*  best  damage  seconds  troops  fallen  hero fell    loot  fame\n");
    for (int level = 1; level <= highest; ++level) {
        const Raid::Army army = Raid::usualArmy(rules(), level);
        Fights fights;
        for (const Content::City* city : content().citiesFor(level))
            for (int side = 0; side < sides; ++side) fights.push_back({army, city, fromSide(side)});
        playAll(fights, threads);

        double best = 0;
        for (std::size_t i = 0; i < fights.size(); i += sides)
            best += std::ranges::max(std::span(fights).subspan(i, sides), {}, [](const Fight& fight) {
                        return fight.outcome.stars;
                    }).outcome.stars;
        std::printf("%5d ", level);
        for (int stars = 0; stars <= 3; ++stars)
            std::printf("%4.0f",
                        100 * meanOf(fights, [=](const Fight& f) { return f.outcome.stars == stars; }));
        std::printf("  %4.1f  %5.0f%%  %7.0f  %6.0f  %6.0f  %8.0f%%  %6.0f  %4.1f\n",
                    best * sides / static_cast<double>(fights.size()), 100 * meanOf(fights, &Fight::damage),
                    meanOf(fights, &Fight::seconds), meanOf(fights, &Fight::sent),
                    meanOf(fights, &Fight::fallen), 100 * meanOf(fights, &Fight::heroFell),
                    meanOf(fights, &Fight::loot), meanOf(fights, &Fight::fame));
    }
}

// --- One trick

// Fire from the sky, again and again, wherever it hurts most at once, while the hero waits in the farthest
// corner: as good as an army, perhaps, but no better.
void playWithFireAlone(Fight& fight) {
    constexpr int frame = 16, second = 1000, aimingSeconds = 2, edge = 17;
    constexpr int fire = SpellTypeInfo::PYROBLAST;
    const auto& strength = rules().getSpell(fire)->specificInfo;
    const double radius = strength[AbilitySpecificInfoType::RADIUS][0],
                 damage = strength[AbilitySpecificInfoType::DAMAGE_PER_LEVEL][2 * fight.army.level];
    HeadlessBattle battle(rules(), settingOf(fight));
    const BattleManager& now = battle.battle();
    const auto aim = [&] {
        std::pair<double, Point> best;
        for (int x = -edge; x <= edge; ++x)
            for (int y = -edge; y <= edge; ++y) {
                double hurt = 0;
                for (const auto& victim :
                     now.bfc->getAllCombatantEntitiesInRange(Point(x, y), radius, SIDE_HOST))
                    hurt += std::min(damage, victim->healthPoint);
                if (hurt > best.first) best = {hurt, Point(x, y)};
            }
        return best.second;
    };
    battle.deploy(fight.army.hero, fight.landing);
    for (int time = 0; time < rules().getBattleDuration() && !battle.isOver(); time += frame) {
        if (time % (aimingSeconds * second) < frame &&
            now.deployManager->energy() >= now.deployManager->energyCost(fire))
            battle.deploy(fire, aim());
        battle.step(frame);
    }
    fight.outcome = battle.end();
}

void showFireAlone() {
    std::printf("\nLevel  fire alone\n");
    for (int level = 2; level <= highest; level += 2) {
        Fights fights;
        for (const Content::City* city : content().citiesFor(level))
            fights.push_back(
                {{.level = level, .slots = {SpellTypeInfo::PYROBLAST}}, city, Raid::landing(3.9, 17)});
        for (Fight& fight : fights) playWithFireAlone(fight);
        std::printf("%5d  %9.0f%%\n", level, 100 * meanOf(fights, &Fight::damage));
    }
}

// --- Where cities are open

// Of a place and its neighbours, for one battle alone says little.
double damageAround(Point place, std::span<const Fight> fights) {
    double damage = 0;
    int count = 0;
    for (const Fight& fight : fights) {
        if (std::hypot(fight.landing.x - place.x, fight.landing.y - place.y) >= 3) continue;
        damage += fight.damage();
        ++count;
    }
    return count > 2 ? damage / count : 0;
}

void showWeakPlaces(int threads) {
    std::printf("\nLevel  from outside  weakest place  difference  most open city\n");
    for (int level = 1; level <= highest; ++level) {
        double outside = 0, weakest = 0, most = -1;
        int cities = 0;
        std::string mostOpen;
        for (const Content::City& city : content().computerCities()) {
            if (city.headquarters != level) continue;
            const Raid::Army army = Raid::usualArmy(rules(), level);
            Fights fights, within;
            for (double side = 0; side < sides; side += 0.25)  // a few could all be lucky
                fights.push_back({army, &city, fromSide(side)});
            for (int x = -14; x <= 14; x += 2)
                for (int y = -14; y <= 14; y += 2) within.push_back({army, &city, Point(x, y)});
            playAll(fights, threads);
            playAll(within, threads);
            double open = 0;
            for (const Fight& fight : within) open = std::max(open, damageAround(fight.landing, within));
            const double mean = meanOf(fights, &Fight::damage);
            ++cities, outside += mean, weakest += open;
            if (open - mean > most) most = open - mean, mostOpen = city.name;
        }
        std::printf("%5d  %11.0f%%  %12.0f%%  %+9.0f%%  %s, %+.0f%%\n", level, 100 * outside / cities,
                    100 * weakest / cities, 100 * (weakest - outside) / cities, mostOpen.c_str(), 100 * most);
    }
}

// --- The first battles after the lessons

// Against the villages that newcomers meet one after the other. Who has not understood yet what troops are
// for fights alone. As soon as the hall lets another hero in, one for gems should do at least as well.
void showFirstBattles(int threads) {
    constexpr int hall = CityRules::hallLevelForNewHeroes;
    const std::pair<const char*, Raid::Army> heroes[] = {
        {"Seeker at first", {}},
        {"Seeker, hall 2", {.level = hall}},
        {"Ketheran, hired", {.hero = UnitType::KETHERAN_DA_DORVALE, .level = hall}}};
    std::printf("\n%-20s", "With Rangers, alone");
    for (const auto& [who, army] : heroes) std::printf("%26s", who);
    for (const Content::City& city : content().computerCities()) {
        if (city.headquarters > 2) break;
        std::printf("\n%-20s", city.name.c_str());
        for (const auto& [who, hero] : heroes)
            for (const std::vector<int>& slots : {std::vector<int>{UnitType::RANGER}, {}}) {
                Raid::Army army = hero;
                army.slots = slots;
                Fights fights;
                for (int side = 0; side < sides; ++side) fights.push_back({army, &city, fromSide(side)});
                playAll(fights, threads);
                std::printf("  %3.0f%%, %3.1f*", 100 * meanOf(fights, &Fight::damage),
                            meanOf(fights, [](const Fight& fight) { return fight.outcome.stars; }));
            }
    }
    std::printf("\n");
}

// --- Who makes how much of a difference

struct Contender {
    enum class Kind { hero, unit, tower } kind;
    int id;
    int opensAt;  // headquarters
    std::string name;
};

std::vector<Contender> everybody() {
    const Json texts = parseJson(content().texts().text, content().texts().name);
    std::vector<Contender> all;
    const auto add = [&](Contender::Kind kind, const char* place, int id, double opensAt) {
        const Json::json_pointer key("/domain/" + (place + std::to_string(id)) + "/name");
        all.push_back({kind, id, static_cast<int>(opensAt), texts.at(key)});
    };
    for (const auto& [id, hero] : rules().getHeroMap()) add(Contender::Kind::hero, "hero/", id, 1);
    for (const TroopTypeDIO* troop : rules().getTroops())
        add(Contender::Kind::unit, "troop/", troop->id, troop->requiredTroopAcademyLevelsPerLevel[1]);
    for (const SpellTypeDIO* spell : rules().getSpells())
        add(Contender::Kind::unit, "spell/", spell->id, spell->requiredSpellFactoryLevelsPerLevel[1]);
    for (const TowerTypeDIO* tower : rules().getTowerTypes())
        add(Contender::Kind::tower, "building/tower/", tower->id,
            tower->buildingPrerequisites.empty() ? 1 : tower->buildingPrerequisites.front().level);
    return all;
}

Fight throwTogether(int level, const std::vector<Contender>& all, std::mt19937& dice) {
    const auto draw = [&](Contender::Kind kind, std::size_t count) {
        std::vector<int> ids;
        for (const Contender& each : all)
            if (each.kind == kind && each.opensAt <= level) ids.push_back(each.id);
        std::ranges::shuffle(ids, dice);
        ids.resize(std::min(ids.size(), count));
        return ids;
    };
    const auto cities = content().citiesFor(level);
    return {{draw(Contender::Kind::hero, 1).front(), level, draw(Contender::Kind::unit, Raid::slotsOfAHero)},
            cities[dice() % cities.size()],
            Raid::landing(dice() % 360 * std::numbers::pi / 180),
            draw(Contender::Kind::tower, 2)};
}

bool isIn(const Fight& fight, const Contender& fighter) {
    if (fighter.kind == Contender::Kind::hero) return fight.army.hero == fighter.id;
    const bool isTower = fighter.kind == Contender::Kind::tower;
    return std::ranges::count(isTower ? fight.towerClasses : fight.army.slots, fighter.id) > 0;
}

void showDifferences(int threads, int battles) {
    constexpr std::array levels = {2, 4, 6, 8, 10};
    const std::vector<Contender> all = everybody();
    std::map<int, Fights> fights;
    std::mt19937 dice(1);
    std::printf("\n%-16s", "Level");
    for (const int level : levels) {
        for (int i = 0; i < battles; ++i) fights[level].push_back(throwTogether(level, all, dice));
        playAll(fights[level], threads);
        std::printf("%5d", level);
    }
    for (const Contender& fighter : all) {
        std::printf("\n%-16s", fighter.name.c_str());
        for (const int level : levels) {
            Fights with, without;
            for (const Fight& fight : fights[level]) (isIn(fight, fighter) ? with : without).push_back(fight);
            if (with.empty() || without.empty())
                std::printf("     ");
            else
                std::printf("%+5.0f", 100 * (meanOf(with, &Fight::damage) - meanOf(without, &Fight::damage)));
        }
    }
    std::printf("\n");
}

}  // namespace

int main(int count, char** words) {
    const int threads = count > 1 ? std::atoi(words[1]) : 2;
    showUsualBattles(threads);
    showFireAlone();
    showWeakPlaces(threads);
    showFirstBattles(threads);
    showDifferences(threads, count > 2 ? std::atoi(words[2]) : 600);
}
