/*
 * Assembles a scene: the constructor adds the root's components and one child per layer, and
 * init() later starts the clock, then the components, then the layers. The order of adding is the
 * order of binding and switching on, which puts the validator ahead of the layers' culling and
 * sorting.
 */
#include "moraki/GameRoot.h"

#include <cassert>

#include "moraki/AnimationEffects.h"
#include "moraki/BaseInteract.h"
#include "moraki/BaseRender.h"
#include "moraki/FpsSync.h"
#include "moraki/FrameSetup.h"
#include "moraki/PathFinder.h"
#include "moraki/Projection.h"
#include "moraki/ScreenPan.h"
#include "moraki/TaskQueue.h"
#include "moraki/TimeOut.h"
#include "moraki/Viewport.h"
#include "moraki/ZoomAndPan.h"

GameRoot& GameRoot::of(const Entity& entity) {
    assert(dynamic_cast<GameRoot*>(entity.root()) && "it has left the scene, or was never there");
    return static_cast<GameRoot&>(*entity.root());
}

// The base is initialised before the members, so the clock is read before `given` is moved from.
GameRoot::GameRoot(SceneOptions given) : Root(given.clock), options(std::move(given)) {
    validator = &add<Validator>();
    render = &add(options.makeRender ? options.makeRender() : std::make_shared<BaseRender>());
    viewport = &add<Viewport>(options.screenPx, options.canvas);
    autoScreenPanning = &add<AutoScreenPan>();
    velocityScreenPanning = &add<VelocityScreenPan>();
    zoomPan = &add<ZoomAndPan>();
    projectionCalculator = &add<IsoProjection>();
    userInteract = &add<BaseInteract>();
    gradientFilterAnimation = &add<GradientFilterAnimation>();
    popAnimation = &add<TransformAnimation>();
    if (options.makeParticleManager) add(options.makeParticleManager(), "ParticleManager");
    elasticViewport = &add<ElasticViewport>();
    taskManager = &add<TaskRunner>();
    taskQueue = std::make_shared<TaskQueue>();
    timeOut = &add<TimeOut>();

    for (const bool isSorted : options.sortedLayers) {
        // The tree owns the layer; `layers` holds plain pointers, at the same index as in
        // sortedLayers.
        Layer& layer = *create<Layer>();
        layer.add<ViewingFrustumCull>();
        layer.add<ZSort>(isSorted);
        layers.push_back(&layer);
    }
}

GameRoot::~GameRoot() {
    // Components and layers must end while this object's members still exist, which is too late in
    // a base destructor.
    if (!isDestroyed()) Entity::destroy();
}

void GameRoot::init() {
    // The clock is reset first, so that components find its starting values in config().
    sync().init();
    Root::init();
}

void GameRoot::destroy() {
    Root::destroy();
    layers.clear();
}

void GameRoot::resize(const Size& screenPx, double oneDp, double contentScaleFactor) {
    // Taken before options.oneDp is overwritten: going from 2 to 3 gives a growth of 1.5.
    const double growth = oneDp / options.oneDp;
    options.screenPx = screenPx;
    options.oneDp = oneDp;
    options.contentScaleFactor = contentScaleFactor;
    viewport->resize(screenPx, growth);
}

const AtlasReference* GameRoot::atlasReference(const std::string& assetId) const {
    return options.atlasReference ? options.atlasReference(assetId) : nullptr;
}
