#pragma once

#include <optional>
#include <vector>

#include "context/Context.h"
#include "data/DomainInfo.h"
#include "game/PaidCommand.h"
#include "game/army/StatManager.h"
#include "net/ServerMessages.h"
#include "state/BattleRecords.h"
#include "state/CityInfo.h"
#include "state/GlobalInfo.h"
#include "state/RulesView.h"
#include "state/StateEvents.h"

struct UserInfo;

// What the player can know of the buildings of the home city and may ask the server to do with them, and what
// hangs over them. CityInfo::basic finds them.
class HomeBuildingManager : public Service {
public:
    using Service::Service;

    // --- Jobs. The city has one builder.
    const BuildingUpgradeJob* getBuildingUpgradeJobByInstanceId(int instanceId) const;
    const TowerChangeJob* getTowerChangeJobByInstanceId(int instanceId) const;
    bool hasIdleWorker() const { return city->home.buildingUpgradeJobs.empty(); }
    // What keeps the builder; null if he is free.
    const JobTime* ongoingJob() const;
    // Of the building itself, the change of a tower's class before its upgrade; null if nothing goes on.
    const JobTime* jobOf(int instanceId) const;

    // --- What a wish still needs, and what it has: for a window line by line, for a sign all together.
    CityRules::Requirements upgradeRequirements(const BuildingInfo& building) const;
    CityRules::Requirements constructionRequirements(const BuildingTypeDIO& type) const;

    // --- Prices. Nothing if there is no next level.
    std::optional<int> upgradeCost(int instanceId) const;
    std::optional<int> constructionCost(int typeId) const;
    int towerChangeCost(int instanceId) const;

    // --- Levels. The next one is the present one at the end of the road, and 1 for a building that does not
    // stand yet.
    int getBuildingNextLevelByInstanceId(int instanceId) const;
    // What the next level of a building brings.
    std::vector<UnlockedItem> getUnlockedItems(int typeId, int instanceId) const;
    std::vector<UnlockedItem> getUnlockedTowerTypes(int workshopLevel) const;
    // Seconds that a hero needs after a battle.
    double getHeroRestDuration() const;
    // How far the hero has rested from the last one, 0 to 1.
    double supplyRatio() const;
    // Counts anew how many buildings stand and may stand, and tells of it.
    void generateBuildingTypeInfos();

    // --- What hangs over the buildings: running works, full mines, things that could be improved. Whoever
    // changes something that a sign speaks of has it looked at; the rest is looked at now and then.
    void updateBuildingOverlayViewState(int instanceId);
    void leaveAlone(int instanceId);            // for one interval: the player has just dealt with its sign
    void updateAllBuildingsOverlayViewState();  // those whose time has come
    // Mines that show their gold: there may be room for it now, or no more.
    void updateResourceProducersOverlayViews();

    // --- Wishes.
    void constructBuilding(int typeId, const wire::ParcelPosition& position, const Payment& payment);
    void upgradeBuilding(int instanceId, const Payment& payment);
    void cancelConstructionJob(int instanceId);
    void finishConstructionJob(int instanceId);
    void moveBuilding(int instanceId, int x, int y);
    void harvestResources(int instanceId);
    void changeTowerClass(int instanceId, int towerClassId, bool topOffResources);
    void cancelTowerChangeJob(int instanceId);
    void finishTowerChangeJob(int instanceId);

private:
    void addBuildingsUnlockedBy(std::vector<UnlockedItem>& items, int typeId, int level) const;
    BuildingOverlayStateType overlayStateOf(const BuildingInfo& building) const;
    BuildingOverlayStateType mineIndicator() const;
    void announce(const BuildingInfo& building, BuildingOverlayStateType state);

    Needs<CityInfo> city{this};
    Needs<UserInfo> user{this};
    Needs<DomainInfo> domain{this};
    Needs<GlobalInfo> global{this};
    Needs<StatManager> stats{this};
    Needs<ServerMessages> server{this};
    Needs<EventBus> bus{this};
};
