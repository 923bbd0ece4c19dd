#pragma once

#include <optional>
#include <span>

#include "base/Geometry.h"
#include "ui/layers/TutorialLayer.h"

// The lessons of the first evening as a table: what each step shows, and what it waits for. To change a
// lesson, change its rows in TutorialSteps.cpp.

// What a step waits for, or needs to go on. Most are states of the game, not events: who is ahead of a
// lesson, by haste or because the program was closed, is not asked for what is done.
enum class Condition {
    none,
    never,  // a battle's end leads past it
    poseTapped,
    timeIsUp,
    searching,  // for somebody to attack
    inBattle,   // or before one, with the city in sight
    deployed,   // whom the step names, since it began
    chosen,     // for the next tap on the field
    battleOver,
    atHome,
    named,  // by themselves: some servers give newcomers a name
    buildMenuOpen,
    placingBuilding,
    placeConfirmed,
    academyBegun,
    academyBuilt,
    towerSelected,
    towerWindowOpen,
};

// One thing that the player is shown or has to do. Its fields read as a sentence: see the table.
struct TutorialStep {
    int id;
    bool inBattle = false;  // else it is for the home city, and waits there until the curtain has gone
    Condition until = Condition::none;
    double seconds = 0;  // for timeIsUp
    int whom = 0;        // a hero's, troop's or ability's id

    // If that is lost, the player is led there again.
    Condition needs = Condition::none;
    int elseBackTo = 0;

    // What the player sees. The parts of the HUD stay until a later step of the lesson shows others.
    std::optional<unsigned> hud = {};
    const char* says = nullptr;  // the pose, until it is tapped
    TutorialPoseLayer::Pose pose = {};
    const char* notice = nullptr;
    struct Camera {
        Point at;
        double scale;
    };
    std::optional<Camera> camera = {};

    // Where the arrow is.
    enum class Target {
        none,
        field,
        anywhereOnField,
        slot,
        buildButton,
        academyCard,
        okButton,
        finishButton,
        warButton,
        tower,
        enterButton
    };
    Target pointsAt = Target::none;
    Point offset = {};       // or the place on the field
    double remindAfter = 0;  // seconds in which nobody came whom the step names

    // The rest is switched off: who taps about shall not lose the thread.
    enum class Freedom { none, deploy, build };
    Freedom may = Freedom::none;

    // What the program does by itself, as long as it is needed.
    enum class Deed { none, search, askForName, selectAcademy, unselect };
    Deed does = Deed::none;

    bool persists = false;  // the server keeps the progress when the step is done
    bool hidden = false;    // nobody counts how many have done it; no step is
};

// Steps that belong together. The server keeps how far the player is in each lesson.
struct TutorialLesson {
    const char* id;
    std::span<const TutorialStep> steps;
    int search = 0;  // the step that leads into its battle

    // Those of the first evening follow one another; after the last of them the player is free.
    enum class Begins { firstEvening, newTowerClass };
    Begins begins = Begins::firstEvening;
};

std::span<const TutorialLesson> tutorialLessons();
const TutorialStep* tutorialStep(int id);
