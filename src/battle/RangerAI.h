/*
 * Hooks an arrow throw into the standard attack through createActions().
 */
#pragma once

#include "battle/StandardAttackAI.h"

// Shoots arrows.
class RangerAI : public StandardAttackAI {
protected:
    void createActions() override;

private:
    void throwArrow();
};
