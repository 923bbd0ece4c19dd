#include "game/windows/AbilitySlotView.h"

#include <algorithm>
#include <cmath>
#include <numbers>

#include "base/Numbers.h"
#include "base/i18n.h"
#include "data/DomainInfo.h"
#include "data/SpecificInfo.h"
#include "services/AssetRepository.h"
#include "services/UiSounds.h"
#include "ui/ColorFilter.h"
#include "ui/Pie.h"
#include "ui/UIComponentFactory.h"
#include "velum/Velum.h"

using namespace UIComponentFactory;
using velum::theJuggler;

// --- AbilitySlot

namespace {

double energyCost(const AbilitySpecificInfoMap& info, double otherwise) {
    const SpecificInfo* cost = info.find(AbilitySpecificInfoType::ENERGY_COST);
    return cost ? cost->value[0] : otherwise;
}

}  // namespace

AbilitySlot AbilitySlot::of(const HeroAbilityTypeDIO& ability) {
    return {Kind::heroAbility, ability.id, energyCost(ability.specificInfo, 0), ability.portraitVisual,
            ability.usageType};
}
AbilitySlot AbilitySlot::of(const SpellTypeDIO& spell) {
    return {Kind::spell, spell.id, energyCost(spell.specificInfo, -1), spell.portraitVisual, spell.usageType};
}
AbilitySlot AbilitySlot::of(const TroopTypeDIO& troop) {
    return {Kind::troop, troop.id, troop.energyCost, troop.portraitVisual};
}

std::vector<AbilitySlot> battleSetupOf(const DomainInfo& domain, const HeroInfo& hero) {
    std::vector<AbilitySlot> setup;
    if (const HeroTypeDIO* type = domain.getHero(hero.heroId))
        for (const HeroAbilityTypeDIO* ability : type->abilities) {
            if (ability->requiredHeroLevel <= hero.level)
                setup.push_back(AbilitySlot::of(*ability));
            else if (setup.size() < usualSkills)  // a third skill takes a place once it is learnt
                setup.push_back({AbilitySlot::Kind::heroAbility, AbilitySlot::locked});
        }
    for (const wire::HeroSlot& chosen : hero.slotsOfHero) {
        const auto holds = [&](wire::HeroSlotType type) { return *chosen.slotType == type; };
        const SpellTypeDIO* spell = holds(wire::HeroSlotType::SPELL) ? domain.getSpell(*chosen.id) : nullptr;
        const TroopTypeDIO* troop = holds(wire::HeroSlotType::TROOP) ? domain.getTroop(*chosen.id) : nullptr;
        setup.push_back(spell ? AbilitySlot::of(*spell) : troop ? AbilitySlot::of(*troop) : AbilitySlot{});
        setup.back().index = *chosen.index;
    }
    return setup;
}

// --- BaseAbilitySlotView

namespace {
constexpr Size portraitRoom{107, 110};
constexpr double badgeWidth = 53, badgeY = 74, boltHeight = 24, costText = 24;
}  // namespace

BaseAbilitySlotView::BaseAbilitySlotView(double width, bool isToggle) {
    button_ = createAndAddButton<AbilitySlotButton>(*this, {.width = width, .color = 0xFFFFFF}, isToggle);
    button_->setIconPlace(velum::Button::IconPlace::centred);

    shadow_ = button_->add<velum::Container>();
    auto shade = shadow_->addChild(getScale3DisplayObject("ButtonBlackLight"));
    shade->setWidth(width - 4);
    shade->setPosition(2, 2);
    shadow_->setVisible(false);

    badge_ = button_->add<velum::Container>();
    plate_ = badge_->addChild(getScale3DisplayObject("EnergyCostBg"));
    plate_->setWidth(badgeWidth);
    bolt_ = badge_->addChild(getDisplayObject("Energy"));
    bolt_->setScale(boltHeight / bolt_->height());
    cost_ = createAndAddAutoSizingTextField(
        *badge_, velum::unset,
        getCaptionTextFormat(costText, velum::TextAlign::center, 0xFFFFFF, TextFormats::CAPTION_FILTERS));
    updateWithAbility({});
}

void BaseAbilitySlotView::updateWithAbility(const AbilitySlot& slot) {
    slot_ = slot;
    const auto portrait = [&](bool isGrey) -> std::shared_ptr<velum::DisplayObject> {
        if (slot.portraitVisual.empty()) return nullptr;
        auto picture = getDisplayObject(slot.portraitVisual);
        picture->setScale(
            std::min({portraitRoom.height / picture->height(), portraitRoom.width / picture->width(), 1.0}));
        if (isGrey) picture->setFilter(getGrayscaleFilter());
        return picture;
    };
    const auto grey = portrait(true);
    button_->icons()
        .byDefault(portrait(false))
        .in(velum::ButtonState::disabled, grey)
        .inSelected(velum::ButtonState::disabled, grey);

    const bool hasCost = slot.isFilled() && slot.cost > 0;
    plate_->setVisible(hasCost);
    bolt_->setVisible(hasCost);
    cost_->setText(!slot.isFilled() ? ""
                   : hasCost        ? std::to_string(toInt32(slot.cost))
                                    : i18n("ui.ability.passive"));
    validateLayout();
}

