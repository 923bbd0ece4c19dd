/*
 * Turns key presses and mouse presses into direct changes to the running scene. keyPressed hands a
 * press to every row of the table whose range holds its code, and the methods sort out among
 * themselves, by Shift or by the kind of scene, which of them acts. Tiles, demo units and filters
 * are kept in members, so that a second press or switchMode can find them and take them away. The
 * keypad chooses a demo unit, which mouseDown and mouseUp then steer.
 */
#include "city/AdminTools.h"

#include <utility>

#include "base/Clock.h"
#include "base/Log.h"
#include "city/BattleParts.h"
#include "city/BuildingData.h"
#include "city/BuildingInteractive.h"
#include "city/BuildingViewManager.h"
#include "city/CanvasGameRoot.h"
#include "city/CanvasSprites.h"
#include "city/CityCanvasInteraction.h"
#include "city/CityComponent.h"
#include "city/Emissions.h"
#include "city/FieldManager.h"
#include "city/SpellFactoryViewManager.h"
#include "city/UnitAnimation.h"
#include "city/UnitFactory.h"
#include "data/DomainInfo.h"
#include "data/TypeIds.h"
#include "moraki/BaseInteract.h"
#include "moraki/FpsSync.h"
#include "moraki/TaskQueue.h"
#include "moraki/Viewport.h"
#include "moraki/ZoomAndPan.h"

namespace {

// The arrows' codes follow one another, so the single row from left to down covers all four.
constexpr int left = 37, up = 38, right = 39, down = 40, space = 32, keypad = 96;

// The list is emptied before the first tile is destroyed. An empty list afterwards means that
// nothing is shown, which showWeights relies on.
void clear(std::vector<std::shared_ptr<GameSprite>>& tiles) {
    for (const auto& tile : std::exchange(tiles, {})) tile->destroy();
}

}  // namespace

// Both ends of the range belong to it. The method is given the key, so that one method can serve
// several codes.
struct AdminTools::KeyRow {
    int first, last;  // codes
    void (AdminTools::*act)(const Key&);
};
// A code may stand in several rows, and these run from top to bottom. H calls showScaffolds, which
// returns at once in a battle, and then heal, which does nothing without one. A new row for a code
// in use must likewise keep out of the way of the others.
const AdminTools::KeyRow AdminTools::keys[] = {
    // The selected building: invisible or not, a level down or up, smaller or larger.
    {'Q', 'Q', &AdminTools::hideBuilding},
    {'A', 'A', &AdminTools::changeLevel},
    {'S', 'S', &AdminTools::changeLevel},
    {'K', 'L', &AdminTools::resizeBuilding},
    // The disk of the spell that is being improved: down or up.
    {'N', 'N', &AdminTools::raiseDisk},
    {'B', 'B', &AdminTools::raiseDisk},
    // All buildings; not in a battle.
    {'H', 'H', &AdminTools::showScaffolds},
    // What it costs to walk, and each search for a way. With Shift: sparks where the mouse clicks.
    {'W', 'W', &AdminTools::showWeights},
    {'P', 'P', &AdminTools::watchPaths},
    // The camera: a canvas unit for each pixel, and a flight to the centre.
    {'R', 'R', &AdminTools::zoom},
    {'F', 'F', &AdminTools::flyToCentre},
    // A battle: all the energy, and the healing spell.
    {'E', 'E', &AdminTools::refillEnergy},
    {'H', 'H', &AdminTools::heal},
    // A replay, with Shift: as fast as the battle was, and with Shift and R still faster.
    {'E', 'E', &AdminTools::replayAtNormalSpeed},
    // The game: slower, faster, as usual.
    {'Z', 'Z', &AdminTools::changeTime},
    {'X', 'X', &AdminTools::changeTime},
    {'C', 'C', &AdminTools::changeTime},
    // One unit of each kind. The keypad's last two digits choose the one that follows the mouse, the last
    // three whom a tap sends into battle. The first hero shows how he calls a grenade.
    {'D', 'D', &AdminTools::showDemoUnits},
    {keypad, keypad + 9, &AdminTools::chooseDemoUnit},
    {space, space, &AdminTools::varnGrenade},
    {'0', '9', &AdminTools::runSpecialMethod},
    {space, space, &AdminTools::runSpecialMethod},
    {left, down, &AdminTools::push},
};

