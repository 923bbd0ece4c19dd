#include "battle/Combatant.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "base/Numbers.h"
#include "base/i18n.h"
#include "battle/BattleEntityController.h"
#include "battle/BattleManager.h"
#include "battle/CombatantValues.h"
#include "battle/Effects.h"
#include "battle/HealthBarWarning.h"
#include "battle/StateEffect.h"
#include "city/BaseUnitAI.h"
#include "city/BuildingAI.h"
#include "city/BuildingData.h"
#include "city/CanvasGameRoot.h"
#include "city/CityComponent.h"
#include "city/Earthquake.h"
#include "city/Emissions.h"
#include "city/FieldManager.h"
#include "city/RewardMovement.h"
#include "city/SoundPlayer.h"
#include "city/UnitData.h"

// --- Everybody

void Combatant::bind() {
    canvasRoot = static_cast<CanvasGameRoot*>(sprite()->gameRoot);
    battle_ = hold(BattleManager::of(*canvasRoot));
    view_ = hold(owner()->get<ViewManager>());
    effects_ = hold(owner()->get<StateEffectManager>());
}

void Combatant::config() {
    BaseCombatant::config();
    if (!invisible) joinRoster();
}

void Combatant::destroy() {
    if (isDestroyed()) return;
    if (battle_) leaveRoster();
    died = true;
    BaseCombatant::destroy();
}

void Combatant::joinRoster() {
    Roster& roster = battle().bec->combatants[static_cast<std::size_t>(currentSide)];
    const auto self = hold(this);
    if (std::find(roster.begin(), roster.end(), self) == roster.end()) roster.push_back(self);
}

void Combatant::leaveRoster() {
    std::erase(battle().bec->combatants[static_cast<std::size_t>(currentSide)], hold(this));
}

const Roster& Combatant::targetCombatants() const {
    return battle().bec->combatants[static_cast<std::size_t>(targetSide())];
}

double Combatant::distanceFrom(Point point) const {
    const Point way = *positionMiddleIsoPoint - point;
    return std::sqrt(way.x * way.x + way.y * way.y) - halfBaseSize;
}

void Combatant::applyHit(double amount) {
    if (invulnerable || isDestroyed()) return;
    healthPoint -= amount * armor;
    view().refreshHealthBarRatio();
    if (healthPoint <= 0) die();
    if (!died) wasHit();
}

void Combatant::applyHitWithContactPoint(double amount, Point) {
    applyHit(amount);
}

void Combatant::heal(double amount) {
    if (died) return;
    healthPoint = std::min(healthPoint + amount, static_cast<double>(maxHealthPoint));
    view().refreshHealthBarRatio();
}

void Combatant::showHealing() {
    const Point middle = view().centerProjectedPointOffset;
    canvasRoot->emitter->emit(Emissions::heal(), {middle.x, middle.y - view().projectedYOffsetToPlaceHolder},
                              sprite());
}

void Combatant::die() {
    if (invulnerable) return;
    battle().bec->combatantDisabled(*this);
    // Before the effects end: nobody recovers from a stun by dying.
    died = true;
    stateEffectManager().removeAllStateEffects();
    destroyedSignal.dispatch();
    invulnerable = true;
    healthPoint = 0;
}

void Combatant::poses() {
    if (currentSide == realSide && !died) changeSide(targetSide());
}

void Combatant::disablePoses() {
    if (currentSide != realSide && !died) changeSide(static_cast<Side>(realSide));
}

void Combatant::changeSide(Side side) {
    leaveRoster();
    currentSide = side;
    joinRoster();
    sprite()->position->refreshPosition();  // which lists it under its side
}

void Combatant::show() {
    invisible = invulnerable = false;
    joinRoster();
    view().show();
}

void Combatant::hide() {
    invisible = invulnerable = true;
    leaveRoster();
    view().hide();
}

void Combatant::stun() {
    view().disable();
}

void Combatant::recoverFromStun() {
    view().enable();
}

// --- Units

UnitCombatant::UnitCombatant(const UnitData& unit, Side side, const DomainInfo& domain)
    : Combatant(side), unitId(unit.dio.id) {
    readValues(*this, unit, domain);
}

void UnitCombatant::bind() {
    Combatant::bind();
    positionMiddleIsoPoint = sprite()->position->point;
}

void UnitCombatant::wasHit() {
    if (realSide == SIDE_GUEST) battle().healthBarWarning->add(*this);
}

void UnitCombatant::die() {
    if (invulnerable) return;
    Combatant::die();
    if (differentDieScenario) return differentDieScenario();
    dieAnimation(*positionMiddleIsoPoint);
    sprite()->destroy();
}

void UnitCombatant::dieAnimation(Point at) {
    const auto puff = Effects::DEATH.play(*canvasRoot, Point3(at));
    if (isHero() && realSide == SIDE_HOST) RewardMovement::throwFromFallen(*canvasRoot, at, maxHealthPoint);
    canvasRoot->soundManager->play(SceneSound::TROOP_DEATH, puff.get());
    if (!isHero()) return;
    Effects::showBlastRing(*canvasRoot, at, 3);
    canvasRoot->earthquake->startEarthquakeSecond(0.3);
    canvasRoot->soundManager->play(SceneSound::KETHERAN_BLACKOUT, puff.get());
}

