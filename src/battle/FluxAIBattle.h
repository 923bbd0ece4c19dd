#pragma once

#include <cstdint>
#include <vector>

#include "battle/TowerAI.h"

// The lightning tower. It charges for several attackers at once and then strikes one after another, in the
// order in which they stand around it.
class FluxAIBattle : public TowerAI {
public:
    void update() override;
    void clockJumped(std::int32_t realTime, std::int32_t gameTime) override;

private:
    void decide() override;
    void charged();
    void strike(const std::shared_ptr<Combatant>& victim);
    Point wayOnCanvas(const Combatant& to) const;

    Roster targets_;       // for whom it charges
    Roster waitingBolts_;  // whom it strikes, the last one first
    // Real time of the scene's clock.
    std::int32_t nextDecision_ = 0, nextBolt_ = 0;
};
