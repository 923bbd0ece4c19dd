#pragma once

#include "battle/HeroAI.h"

// The first hero: throws magic spheres, now and then a grenade, and can heal himself.
class SeekerAI : public HeroAI {
public:
    bool useAbility(int abilityId, Point at) override;

protected:
    void createActions() override;
    void start() override;
    double ownAbilityPeriod() const override;
    bool useOwnAbility() override;

private:
    void throwSphere();

    void varnGrenade();
    void throwGrenade();
    bool recover();
};
