#pragma once

#include "battle/StandardAttackAI.h"

// Flies, and throws bolts that jump on from one enemy to the next.
class ValkyrieAI : public StandardAttackAI {
protected:
    void createActions() override;

private:
    void fire();
};
