/*
 * Opens the game's windows one after another over a running city and saves a picture of each, on a
 * narrower and a wider screen. Nearly all go through show, which opens a window, lets it settle,
 * saves it and clears the screen for the next. The inbox is opened by a tap instead, because its
 * behaviour while opening and its texts are checked as well. Where a window should show something
 * special, the state is changed just before, so the order within a test matters.
 */
#include "base/i18n.h"
#include "data/BattleRules.h"
#include "data/TypeIds.h"
#include "game/army/AbilityWindow.h"
#include "game/army/AcademyWindow.h"
#include "game/army/BattleSetupWindow.h"
#include "game/army/HeadquartersWindow.h"
#include "game/army/HeroRestWindow.h"
#include "game/army/TowerWindows.h"
#include "game/attack/BattleRequests.h"
#include "game/buildings/BuildingInfoWindow.h"
#include "game/buildings/StoreWindow.h"
#include "game/news/BattleReportManager.h"
#include "game/progress/AchievementWindow.h"
#include "game/progress/LeaderboardWindow.h"
#include "game/session/ContactSupportWindow.h"
#include "game/session/EnterNameWindow.h"
#include "game/session/SettingsWindow.h"
#include "journey/HomeCity.h"

namespace {

// Every window, over a real city, on both shapes of screen. The pictures of docs/pictures/ui come from here.
class WindowGallery : public HomeCity, public testing::WithParamInterface<Pilot::Options> {
protected:
    // GetParam reads a static value that is set before the fixture is created, so it can be used
    // here although WithParamInterface comes after HomeCity among the bases. Waiting in the
    // constructor lets each test begin in a finished city.
    WindowGallery() : HomeCity({.screen = GetParam()}) {
        pilot->waitFor([&] { return seesCity(); });
        pilot->play(3);
    }
    // The arguments after the name are passed on to the window's parameters. Closing all windows,
    // not just the top one, also removes whatever has opened along with it, so the next picture
    // starts from the bare city.
    template <class Params, class... Args>
    void show(const std::string& name, Args&&... args) {
        showWindow<Params>(get<EventBus>(), std::forward<Args>(args)...);
        pilot->play(1);
        picture(name);
        get<EventBus>().dispatch(WindowCloseEvent::CLOSE_ALL);
        pilot->play(0.1);
    }
    void picture(const std::string& name) {
        // The width keeps the two screens apart: ui-store-852 and ui-store-1136.
        pilot->save("ui-" + name + "-" + std::to_string(GetParam().width));
    }
};
// 852 by 639 is exactly 4:3, the other is nearly 16:9. The width is also the name of the instance,
// and such names must be unique, so a further screen needs a width of its own.
INSTANTIATE_TEST_SUITE_P(Screens, WindowGallery,
                         testing::Values(Pilot::Options{852, 639}, Pilot::Options{1136, 640}),
                         [](const auto& screen) { return std::to_string(screen.param.width); });

}  // namespace

TEST_P(WindowGallery, showsBuildings) {
    const auto tower = firstOf(BuildingTypeInfo::TOWER);
    show<StoreWindowParams>("store");
    for (const auto& building : get<CityInfo>().basic.buildings) {
        // The pictures are named by type and not by instance, so buildings of one type share a
        // name.
        const std::string type = std::to_string(building->buildingTypeId);
        show<BuildingInfoWindowParams>("info-" + type, building->instanceId, false, false);
        show<BuildingInfoWindowParams>("upgrade-" + type, building->instanceId, true, true);
    }
    // There is no such building yet, hence the id -1. Its type has to be given separately, as it
    // cannot be looked up through an instance.
    show<BuildingInfoWindowParams>("build-info", -1, false, false, BuildingTypeInfo::SPELL_FACTORY);
    show<BuildingInfoWindowParams>("build", -1, true, true, BuildingTypeInfo::SPELL_FACTORY);
    show<TowerSelectWindowParams>("classes", tower->instanceId);
    for (const int type : {tower->towerType->id, 2, 6})
        show<ChangeTowerWindowParams>("class-" + std::to_string(type), tower->instanceId, type);
}

namespace {

// Makes a filled report owned by player 1: pass 1 as the attacker for an attack of the player's
// own, as the defender for a defence. Callers then change the few fields in which their case
// differs.
wire::BattleReport battle(std::int64_t attacker, std::int64_t defender, const std::string& opponent) {
    wire::BattleReport report;
    // Gives 103, 501 and 601 for the three battles below. The ids stay distinct as long as the
    // defender is below 100.
    report.id = report.battleDetailId = attacker * 100 + defender;
    report.ownerId = 1;
    report.attackerId = attacker;
    report.defenderId = defender;
    report.opponentName = opponent;
    report.damagePercent = 0.7F;
    // 8'110'000 milliseconds are 2 hours, 15 minutes and 10 seconds, so the battle lies a little
    // more than two hours back.
    report.startTimeInMillis = static_cast<std::int64_t>(theClock().wallTime()) - 8'110'000;
    report.lootedResources.emplace_back().amount = 12'345'678;
    report.remainingDurationInSeconds = 30;
    wire::BattleScoreInfo& score = report.battleScoreInfo.edit();
    score.attackerLevel = 7;
    score.defenderLevel = 100;
    score.fameDifference = -23;
    score.starGain = 2;
    score.attackerTitleId = 2;
    score.defenderTitleId = 9;
    wire::BattleSetup& setup = report.battleSetup.edit();
    setup.attackerHeroId = 1;
    setup.defenderHeroId = 6;
    setup.attackerRestPercentage = 1;
    setup.attackerHeroSlots.edit().slots = {{0, wire::HeroSlotType::TROOP, 101, {}},
                                            {1, wire::HeroSlotType::SPELL, 204, {}},
                                            {2, wire::HeroSlotType::TROOP, 104, {}}};
    return report;
}

}  // namespace

