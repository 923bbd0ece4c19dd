#include "game/army/HeroManager.h"

#include "state/StateEvents.h"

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

// It shows at once; the server has its say later.
void HeroManager::changeSlot(int index, wire::HeroSlotType type, int id) {
    wire::HeroSlot chosen;
    chosen.index = index;
    chosen.slotType = type;
    chosen.id = id;
    if (city->home.activeHero)
        for (wire::HeroSlot& slot : city->home.activeHero->slotsOfHero) {
            if (slot.slotType == type && slot.id == id) {
                slot.slotType = wire::HeroSlotType::EMPTY;
                slot.id = 0;
            }
            if (slot.index == index) slot = chosen;
        }
    context().get<EventBus>().dispatch(ModelUpdateEvent::ACTIVE_HERO_INFO_UPDATED);

    wire::ChangeHeroSlotMessage message;
    message.changedSlot = chosen;
    server->send(message);
}
