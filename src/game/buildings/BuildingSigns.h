#pragma once

#include "context/Context.h"
#include "state/CityInfo.h"
#include "state/StateEvents.h"
#include "state/UserInfo.h"

// What hangs over the buildings of the home city: running works, full mines, things that could be improved. Whoever
// changes something that a sign speaks of calls update(); the rest is looked at now and then.
class BuildingSigns : public Service {
public:
    using Service::Service;
    void start() override;

    void update(int instanceId);
    void updateFirstOf(int buildingTypeId);
    void updateAll();
    // Mines that show their gold: there may be room for it now, or no more.
    void updateMines();

private:
    void lookAround();
    BuildingOverlayStateType stateOf(const BuildingInfo& building, double sinceLastLook) const;
    bool hasStatJob(int ownerType) const;
    // Whether some stat of that kind of owner could be raised.
    bool canImprove(int ownerType, int buildingLevel) const;
    bool isFull() const;
    void announce(BuildingInfo& building, BuildingOverlayStateType state);

    Connections connections_;
    Needs<CityInfo> city{this};
    Needs<UserInfo> user{this};
};
