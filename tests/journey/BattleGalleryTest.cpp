/*
 * Puts a grown army before a strong computer-run city and saves pictures of the target, the fight,
 * the results and the fall of the city. The fixture rewrites the model, lets the scene be built
 * anew from it, and leaves each test at a target that is not yet attacked. The tests then place
 * units by tapping points on the screen, and let time pass between the pictures. Each call of
 * picture also checks that no text is cut off or covered, so a picture can fail its test.
 */
#include "base/i18n.h"
#include "battle/BattleEntityController.h"
#include "battle/BattleManager.h"
#include "battle/BuildingCombatant.h"
#include "battle/Combatant.h"
#include "battle/DeployManager.h"
#include "battle/EnergyManager.h"
#include "city/BuildingData.h"
#include "city/CanvasGameRoot.h"
#include "city/CityEvents.h"
#include "data/TypeIds.h"
#include "game/attack/AttackEvents.h"
#include "game/celebration/CelebrationLayer.h"
#include "game/hud/BattleUILayer.h"
#include "game/news/BattleReportManager.h"
#include "game/targets/NpcCityManager.h"
#include "journey/HomeCity.h"
#include "state/AttackInfo.h"
#include "state/InterfaceEvents.h"
#include "state/LoadBattle.h"
#include "state/LoadSnapshot.h"
#include "state/StateEvents.h"
#include "state/UserInfo.h"

namespace {

// A grown army in a grown city, on all shapes of screen. The picture of the README comes from here.
class BattleGallery : public HomeCity, public testing::WithParamInterface<Pilot::Options> {
protected:
    // The army must be grown before the tap on war, while the home city is on the screen. The
    // other city can be put in place only after the game has reached battle mode, because meet
    // replaces what the search has brought.
    BattleGallery() : HomeCity({.screen = GetParam()}) {
        pilot->waitFor([&] { return seesCity(); });
        pilot->play(3);
        growArmy();
        pilot->tap("war");
        pilot->waitFor([&] { return get<GlobalInfo>().gameMode == GameModeType::BATTLE; });
        meet(20);
        pilot->play(3);
    }

    // Levels for the stats 1 to 9, each at 9; hero, troops and spells share them.
    static StatLevels trained() {
        StatLevels levels;
        for (int stat = 1; stat <= 9; ++stat) levels.set(stat, 9);
        return levels;
    }
    void growArmy() {
        HomeCityInfo& home = get<CityInfo>().home;
        HeroInfo& hero = *home.activeHero;
        hero.level = 8;
        hero.statLevels = trained();
        hero.slotsOfHero = {{0, wire::HeroSlotType::TROOP, UnitType::BLADE, {}},
                            {1, wire::HeroSlotType::TROOP, UnitType::RANGER, {}},
                            {2, wire::HeroSlotType::SPELL, SpellTypeInfo::PYROBLAST, {}}};
        // Emptied first, so that a type the player already owns is not listed twice, once at its
        // old level and once at level 8.
        home.troops.clear();
        home.spells.clear();
        for (const TroopTypeDIO* type : get<DomainInfo>().getTroops())
            home.troops.push_back(std::make_shared<TroopInfo>(TroopInfo{8, type->id, trained()}));
        for (const SpellTypeDIO* type : get<DomainInfo>().getSpells())
            home.spells.push_back(std::make_shared<SpellInfo>(SpellInfo{8, type->id, trained()}));
    }

    // In place of the small city that the server found for a newcomer.
    void meet(int cityId) {
        // The model comes first, then the scene that is made from it, and the event last, so that
        // its listeners find both complete.
        CityInfo& city = get<CityInfo>();
        loadCityConstructions(city.basic, *get<NpcCityManager>().getNpcCityById(cityId)->buildings,
                              get<DomainInfo>());
        AttackInfo& attack = get<AttackInfo>();
        attack.defenderId = std::to_string(cityId);
        attack.defenderName = i18n("ui.fakepvp.name." + attack.defenderId);
        // The longest there is, where there is least room.
        if (GetParam().width == 852) attack.defenderName = "Heart of the Storm";
        attack.defenderLevel = 24;
        // Both amounts start equal: nothing is looted yet, and the difference between them is the
        // loot so far.
        attack.startingLootableResource = attack.lootableResource = 25'000;
        loadComputerHero(attack, UnitType::KETHERAN_DA_DORVALE, 8);
        CoreManager& scene = get<CoreManager>();
        // This makes a new scene for the visit, so the buildings and the chosen hero have to be
        // handed over after it.
        scene.createCity(CanvasMode::VISIT);
        scene.addBuildings(city.basic.buildings);
        scene.setDeployTargetId(city.home.activeHero->heroId);
        get<EventBus>().dispatch(ModelUpdateEvent::BATTLE_CONTEXT_UPDATED);
    }

