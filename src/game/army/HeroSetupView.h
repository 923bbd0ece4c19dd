#pragma once

#include <memory>
#include <vector>

#include "game/army/HeroManager.h"
#include "game/windows/AbilitySlotView.h"

// What the active hero can do, and what goes along into battle: two skills, or three, and three places to
// fill. A slot turns over to what is new in it. The room is that of five slots; six are smaller.
class HeroSetupView : public MPSprite {
public:
    struct Look {
        double slotWidth, gap;
        double between = 0;    // skills and places, on either side of a line
        bool turnsUp = false;  // at first all are empty
    };
    explicit HeroSetupView(const Look& look);

    void update(const std::vector<AbilitySlot>& setup, bool onlyWhatIsNew);
    Signal<const AbilitySlot&, const velum::DisplayObject&> slotTapped;  // and where it is shown

private:
    void makeSlots(std::size_t skills);

    const Look look_;
    std::vector<std::shared_ptr<HallOfHeroesAbilitySlotViewContainer>> slots_;
    bool turnsUp_;
};

// Shows the present setup, and lets the player choose for a place. Skills are the window's affair.
class HeroSetupViewMediator : public Mediator<HeroSetupView> {
public:
    using Mediator::Mediator;
    void start() override;

private:
    void show(bool onlyWhatIsNew);
    void choose(const AbilitySlot& slot);

    Needs<HeroManager> heroes{this};
    Needs<CityInfo> city{this};
    Needs<DomainInfo> domain{this};
};
