#include "game/tutorial/TutorialSteps.h"

#include <algorithm>
#include <vector>

#include "data/Lesson.h"
#include "data/TypeIds.h"
#include "game/hud/BattleUILayer.h"
#include "game/hud/CityUILayer.h"

namespace {

using enum Condition;
using Target = TutorialStep::Target;
using Freedom = TutorialStep::Freedom;
using Deed = TutorialStep::Deed;
using City = CityUILayer;
using Battle = BattleUILayer;

constexpr int hero = UnitType::SEEKER, grenade = HeroAbilityTypeInfo::VARN_GRENADE, ranger = 101;

constexpr TutorialPoseLayer::Pose rises{};
constexpr TutorialPoseLayer::Pose risesAndStays{.stay = true};
constexpr TutorialPoseLayer::Pose stands{.animate = false};

constexpr unsigned nothing = 0;
constexpr unsigned wallet = City::profile | City::resources | City::buildButton;
constexpr unsigned everyPart =
    Battle::opponent | Battle::spoils | Battle::heroBar | Battle::armyBar | Battle::victory | Battle::wallet;
constexpr TutorialStep::Camera battlefield{{500, 100}, 1.3}, ownCity{{-150, 200}, 1.1};

constexpr const char* deployHero = "ui.common.warning.battle.deployhero";

// A battle with the hero alone.
constexpr TutorialStep firstWar[] = {
    {.id = 1, .until = searching, .hud = nothing, .does = Deed::search},
    {.id = 2, .until = inBattle, .needs = searching, .elseBackTo = 1},
    {.id = 3, .inBattle = true, .until = timeIsUp, .seconds = 1, .hud = nothing},
    {.id = 4, .inBattle = true, .until = timeIsUp, .seconds = 0.5},
    {.id = 5, .inBattle = true, .until = poseTapped, .says = "tutorial.desc.1", .pose = risesAndStays},
    {.id = 6, .inBattle = true, .until = poseTapped, .says = "tutorial.desc.2", .pose = stands},
    {.id = 7,
     .inBattle = true,
     .until = deployed,
     .whom = hero,
     .hud = Battle::heroBar,
     .notice = deployHero,
     .camera = battlefield,
     .pointsAt = Target::field,
     .offset = {1300, -340},
     .may = Freedom::deploy},
    {.id = 8, .inBattle = true, .until = timeIsUp, .seconds = 3, .may = Freedom::deploy},
    {.id = 9,
     .inBattle = true,
     .until = deployed,
     .whom = grenade,
     .notice = "tutorial.common.1",
     .pointsAt = Target::slot,
     .may = Freedom::deploy},
    {.id = 10,
     .inBattle = true,
     .until = battleOver,
     .whom = grenade,
     .pointsAt = Target::slot,
     .remindAfter = 5,
     .may = Freedom::deploy,
     .persists = true},
};

constexpr TutorialStep giveName[] = {
    {.id = 11, .until = timeIsUp, .seconds = 1.8, .hud = nothing},
    {.id = 12, .until = poseTapped, .says = "tutorial.desc.3", .pose = rises},
    {.id = 13, .until = named, .does = Deed::askForName, .persists = true},
};

constexpr TutorialStep buildTroopAcademy[] = {
    {.id = 14, .until = timeIsUp, .seconds = 1.3, .hud = wallet, .camera = ownCity},
    {.id = 15, .until = poseTapped, .says = "tutorial.desc.4", .pose = risesAndStays},
    {.id = 16, .until = poseTapped, .says = "tutorial.desc.5", .pose = stands},
    {.id = 17, .until = buildMenuOpen, .pointsAt = Target::buildButton, .may = Freedom::build},
    {.id = 18,
     .until = placingBuilding,
     .needs = buildMenuOpen,
     .elseBackTo = 17,
     .pointsAt = Target::academyCard,
     .offset = {0, 30}},
    {.id = 19,
     .until = placeConfirmed,
     .needs = placingBuilding,
     .elseBackTo = 17,
     .hud = wallet | City::optionsBar,
     .pointsAt = Target::okButton},
    {.id = 20, .until = academyBegun, .needs = placeConfirmed, .elseBackTo = 19, .persists = true},
    {.id = 21, .until = academyBuilt, .pointsAt = Target::finishButton, .does = Deed::selectAcademy},
    {.id = 22, .until = timeIsUp, .seconds = 2.2, .hud = wallet, .does = Deed::unselect, .persists = true},
};

// The same with troops.
constexpr TutorialStep secondWar[] = {
    {.id = 23, .hud = wallet | City::warButton},
    {.id = 24, .until = poseTapped, .says = "tutorial.desc.7", .pose = rises},
    {.id = 25, .until = searching, .pointsAt = Target::warButton, .offset = {-10, -10}},
    {.id = 26, .until = inBattle, .needs = searching, .elseBackTo = 25},
    {.id = 27, .inBattle = true, .until = timeIsUp, .seconds = 2, .hud = everyPart},
    {.id = 28, .inBattle = true, .until = poseTapped, .says = "tutorial.desc.8", .pose = risesAndStays},
    {.id = 29, .inBattle = true, .until = poseTapped, .says = "tutorial.desc.10", .pose = stands},
    {.id = 30,
     .inBattle = true,
     .until = deployed,
     .whom = hero,
     .notice = deployHero,
     .camera = battlefield,
     .pointsAt = Target::field,
     .offset = {1300, -340},
     .may = Freedom::deploy},
    {.id = 31, .inBattle = true, .until = timeIsUp, .seconds = 2, .may = Freedom::deploy},
    {.id = 32,
     .inBattle = true,
     .until = chosen,
     .whom = ranger,
     .pointsAt = Target::slot,
     .may = Freedom::deploy},
    {.id = 33,
     .inBattle = true,
     .until = deployed,
     .whom = ranger,
     .pointsAt = Target::field,
     .offset = {1360, -300},
     .may = Freedom::deploy},
    {.id = 34,
     .inBattle = true,
     .until = deployed,
     .whom = ranger,
     .pointsAt = Target::field,
     .offset = {1240, -380},
     .may = Freedom::deploy},
    {.id = 35,
     .inBattle = true,
     .until = never,
     .whom = ranger,
     .pointsAt = Target::anywhereOnField,
     .remindAfter = 1,
     .may = Freedom::deploy},
    {.id = 36, .until = atHome, .persists = true},
};

constexpr TutorialStep final[] = {
    {.id = 37, .until = poseTapped, .says = "tutorial.desc.9", .pose = rises},
    {.id = 38, .persists = true},
};

// Later, when the workshop has invented another class.
constexpr TutorialStep towerClassUnlocked[] = {
    {.id = 39, .until = poseTapped, .says = "tutorial.desc.11", .pose = rises},
    {.id = 40, .until = towerSelected, .pointsAt = Target::tower},
    {.id = 41,
     .until = towerWindowOpen,
     .needs = towerSelected,
     .elseBackTo = 40,
     .pointsAt = Target::enterButton},
    {.id = 42, .until = poseTapped, .says = "tutorial.desc.12", .pose = rises, .persists = true},
};

constexpr TutorialLesson lessons[] = {
    {firstBattleLesson, firstWar, 1},
    {"gn", giveName},
    {"bta", buildTroopAcademy},
    {"sw", secondWar, 25},
    {"fin", final},
    {.id = "tcu", .steps = towerClassUnlocked, .begins = TutorialLesson::Begins::newTowerClass},
};

constexpr bool hasEachIdOnce() {
    std::vector<int> ids;
    for (const TutorialLesson& lesson : lessons)
        for (const TutorialStep& step : lesson.steps) ids.push_back(step.id);
    std::ranges::sort(ids);
    return std::ranges::adjacent_find(ids) == ids.end();
}
static_assert(hasEachIdOnce(), "a player's progress is kept by the step's id alone");

}  // namespace

std::span<const TutorialLesson> tutorialLessons() {
    return lessons;
}

const TutorialStep* tutorialStep(int id) {
    for (const TutorialLesson& lesson : lessons)
        for (const TutorialStep& step : lesson.steps)
            if (step.id == id) return &step;
    return nullptr;
}
