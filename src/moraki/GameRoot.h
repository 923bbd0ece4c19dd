#pragma once

#include <functional>
#include <string>
#include <vector>

#include "base/AtlasReference.h"
#include "base/Geometry.h"
#include "base/PseudoRandomNumberGenerator.h"
#include "moraki/Layer.h"
#include "moraki/Root.h"

class AutoScreenPan;
class BaseInteract;
class BaseRender;
class ElasticViewport;
class GradientFilterAnimation;
class IsoProjection;
class TaskQueue;
class TaskRunner;
class TimeOut;
class TransformAnimation;
class Validator;
class VelocityScreenPan;
class Viewport;
class ZoomAndPan;
struct PathGrid;

// What a scene is told about the machine, and what others put into it. A scene without renderer, pictures and
// fingers runs all the same, and gives the same results.
struct SceneOptions {
    Size screenPx{1136, 640};
    double dpi = 326;
    double oneDp = 1;               // px of a unit of the interface's design
    double contentScaleFactor = 1;  // px of a unit of the interface's stage
    Rect canvas{-2800, -1800, 5600, 4200};
    Clock* clock = nullptr;  // in place of the process's: several battles may go on at once, each in its time
    // Layer by layer, from the back: whether its sprites are sorted by depth in each frame.
    std::vector<bool> sortedLayers = {false, false, false, true, true, true};

    // The picture of that name, or none.
    std::function<const AtlasReference*(const std::string& assetId)> atlasReference = {};
    std::function<std::shared_ptr<BaseRender>()> makeRender = {};
    // The battle's mover of projectiles. It has its place among the root's behaviours, under the name of
    // "ParticleManager".
    std::function<std::shared_ptr<Behavior>()> makeParticleManager = {};
};

// The top of a scene with its camera, layers and services. The order in which the constructor adds them is
// the order in which they work.
class GameRoot : public Root {
public:
    explicit GameRoot(SceneOptions options = {});
    ~GameRoot() override;

    // The scene in which an entity stands.
    static GameRoot& of(const Entity& entity);

    void init() override;
    void destroy() override;

    // The player has changed the window: the camera goes on showing the same place, as near as before.
    void resize(const Size& screenPx, double oneDp, double contentScaleFactor);

    SceneOptions options;  // after the start only resize() changes them
    std::vector<Layer*> layers;

    const AtlasReference* atlasReference(const std::string& assetId) const;

    // The root's components:
    Validator* validator = nullptr;
    BaseRender* render = nullptr;
    Viewport* viewport = nullptr;
    AutoScreenPan* autoScreenPanning = nullptr;
    VelocityScreenPan* velocityScreenPanning = nullptr;
    ZoomAndPan* zoomPan = nullptr;
    const IsoProjection* projectionCalculator = nullptr;  // between the world and the canvas
    BaseInteract* userInteract = nullptr;
    GradientFilterAnimation* gradientFilterAnimation = nullptr;
    TransformAnimation* popAnimation = nullptr;
    ElasticViewport* elasticViewport = nullptr;
    TaskRunner* taskManager = nullptr;
    TimeOut* timeOut = nullptr;

    // Path searches go here. A new queue takes effect with the next taskManager->init().
    std::shared_ptr<TaskQueue> taskQueue;
    // Where units walk; the city lays it out.
    std::shared_ptr<const PathGrid> pathGrid;
    PseudoRandomNumberGenerator pseudoRandomGenerator;
};
