#pragma once

#include "battle/TowerAI.h"
#include "city/TurretAnimation.h"

// A tower whose head turns to its target first and strikes when it looks there. A period begins anew with
// each decision and each strike.
class TurretAIBattle : public TowerAI {
public:
    void config() override;
    void destroy() override;

protected:
    virtual std::shared_ptr<Combatant> chooseTarget() const { return getTargetWithStandartMethod(); }
    virtual void strike() = 0;
    virtual void targetLost() {}  // while it turned, or it only looked about

    void decide() override;
    bool looksAt(const Combatant& whom) const;

    std::shared_ptr<Combatant> target;
    std::shared_ptr<TurretAnimation> turret;  // which goes first when the tower falls

private:
    int directionOf(const Combatant& whom) const;
    void turned();
};
