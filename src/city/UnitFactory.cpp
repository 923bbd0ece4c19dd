/*
 * Assembles a unit's sprite from components and enters it in the city's list. The data come first,
 * then mind, animation, movement and view, then what battleParts adds for a fighter, and init()
 * follows when the set is complete. The side decides where the mind comes from and whether the
 * unit gets a RegisteredPosition.
 */
#include "city/UnitFactory.h"

#include "city/CanvasGameRoot.h"
#include "city/CitizenAI.h"
#include "city/CityComponent.h"
#include "city/FieldManager.h"
#include "city/HeroAIIdle.h"
#include "city/UnitKinds.h"
#include "city/UnitViewManager.h"
#include "data/TypeIds.h"

namespace UnitFactory {
namespace {

// In a battle the mind comes from battleParts and may be null, which leaves the unit without a
// body. At home, whoever is no citizen gets the idle hero's mind.
std::shared_ptr<BaseUnitAI> makeMind(CanvasGameRoot& root, const UnitData& data, Side side) {
    if (side != SIDE_NONE) return root.battleParts->makeUnitAI(data, side);
    if (data.dio.id == UnitType::CITIZEN) return std::make_shared<CitizenAI>();
    return std::make_shared<HeroAIIdle>();
}

std::shared_ptr<UnitMovement> makeMovement(const GenericUnitTypeDIO& type) {
    // Flying is asked first, so a flier with a speed of 0 still gets the flying movement.
    if (type.isFlying()) return std::make_shared<UnitMovementFly>();
    if (type.speed == 0) return std::make_shared<UnitMovementStanding>();
    return std::make_shared<UnitMovementWalk>();
}

// The order matters: the mind knows the actions, the animation has them before the view brings the body.
void addBody(CanvasGameRoot& root, GameSprite& unit, const UnitData& data, Side side) {
    const UnitKind* kind = UnitKind::of(data.dio.id);
    // UnitAnimation and UnitViewManager read the visual data without a test of their own, so a
    // unit that lacks them must not get these components.
    if (!kind || !data.dio.unitVisualTypeDIO) return;
    const std::shared_ptr<BaseUnitAI> mind = makeMind(root, data, side);
    if (!mind) return;
    unit.add(mind);
    unit.add<UnitAnimation>(kind->directions);
    unit.add(makeMovement(data.dio));
    if (data.dio.id == UnitType::KETHERAN_DA_DORVALE) {
        unit.add<KetheranViewManager>();
        unit.add<FlightFloating>();
    } else {
        unit.add<UnitViewManager>();
    }
}

}  // namespace

std::shared_ptr<GameSprite> createUnit(CanvasGameRoot& root, std::shared_ptr<UnitData> data, Side side) {
    auto unit = ComponentProvider::createParentGameSprite(
        root,
        {.projection = ComponentProvider::PROJECTION_ISO,
         .offset = UnitViewManager::foot,
         .position =
             side == SIDE_NONE ? nullptr : std::make_shared<RegisteredPosition>(hold(root.fieldManager()))});
    unit->add(data);
    addBody(root, *unit, *data, side);
    if (side != SIDE_NONE) root.battleParts->arm(*unit, *data, side);
    // The components look each other up in bind(), for example the animation its mind, so none may
    // be missing by now.
    unit->init();
    root.cityComponent()->units.push_back(unit);
    return unit;
}

const GenericUnitTypeDIO& citizen() {
    // UnitData keeps only a reference to its type. Being static, this one outlives the citizens
    // that refer to it.
    static const GenericUnitTypeDIO type = [] {
        GenericUnitTypeDIO made;
        made.id = UnitType::CITIZEN;
        made.attackPeriod = made.range = made.towerPriority = 1;
        made.speed = 1.5;
        // Level 0 is empty because the view raises lower levels to 1. The 9 frames cover the
        // pictures 0 to 8 named in the citizen's row of UnitKind.
        made.unitVisualTypeDIO = UnitVisualTypeDIO{
            .directions = 5,
            .frames = 9,
            .unitVisualLevelVector = {
                {}, {{{.zOrder = 1, .rootName = "Carrier"}, {.zOrder = 2, .rootName = "Carrier-p0"}}}}};
        return made;
    }();
    return type;
}

}  // namespace UnitFactory
