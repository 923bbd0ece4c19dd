/*
 * Sets on a defensive building whatever moves on top of it: an archer, a turret kept by another
 * component, or a stack of head pictures. addParts() chooses by building and tower type, and
 * partsGone() lets go of the same things, so the pointers from archer() and crystal() hold only
 * between the two. The archer is one carrier sprite with the animation, and his drawn parts hang
 * on it. After each turn the carrier moves to the place that belongs to the new direction.
 */
#include "city/DefenceViewManager.h"

#include "base/RandomLooks.h"
#include "city/BuildingData.h"
#include "city/CanvasGameRoot.h"
#include "city/CanvasSprites.h"
#include "city/TurretAnimation.h"
#include "data/TypeIds.h"
#include "moraki/AnimationEffects.h"

// --- The archer

const ArcherFigure::Places ArcherFigure::ON_TOWER{
    {173, 224, 15},
    {{{158, 219, 15}, {152, 232, 15}, {160, 241, 15}, {187, 241, 15}, {189, 232, 15}, {191, 219, 15}}}};
// Here the first place is the same as that of direction 0, while on the tower it is a seventh
// place of its own.
const ArcherFigure::Places ArcherFigure::ON_HEADQUARTERS{
    {107, 195, 3},
    {{{107, 195, 3}, {108, 209, 3}, {109, 215, 3}, {157, 215, 3}, {156, 209, 3}, {155, 195, 3}}}};

namespace {

// Counts within Hit's own list: index 2 is the third entry, picture 11.
constexpr std::size_t arrowFrame = 2;
constexpr std::uint32_t colonyTeal = 0x57C4B8;  // guards have no level whose colour they could wear

UnitAnimation::Actions archerActions() {
    auto stand = std::make_shared<Action>("Stand", 0, actionFrames({0, 10}),
                                          Action::Options{.frameDurations = {120, 90}});
    auto hit = std::make_shared<Action>("Hit", 0, actionFrames({9, 10, 11, 12, 13, 14, 15, 16}),
                                        Action::Options{.frameDurations = {5, 34, 3, 3, 3, 3, 3, 6}});
    // Made anew on each call, so two archers never share a signal.
    hit->frames[arrowFrame].action = std::make_shared<SimulationSignal<>>();
    return {stand, hit};
}

}  // namespace

ArcherFigure::ArcherFigure(GameSprite& building, const Places& places) : places_(places) {
    figure_ = ComponentProvider::createParentGameSprite(
        building, {.point = places.first, .projection = ComponentProvider::PROJECTION_OFFSET});
    // The animation has to be there before addPart(), which hands each part to it.
    figure_->add<UnitAnimation>(Directions::six, archerActions());
    figure_->init();
    addPart("Ranger", 0);
    addPart("Ranger-p0", 1)->filter->applyFilterRGB(colonyTeal);
}

std::shared_ptr<GameSprite> ArcherFigure::addPart(const std::string& rootName, double z) {
    // The sprite needs some picture at once, for example "Ranger-d0-f0". After that the animation
    // knows the part by its root name.
    auto part = CanvasSprites::add(
        *figure_, CanvasGameRoot::LAYER_MAIN,
        {.point = {0, 0, z}, .projection = CanvasSprites::PROJECTION_OFFSET, .assetId = rootName + "-d0-f0"});
    animation().addPart(*part, rootName);
    return part;
}

void ArcherFigure::turnTo(Point way) {
    animation().turn(way.x, way.y);
    stand();
}

void ArcherFigure::turnOneStep(bool left) {
    animation().turnOneStep(left);
    stand();
}

void ArcherFigure::setDirection(int direction) {
    animation().setDirection(direction);
    stand();
}

void ArcherFigure::stand() {
    // The direction is used as an index without a check, so it must stay from 0 to 5.
    const Point3& place = places_.byDirection[static_cast<std::size_t>(direction())];
    figure_->position->move3(place.x, place.y, place.z);
}

void ArcherFigure::startAttack() {
    // Asked for again during the attack, this leaves the running action alone.
    if (animation().actionName() != "Hit") animation().setAction("Hit");
}

void ArcherFigure::stopAttack() {
    if (animation().actionName() != "Stand") animation().setAction("Stand");
}

// Belongs to this one archer. When addParts() makes a new one, listeners have to be added again.
SimulationSignal<>& ArcherFigure::hit() const {
    return *animation().action("Hit")->frames[arrowFrame].action;
}

// --- The building

void DefenceViewManager::addParts() {
    if (data->dio->id == BuildingTypeInfo::CITY_CENTER) {
        archer_ = std::make_unique<ArcherFigure>(*mainSpriteHolder, ArcherFigure::ON_HEADQUARTERS);
    } else if (TurretAnimation* turret = owner()->get<TurretAnimation>()) {
        turret->addTurret();
    } else {
        // A long bow tower gets both, its heads and then the archer.
        addHeads();
        if (data->info->towerType->id == TowerTypeInfo::LONG_BOW)
            archer_ = std::make_unique<ArcherFigure>(*mainSpriteHolder, ArcherFigure::ON_TOWER);
    }
}

// All layers of a head stand where the first one does.
void DefenceViewManager::addHeads() {
    const TowerTypeDIO& tower = *data->info->towerType;
    if (!tower.towerTypeVisualTypeDIO) return;
    const auto& heads = tower.towerTypeVisualTypeDIO->towerTypeAssetVector;
    for (const TowerTypeAssetTypeDIO& head : heads) {
        auto sprite = addToBody(head.rootName, Point3(heads.front().offsetPoint, head.zOrder));
        // Compares addresses to find the second layer, so the loop must go by reference. With
        // copies no head would ever match.
        const bool floats = tower.id == TowerTypeInfo::VIPER && &head == heads.data() + 1;
        if (!floats) continue;
        crystal_ = sprite;
        auto& bob = sprite->add<CosVerticalAnimation>();
        bob.levitationInterval = 25;
        bob.increaseFactor = 0.08;
        bob.init();
        bob.initialY -= 30;
        // A random start keeps several crystals from moving in step.
        bob.factor = randomLooks().next();
    }
}

void DefenceViewManager::partsGone() {
    archer_ = nullptr;
    crystal_ = nullptr;
    // Only the turret goes. The component stays, so that addParts() finds it again.
    if (TurretAnimation* turret = owner()->get<TurretAnimation>()) turret->removeTurret();
}

void DefenceViewManager::destroyedState() {
    BuildingViewManager::destroyedState();
    owner()->remove<TurretAnimation>();
}