    // A reference into the running battle, so that a test can set the energy by assigning to it.
    auto& energy() {
        return BattleManager::of(*get<GameRootHolder>().gameRoot())->deployManager->energyManager->energy;
    }
    // Whatever it costs, until the battle is over.
    void send(int id, std::initializer_list<Point> places) {
        for (const Point at : places) {
            // Ids below RANGER are placed without a look at the stage, so one of them can open the
            // battle. For the others the stage is read before each place: if the fight ends at the
            // second of four, the last two are not tapped.
            if (id >= UnitType::RANGER) {
                if (get<AttackInfo>().stage != AttackInfo::Stage::fighting) return;
                energy() = 100;
            }
            // Chosen anew for each place, so that a tap does not depend on what the one before it
            // left selected.
            get<CoreManager>().setDeployTargetId(id);
            pilot->tap(at);
        }
    }

    void picture(const std::string& name) {
        // The width keeps the screens apart: "target" at 1136 becomes "battle-target-1136".
        pilot->save("battle-" + name + "-" + std::to_string(GetParam().width));
        EXPECT_EQ(textsInTheWay(), "") << name;
    }
    // What nobody can read: beyond the screen, or one over the other.
    static std::string textsInTheWay() {
        const velum::Stage& stage = velum::theVelum().stage();
        // A celebration is checked alone when there is one; otherwise it is the battle's own
        // controls.
        const auto* layer = dynamic_cast<velum::Container*>(
            stage.find([](auto& part) { return dynamic_cast<CelebrationLayer*>(&part) != nullptr; }));
        if (!layer)
            layer = dynamic_cast<velum::Container*>(
                stage.find([](auto& part) { return dynamic_cast<BattleUILayer*>(&part) != nullptr; }));
        constexpr double rim = 0.15;  // of a line, above and below its letters
        std::vector<std::pair<std::string, Rect>> texts;
        std::string inTheWay;
        layer->find([&](velum::DisplayObject& part) {
            // Returning false keeps the search going, so that it visits the whole tree and is used
            // here as a plain walk.
            if (part.shownText().empty() || !isSeen(part)) return false;
            Rect place = part.bounds(nullptr);
            // Takes the empty rim off the line, so that lines set closely do not count as
            // touching. A text at y 100 with height 20 is checked from 103 to 117.
            place = {place.x, place.y + rim * place.height, place.width, place.height * (1 - 2 * rim)};
            const std::string text(part.shownText());
            if (place.x < 0 || place.y < 0 || place.right() > stage.stageWidth() ||
                place.bottom() > stage.stageHeight())
                inTheWay += "[" + text + "] ";
            // The same text twice in one place is let pass; different texts that meet are
            // reported.
            for (const auto& [other, where] : texts)
                if (other != text && where.intersects(place)) inTheWay += "[" + text + " on " + other + "] ";
            // Added only after the comparison, so that a text never meets itself and each pair is
            // reported once.
            texts.emplace_back(text, place);
            return false;
        });
        return inTheWay;
    }
    // Asks the parents up to the root, since a part in a hidden or fully transparent container is
    // not seen either.
    static bool isSeen(const velum::DisplayObject& part) {
        return part.isVisible() && part.alpha() > 0 && (!part.parent() || isSeen(*part.parent()));
    }
};
// The width also names the test, so no two screens in this list may have the same one.
INSTANTIATE_TEST_SUITE_P(Screens, BattleGallery,
                         testing::Values(Pilot::Options{1136, 640}, Pilot::Options{1920, 1080},
                                         Pilot::Options{852, 639}),
                         [](const auto& screen) { return std::to_string(screen.param.width); });

}  // namespace

TEST_P(BattleGallery, showsABattle) {
    picture("target");
    // The view is set before the first unit goes out, because the places below are points on the
    // screen as it looks afterwards.
    pilot->wheel({560, 330}, 5);
    pilot->drag({500, 400}, {540, 302});
    pilot->play(2);
    send(UnitType::SEEKER, {{500, 405}});
    send(UnitType::BLADE, {{440, 385}, {470, 405}, {680, 405}, {650, 425}});
    send(UnitType::GRUNT, {{420, 355}, {700, 365}, {530, 425}});
    send(UnitType::RANGER, {{410, 430}, {440, 440}, {600, 440}, {640, 445}});
    send(UnitType::HAMMER, {{720, 440}});
    send(UnitType::VALKYRIE, {{350, 345}, {760, 355}});
    pilot->play(2);
    send(SpellTypeInfo::PYROBLAST, {{840, 215}});
    pilot->play(3.6);
    send(UnitType::GRUNT, {{400, 400}, {560, 430}});
    send(UnitType::BLADE, {{420, 420}, {600, 430}, {620, 445}, {760, 440}});
    send(UnitType::RANGER, {{460, 455}, {500, 465}, {680, 465}, {720, 470}});
    send(UnitType::VALKYRIE, {{300, 330}});
    send(UnitType::HAMMER, {{560, 470}});
    pilot->play(0.6);
    send(SpellTypeInfo::PYROBLAST, {{850, 330}});
    // Overrides what the last send has left, so that the energy in the picture does not hang on
    // the price of the spell.
    energy() = 70;
    pilot->play(1.35);
    picture("fight");
}

