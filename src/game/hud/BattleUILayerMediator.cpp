/*
 * Joins the battle screen to the state of the attack: game events become calls on the view, and
 * taps on buttons and slots become events or deploy targets. start() wires both directions and
 * then fills the view through showTarget(), which runs again whenever the battle context changes.
 * A choice among the slots passes from the toggle group through choose() to the scene, and
 * lastSelected_ remembers it so that it can be restored. Energy updates are kept in energy_,
 * against which useAtOnce() and lock() later compare the cost of a slot.
 */
#include "game/hud/BattleUILayerMediator.h"

#include <algorithm>

#include "base/Numbers.h"
#include "base/i18n.h"
#include "city/CoreManager.h"
#include "city/TutorialLimits.h"
#include "data/BattleRules.h"
#include "data/SpecificInfo.h"
#include "game/attack/AttackEvents.h"
#include "game/attack/AttackManager.h"
#include "game/tutorial/TutorialEvents.h"
#include "services/Environment.h"
#include "state/BattleEvents.h"
#include "state/InterfaceEvents.h"
#include "state/StateEvents.h"

using velum::theJuggler;

void BattleUILayerMediator::start() {
    // Has to come first: the accessors used below dereference parts of the view.
    view.init();
    listenToBattle();
    listen(view.endBattleButton().triggered, [this] { leave(); });
    listen(view.nextTargetButton().triggered, [this] { dispatch(RequestTargetEvent::PVP); });
    listen(view.abilityToggleGroup.changed, [this] { choose(); });
    listen(view.slotTapped, [this](BattleUIAbilitySlotView& slot) { useAtOnce(slot); });
    const auto explainAt = [this](MPSprite& bar, const char* what, double dx, double arrow) {
        // The inner function runs long after start() has returned, so it copies the text key and
        // the offsets; only the bar, which belongs to the view, is held by reference.
        listen(bar.tapped, [=, this, &bar] {
            const std::string key = std::string("ui.tooltip.battle.") + what;
            auto tooltip = std::make_shared<BaseTooltip>(BaseTooltip::Look{
                .width = 300, .height = 110, .arrow = BaseTooltip::Arrow::bottom, .arrowX = arrow});
            tooltip->setText(i18n(key + ".header"), i18n(key + ".desc"));
            const Point at = bar.localToGlobal({});
            dispatch(TooltipEvent::SHOW_TOOLTIP, {tooltip, at.x + dx, at.y - tooltip->height() - 5});
        });
    };
    explainAt(view.energyProgressBar(), "energy", 0, 50);
    explainAt(view.healthProgressBar(), "health", 10, 30);
    // A new stage size moves the stars and the gold bar, so the points handed to the scene must be
    // measured again.
    connections_ += theEnvironment().stageResized.add([this] { tellWhereRewardsFly(); });
    showTarget();
}

void BattleUILayerMediator::listenToBattle() {
    using namespace ModelUpdateEvent;
    listen(BATTLE_CONTEXT_UPDATED, [this] { showTarget(); });
    listen(StartBattleEvent::STARTED, [this] {
        // Before the fight choose() sends target 0, so without this the slot already selected
        // would look chosen but deploy nothing. It relies on inBattle() being true by the time
        // STARTED arrives.
        chooseAgain();  // what was chosen before goes with the next tap
        updateCountdown();
        view.onBattleStart();
    });
    listen(GameTickEvent::TICK, [this] {
        if (!attack->isDecided()) updateCountdown();
    });
    listen(LOOTABLE_RESOURCE_UPDATED, [this] { updateResources(true); });
    listen(CityHealthRatioChangedEvent::CHANGED, [this](const CityHealthRatioChangedEvent& event) {
        // Returning here also leaves healthRatio_ as it was, so neither the meter nor the damage
        // reported by leave() follows this event.
        if (tutorial->isInFirstBattle()) return;
        // Must be read before healthRatio_ is overwritten, or the two star counts could not
        // differ.
        const int before = BattleRules::starsFor(destroyedPercentage());
        healthRatio_ = event.ratio;
        const int stars = BattleRules::starsFor(destroyedPercentage());
        view.updateVictoryMeter(destroyedPercentage(), stars);
        constexpr int crystalsOfAStar = 8;
        // The amount follows the new total of stars, not the difference: reaching the second star
        // passes 16, and going from one to three in a single event passes 24 once.
        if (stars != before)
            theJuggler().call(0.2, connections_,
                              [this, stars] { scene->gainResource(stars * crystalsOfAStar); });
    });
    listen(EnergyChangeEvent::ENERGY_UPDATED, [this](const EnergyChangeEvent& event) {
        view.updateWithEnergy(event.energy);
        updateSlots(event.energy);
    });
    listen(HeroHealthChangeEvent::HEALTH_UPDATED,
           [this](const HeroHealthChangeEvent& event) { view.updateWithHealth(event.health, fullLife()); });
    listen(BattleUIButtonEvent::TOGGLE, [this](const BattleUIButtonEvent& event) { lock(event); });
    listen(BattleUIButtonEvent::START_CHARGE, [this](const BattleUIButtonEvent& event) {
        if (auto* slot = view.slotOf(event.abilityId)) slot->startCooldown(5, 5);
    });
    // Ends the cooldown that START_CHARGE began on the same slot.
    listen(BattleUIButtonEvent::ACTIVATE, [this](const BattleUIButtonEvent& event) {
        auto* slot = view.slotOf(event.abilityId);
        if (!slot) return;
        slot->endCooldown();
        slot->animateButton();
    });
    listen(UIAnimationEvent::ENERGY_ANIMATED, [this] { view.notEnoughEnergyAnimate(); });
    listen(TutorialVisibleItemsEvent::VISIBLE_ITEMS,
           [this](const TutorialVisibleItemsEvent& event) { view.showParts(event.parts); });
    listen(UIAnimationEvent::RESOURCE_ANIMATED, [this] { view.animateResourcePanel(); });
    listen(StopBattleTimerEvent::STOP, [this] {
        updateCountdown();
        view.setTouchable(false);
    });
    listen(BattleRecordEvent::ENDED, [this] { view.endBattleButton().setEnabled(false); });
}

