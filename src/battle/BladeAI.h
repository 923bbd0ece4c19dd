#pragma once

#include "battle/StandardAttackAI.h"

// Strikes with a sword.
class BladeAI : public StandardAttackAI {
protected:
    void createActions() override;

private:
    void hit();
};
