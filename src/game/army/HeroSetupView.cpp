#include "game/army/HeroSetupView.h"

#include "base/i18n.h"
#include "game/army/SelectAbilityWindow.h"
#include "state/InterfaceEvents.h"
#include "state/StateEvents.h"
#include "ui/UIComponentFactory.h"

HeroSetupView::HeroSetupView(const Look& look) : turnsUp_(look.turnsUp) {
    double x = 0;
    for (std::size_t i = 0; i < slots_.size(); ++i) {
        if (i == skills && look.between > 0) {
            constexpr double height = 84, width = 4;
            UIComponentFactory::createAndAddSeparator(*this, height, width)
                ->setPosition(x - look.gap + (look.gap + look.between - width) / 2, 13);
            x += look.between;
        }
        slots_[i] = add<HallOfHeroesAbilitySlotViewContainer>(look.slotWidth);
        slots_[i]->setName("slot" + std::to_string(i));
        slots_[i]->setX(x);
        slots_[i]->tapped.add([this, slot = slots_[i].get()] {
            slotTapped.dispatch(slot->activeSlotView()->abilityData(), *slot);
        });
        x += look.slotWidth + look.gap;
    }
}

// What the hero has beyond the fifth place is left out, and what is lacking stays empty.
void HeroSetupView::update(const std::vector<AbilitySlot>& setup, bool onlyWhatIsNew) {
    for (std::size_t i = 0; i < slots_.size(); ++i) {
        const AbilitySlot slot = i < setup.size() ? setup[i] : AbilitySlot{};
        const auto* shown = slots_[i]->activeSlotView();
        if (!onlyWhatIsNew || !shown || shown->abilityData().id != slot.id) slots_[i]->update(slot, turnsUp_);
    }
    turnsUp_ = false;
}

// --- HeroSetupViewMediator

void HeroSetupViewMediator::start() {
    listen(ModelUpdateEvent::HERO_INFO_UPDATED, [this] { show(false); });
    listen(ModelUpdateEvent::ACTIVE_HERO_INFO_UPDATED, [this] { show(true); });
    listen(view.slotTapped, [this](const AbilitySlot& slot, const auto&) {
        if (slot.kind != AbilitySlot::Kind::heroAbility && slot.index >= 0) choose(slot);
    });
    show(false);
}

void HeroSetupViewMediator::show(bool onlyWhatIsNew) {
    if (!city->home.activeHero) return view.update({}, onlyWhatIsNew);
    HeroInfo hero = *city->home.activeHero;
    hero.slotsOfHero = heroes->slotsOfActiveHero();
    view.update(battleSetupOf(*domain, hero), onlyWhatIsNew);
}

void HeroSetupViewMediator::choose(const AbilitySlot& slot) {
    constexpr std::size_t places = 3;
    const std::size_t owned = city->home.troops.size() + city->home.spells.size();
    if (!slot.isFilled() && owned < places)
        return dispatch(UINotificationEvent::SHOW_WARNING, {i18n("ui.common.warning.notenoughabilities")});
    bus->dispatch(WindowEvent::SHOW,
                  {std::make_shared<SelectAbilityWindowParams>(slot.index, slot.id), true});
}
