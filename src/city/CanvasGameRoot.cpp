#include "city/CanvasGameRoot.h"

#include <cassert>
#include <utility>

#include "city/BattleParts.h"
#include "city/CityCanvasInteraction.h"
#include "city/CityComponent.h"
#include "city/Earthquake.h"
#include "city/FieldManager.h"
#include "city/MorakiNotifier.h"
#include "city/SoundPlayer.h"
#include "city/Terrain.h"
#include "city/Trails.h"
#include "data/DomainInfo.h"
#include "moraki/ParticleEmitter.h"
#include "moraki/ScreenPan.h"
#include "moraki/TimeOut.h"

CanvasGameRoot& sceneOf(const Entity& entity) {
    assert(dynamic_cast<CanvasGameRoot*>(entity.root()) && "it has left the scene, or was never there");
    return static_cast<CanvasGameRoot&>(*entity.root());
}

CanvasGameRoot::CanvasGameRoot(Context& run, SceneOptions machine)
    : GameRoot(std::move(machine)), ContextMember(run), screenLayout(run.get<GameRootHolder>().screenLayout) {
    add<CityCanvasInteraction>();
}

void CanvasGameRoot::init() {
    GameRoot::init();
    terrain = &install<Terrain>(LAYER_BACKGROUND, domainInfo->terrainVisualDIO());
    soundManager = &install<SoundPlayer>(context().get<CanvasSound>());
    earthquake = &install<Earthquake>();
    emitter = &install<ParticleEmitterSystem>();
    trails = &install<Trails>();
    battleParts->furnish(*this);
}

void CanvasGameRoot::destroy() {
    // The battle first: it still needs all the others.
    if (BaseBattleManager* battle = battleManager()) remove(*battle);
    GameRoot::destroy();
}

void CanvasGameRoot::onError(std::exception_ptr error, const std::string& text) {
    GameRoot::onError(error, text);
    context().get<GameRootHolder>().sceneFailed.dispatch(error);
}

CityComponent* CanvasGameRoot::cityComponent() const {
    return city ? city->get<CityComponent>() : nullptr;
}
FieldManager* CanvasGameRoot::fieldManager() const {
    return city ? city->get<FieldManager>() : nullptr;
}
void CanvasGameRoot::laterInThisCity(double milliseconds, std::function<void()> job) {
    timeOut->addJobToTime(milliseconds, [this, here = std::weak_ptr(city), job = std::move(job)] {
        if (city && here.lock() == city) job();
    });
}
VarnCanvasInteraction& CanvasGameRoot::interaction() const {
    return *get<VarnCanvasInteraction>();
}
BaseBattleManager* CanvasGameRoot::battleManager() const {
    return get<BaseBattleManager>();
}

// --- GameRootHolder

void GameRootHolder::start() {
    context().ending.add([this] { destroy(); });
}

void GameRootHolder::init() {
    destroy();
    SceneOptions options = machine;
    context().get<BattleParts>().prepare(options);
    gameRoot_ = std::make_shared<CanvasGameRoot>(context(), std::move(options));
    gameRoot_->init();
}

void GameRootHolder::destroy() {
    if (const auto old = std::exchange(gameRoot_, nullptr)) old->destroy();
}
