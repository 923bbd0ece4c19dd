#pragma once

#include <cstdint>

#include "battle/TurretAIBattle.h"

class ParticleEmitter;
class SoundContainer;
struct Emission;

// The flame tower. It lies hidden until an attacker comes near or nothing else is left of the city. Then it
// burns everybody before it once a second, worse each time; while it has no target, it cools down.
class FlamerTowerAIBattle : public TurretAIBattle {
public:
    void appear() override;

    void bind() override;
    void config() override;
    void update() override;
    void clockJumped(std::int32_t realTime, std::int32_t gameTime) override;

private:
    void stop() override;
    void strike() override;
    void targetLost() override;
    void stopAttack();
    void burn() const;
    Emission flames() const;
    double minDamage() const;
    double maxDamage() const;

    enum class State { HIDDEN, NORMAL, ON_ATTACK };
    State state_ = State::HIDDEN;
    std::int32_t nextCheck_ = 0;  // real time of the scene's clock
    double damage_ = 0;
    std::shared_ptr<ParticleEmitter> flame_;
    std::shared_ptr<SoundContainer> flameSound_;
};
