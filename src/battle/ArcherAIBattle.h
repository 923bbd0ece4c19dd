#pragma once

#include "battle/TowerAI.h"

class ArcherFigure;

// The archer of a tower or of the headquarters. He chooses whom to shoot at once in each attack period; as
// long as he has somebody, an arrow leaves in every round of his movement, whatever the period.
class ArcherAIBattle : public TowerAI {
public:
    void refreshStatus() override;

    void config() override;
    void destroy() override;

private:
    ArcherFigure* archer() const;  // none if he is not shown
    void decide() override;
    void throwArrow();

    std::shared_ptr<Combatant> target_;
};
