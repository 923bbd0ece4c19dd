/*
 * Declares the link between the battle view and the attack, city and user state, with the little
 * it must remember between events: health, energy and the last choice.
 */
#pragma once

#include "context/Mediator.h"
#include "game/hud/BattleUILayer.h"
#include "state/BattleEvents.h"

class AttackManager;
class CoreManager;
class DomainInfo;
class GameRootHolder;
struct TutorialLimits;
struct UserInfo;

class BattleUILayerMediator : public Mediator<BattleUILayer> {
public:
    using Mediator::Mediator;
    void start() override;

private:
    void listenToBattle();
    void showTarget();
    void tellWhereRewardsFly();
    void updateResources(bool isWon);
    void updateCountdown();
    void choose();
    std::string hintFor(const BattleUIAbilitySlotView& slot);
    void useAtOnce(BattleUIAbilitySlotView& slot);
    void chooseAgain();
    void explain(const BattleUIAbilitySlotView& passive);
    void updateSlots(double energy);
    void lock(const BattleUIButtonEvent& event);
    void leave();
    void setDeployTarget(int id);
    double fullLife() const;
    /* Runs from 0 to 100 as the ratio falls from 1 to 0; 0.4 gives 60. */
    double destroyedPercentage() const { return (1 - healthRatio_) * 100; }

    double healthRatio_ = 1, energy_ = 0;
    /* An index into the toggle group, not an ability id. */
    int lastSelected_ = velum::ToggleGroup::none;
    /* showTarget() does not reset it, so the troop hint is not repeated for the next target. */
    bool hasExplainedTroops_ = false;

    Needs<AttackInfo> attack{this};
    Needs<AttackManager> attacks{this};
    Needs<CityInfo> city{this};
    Needs<UserInfo> user{this};
    Needs<DomainInfo> domain{this};
    Needs<CoreManager> scene{this};
    Needs<GameRootHolder> root{this};
    Needs<TutorialLimits> tutorial{this};
};
