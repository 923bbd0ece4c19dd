#include "game/session/GameTickTimer.h"

#include <algorithm>

#include "base/Clock.h"
#include "data/DomainInfo.h"
#include "state/CityInfo.h"
#include "state/GlobalInfo.h"
#include "state/StateEvents.h"
#include "state/UserInfo.h"

GameTickTimer::GameTickTimer(Context& context) : Service(context) {
    timer_.tick.add([this] { tick(); });
}

void GameTickTimer::restart(double timeDifferenceFromServer) {
    timeDifference_ = timeDifferenceFromServer;
    timer_.reset();
    timer_.start();
}

// The state first: whoever hears the tick shows it.
void GameTickTimer::tick() {
    GlobalInfo& global = context().get<GlobalInfo>();
    const double now = theClock().wallTime();
    // The player may have set the watch back.
    const double passed = std::max(0.0, now - global.lastGameTickUpdateTime);
    global.lastGameTickUpdateTime = now;
    if (global.gameMode == GameModeType::NORMAL) {
        digGold(passed);
        double& rest = context().get<UserInfo>().remainingDurationToRest;
        rest = std::max(0.0, rest - passed);
    }
    bus->dispatch(GameTickEvent::TICK, {timeDifference_});
}

void GameTickTimer::digGold(double milliseconds) {
    const BuildingTypeDIO* mine = context().get<DomainInfo>().getBuilding(BuildingTypeInfo::RESOURCE_PRODUCER);
    if (!mine) return;
    using enum BuildingSpecificInfoType;
    const PerLevel& perHour = mine->buildingSpecificInfo[PRODUCTION_AMOUNTS_PER_HOUR_PER_LEVEL];
    const PerLevel& room = mine->buildingSpecificInfo[PRODUCER_STORAGE_CAPACITIES_PER_LEVEL];
    for (const auto& building : context().get<CityInfo>().basic.buildings) {
        if (!building->unharvestedResource || building->level < 1) continue;
        double& stock = *building->unharvestedResource;
        if (stock < room[building->level])
            stock = std::min(room[building->level], stock + perHour[building->level] * milliseconds / 3'600'000);
    }
}