void AdminTools::keyPressed(const Key& pressed) {
    // Tested before isOn_, or the tools could not be switched on. A row with the same code would
    // not be reached.
    if (pressed.code == toggleKey_) return switchMode();
    if (!isOn_ || !scene().city) return;
    // The loop does not stop at the first match, since a code may have more than one row.
    for (const KeyRow& row : keys)
        if (pressed.code >= row.first && pressed.code <= row.last) (this->*row.act)(pressed);
}

// What is shown over the city goes with it; what was done to the city stays, and so does the test of sparks.
void AdminTools::switchMode() {
    isOn_ = !isOn_;
    if (isOn_) return;
    // These methods toggle, so they are called only while their things are shown; otherwise
    // switching off would bring them out. The empty Key carries no Shift, which would lead
    // watchPaths to the test of sparks instead.
    if (!demoUnits_.empty()) showDemoUnits({});
    if (watchesPaths_) watchPaths({});
    clear(weights_);
}

// --- Buildings

GameSprite* AdminTools::selectedBuilding() const {
    // With any other kind of interaction the cast gives null, and the keys for the selected
    // building do nothing.
    const auto* city = dynamic_cast<const CityCanvasInteraction*>(&scene().interaction());
    return city ? city->grabbedBuilding() : nullptr;
}

void AdminTools::hideBuilding(const Key&) {
    // The second press restores the building that was hidden, whichever one is selected by then.
    if (hidden_) return std::exchange(hidden_, nullptr)->removeFilterFromAllMembers();
    if (GameSprite* building = selectedBuilding()) hidden_ = building->filter->applyFilterAlpha(0.2);
}

void AdminTools::changeLevel(const Key& pressed) {
    GameSprite* building = selectedBuilding();
    if (!building) return;
    const BuildingData& data = *building->get<BuildingData>();
    // S goes up and A goes down. Beyond 1 or maxLevel nothing is changed: at level 1, A gives 0
    // and returns.
    const int level = data.info->level + (pressed.code == 'S' ? 1 : -1);
    if (level < 1 || level > data.dio->maxLevel) return;
    data.info->level = level;
    building->get<BuildingInteractive>()->showAnew();
}

void AdminTools::resizeBuilding(const Key& pressed) {
    // The factor is applied to the present size, so presses add up: two of L give 1.21.
    const double factor = pressed.code == 'L' ? 1.1 : 0.9;
    if (GameSprite* building = selectedBuilding())
        building->get<BuildingViewManager>()->mainSpriteHolder->matrix->scale(factor, factor);
}

void AdminTools::raiseDisk(const Key& pressed) {
    GameSprite* building = selectedBuilding();
    // A building without this view manager is passed over. B passes true, N false.
    if (auto* factory = building ? building->get<SpellFactoryViewManager>() : nullptr)
        factory->updateSpellFactoryState(pressed.code == 'B');
}

void AdminTools::showScaffolds(const Key&) {
    if (scene().battleManager()) return;
    for (const auto& [id, building] : scene().cityComponent()->buildings)
        building->get<BuildingViewManager>()->showScaffold(true);
}

// --- The ground