void BattleUILayerMediator::showTarget() {
    healthRatio_ = 1;
    // An index kept from the previous target could make choose() select a slot the player did not
    // pick for this one.
    lastSelected_ = velum::ToggleGroup::none;
    view.updateWithDefenderInfo(*attack);
    updateResources(false);
    const auto& hero = city->home.activeHero;
    // With no active hero, or one the domain does not know, type stays null and the hero and slots
    // in the view are left alone.
    const HeroTypeDIO* type = hero ? domain->getHero(hero->heroId) : nullptr;
    if (type) view.updateWithHero(type->portraitVisual, toInt32(fullLife()), battleSetupOf(*domain, *hero));
    view.updateVictoryMeter(0, 0);
    updateCountdown();
    view.updateWithNextTargetInfo(attacks->getNextAttackCost());
    energy_ = attacks->getStartingEnergyValue();
    view.updateWithEnergy(energy_);
    dispatch(TutorialTriggerEvent::DEFAULT);
    // Measured at the end, once the view has been filled for this target.
    tellWhereRewardsFly();
}

void BattleUILayerMediator::tellWhereRewardsFly() {
    const Rect stars = view.starViewContainer().bounds(nullptr);
    ScreenLayout& layout = scene->screenLayout();
    // The centre of the stars: bounds starting at x 100 with width 60 give 130.
    layout.starViewContainerPoint = partOfStage({stars.x + stars.width / 2, stars.y + stars.height / 2});
    layout.resourceBarPoint = partOfStage({view.resourceBar().x(), view.resourceBar().y()});
}

void BattleUILayerMediator::updateResources(bool isWon) {
    view.updateWithResourceInfo(toInt32(user->gold()), user->gemAmount, toInt32(user->totalResourceCapacity),
                                *attack, isWon);
}
void BattleUILayerMediator::updateCountdown() {
    view.updateWithDurationInfo(attacks->remainingTime());
}

// The hero's level in the life stat picks the entry, so level 3 reads lifePerLevel[3]. Without a
// known hero the result is 0.
double BattleUILayerMediator::fullLife() const {
    const auto& hero = city->home.activeHero;
    const HeroTypeDIO* type = hero ? domain->getHero(hero->heroId) : nullptr;
    constexpr int stat = static_cast<int>(AbilitySpecificInfoType::LIFE_PER_LEVEL);
    return type ? type->lifePerLevel[hero->statLevels[stat]] : 0;
}

// Does nothing while there is no game root. An id of 0 stands for no choice.
void BattleUILayerMediator::setDeployTarget(int id) {
    if (root->gameRoot()) scene->setDeployTargetId(id);
}

// What is chosen goes with the next tap on the field. A second tap on it does not take it back.
void BattleUILayerMediator::choose() {
    velum::ToggleGroup& group = view.abilityToggleGroup;
    // With slot 2 chosen, a second tap empties the group while lastSelected_ is still 2, so 2 is
    // selected again. Code that really wants to drop the choice must therefore clear lastSelected_
    // before it deselects the button.
    if (group.selectedIndex() == velum::ToggleGroup::none && lastSelected_ != velum::ToggleGroup::none &&
        lastSelected_ < group.count())
        return group.setSelectedIndex(lastSelected_);
    lastSelected_ = group.selectedIndex();
    // Outside the battle the index is still remembered, but the scene gets 0.
    if (lastSelected_ == velum::ToggleGroup::none || !attack->inBattle()) return setDeployTarget(0);

    // The group's index is used directly on the views, so both must keep the same order.
    const BattleUIAbilitySlotView& slot = *view.abilityViews()[static_cast<std::size_t>(lastSelected_)];
    setDeployTarget(slot.abilityData().id);
    const std::string hint = hintFor(slot);
    if (!hint.empty()) dispatch(UINotificationEvent::SHOW_INFO, {hint});
}

