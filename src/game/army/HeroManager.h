#pragma once

#include "context/Context.h"
#include "net/ServerMessages.h"
#include "state/CityInfo.h"

// What the player may wish for heroes. CityInfo::home knows them.
class HeroManager : public Service {
public:
    using Service::Service;

    int getOwnedHeroCount() const;  // hired ones included
    void activateHero(int heroId);
    void unlockHero(int heroId, bool isHiring);
    // What the active hero takes into battle in one of the slots. It leaves the slot that it was in before.
    void changeSlot(int index, wire::HeroSlotType type, int id);

private:
    Needs<CityInfo> city{this};
    Needs<ServerMessages> server{this};
};
