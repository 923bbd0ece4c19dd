#pragma once

#include <memory>
#include <vector>

#include "battle/BuildingCombatant.h"
#include "battle/Combatant.h"
#include "city/BuildingAI.h"

enum class BuildingSpecificInfoType;

// The mind of a building that defends itself. Once in each attack period it decides whom to hit: the highest
// priority counts first, then who is nearest; all of them within its range.
class TowerAI : public BuildingAI {
public:
    // Nobody of the city is left to be seen. Whoever hides comes out.
    virtual void appear() {}

    void bind() override;
    void config() override;
    void update() override;

protected:
    // The first one comes when a whole period has passed. What a frame lasts too long is taken off the next
    // period.
    virtual void decide() = 0;
    double wait = 0;  // for it, in logical frames
    double periodInFrames() const;

    std::shared_ptr<Combatant> getTargetWithStandartMethod() const;
    std::shared_ptr<Combatant> getTargetWithMinRangeMethod(double minRange) const;
    Roster getTargetsWithStandardMethod(int count) const;  // the best first; fewer if there are not so many

    // The last one first. Whoever flies too high is left out.
    void hitAll(const Roster& victims, double damage) const;

    Point middle() const { return *ownerCombatant->positionMiddleIsoPoint; }
    // What only some classes have, at the tower's level.
    double value(BuildingSpecificInfoType kind) const;

    BuildingCombatant* ownerCombatant = nullptr;
};
