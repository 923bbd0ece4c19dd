#pragma once

#include "battle/BattleFieldController.h"
#include "battle/HeroAI.h"

class GreekFire;

// The sixth hero flies, and fires rockets at four enemies at a time. His fire bomb sets one of them on fire.
class KetheranAI : public HeroAI {
public:
    bool useAbility(int abilityId, Point at) override;

    void config() override;
    void destroy() override;

protected:
    void createActions() override;
    void start() override;
    void startAttack() override;
    void stopAttack() override;
    double ownAbilityPeriod() const override { return 3000; }
    bool useOwnAbility() override;

private:
    // --- Rockets
    void beginVolley();
    void chooseNext();
    void listEnemies();
    void beginRound();
    void takeNextEnemy();
    void fireRocket();

    std::vector<CombatantDistance> enemies_;  // the nearest first
    std::size_t nextEnemy_ = 0;
    std::shared_ptr<Combatant> shotTarget_;
    int shots_ = 0;  // of this volley

    // --- The fire bomb. There is one at a time, from the throw until it has burned out.
    bool greekFire(const std::shared_ptr<Combatant>& victim);
    void launchBomb();
    void setAlight(Combatant& victim);
    void greekFireFinished();

    bool greekFireActivated_ = false;
    std::shared_ptr<Combatant> bombTarget_;  // while the bomb is in his hand
    std::shared_ptr<GameSprite> targetCircle_;
    std::weak_ptr<GreekFire> greekFireCurse_;

    void fall();
};
