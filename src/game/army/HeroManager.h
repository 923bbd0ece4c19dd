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
    // As the player wishes them: changes show at once, stay once the server has accepted them, and else go.
    std::vector<wire::HeroSlot> slotsOfActiveHero() const;
    // The server answers the wishes in their order.
    void changeOfSlotAnswered(bool isAccepted);

private:
    std::vector<wire::HeroSlot> wishes_;  // not yet answered, the oldest first
    Needs<ServerMessages> server{this};
    Needs<EventBus> bus{this};
};
