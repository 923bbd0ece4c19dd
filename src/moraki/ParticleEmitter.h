#pragma once

#include <cstdint>
#include <limits>
#include <memory>
#include <vector>

#include "base/Geometry.h"
#include "moraki/Component.h"
#include "moraki/GameSprite.h"

class ParticleEmitter;
class ParticleEmitterSystem;

// A particle: one sprite and how it moves. Randomness here is for the looks only and never touches the
// battle's.
class ParticleEmission {
public:
    virtual ~ParticleEmission() = default;
    virtual void init() {}
    // One step. May end the particle.
    virtual void update() {}
    virtual void destroy();

    ParticleEmitter* particleEmitter = nullptr;
    std::shared_ptr<GameSprite> sprite;
    double x = 0, y = 0;
    double startX = 0, startY = 0;  // the emitter's point at its birth
    double endLifeTime = 0;         // game time

protected:
    friend class ParticleEmitter;
    double gameTime() const;
    double precise() const;
    void moveSprite();
    bool destroyed_ = false;
};

// How particles are made. Each emitter has one of its own.
class EmissionReference {
public:
    virtual ~EmissionReference() = default;
    // None is fine, too.
    virtual std::shared_ptr<ParticleEmission> createParticle(ParticleEmitter& emitter);

    static constexpr std::int32_t endless = std::numeric_limits<std::int32_t>::max();
    bool destroyOnEnd = true;
    int frameLimit = 10;                        // particles in one pass
    std::int32_t parameterEmissionEndTime = 0;  // ms of game time
    double parameterEmissionRate = 0;           // particles a second

protected:
    // Between −1 and 1.
    static double spread();
};

// Flies with a speed of its own, under gravity. All a spread of v adds is anything from −v to v.
class DefaultParticleEmission : public ParticleEmission {
public:
    void update() override;

    double velocityX = 0, velocityY = 0;  // units a logical frame
    double radialAcceleration = 0, tangentialAcceleration = 0;
    double gravityX = 0, gravityY = 0;
};

class DefaultEmissionReference : public EmissionReference {
public:
    std::shared_ptr<ParticleEmission> createParticle(ParticleEmitter& emitter) override;

    double parameterEmitterXVariance = 0, parameterEmitterYVariance = 0;
    double parameterLifespan = 0, parameterLifespanVariance = 0;  // ms of game time
    double parameterSpeed = 0, parameterSpeedVariance = 0;
    double parameterEmitAngle = 0, parameterEmitAngleVariance = 0;  // radians
    double parameterGravityX = 0, parameterGravityY = 0;
    double particleRadialAcceleration = 0, particleTangentialAcceleration = 0;

protected:
    virtual std::shared_ptr<GameSprite> createParticleSprite(double x, double y);
    virtual std::shared_ptr<DefaultParticleEmission> newParticle();
};

// The same, with the sprite turned to where it flies.
class GuidedParticleEmission : public DefaultParticleEmission {
public:
    void init() override;
    void update() override;

private:
    Matrix upright_;
};

class GuidedEmissionReference : public DefaultEmissionReference {
protected:
    std::shared_ptr<DefaultParticleEmission> newParticle() override;
};

// Circles around the emitter's point.
class RadialParticleEmission : public ParticleEmission {
public:
    void update() override;

    double emitRadius = 0, emitRadiusDelta = 0;
    double emitRotation = 0, emitRotationDelta = 0;
};

// Has a sprite fade over the last share of its life, which are milliseconds of game time.
class LateFade {
public:
    void begin(GameSprite& sprite, double life, double share);
    void update(double left);

private:
    double time_ = 0;
    std::shared_ptr<SpriteFilter> filter_;  // none before it begins
};

// The same, and fades.
class TimedRadialParticleEmission : public RadialParticleEmission {
public:
    explicit TimedRadialParticleEmission(double share) : fadeShare_(share) {}
    void init() override;
    void update() override;

private:
    const double fadeShare_;
    LateFade fade_;
};

class RadialEmissionReference : public EmissionReference {
public:
    std::shared_ptr<ParticleEmission> createParticle(ParticleEmitter& emitter) override;

    double parameterEmitterXVariance = 0, parameterEmitterYVariance = 0;
    double parameterLifespan = 0, parameterLifespanVariance = 0;
    double emitRadius = 0, emitRadiusVariance = 0, emitRadiusDelta = 0, emitRadiusDeltaVariance = 0;
    double emitRotation = 0, emitRotationVariance = 0, emitRotationDelta = 0, emitRotationDeltaVariance = 0;

protected:
    virtual std::shared_ptr<GameSprite> createParticleSprite(double x, double y);
    virtual std::shared_ptr<RadialParticleEmission> newParticle();
};

// Emits and moves the particles of one template. It ends by itself when its time is over and the last
// particle has gone.
class ParticleEmitter : public Behavior {
public:
    static constexpr ComponentKey<ParticleEmitter> key{"ParticleEmitter"};
    ParticleEmitter(ParticleEmitterSystem& system, std::shared_ptr<EmissionReference> reference)
        : emissionReference(std::move(reference)), system_(&system) {}

    void startEmittion(double x, double y);
    void stopEmittion();
    void setLocation(double x, double y) { mEmitterX = x, mEmitterY = y; }

    double mEmitterX = 0, mEmitterY = 0, mEmitterZ = 0;
    const std::shared_ptr<EmissionReference> emissionReference;
    GameRoot* gameRoot = nullptr;

    std::size_t particleCount() const { return particles_.size(); }

    void bind() override;
    void update() override;
    void destroy() override;
    void clockJumped(std::int32_t realTime, std::int32_t gameTime) override;

protected:
    void start() override;
    void stop() override;

private:
    friend class ParticleEmission;
    void emit();
    void forget(const ParticleEmission& particle);

    ParticleEmitterSystem* system_;
    std::vector<std::shared_ptr<ParticleEmission>> particles_;
    std::int32_t lastEmissionTime_ = 0;
    bool emissionActive_ = false;
};

// All emitters of a scene.
class ParticleEmitterSystem : public Attribute {
public:
    static constexpr ComponentKey<ParticleEmitterSystem> key{"ParticleEmitterSystem"};

    // It emits at once; tell it where with startEmittion() in the same frame.
    std::shared_ptr<ParticleEmitter> addEmitter(std::shared_ptr<EmissionReference> reference);
    void removeEmitter(ParticleEmitter& emitter);
    void clearAll();
    void destroy() override;

private:
    friend class ParticleEmitter;
    void removeHome(Entity& home);

    std::vector<std::shared_ptr<Entity>> emitters_;
};
