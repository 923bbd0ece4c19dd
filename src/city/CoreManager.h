#pragma once

#include <functional>
#include <optional>

#include "base/Geometry.h"
#include "city/CanvasGameRoot.h"
#include "context/Context.h"
#include "moraki/Viewport.h"
#include "state/CityInfo.h"
#include "state/RecordedBattle.h"

class CityCanvasInteraction;
class GameSprite;
class SpellFactoryViewManager;

// The one door to the scene for the rest of the program. What happens there comes back as the events of
// CityEvents.h.
//
// It may be called at any time: without a scene, without a city or without the building that is named it does
// nothing. Levels, places and amounts may be any numbers that a server could send.
class CoreManager : public Service {
public:
    using Service::Service;

    // --- The city on the screen. CityInfo::basic must hold the new one already. After createCity() come its
    // buildings, and for an attack setDeployTargetId().
    void createCity(CanvasMode mode = CanvasMode::NORMAL);  // NORMAL, VISIT or REPLAY
    void addBuildings(const SharedList<BuildingInfo>& buildings);
    void addBuilding(const std::shared_ptr<BuildingInfo>& building);
    void removeBuilding(int instanceId);
    // Shows a building that has another level. A tower of another class is removed and added again.
    void updateBuilding(int instanceId);
    // The server has answered a move, yes or no: the building goes where its record says.
    void moveBuilding(int instanceId);

    GameSprite* getBuilding(int instanceId) const;
    GameSprite* getBuildingByTypeId(int buildingTypeId) const;
    // On the canvas: the building's own point, and where the lower middle of what hangs over it goes.
    std::optional<Point> buildingPoint(int instanceId) const;
    std::optional<Point> overlayPoint(int instanceId) const;

    // --- Selection in the player's own city.
    void selectBuilding(int instanceId, bool byTap = false);
    void unselectBuilding();
    GameSprite* getSelectedBuilding() const;
    bool hasSelectedBuilding() const { return getSelectedBuilding() != nullptr; }

    // --- Placing a new building.
    void startBuildMode(int buildingTypeId);
    void exitBuildMode();
    // The two buttons beside it. Confirming asks for the construction and stays in build mode.
    void confirmCanvasOperation();
    void cancelCanvasOperation();  // or unselects, outside of build mode
    // The ground is free, but others stand too close.
    bool lacksOnlyAGap() const;
    // A building is looking for its place, be it a new one or one that moves.
    bool isPlacing() const;

    // --- What has changed in the player's state.
    void updateAllBuildingUpgradeRelatedViews();  // jobs, gold or levels: scaffolds and upgrade signs
    void updateBuildingUpgradeRelatedViews(int instanceId);
    void updateWarehouses();  // gold
    void updateSpellFactory();
    // The spell's disk rises over the factory, or sinks back. Its job has come or gone before.
    void spellUpgradeStarted() { showSpellUpgrade(); }
    void spellUpgradeFinished() { showSpellUpgrade(); }
    void changeWanderingHero();  // another hero is active
    void supplyComplete();       // the citizens may stop carrying

    // --- Rewards.
    void harvestResources(int instanceId);  // before the mine's record changes
    void harvestExperience(int instanceId, int amount);
    void gainResource(int amount);  // crystals from the star counter
    void buildingRelatedJobFinished(int instanceId, bool xpGain);
    void upgradeJobScheduled();  // only a sound
    void toggleSound(bool sfxEnabled);

    // --- Camera.
    void zoomToCityCenter();
    void zoomToCityCenterForTutorial(double x, double y, double scaleMultiplier);
    void zoomOutMax();
    // What lies over the scene and moves with it: see Viewport::setOverlay().
    void setOverlay(Viewport::PlaceOverlay place);
    // Where rewards fly.
    ScreenLayout& screenLayout() const { return holder->screenLayout; }

    // --- Battles. Without one, none of these does anything.
    void setDeployTargetId(int deployId);  // whom the next taps send; 0: nobody
    void startBattle();                    // the time before it is over
    void endBattle(int afterSeconds = 0);  // with the result of this moment
    // A recorded one: give the record after createCity(), then start.
    void setReplayDetails(RecordedBattle record);
    void startReplay() { startBattle(); }
    void stopReplay();

private:
    CanvasGameRoot* scene() const { return holder->gameRoot(); }  // none before the first login
    CityComponent* city() const;                                  // none before the first city
    BaseBattleManager* battle() const;
    CityCanvasInteraction* selection() const;  // none in a battle
    bool isBuilding() const;
    void changeGround(const std::function<void()>& change);
    SpellFactoryViewManager* spellFactory() const;
    void layOutCity(CanvasGameRoot& scene, bool isHome);
    void showSpellUpgrade();

    Needs<GameRootHolder> holder{this};
    Needs<CityInfo> cityInfo{this};
    Needs<UserInfo> userInfo{this};
    Needs<DomainInfo> domainInfo{this};
    Needs<MorakiNotifier> notifier{this};
    Needs<TutorialLimits> tutorial{this};
};
