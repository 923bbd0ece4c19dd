#pragma once

#include <array>
#include <vector>

#include "game/hud/HudParts.h"
#include "game/windows/AbilitySlotView.h"
#include "game/windows/VictoryMeterStarView.h"
#include "state/AttackInfo.h"
#include "ui/ProgressBars.h"
#include "ui/Slots.h"
#include "ui/layers/RootScreen.h"
#include "velum/controls/ToggleGroup.h"

// What can be sent into battle, or used there.
class BattleUIAbilitySlotView : public BaseAbilitySlotView {
public:
    using BaseAbilitySlotView::BaseAbilitySlotView;
    void updateWithAbility(const AbilitySlot& slot) override;
    // Passive skills and those that work at once are not chosen for the next tap; an empty slot is always
    // off.
    void toggleView(bool enabled);
    bool waitsForATap() const;
    bool chargesByItself() const;
    bool lockToggle = false;  // busy: it stays off, whatever the energy
};

// What lies over a city under attack: whom it belongs to, what can be won, how it stands and what can be
// sent.
class BattleUILayer : public UILayer {
public:
    static constexpr double slotWidth = 111;

    // Before the battle: everything about a new target.
    void updateWithDefenderInfo(const AttackInfo& attack);
    void updateWithHero(const std::string& portrait, int fullLife, const std::vector<AbilitySlot>& slots);
    void updateWithNextTargetInfo(int cost);
    void onBattleStart();

    // Gold that was won is counted into the stores.
    void updateWithResourceInfo(int gold, int gems, int capacity, const AttackInfo& attack, bool isWon);
    void updateWithDurationInfo(double milliseconds);
    void updateVictoryMeter(double destroyedPercentage, int stars);
    void updateWithEnergy(double energy);
    void updateWithHealth(double life, double fullLife);
    // Home before the fight, and in it the question whether to retreat. Lessons show no way out.
    bool goBack() override;
    double takenBelow() const override;
    void notEnoughEnergyAnimate();
    void animateResourcePanel();

    MPButton& endBattleButton() const { return *end_; }
    MPButton& nextTargetButton() const { return *next_; }
    velum::DisplayObject& starViewContainer() const { return *stars_; }
    velum::DisplayObject& resourceBar() const { return *gold_; }
    MPProgressBarWithLabel& energyProgressBar() const { return *energy_; }
    MPProgressBarWithLabel& healthProgressBar() const { return *life_; }
    const std::vector<std::shared_ptr<BattleUIAbilitySlotView>>& abilityViews() const { return slots_; }
    BattleUIAbilitySlotView* slotOf(int id) const;  // none if it was not taken along
    velum::ToggleGroup abilityToggleGroup;
    Signal<BattleUIAbilitySlotView&> slotTapped;

    enum Part : unsigned { opponent = 1, spoils = 2, heroBar = 4, armyBar = 8, victory = 16, wallet = 32 };

protected:
    unsigned partOf(const velum::DisplayObject& child) const override;
    void initLayout() override;
    void drawLayout() override;

private:
    void initProfile();
    void initMeters();
    void placeMeters();
    void placeProfile();
    void placeWallet();
    void placeTrays();
    void fillStar(std::size_t index);
    void swellStars();

    bool preBattle_ = true;
    std::shared_ptr<velum::DisplayObject> badge_, fameIcon_, lootIcon_, lootFameIcon_, goldIcon_;
    std::shared_ptr<MPTextField> level_, id_, name_, fame_, lootCaption_, lootFame_, startsIn_, countdown_;
    std::shared_ptr<ResourceTextField> loot_;
    std::shared_ptr<MainframeProgressBar> victory_;
    std::shared_ptr<MPSprite> stars_;
    std::array<std::shared_ptr<VictoryMeterStarView>, 3> star_;
    int shownStars_ = 0;
    std::array<std::shared_ptr<velum::DisplayObject>, 3> mark_;
    std::shared_ptr<ResourceProgressBar> gold_;
    std::shared_ptr<ResourceBackground> gems_;
    std::shared_ptr<MPButton> end_, next_;
    std::shared_ptr<velum::DisplayObject> heroTray_, armyTray_, energyFrame_, lifeFrame_, bolt_, heart_;
    std::shared_ptr<BattleEnergyProgressBarWithLabel> energy_;
    std::shared_ptr<BattleHealthProgressBarWithLabel> life_;
    std::vector<std::shared_ptr<BattleUIAbilitySlotView>> slots_;
    Connections taps_;
};
