#pragma once

#include "city/BaseUnitAI.h"

// The player's hero strolls about the city from door to door. So do a developer's demo units.
class HeroAIIdle : public BaseUnitAI {
public:
    void bind() override;
    void config() override;
    void update() override;
    void clockJumped(std::int32_t realTime, std::int32_t gameTime) override;

private:
    bool isWalking() const;

    bool hasWalked_ = false;
    int nextUpdate_ = 0;
};
