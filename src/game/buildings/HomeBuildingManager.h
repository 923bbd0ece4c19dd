#pragma once

#include <optional>
#include <vector>

#include "context/Context.h"
#include "data/DomainInfo.h"
#include "net/ServerMessages.h"
#include "state/BattleRecords.h"
#include "state/CityInfo.h"
#include "state/UserInfo.h"

// How a job is paid for when gold is short or the builder is busy.
struct Payment {
    bool topOffResources = false;   // gems for the gold that is missing
    bool finishOngoingJob = false;  // gems for the job that has to end first
};

// What the player can know of the buildings of the home city, and may ask the server to do with them.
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

    // --- Prices. Nothing if there is no next level.
    std::optional<int> upgradeCost(int instanceId) const;
    std::optional<int> constructionCost(int typeId) const;
    int missingGold(int cost) const;  // 0 if there is enough
    // In gems, for what stands in the way of a job.
    int priceOf(int cost, const Payment& payment) const;

    // --- What the next level of a building brings.
    std::vector<UnlockedItem> getUnlockedItems(int typeId, int instanceId) const;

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

    Needs<CityInfo> city{this};
    Needs<UserInfo> user{this};
    Needs<DomainInfo> domain{this};
    Needs<ServerMessages> server{this};
};
