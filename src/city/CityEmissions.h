#pragma once

#include "moraki/ParticleEmitter.h"

class CanvasGameRoot;

// The particles of the city. Each template is good for one emitter.

// Something is finished: a ring of streaks around a building.
class JobCompleteEmission : public RadialEmissionReference {
public:
    // Each streak's colour lies somewhere between the two.
    struct Colors {
        double r = 1, g = 1, b = 1;
        double toR = 1, toG = 1, toB = 1;
    };
    JobCompleteEmission(CanvasGameRoot& root, double radius, const Colors& colors);

protected:
    std::shared_ptr<GameSprite> createParticleSprite(double x, double y) override;
    std::shared_ptr<RadialParticleEmission> newParticle() override;

private:
    CanvasGameRoot& root_;
    const Colors colors_;
};

// A building falls to pieces, which jump about.
class BuildingDestroyEmission : public DefaultEmissionReference {
public:
    BuildingDestroyEmission(CanvasGameRoot& root, int baseSize, int maxHealthPoint);

protected:
    std::shared_ptr<GameSprite> createParticleSprite(double x, double y) override;
    std::shared_ptr<DefaultParticleEmission> newParticle() override;

private:
    CanvasGameRoot& root_;
};
