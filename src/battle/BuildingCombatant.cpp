/*
 * Makes a building of the city fight, suffer and fall. The constructor reads its values, and
 * config() enters it in the battle's lists and on the map fields it covers. Hits run through the
 * base class and come back to die() here, which turns the building into a ruin. Field lists are
 * kept by side, so changes of side and visibility update them around the base class's own steps. A
 * building may have no BuildingAI, so mind() is checked before use.
 */
#include "battle/BuildingCombatant.h"

#include <utility>

#include "base/Numbers.h"
#include "base/i18n.h"
#include "battle/BattleEntityController.h"
#include "battle/BattleManager.h"
#include "battle/CombatantValues.h"
#include "battle/Effects.h"
#include "city/BuildingAI.h"
#include "city/BuildingData.h"
#include "city/CanvasGameRoot.h"
#include "city/Earthquake.h"
#include "city/Emissions.h"
#include "city/FieldManager.h"

BuildingCombatant::BuildingCombatant(std::shared_ptr<const BuildingData> building)
    : Combatant(SIDE_HOST), data(std::move(building)) {
    // Reads from `data`, because `building` has been moved from by now.
    readValues(*this, *data);
}

void BuildingCombatant::bind() {
    Combatant::bind();
    buildingView_ = hold(owner()->get<BuildingViewManager>());
}

void BuildingCombatant::config() {
    // A second run would list the building twice in damageCountCombatants.
    if (initialized) return;
    positionMiddleIsoPoint = std::make_shared<Point3>(data->centre());
    Combatant::config();
    if (!invisible) addToFields();
    // Traps are left out of the damage count. A hidden building is counted, though it gets onto
    // the fields only with show().
    if (!data->info->isTrap()) battle().bec->damageCountCombatants.push_back(hold(this));
}

void BuildingCombatant::applyHitWithContactPoint(double amount, Point contact) {
    scene().emitter->emit(Emissions::buildingHit(), Point3(contact));
    scene().emitter->emit(Emissions::buildingSmoke(), Point3(contact));
    if (!died) buildingView().tremble();
    Combatant::applyHitWithContactPoint(amount, contact);
}

void BuildingCombatant::die() {
    // The base class makes the same check, but its return would not stop the steps below.
    // Combatant::die() sets invulnerable, so a second call ends here.
    if (invulnerable) return;
    Combatant::die();
    buildingView().destroyedState();
    buildingView().buildingDestroyAnimations(maxHealthPoint);
    scene().fieldManager()->unmarkBuilding(*data);  // now units walk over it
    removeFromFields();
    owner()->remove<BuildingAI>();
    battle().bec->buildingDestroyedNotify(*this);
    scene().earthquake->startEarthquakeSecond(0.5);
    if (data->dio->id == BuildingTypeInfo::CITY_CENTER)
        Effects::bringDown(scene(), data->centre(), data->dio->baseSize);
    destroy();  // the ruin keeps it
}

BuildingAI* BuildingCombatant::mind() const {
    return owner()->get<BuildingAI>();
}

void BuildingCombatant::changeSide(Side side) {
    // Must come before the base class changes currentSide, by which forFields() picks the list.
    // Otherwise the building would be searched for under its new side and stay listed under the
    // old one.
    removeFromFields();
    Combatant::changeSide(side);
    addToFields();
    if (mind()) mind()->refreshStatus();
}

void BuildingCombatant::show() {
    addToFields();
    Combatant::show();
}

void BuildingCombatant::hide() {
    removeFromFields();
    Combatant::hide();
}

void BuildingCombatant::stun() {
    if (mind()) mind()->disable();
    Combatant::stun();
}

void BuildingCombatant::recoverFromStun() {
    Combatant::recoverFromStun();
    if (mind()) mind()->enable();
}

// Visits each field under the base, in the list of the current side. Size 3 at cell (10, 20)
// covers x 10 to 12 and y 20 to 22, nine fields. Cells for which there is no field are skipped.
template <class Visit>
void BuildingCombatant::forFields(Visit visit) {
    const auto [x, y] = data->cell();
    for (int cx = x; cx < x + data->dio->baseSize; ++cx)
        for (int cy = y; cy < y + data->dio->baseSize; ++cy)
            if (Field* field = scene().fieldManager()->field(cx, cy))
                visit(field->content[static_cast<std::size_t>(currentSide)]);
}

void BuildingCombatant::addToFields() {
    // The flag makes repeated calls harmless: show() on a building that is already visible adds no
    // second entry.
    if (std::exchange(isOnFields_, true)) return;
    forFields([this](std::vector<GameSprite*>& content) { content.push_back(sprite()); });
}

void BuildingCombatant::removeFromFields() {
    if (!std::exchange(isOnFields_, false)) return;
    forFields([this](std::vector<GameSprite*>& content) { std::erase(content, sprite()); });
}

Point BuildingCombatant::corner() const {
    return *positionMiddleIsoPoint - Point{halfBaseSize, halfBaseSize};
}

Point3 BuildingCombatant::getPointToTargetMiddle() const {
    return *positionMiddleIsoPoint;
}

Point3 BuildingCombatant::getPointToTargetRandom() const {
    PseudoRandomNumberGenerator& random = scene().pseudoRandomGenerator;
    // Leaves a rim of one tile: with size 4 and its corner at (10, 10), x and y lie between 11 and
    // 13. Size 2 leaves the middle alone, yet still draws two numbers.
    const int inner = data->dio->baseSize - 2;
    const double x = corner().x + 1 + random.nextDouble() * inner;
    const double y = corner().y + 1 + random.nextDouble() * inner;
    return {x, y, zPointIsoMiddle};
}

void BuildingCombatant::getPathFind(UnitMovement& movement, double wanted) const {
    const Point middle = *positionMiddleIsoPoint;
    const Point way = *movement.owner()->get<Position>()->point - middle;
    const int dx = toInt32(way.x), dy = toInt32(way.y);
    // Drawn whatever the side is on which the unit comes.
    const double along = data->dio->baseSize * scene().pseudoRandomGenerator.nextDouble() - halfBaseSize;
    Point edge;
    // The two diagonals through the middle divide the surroundings into four parts, and the unit
    // gets a point on the side it comes from. With dx = 5 and dy = 2, the first test fails and -5
    // < 2 holds, so it is the side at +halfBaseSize in x, at a random place along it.
    if (dx < dy)
        edge = -dx < dy ? Point{along, halfBaseSize} : Point{-halfBaseSize, along};
    else
        edge = -dx < dy ? Point{halfBaseSize, along} : Point{along, -halfBaseSize};

    UnitMovement::Order order{.range = 1, .clearExisting = false};
    if (wanted != 0) {
        // The general target is the middle, so half the base is added to the range: 3 wanted and a
        // half base of 1.5 make 4.5. With 0 wanted, the unit goes to within 1 of the edge point
        // instead.
        order.range = wanted + halfBaseSize;
        order.generalTarget = positionMiddleIsoPoint;
    }
    movement.moveToPoint(Point3(middle + edge), order);
}

Point BuildingCombatant::getPointToCenterFloorOffset() const {
    return {0, -data->dio->baseSize * IsoProjection::PITCH_Y / 2};
}

std::string BuildingCombatant::typeString() const {
    return i18n("domain.building." + std::to_string(data->dio->id) + ".name");
}