void BaseAbilitySlotView::drawLayout() {
    const double width = button_->width();
    badge_->setY(badgeY);
    plate_->setX((width - badgeWidth) / 2);
    bolt_->setPosition(plate_->x() - 4, (plate_->height() - bolt_->height()) / 2);
    const double left = bolt_->isVisible() ? bolt_->x() + bolt_->width() : 6;
    const double right = bolt_->isVisible() ? plate_->x() + badgeWidth : width - 6;
    cost_->setMaxWidth(right - left);
    cost_->setPosition(left + (right - left - cost_->width()) / 2, (plate_->height() - cost_->height()) / 2);
}

void BaseAbilitySlotView::setButtonEnabled(bool enabled) {
    button_->setEnabled(enabled);
    badge_->setFilter(enabled ? nullptr : getGrayscaleFilter());
}

void BaseAbilitySlotView::animateButton() {
    if (!button_->filter()) flash(button_, 0.3);
}

void BaseAbilitySlotView::startCooldown(double remainingSeconds, double fullSeconds) {
    theJuggler().removeTweens(*this);
    setPiePercentage(fullSeconds > 0 ? 1 - remainingSeconds / fullSeconds : 1);
    shadow_->setVisible(true);
    theJuggler()
        .tween(*this, remainingSeconds)
        .to<&BaseAbilitySlotView::piePercentage, &BaseAbilitySlotView::setPiePercentage>(1)
        .onEnd(*this, [this] { endCooldown(); });
}
void BaseAbilitySlotView::endCooldown() {
    theJuggler().removeTweens(*this);
    shadow_->setVisible(false);
}
void BaseAbilitySlotView::setPiePercentage(double part) {
    constexpr double middle = 55, radius = 75;  // as far as the corners
    pie_ = part;
    shadow_->setMask(pieSlice({middle, middle}, radius, part - 1));
}

// --- HallOfHeroesAbilitySlotView

void HallOfHeroesAbilitySlotView::updateWithAbility(const AbilitySlot& slot) {
    BaseAbilitySlotView::updateWithAbility(slot);
    if (!slot.isFilled()) button().icons().byDefault(getDisplayObject("TroopPlus"));
}

// --- HallOfHeroesAbilitySlotViewContainer

auto HallOfHeroesAbilitySlotViewContainer::makeFace(const AbilitySlot& slot) -> Face {
    auto face = add<HallOfHeroesAbilitySlotView>(width_);
    face->updateWithAbility(slot);
    const Point middle{width_ / 2, face->button().height() / 2};
    face->setPivotX(middle.x);
    face->setPivotY(middle.y);
    face->setPosition(middle.x, middle.y);
    return face;
}

void HallOfHeroesAbilitySlotViewContainer::update(const AbilitySlot& slot, bool startWithAnimation) {
    endTurn();
    if (!front_) {
        front_ = makeFace(startWithAnimation ? AbilitySlot{} : slot);
        if (!startWithAnimation) return;
    }
    back_ = makeFace(slot);
    setProgress(0);
    theJuggler()
        .tween(*this, 0.4)
        .to<&HallOfHeroesAbilitySlotViewContainer::progress,
            &HallOfHeroesAbilitySlotViewContainer::setProgress>(1)
        .after(0.3)
        .ease(velum::easeInBack)
        .onStart([](const MPSprite& card) {
            if (card.stage()) playSFX("s_reward_swoosh", {.allowInterrupt = false});
        })
        .onEnd(*this, [this] { endTurn(); });
}

void HallOfHeroesAbilitySlotViewContainer::endTurn() {
    theJuggler().removeTweens(*this);
    if (!back_) return;
    removeChild(*front_, true);
    front_ = std::move(back_);
    front_->setTurn(0);
    front_->setVisible(true);
}

// Of both faces the one is seen that is turned to the player.
void HallOfHeroesAbilitySlotViewContainer::setProgress(double ofTurn) {
    progress_ = ofTurn;
    front_->setTurn(ofTurn * std::numbers::pi);
    back_->setTurn((ofTurn - 1) * std::numbers::pi);
    front_->setVisible(ofTurn < 0.5);
    back_->setVisible(ofTurn >= 0.5);
}
