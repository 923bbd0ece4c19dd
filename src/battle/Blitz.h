#pragma once

#include <cstdint>
#include <memory>

#include "city/Parts.h"
#include "moraki/Point3.h"

class Combatant;

// A thundercloud that goes with the attacking hero. Every few seconds it strikes somebody near.
class Blitz : public SpritePart<Behavior> {
public:
    static constexpr ComponentKey<Blitz> key{"Blitz"};

    void bind() override;
    void config() override;
    void update() override;
    void clockJumped(std::int32_t realTime, std::int32_t gameTime) override;

private:
    void charge();
    void gather();
    void strike(Combatant& victim, const Point3& at) const;

    std::shared_ptr<Combatant> ownerCombatant_;
    double damage_ = 0, range_ = 0, period_ = 0;  // the last in milliseconds
    std::int32_t nextUpdate_ = 0;                 // real time of the scene's clock
};