void AdminTools::showWeights(const Key&) {
    // The tiles show the weights as they were at the press. After a change to the city, hide them
    // and show them again.
    if (!weights_.empty()) return clear(weights_);
    const PathGrid& paths = *scene().pathGrid;
    const IntBounds& inner = paths.bounds;
    constexpr int farthest = 30;
    for (int x = -farthest; x < farthest; ++x)
        for (int y = -farthest; y < farthest; ++y) {
            // Asked for before the bounds are looked at, so cellId and weight have to accept every
            // coordinate from -30 to 29.
            const double weight = paths.weight(PathGrid::cellId(x, y));
            // The grid is taken to reach one cell beyond the inner bounds on each side: a lowX of
            // -20 counts from -21.
            const bool isOnGrid =
                x >= inner.lowX - 1 && x <= inner.highX + 1 && y >= inner.lowY - 1 && y <= inner.highY + 1;
            // Each of the 60 by 60 cells gets a tile, and those off the grid are then made fully
            // transparent. A cell on the grid with some other weight gets no colour.
            weights_.push_back(CanvasSprites::addTile(scene(), CanvasGameRoot::LAYER_TILE, "tile", {x, y}));
            FilterManager& look = *weights_.back()->filter;
            if (!isOnGrid)
                look.applyFilterAlpha(0);
            else if (weight == PathGrid::blocked)
                look.applyFilterRGBA(0x000000FF);
            else if (weight == FieldManager::GARDEN)
                look.applyFilterRGBA(0x3333FFFF);
            else if (weight == FieldManager::OBSTACLE)
                look.applyFilterRGBA(0xFF3333FF);
            // Apart from the chain above, so that a coloured cell outside the city can be dimmed
            // as well.
            if (weight != PathGrid::blocked && FieldManager::checkOutOfCity(x, y, 1))
                look.applyFilterAlpha(0.5);
        }
}

void AdminTools::watchPaths(const Key& pressed) {
    // Shift leaves watchesPaths_ as it is; the two tests are switched separately.
    if (pressed.shift) return testParticles(pressed);
    watchesPaths_ = !watchesPaths_;
    if (watchesPaths_) {
        scene().taskQueue->taskFinishedFromQueue.add(this, &AdminTools::showPath);
    } else {
        // Without the listener nothing would replace the last search's tiles, so they are cleared
        // here.
        scene().taskQueue->taskFinishedFromQueue.remove(this, &AdminTools::showPath);
        clear(path_);
    }
}

// The cells that the last search has met, the way that it found, and where a unit turns on it.
void AdminTools::showPath(Task& finished) {
    // The queue reports other tasks, too. Those leave the last search on show, because the tiles
    // are cleared only after this test.
    const auto* search = dynamic_cast<const AreaPathFinder*>(&finished);
    if (!search) return;
    clear(path_);
    for (int id = 0; id < PathGrid::cellCount; ++id)
        if (search->node(id)) addPathTile(id, false);
    // Goes back from the target by comeFrom until an id has no node, so the start's comeFrom must
    // be such an id. With 7 from 5, 5 from 2 and no node before 2, it marks 7, 5 and 2. If the
    // search never met the target, nothing is marked. The marked cells get a second tile over the
    // first.
    for (int id = search->targetNodeId(); search->node(id); id = search->node(id)->comeFrom)
        addPathTile(id, true);
    for (const Point& corner : search->wayPoints()) {
        path_.push_back(CanvasSprites::add(scene(), CanvasGameRoot::LAYER_AIR,
                                           {.point = Point3(corner),
                                            .projection = CanvasSprites::PROJECTION_ISO,
                                            .assetId = "missing_texture",
                                            .offset = {-4, -4}}));
        path_.back()->matrix->scale(4, 4);
    }
}

void AdminTools::addPathTile(int cellId, bool isOnWay) {
    path_.push_back(
        CanvasSprites::addTile(scene(), CanvasGameRoot::LAYER_TILE, "tile", PathGrid::cell(cellId)));
    if (isOnWay) path_.back()->filter->applyFilterRGBA(0xFF000033);
}

void AdminTools::testParticles(const Key&) {
    // The flag and the listener change together, so one press adds throwParticles and the next
    // removes it.
    testsParticles_ = !testsParticles_;
    if (testsParticles_)
        scene().userInteract->click.add(this, &AdminTools::throwParticles);
    else
        scene().userInteract->click.remove(this, &AdminTools::throwParticles);
}

