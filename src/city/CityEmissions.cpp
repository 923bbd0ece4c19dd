#include "city/CityEmissions.h"

#include "base/Numbers.h"
#include "base/RandomLooks.h"
#include "city/CanvasGameRoot.h"
#include "city/CanvasSprites.h"
#include "moraki/FpsSync.h"

namespace {

class JobCompleteParticle : public TimedRadialParticleEmission {
public:
    explicit JobCompleteParticle(const JobCompleteEmission::Colors& colors)
        : TimedRadialParticleEmission(0.75), colors_(colors) {}

    void init() override {
        TimedRadialParticleEmission::init();
        const double size = 0.5 + 0.5 * randomLooks().next(), v = randomLooks().next();
        sprite->matrix->scale(size, size);
        auto tint = sprite->filter->applyFilter();
        tint->r = colors_.r + v * (colors_.toR - colors_.r);
        tint->g = colors_.g + v * (colors_.toG - colors_.g);
        tint->b = colors_.b + v * (colors_.toB - colors_.b);
        tint->updateFilterAllMembers();
    }

private:
    const JobCompleteEmission::Colors colors_;
};

class BuildingPartParticle : public DefaultParticleEmission {
public:
    void init() override {
        fade_.begin(*sprite, endLifeTime - gameTime(), 0.25);
        fallLimit_ = toInt32(5 + 20 * randomLooks().next());
        jump_ = velocityY;
    }
    void update() override {
        DefaultParticleEmission::update();
        if (velocityY > fallLimit_) velocityY = jump_ /= 2;
        if (destroyed_) return;
        fade_.update(endLifeTime - gameTime());
        sprite->matrix->rotate(precise() / 10);
    }

private:
    LateFade fade_;
    int fallLimit_ = 0;
    double jump_ = 0;
};

}  // namespace

JobCompleteEmission::JobCompleteEmission(CanvasGameRoot& root, double radius, const Colors& colors)
    : root_(root), colors_(colors) {
    parameterEmissionEndTime = root.sync().currentGameTime + 1600;
    parameterEmissionRate = 100;
    parameterLifespan = 800;
    parameterLifespanVariance = 600;
    parameterEmitterXVariance = parameterEmitterYVariance = 1;
    emitRadius = radius;
    emitRadiusVariance = 0.1;
    emitRotation = emitRotationVariance = 3.14;
    emitRotationDeltaVariance = 0.01;
}

std::shared_ptr<GameSprite> JobCompleteEmission::createParticleSprite(double x, double y) {
    const Size picture = CanvasSprites::sizeOf(root_, "gradient_line");
    return CanvasSprites::add(root_, CanvasGameRoot::LAYER_AIR,
                              {.point = {x, y},
                               .projection = CanvasSprites::PROJECTION_ISO,
                               .assetId = "gradient_line",
                               .offset = {picture.width / 2, picture.height * 0.75}});
}

std::shared_ptr<RadialParticleEmission> JobCompleteEmission::newParticle() {
    return std::make_shared<JobCompleteParticle>(colors_);
}

BuildingDestroyEmission::BuildingDestroyEmission(CanvasGameRoot& root, int baseSize, int maxHealthPoint)
    : root_(root) {
    parameterEmissionEndTime = root.sync().currentGameTime + 400;
    parameterEmissionRate = maxHealthPoint / 80.0;
    parameterLifespan = 1500;
    parameterLifespanVariance = 200;
    parameterEmitterXVariance = IsoProjection::PITCH_X * baseSize / 4;
    parameterEmitterYVariance = IsoProjection::PITCH_Y * baseSize / 4;
    parameterSpeed = 15;
    parameterSpeedVariance = 10;
    parameterEmitAngle = -1.57;
    parameterEmitAngleVariance = 1.5;
    parameterGravityY = 0.5;
}

std::shared_ptr<GameSprite> BuildingDestroyEmission::createParticleSprite(double x, double y) {
    const std::string picture =
        "destroyed_particle_" + std::to_string(1 + toInt32(11 * randomLooks().next()));
    auto sprite = CanvasSprites::add(
        root_, CanvasGameRoot::LAYER_AIR,
        {.point = {x, y}, .assetId = picture, .offset = CanvasSprites::middleOf(root_, picture)});
    sprite->matrix->scale(1.2, 1.2);
    return sprite;
}

std::shared_ptr<DefaultParticleEmission> BuildingDestroyEmission::newParticle() {
    return std::make_shared<BuildingPartParticle>();
}