// Where to tap. Troops are explained once.
std::string BattleUILayerMediator::hintFor(const BattleUIAbilitySlotView& slot) {
    const auto hint = [](const std::string& key) { return i18n("ui.common.warning.battle." + key); };
    const AbilitySlot& data = slot.abilityData();
    const std::string id = std::to_string(data.id);
    if (data.kind == AbilitySlot::Kind::spell) return hint("spell." + id);
    // Spells have returned by now, so they are explained even when their button is off; troops and
    // hero abilities are not.
    if (!slot.button().isEnabled()) return "";
    if (data.kind == AbilitySlot::Kind::heroAbility)
        return data.usageType == AbilityUsageType::TARGETED ? hint("heroability." + id) : "";
    // exchange() hands back the old flag and leaves it true: the first call gets the hint, later
    // ones an empty string.
    return std::exchange(hasExplainedTroops_, true) ? "" : hint("deploytroop");
}

void BattleUILayerMediator::useAtOnce(BattleUIAbilitySlotView& slot) {
    if (slot.waitsForATap()) return;
    const AbilitySlot& data = slot.abilityData();
    // A button that is off despite enough energy is held back for another reason, such as
    // lockToggle. With cost 30, energy 50 stops here, while energy 20 goes on.
    if (data.isFilled() && data.usageType == AbilityUsageType::ACTIVATED) {
        // Without the energy for it, the gate says so.
        if (!slot.button().isEnabled() && energy_ >= data.cost) return;
        setDeployTarget(data.id);
        // The ability borrows the deploy target only briefly: with 7 chosen and 12 tapped, the
        // scene gets 12 and then 7 again.
        return chooseAgain();
    }
    // Cleared before the deselection, or choose() would bring the old selection back. An empty
    // slot drops the choice too, but has nothing to explain.
    lastSelected_ = velum::ToggleGroup::none;
    if (velum::Button* selected = view.abilityToggleGroup.selectedItem()) selected->setSelected(false);
    if (data.isFilled()) explain(slot);
}

// Whoever was chosen goes with the taps after it, too.
void BattleUILayerMediator::chooseAgain() {
    const int selected = view.abilityToggleGroup.selectedIndex();
    if (selected != velum::ToggleGroup::none && attack->inBattle())
        setDeployTarget(view.abilityViews()[static_cast<std::size_t>(selected)]->abilityData().id);
}

void BattleUILayerMediator::explain(const BattleUIAbilitySlotView& passive) {
    const AbilitySlot& data = passive.abilityData();
    // A spell with id 12 reads "domain.spell.12.name" and the matching ".desc".
    const std::string key = (data.kind == AbilitySlot::Kind::spell ? "domain.spell." : "domain.abilities.") +
                            std::to_string(data.id);
    auto tooltip = std::make_shared<BaseTooltip>(
        BaseTooltip::Look{.width = 300, .height = 110, .arrow = BaseTooltip::Arrow::bottom, .arrowX = 220});
    tooltip->setText(i18n(key + ".name"), i18n(key + ".desc"));
    const Point at = passive.localToGlobal({});
    // Kept at least 5 from the left edge: a slot at x 600 puts the tooltip at 400, one at x 150
    // would give -50 and gets 5.
    dispatch(TooltipEvent::SHOW_TOOLTIP, {tooltip, std::max(5.0, at.x - 200), at.y - tooltip->height() + 5});
}

void BattleUILayerMediator::updateSlots(double energy) {
    energy_ = energy;
    // A cost of -1 exempts a slot from the energy check. Energy equal to the cost is enough to
    // turn a slot on.
    for (const auto& slot : view.abilityViews())
        if (slot->abilityData().cost != -1) slot->toggleView(energy >= slot->abilityData().cost);
}

void BattleUILayerMediator::lock(const BattleUIButtonEvent& event) {
    auto* slot = view.slotOf(event.abilityId);
    if (!slot) return;
    // Released before toggleView(), since a locked slot stays off whatever it is told.
    if (event.toggle) slot->lockToggle = false;
    slot->toggleView(event.toggle && slot->abilityData().cost < energy_);
    if (event.toggle) return;
    // Forgotten only if this very slot was selected, so a choice of another slot survives; done
    // before the deselection so that choose() cannot restore it.
    if (slot->button().isSelected()) lastSelected_ = velum::ToggleGroup::none;
    slot->button().setSelected(false);
    slot->lockToggle = true;
}

void BattleUILayerMediator::leave() {
    if (!attack->inBattle()) return dispatch(LeaveBattleEvent::RETURN_HOME);
    // Damage goes out as a fraction, not as destroyedPercentage(): a ratio of 0.25 gives 0.75.
    // Milliseconds become seconds, 42500 giving 42.5, and an overrun clock counts as 0.
    dispatch(LeaveBattleEvent::END_BATTLE_TRIGGERED,
             {.damagePercent = 1 - healthRatio_,
              .headquartersDestroyed = attack->headquartersDestroyed,
              .remDurInSecs = std::max(0.0, attacks->remainingTime() / 1000)});
}