TEST_P(WindowGallery, showsTheInbox) {
    pilot->play(3);  // the news come a little later
    pilot->tap("inbox");
    // Falls into the opening of the window, when the news must not be seen yet. With the 0.9 that
    // follows it makes 1, the time show allows a window to settle.
    pilot->play(0.1);
    const std::string news = i18n("announcements.3.title");
    EXPECT_FALSE(pilot->sees(news)) << "while the window opens";
    pilot->play(0.9);
    EXPECT_TRUE(pilot->sees(news));
    picture("inbox-news");
    pilot->tap("Battle reports");

    wire::BattleReport attack = battle(1, 3, "nobody"), defence = battle(5, 1, "Wilhelmina W."),
                       unknown = battle(6, 1, "Io");
    attack.battleType = wire::BattleType::FAKE_PVP;
    attack.damagePercent = 1;
    defence.battleConfigVersion = get<BattleRequests>().ownVersion();  // so that it can be seen once more
    // The third report has gaps: no loot, no slots, and a hero id that no other report here uses.
    // The list has to show it beside the complete ones.
    unknown.lootedResources.clear();
    unknown.battleSetup.edit().attackerHeroId = 99;
    unknown.battleSetup.edit().attackerHeroSlots.edit().slots.clear();
    get<BattleReportManager>().setBattleReports({attack, defence, unknown});
    pilot->play(0.3);
    picture("inbox-reports");
    // The 30 seconds left are passed as 30000 milliseconds. The expected number comes from the
    // rules themselves, so it follows when the battle duration in the data changes.
    const int bonus = BattleRules::timeBonus(1, 1000.0 * *attack.remainingDurationInSeconds,
                                             get<DomainInfo>().getBattleDuration());
    EXPECT_TRUE(pilot->sees(std::to_string(bonus) + "%")) << "of the time was left";
    // The damage of 0.7F is as a float slightly less than 0.7, about 0.69999999. Cut off instead
    // of rounded, it is shown as 69.
    EXPECT_TRUE(pilot->sees("69%"));
}

TEST_P(WindowGallery, showsTheArmy) {
    get<CityInfo>().home.activeHero->level = 3;  // has learnt all
    show<HeadquartersWindowParams>("headquarters");
    show<BattleSetupWindowParams>("setup");
    // 3'723'500 milliseconds are 1 hour, 2 minutes and 3.5 seconds, so each part of the time has a
    // digit of its own. Set only now, so that the two windows before it are shown without this
    // rest.
    get<UserInfo>().remainingDurationToRest = 3'723'500;
    show<HeroRestWindowParams>("rest");
    show<HallOfHeroesWindowParams>("heroes");
    for (const int hero : {1, 6}) show<HeroDetailsWindowParams>("hero-" + std::to_string(hero), hero);
    show<AcademyWindowParams>("troops", StatOwnerType::TROOP);
    show<AcademyWindowParams>("spells", StatOwnerType::SPELL);
    // Takes two pictures of one owner. The second, with -info in its name, leaves the last two
    // arguments to their defaults.
    const auto showTaught = [&](const std::string& name, const StatIdentity& owner) {
        show<AbilityWindowParams>(name, owner, 1, true);
        show<AbilityWindowParams>(name + "-info", owner);
    };
    for (const int troop : {101, 104})
        showTaught("troop-" + std::to_string(troop), {0, troop, StatOwnerType::TROOP});
    // Read from the data of the hero instead of listed by number, so an ability that is added
    // there gets its picture too.
    for (const HeroAbilityTypeDIO* ability : get<DomainInfo>().getHero(1)->abilities)
        show<AbilityWindowParams>("ability-" + std::to_string(ability->id),
                                  StatIdentity{0, ability->id, StatOwnerType::HERO_ABILITY});
    for (const int spell : {201, 203})
        showTaught("spell-" + std::to_string(spell), {0, spell, StatOwnerType::SPELL});
}

// Nothing is prepared here: these windows show what the city has started with.
TEST_P(WindowGallery, showsThePlayersOwnAffairs) {
    show<AchievementWindowParams>("achievements");
    show<LeaderboardWindowParams>("leaderboard");
    show<SettingsWindowParams>("settings");
    show<ContactSupportWindowParams>("support");
    show<EnterNameWindowParams>("name");
}
