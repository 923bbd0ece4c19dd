#pragma once

#include "battle/StandardAttackAI.h"

class SoundContainer;

// Attacks nobody: goes to the nearest hurt unit of its own side and heals it with a beam. Each is tended by
// the healer who is nearest.
class DocAI : public StandardAttackAI {
public:
    void destroy() override;

protected:
    void createActions() override;
    std::shared_ptr<Combatant> chooseTargetToAttack() override;  // the patient
    bool isDoneWith(const Combatant& patient) const override;
    bool moveToTarget() override;
    void findWayTo(const Combatant& patient) override;
    void startAttack() override;
    void keepAttacking() override;
    void stopAttack() override;
    void warn(Combatant&) override {}
    void start() override;

private:
    void raiseBeam();
    void aimBeam();
    void removeBeam();

    std::shared_ptr<GameSprite> healBeam_;
    std::shared_ptr<SoundContainer> beamSound_;
};
