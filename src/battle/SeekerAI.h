#pragma once

#include "battle/HeroAI.h"

// The first hero: throws magic spheres.
class SeekerAI : public HeroAI {
protected:
    void createActions() override;

private:
    void throwSphere();
};
