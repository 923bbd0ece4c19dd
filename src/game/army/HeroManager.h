#pragma once

#include "net/ServerMessages.h"
#include "state/HeroQueries.h"

// What one can ask about the player's heroes, and what the player may wish for them.
class HeroManager : public HeroQueries {
public:
    using HeroQueries::HeroQueries;

    void activateHero(int heroId);
    void unlockHero(int heroId, bool isHiring);
    // What the active hero takes into battle in one of the slots. It leaves the slot that it was in before.
    void changeSlot(int index, wire::HeroSlotType type, int id);

private:
    Needs<ServerMessages> server{this};
};