void AdminTools::throwParticles() {
    // The mouse's position is a projected one, while the sparks are placed by a point on the
    // ground.
    const Point at = scene().projectionCalculator->reverse(scene().userInteract->projectedPosition());
    scene().emitter->emit(Emissions::jobComplete(), Point3(at));
}

// --- Battles

void AdminTools::refillEnergy(const Key& pressed) {
    // With Shift the same key belongs to replayAtNormalSpeed.
    if (BaseBattleManager* battle = scene().battleManager(); battle && !pressed.shift) battle->refillEnergy();
}

void AdminTools::heal(const Key&) {
    // Goes straight to deploy, past the player's own choice, and always to the point {}, wherever
    // the mouse is.
    if (BaseBattleManager* battle = scene().battleManager()) battle->deploy(SpellTypeInfo::HEAL, {});
}

// --- Camera and time

void AdminTools::replayAtNormalSpeed(const Key& pressed) {
    // The cast succeeds only while a replay drives the scene; otherwise the key does nothing.
    if (auto* replay = dynamic_cast<ReplayFpsSync*>(&scene().sync()); replay && pressed.shift)
        replay->resetSpeedUp();
}

void AdminTools::zoom(const Key& pressed) {
    if (!pressed.shift) return scene().viewport->zoomFixed(1);
    // Each press adds one to speedUp, until replayAtNormalSpeed resets it.
    if (auto* replay = dynamic_cast<ReplayFpsSync*>(&scene().sync())) ++replay->speedUp;
}

void AdminTools::flyToCentre(const Key& pressed) {
    Viewport& camera = *scene().viewport;
    // Control centres the camera at once and does not return, so the flight below still follows,
    // from the new position.
    if (pressed.control) {
        camera.center();
        camera.arrangeCanvasAndViewport();
    }
    if (pressed.shift)
        scene().zoomPan->bouncePanWithDistanceRatio(0, 0, camera.minScale(), 0.5, 1000);
    else
        scene().zoomPan->bouncePanDirect(0, 0, camera.minScale(), 1000);
}

void AdminTools::changeTime(const Key& pressed) {
    // The limits are compared before the step, so the last step may pass them: from 1, X climbs to
    // 7.45, which is below 8, and once more to 9.31. Z likewise ends near 0.17.
    constexpr double slowest = 0.2, fastest = 8, step = 1.25;
    if (scene().battleManager()) return;  // a replay could not repeat it
    double& speed = scene().TIME_FACTOR;
    if (pressed.code == 'C') speed = 1;
    if (pressed.code == 'Z' && speed > slowest) speed /= step;
    if (pressed.code == 'X' && speed < fastest) speed *= step;
}

// --- Demo units

void AdminTools::showDemoUnits(const Key&) {
    if (!demoUnits_.empty()) {
        // The list holds the units weakly, so one that has gone in the meantime is skipped.
        for (const auto& unit : std::exchange(demoUnits_, {}))
            if (const auto sprite = unit.lock()) sprite->destroy();
        return;
    }
    // In a row beside the city. Heroes who cannot be seen leave a gap.
    int place = 0;
    // Reads place at the time of the call: place 0 stands at (22, 10), place 3 at (22, 4).
    const auto add = [&](const GenericUnitTypeDIO& type) {
        const auto unit = UnitFactory::createUnit(scene(), std::make_shared<UnitData>(type, 1));
        unit->position->move(22, 10 - 2 * place);
        demoUnits_.push_back(unit);
    };
    for (const HeroTypeDIO* hero : scene().domainInfo->getHeroVector()) {
        if (hero->unitVisualTypeDIO) add(*hero);
        ++place;
    }
    // Troops without a picture take no place at all. The keypad counts the entries of demoUnits_,
    // not the places: if the second hero cannot be seen, the third has index 1.
    for (const TroopTypeDIO* troop : scene().domainInfo->getTroops()) {
        if (!troop->unitVisualTypeDIO) continue;
        add(*troop);
        ++place;
    }
}

