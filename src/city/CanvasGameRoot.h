#pragma once

#include <exception>
#include <functional>
#include <memory>
#include <string>

#include "base/Geometry.h"
#include "base/Signal.h"
#include "city/TutorialLimits.h"
#include "context/Context.h"
#include "moraki/GameRoot.h"

class BaseBattleManager;
class BattleParts;
class CityComponent;
class DomainInfo;
class Earthquake;
class FieldManager;
class MorakiNotifier;
class ParticleEmitterSystem;
class SoundPlayer;
class Terrain;
class Trails;
class VarnCanvasInteraction;
struct CityInfo;
struct UserInfo;

// Whose city the scene shows, and what for.
enum class CanvasMode {
    NORMAL = 0,  // the player's own city
    BUILD = 1,   // the same while a new building is being placed
    REPLAY = 3,  // a recorded battle
    VISIT = 10,  // somebody else's city, under attack
};

// Where the interface has its counters, as fractions of the screen. Rewards fly there.
struct ScreenLayout {
    Point xpBarPoint;              // the centre of the experience bar
    Point resourceBarPoint;        // the top left of the gold bar
    Point starViewContainerPoint;  // the centre of the star counter
};

// The game's one scene, from a login to the next. It has what all cities and battles share; the city comes
// and goes through CoreManager.
class CanvasGameRoot : public GameRoot, public ContextMember {
public:
    enum LayerId { LAYER_BACKGROUND, LAYER_FLOOR, LAYER_TILE, LAYER_MAIN, LAYER_AIR, LAYER_SHOW };

    CanvasGameRoot(Context& run, SceneOptions machine);

    void init() override;
    void destroy() override;
    void onError(std::exception_ptr error, const std::string& text) override;

    CanvasMode canvasMode = CanvasMode::NORMAL;
    ScreenLayout& screenLayout;

    // The city on the screen; none before the first.
    std::shared_ptr<Entity> city;
    CityComponent* cityComponent() const;
    FieldManager* fieldManager() const;
    // After so many milliseconds, if that city is still there.
    void laterInThisCity(double milliseconds, std::function<void()> job);
    // What the player's fingers do there.
    VarnCanvasInteraction& interaction() const;
    // The fight, if there is one.
    BaseBattleManager* battleManager() const;

    Terrain* terrain = nullptr;
    SoundPlayer* soundManager = nullptr;
    Earthquake* earthquake = nullptr;
    ParticleEmitterSystem* emitter = nullptr;
    Trails* trails = nullptr;

    Needs<MorakiNotifier> notifier{this};
    Needs<BattleParts> battleParts{this};
    Needs<TutorialLimits> tutorialLimits{this};
    Needs<DomainInfo> domainInfo{this};
    Needs<CityInfo> cityInfo{this};
    Needs<UserInfo> userInfo{this};
};

// Has the present scene. Whoever starts the game says in `machine` what the scene shall work with, and calls
// its update() in each frame.
class GameRootHolder : public Service {
public:
    using Service::Service;
    void start() override;

    SceneOptions machine;
    ScreenLayout screenLayout;

    // A new scene, in place of an older one.
    void init();
    void destroy();
    CanvasGameRoot* gameRoot() const { return gameRoot_.get(); }  // none before the first login

    // An error in the scene, which goes on.
    Signal<std::exception_ptr> sceneFailed;

private:
    std::shared_ptr<CanvasGameRoot> gameRoot_;
};
