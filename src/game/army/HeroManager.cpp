#include "game/army/HeroManager.h"

#include "state/StateEvents.h"
#include "wire/ArmyMessages.h"

void HeroManager::activateHero(int heroId) {
    wire::ActivateHeroMessage message;
    message.heroId = heroId;
    server->send(message);
}
void HeroManager::unlockHero(int heroId, bool isHiring) {
    wire::UnlockHeroMessage message;
    message.heroId = heroId;
    message.isHiring = isHiring;
    server->send(message);
}

void HeroManager::changeSlot(int index, wire::HeroSlotType type, int id) {
    const wire::HeroSlot wish{index, type, id, {}};
    wishes_.push_back(wish);
    bus->dispatch(ModelUpdateEvent::ACTIVE_HERO_INFO_UPDATED);
    wire::ChangeHeroSlotMessage message;
    message.changedSlot = wish;
    server->send(message);
}

namespace {

void grant(const wire::HeroSlot& wish, std::vector<wire::HeroSlot>& slots) {
    for (wire::HeroSlot& slot : slots) {
        if (*slot.index == *wish.index)
            slot = wish;
        else if (*slot.slotType == *wish.slotType && *slot.id == *wish.id)
            slot = {*slot.index, wire::HeroSlotType::EMPTY, 0, {}};
    }
}

}  // namespace

std::vector<wire::HeroSlot> HeroManager::slotsOfActiveHero() const {
    if (!city->home.activeHero) return {};
    std::vector<wire::HeroSlot> slots = city->home.activeHero->slotsOfHero;
    for (const wire::HeroSlot& wish : wishes_) grant(wish, slots);
    return slots;
}

void HeroManager::changeOfSlotAnswered(bool isAccepted) {
    if (wishes_.empty()) return;
    if (isAccepted && city->home.activeHero) grant(wishes_.front(), city->home.activeHero->slotsOfHero);
    wishes_.erase(wishes_.begin());
}
