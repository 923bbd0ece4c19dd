#pragma once

#include "battle/StandardAttackAI.h"

// Strikes with his fists.
class GruntAI : public StandardAttackAI {
protected:
    void createActions() override;

private:
    void hit();
};
