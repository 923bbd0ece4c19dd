#pragma once

#include <cstddef>
#include <optional>
#include <vector>

#include "data/UnitTypeDIO.h"
#include "state/CityInfo.h"
#include "ui/MPButton.h"
#include "ui/TextFields.h"

class DomainInfo;

// What a slot shows: a skill of the hero, or what the player has chosen to go along.
struct AbilitySlot {
    enum class Kind { spell = 0, troop = 1, heroAbility = 3 };
    static constexpr int nothing = 0, locked = -1;  // the hero is not old enough for it

    Kind kind = Kind::troop;
    int id = nothing;
    double cost = 0;  // energy; none if it works by itself
    std::string portraitVisual = {};
    std::optional<AbilityUsageType> usageType = {};  // troops have none
    int index = -1;                                  // of what goes along: its place in HeroInfo::slotsOfHero

    bool isFilled() const { return id > 0; }
    bool operator==(const AbilitySlot&) const = default;

    static AbilitySlot of(const HeroAbilityTypeDIO& ability);
    static AbilitySlot of(const SpellTypeDIO& spell);
    static AbilitySlot of(const TroopTypeDIO& troop);
};

// So many skills a hero has at least, and as many find room at full size. Some learn a third.
inline constexpr std::size_t usualSkills = 2;
// The skills of a hero, then the places for what goes along.
std::vector<AbilitySlot> battleSetupOf(const DomainInfo& domain, const HeroInfo& hero);

// The one face of such a slot, in windows and in battle: a portrait, and what it costs to use.
class BaseAbilitySlotView : public MPSprite {
public:
    static constexpr double usualWidth = 112;
    explicit BaseAbilitySlotView(double width = usualWidth, bool isToggle = true);

    const AbilitySlot& abilityData() const { return slot_; }
    virtual void updateWithAbility(const AbilitySlot& slot);

    AbilitySlotButton& button() const { return *button_; }
    // A slot that is off is grey, and can still be tapped.
    virtual void setButtonEnabled(bool enabled);
    void animateButton();  // a short flash

    // A shadow that goes away in the course of some seconds, clockwise; `full` is when it was whole.
    void startCooldown(double remainingSeconds, double fullSeconds);
    void endCooldown();
    bool isCoolingDown() const { return shadow_->isVisible(); }

protected:
    void drawLayout() override;

private:
    double piePercentage() const { return pie_; }
    void setPiePercentage(double part);  // that is over

    AbilitySlot slot_;
    std::shared_ptr<AbilitySlotButton> button_;
    std::shared_ptr<velum::Container> badge_, shadow_;
    std::shared_ptr<velum::DisplayObject> plate_, bolt_;
    std::shared_ptr<AutoSizingTextField> cost_;
    double pie_ = 0;
};

// In windows an empty one shows a plus sign, and a tap selects nothing.
class HallOfHeroesAbilitySlotView : public BaseAbilitySlotView {
public:
    explicit HallOfHeroesAbilitySlotView(double width = usualWidth) : BaseAbilitySlotView(width, false) {}
    void updateWithAbility(const AbilitySlot& slot) override;
};

// Turns half a turn, like a card, to whatever it is given next. `tapped` tells of taps on either side.
class HallOfHeroesAbilitySlotViewContainer : public MPSprite {
public:
    explicit HallOfHeroesAbilitySlotViewContainer(double width = BaseAbilitySlotView::usualWidth)
        : width_(width) {}

    // The first content stands there at once, or turns up from an empty face. It does not look whether
    // anything has changed: compare before.
    void update(const AbilitySlot& slot, bool startWithAnimation = false);
    // What was given last; none before that.
    HallOfHeroesAbilitySlotView* activeSlotView() const { return back_ ? back_.get() : front_.get(); }

    double width() const override { return width_; }

private:
    using Face = std::shared_ptr<HallOfHeroesAbilitySlotView>;
    Face makeFace(const AbilitySlot& slot);
    void endTurn();
    double progress() const { return progress_; }
    void setProgress(double ofTurn);

    double width_, progress_ = 0;
    Face front_, back_;  // the second one only while it turns
};