TEST_P(BattleGallery, showsEightMomentsOfABattle) {
    if (!std::getenv("VARN_SCREENS") || GetParam().width != 1136) GTEST_SKIP() << "only for its pictures";
    send(UnitType::SEEKER, {{250, 400}});
    const Point left{200, 350}, right{850, 390};
    constexpr Point targets[] = {{270, 330}, {430, 330}, {560, 230}, {700, 330},
                                 {560, 400}, {880, 330}, {760, 310}, {880, 260}};
    for (int moment = 1; moment <= 8; ++moment) {
        for (const Point at : {left, right}) {
            // The right side joins at the third moment; until then units come only from the left.
            if (at == right && moment < 3) continue;
            send(UnitType::BLADE, {at, at + Point{30, 20}, at + Point{60, 40}, at + Point{90, 60}});
            send(UnitType::RANGER, {at + Point{-30, 40}, at + Point{10, 60}, at + Point{50, 80}});
        }
        pilot->play(3.4);
        // Every second moment brings a spell: moment 2 takes targets[1], which is {430, 330}.
        if (moment % 2 == 0) send(SpellTypeInfo::PYROBLAST, {targets[moment - 1]});
        pilot->play(1.2);
        // A decided battle shows its result instead, so there are no further moments to save.
        if (get<AttackInfo>().isDecided()) break;
        picture("moment-" + std::to_string(moment));
        pilot->play(1.4);
    }
}

TEST_P(BattleGallery, showsItsResult) {
    get<EventBus>().dispatch(UINotificationEvent::HIDE_STATIC_INFO);
    wire::BattleReport report;
    report.battleSetup.edit().attackerRestPercentage = 1;
    // A defeat and a full victory; the numbers below follow from which of the two it is.
    for (const int stars : {0, 3}) {
        get<AttackInfo>().attackingHero = AttackInfo::AttackingHero::fallen;
        get<AttackInfo>().energyLeft = 62;
        report.battleScoreInfo.edit().starGain = stars;
        report.battleScoreInfo.edit().fameDifference = stars ? 31 : -12;
        report.damagePercent = stars ? 1 : 0.34F;
        report.remainingDurationInSeconds = stars ? 48 : 0;
        report.lootedResources = {{}};
        report.lootedResources.front().amount = stars ? 25'000 : 2'710;
        // The event gets a report of its own, so the changes of the next round cannot reach the
        // one already shown.
        get<EventBus>().dispatch(VictoryScreenEvent::SHOW, {std::make_shared<wire::BattleReport>(report)});
        pilot->play(6);
        picture("result-" + std::to_string(stars));
        get<EventBus>().dispatch(VictoryScreenEvent::HIDE);
        pilot->play(0.5);
    }
    UserInfo& user = get<UserInfo>();
    user.titleId = 3;
    user.hasTitleUnlockAnimation = true;
    user.fame = 142;
    // The report still holds the values of the last round, the victory with three stars.
    get<BattleReportManager>().addNewBattleReport(report);
    get<GlobalInfo>().gameMode = GameModeType::NORMAL;  // titles are celebrated at home
    get<EventBus>().dispatch(TitleUnlockedLayerEvent::SHOW);
    pilot->play(6);
    picture("title");
}

TEST_P(BattleGallery, showsHowACityFalls) {
    if (!std::getenv("VARN_SCREENS") || GetParam().width != 1136) GTEST_SKIP() << "only for its pictures";
    pilot->wheel({560, 330}, 3);
    pilot->play(1);
    send(UnitType::SEEKER, {{460, 470}});
    send(UnitType::BLADE, {{400, 430}, {440, 430}, {480, 480}, {430, 460}, {500, 500}});
    send(UnitType::RANGER, {{330, 480}, {350, 490}, {380, 470}, {300, 450}});
    pilot->play(3);
    const BattleEntityController& fight = *BattleManager::of(*get<GameRootHolder>().gameRoot())->bec;
    const auto bringDown = [&](auto isMeant) {
        // Whether one has died is asked right before its hit, so one that has fallen meanwhile is
        // left alone.
        for (const auto& each : Roster(fight.damageCountCombatants))
            if (!each->died && isMeant(*each)) each->applyHit(1e6);
    };
    // Everything but the centre falls first. The cast holds only as long as this list contains
    // nothing but buildings.
    bringDown([](auto& each) {
        return static_cast<BuildingCombatant&>(each).data->dio->id != BuildingTypeInfo::CITY_CENTER;
    });
    pilot->play(6);
    bringDown([](auto&) { return true; });
    // The times add up: the pictures are taken 0.5, 1.1 and 2.3 seconds after the last hit on the
    // buildings.
    for (const auto& [name, seconds] : {std::pair{"blasts", 0.5}, {"cloud", 0.6}, {"joy", 1.2}}) {
        pilot->play(seconds);
        pilot->save(std::string("battle-fall-") + name);
        // The defending hero may be missing, and is struck only after the first picture, so
        // "blasts" still shows the hero standing if nothing else was fatal.
        if (const auto& hero = fight.defendingHeroCombatant; hero && !hero->died) hero->applyHit(1e6);
    }
}
