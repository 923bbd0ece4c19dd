#include "game/army/HeroSetupView.h"

#include <algorithm>

#include "base/i18n.h"
#include "game/army/SelectAbilityWindow.h"
#include "state/InterfaceEvents.h"
#include "state/StateEvents.h"
#include "ui/UIComponentFactory.h"

namespace {
constexpr std::size_t places = 3;
constexpr double slotHeight = 110;
}  // namespace

HeroSetupView::HeroSetupView(const Look& look) : look_(look), turnsUp_(look.turnsUp) {
    makeSlots(usualSkills);
}

void HeroSetupView::makeSlots(std::size_t skills) {
    removeChildren(true);
    slots_.clear();
    const double step = look_.slotWidth + look_.gap;
    const auto widthOf = [&](std::size_t slots) {
        return static_cast<double>(slots) * step - look_.gap + look_.between;
    };
    const double share = widthOf(usualSkills + places) / widthOf(skills + places);
    const double y = (1 / share - 1) * slotHeight / 2;
    setScale(share);

    double x = 0;
    for (std::size_t i = 0; i < skills + places; ++i, x += step) {
        if (i == skills && look_.between > 0) {
            constexpr double height = 84, width = 4;
            UIComponentFactory::createAndAddSeparator(*this, height, width)
                ->setPosition(x - look_.gap + (look_.gap + look_.between - width) / 2, y + 13);
            x += look_.between;
        }
        const auto slot = add<HallOfHeroesAbilitySlotViewContainer>(look_.slotWidth);
        slot->setName("slot" + std::to_string(i));
        slot->setPosition(x, y);
        slot->tapped.add([this, shown = slot.get()] {
            slotTapped.dispatch(shown->activeSlotView()->abilityData(), *shown);
        });
        slots_.push_back(slot);
    }
}

// What is lacking stays empty.
void HeroSetupView::update(const std::vector<AbilitySlot>& setup, bool onlyWhatIsNew) {
    const auto known = std::ranges::count(setup, AbilitySlot::Kind::heroAbility, &AbilitySlot::kind);
    const std::size_t skills = std::max(usualSkills, static_cast<std::size_t>(known));
    if (slots_.size() != skills + places) {
        turnsUp_ |= slots_.front()->activeSlotView() != nullptr;  // another hero's have stood here
        makeSlots(skills);
    }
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
    const std::size_t owned = city->home.troops.size() + city->home.spells.size();
    if (!slot.isFilled() && owned < places)
        return dispatch(UINotificationEvent::SHOW_WARNING, {i18n("ui.common.warning.notenoughabilities")});
    bus->dispatch(WindowEvent::SHOW,
                  {std::make_shared<SelectAbilityWindowParams>(slot.index, slot.id), true});
}
