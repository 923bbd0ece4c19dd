#pragma once

#include <memory>
#include <vector>

#include "battle/Combatant.h"
#include "city/BuildingAI.h"

// The mind of a building that defends itself: how it chooses whom to shoot at. The highest priority counts
// first, then who is nearest; all of them within its range.
class TowerAI : public BuildingAI {
public:
    // Nobody of the city is left to be seen. Who hides comes out.
    virtual void appear() {}

    void bind() override;

protected:
    std::shared_ptr<Combatant> getTargetWithStandartMethod() const;
    std::shared_ptr<Combatant> getTargetWithMinRangeMethod(double minRange) const;
    Roster getTargetsWithStandardMethod(int count) const;  // the best first; fewer if there are not so many

    double precise() const;  // logical frames of this pass

    BuildingCombatant* ownerCombatant = nullptr;
};
