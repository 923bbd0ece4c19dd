#pragma once

#include "city/BaseUnitAI.h"

// The player's hero strolls about the city from door to door.
class HeroAIIdle : public BaseUnitAI {
public:
    void bind() override;
    void config() override;
    void update() override;

private:
    bool isWalking() const;

    bool hasWalked_ = false;
    int nextUpdate_ = 0;
};

// How a hero stands and moves, for its other minds, too. Empty for those who are not in the scene.
UnitAnimation::Actions heroStandAndMove(int heroId,
                                        const std::shared_ptr<NumberContainer>& movementSpeed = nullptr);
