#pragma once

#include <gtest/gtest.h>

#include "base/Clock.h"
#include "context/Context.h"
#include "context/EventBus.h"
#include "data/GameContent.h"
#include "state/CityInfo.h"
#include "state/GlobalInfo.h"
#include "state/UserInfo.h"

// The player's own city in a context of its own, without scene, screen and server.
class OwnCity : public testing::Test {
protected:
    OwnCity() {
        useClock(&clock);
        get<DomainInfo>().init(gameContent());
        get<GlobalInfo>().gameMode = GameModeType::NORMAL;
        add(1, BuildingTypeInfo::CITY_CENTER, 2);
        add(2, BuildingTypeInfo::RESOURCE_PRODUCER, 1).unharvestedResource = 0;
        add(3, BuildingTypeInfo::TOWER, 2);
    }
    ~OwnCity() override { useClock(nullptr); }

    BuildingInfo& add(int instanceId, int typeId, int level) {
        auto building = std::make_shared<BuildingInfo>();
        building->instanceId = instanceId;
        building->buildingTypeId = typeId;
        building->level = level;
        get<CityInfo>().basic.buildings.push_back(building);
        return *building;
    }

    template <class T>
    T& get() {
        return context.get<T>();
    }
    BuildingInfo& at(int instanceId) {
        return *get<CityInfo>().basic.getBuildingInfoByInstanceId(instanceId);
    }

    DrivenClock clock;
    Context context;
};