void UnitCombatant::stun() {
    for (const ComponentId& part :
         {ComponentId(UnitMovement::key), ComponentId(BaseUnitAI::key), ComponentId(DirectedAnimation::key)})
        if (Component* found = owner()->find(part)) found->disable();
    Combatant::stun();
}

void UnitCombatant::recoverFromStun() {
    Combatant::recoverFromStun();
    // Which sets the others going when it has decided.
    if (BaseUnitAI* mind = owner()->get<BaseUnitAI>()) mind->enable();
}

Point3 UnitCombatant::getPointToTargetMiddle() const {
    const Point3& at = *positionMiddleIsoPoint;
    return {at.x, at.y, at.z + zPointIsoMiddle};
}

void UnitCombatant::getPathFind(UnitMovement& movement, double wanted) const {
    movement.moveToPoint(*positionMiddleIsoPoint, {.range = wanted + 1, .clearExisting = false});
}

Point UnitCombatant::getPointToCenterFloorOffset() const {
    const Point middle = view().centerProjectedPointOffset;
    return {middle.x, middle.y + view().centerProjectedPointFloorProjectionOffset};
}

std::string UnitCombatant::typeString() const {
    return i18n((isHero() ? "domain.hero." : "domain.troop.") + std::to_string(unitId) + ".name");
}

// --- Buildings

BuildingCombatant::BuildingCombatant(std::shared_ptr<const BuildingData> building)
    : Combatant(SIDE_HOST), data(std::move(building)) {
    readValues(*this, *data);
}

void BuildingCombatant::config() {
    if (initialized) return;
    positionMiddleIsoPoint = std::make_shared<Point3>(data->centre());
    Combatant::config();
    if (!invisible) addToFields();
    if (!data->info->isTrap()) battle().bec->damageCountCombatants.push_back(hold(this));
}

void BuildingCombatant::applyHitWithContactPoint(double amount, Point contact) {
    if (died) return;  // nor does a ruin raise dust
    canvasRoot->emitter->emit(Emissions::buildingHit(), Point3(contact));
    canvasRoot->emitter->emit(Emissions::buildingSmoke(), Point3(contact));
    static_cast<BuildingViewManager&>(view()).tremble();
    Combatant::applyHitWithContactPoint(amount, contact);
}

void BuildingCombatant::die() {
    if (invulnerable) return;
    Combatant::die();
    auto& building = static_cast<BuildingViewManager&>(view());
    building.destroyedState();
    building.buildingDestroyAnimations(maxHealthPoint);
    canvasRoot->fieldManager()->unmarkBuilding(*data);  // now units walk over it
    removeFromFields();
    owner()->remove<BuildingAI>();
    battle().bec->buildingDestroyedNotify(*this);
    canvasRoot->earthquake->startEarthquakeSecond(0.5);
    if (data->dio->id == BuildingTypeInfo::CITY_CENTER)
        Effects::bringDown(*canvasRoot, data->centre(), data->dio->baseSize);
    destroy();  // the ruin keeps it
}

BuildingAI* BuildingCombatant::mind() const {
    return owner()->get<BuildingAI>();
}

void BuildingCombatant::changeSide(Side side) {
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

template <class Visit>
void BuildingCombatant::forFields(Visit visit) {
    const auto [x, y] = data->cell();
    for (int cx = x; cx < x + data->dio->baseSize; ++cx)
        for (int cy = y; cy < y + data->dio->baseSize; ++cy)
            if (Field* field = canvasRoot->fieldManager()->field(cx, cy))
                visit(field->content[static_cast<std::size_t>(currentSide)]);
}

void BuildingCombatant::addToFields() {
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
    PseudoRandomNumberGenerator& random = canvasRoot->pseudoRandomGenerator;
    const int inner = data->dio->baseSize - 2;
    const double x = corner().x + 1 + random.nextDouble() * inner;
    const double y = corner().y + 1 + random.nextDouble() * inner;
    return {x, y, zPointIsoMiddle};
}

void BuildingCombatant::getPathFind(UnitMovement& movement, double wanted) const {
    const Point middle = *positionMiddleIsoPoint;
    const Point way = *static_cast<GameSprite*>(movement.owner())->position->point - middle;
    const int dx = toInt32(way.x), dy = toInt32(way.y);
    // Drawn whatever the side is on which the unit comes.
    const double along = data->dio->baseSize * canvasRoot->pseudoRandomGenerator.nextDouble() - halfBaseSize;
    Point edge;
    if (dx < dy)
        edge = -dx < dy ? Point{along, halfBaseSize} : Point{-halfBaseSize, along};
    else
        edge = -dx < dy ? Point{halfBaseSize, along} : Point{along, -halfBaseSize};

    UnitMovement::Order order{.range = 1, .clearExisting = false};
    if (wanted != 0) {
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