void AdminTools::chooseDemoUnit(const Key& pressed) {
    // Drops the oldest digit and appends the new one: 123 and the keypad's 4, code 100, give 23 *
    // 10 + 100 - 96 = 234.
    typed_ = typed_ % 100 * 10 + pressed.code - keypad;
    trace("A tap sends " + std::to_string(typed_));
    // 234 picks index 34. Where there is no such unit, the former choice stays. Every digit
    // chooses at once, so typing 1 and 2 passes through index 1.
    if (const auto index = static_cast<std::size_t>(typed_ % 100); index < demoUnits_.size())
        chosen_ = demoUnits_[index];
}

// Null once the unit is gone or going. The pointer does not keep the unit alive, so callers ask
// anew each time and do not store it.
GameSprite* AdminTools::demoUnit() const {
    const auto unit = chosen_.lock();
    return unit && !unit->isBeingDestroyed() && unit->get<UnitMovement>() ? unit.get() : nullptr;
}

void AdminTools::mouseDown(Point ground) {
    GameSprite* unit = demoUnit();
    if (!unit) return;
    // mouseUp measures the length of the press from here.
    mouseDownTime_ = theClock().now();
    unit->get<UnitMovement>()->clearWaypoint();
    unit->get<UnitAnimation>()->faceTo(ground);
    unit->get<UnitAnimation>()->setAction("Hit");
}

void AdminTools::mouseUp(Point ground, const GameSprite* building) {
    constexpr int tap = 200;
    GameSprite* unit = demoUnit();
    if (!unit) return;
    // Pressed at 5000, a release at 5199 is a tap and one at 5200 is not. The long press ends the
    // action that mouseDown began.
    if (theClock().now() >= mouseDownTime_ + tap) return unit->get<UnitAnimation>()->setAction("Stand");
    UnitMovement& movement = *unit->get<UnitMovement>();
    if (!building) return movement.moveToPoint(Point3(ground));
    const BuildingData& data = *building->get<BuildingData>();
    // A tap on a building sends the unit to the whole square of its base, given by corner and
    // size, and not just to the point on the ground.
    const IntPoint corner = data.cell();
    movement.moveToSquare(corner.x, corner.y, data.dio->baseSize, ground, std::make_shared<Point3>(ground));
}

void AdminTools::varnGrenade(const Key&) {
    const GameSprite* hero = demoUnit();
    // Whether or not this returns, the space bar goes on to runSpecialMethod, which has a later
    // row.
    if (!hero || hero->get<UnitData>()->dio.id != UnitType::SEEKER) return;
    const auto flash = CanvasSprites::add(scene(), CanvasGameRoot::LAYER_AIR,
                                          {.point = {hero->position->point->x, hero->position->point->y, 1},
                                           .projection = CanvasSprites::PROJECTION_ISO,
                                           .assetId = "grenade_summon_1",
                                           .offset = CanvasSprites::middleOf(scene(), "grenade_summon_1")});
    flash->matrix->scale(2, 2);
    CanvasSprites::playOnce(*flash, "grenade_summon_", 1, 5, 5);
}

// --- For whoever is looking for a fault

void AdminTools::runSpecialMethod(const Key& pressed) {
    if (pressed.code == space)
        specialMethods.dispatch();
    else
        specialMethodsNum[static_cast<std::size_t>(pressed.code - '0')].dispatch();
}

void AdminTools::push(const Key& pressed) {
    if (!selectedPositioningUnit) return;
    const int step = pressed.shift ? 5 : 1;
    // Only the four arrows lead here, so the last case is down. With Shift, right moves a point at
    // (3, 4) to (-2, 4).
    const Point way = pressed.code == left    ? Point{1, 0}
                      : pressed.code == right ? Point{-1, 0}
                      : pressed.code == up    ? Point{0, 1}
                                              : Point{0, -1};
    Position& position = *selectedPositioningUnit->position;
    position.movePoint(*position.point + way * step);
    trace(std::to_string(position.point->x) + ", " + std::to_string(position.point->y));
}
