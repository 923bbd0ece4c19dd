#pragma once

#include <memory>
#include <optional>
#include <string_view>
#include <vector>

#include "velum/DisplayObject.h"
#include "velum/Texture.h"

namespace velum {

// How the particles of an effect behave, as a particle designer's XML document says. Values with a variance
// lie evenly between value − variance and value + variance.
struct ParticleOptions {
    struct Spread {
        double value = 0, variance = 0;
    };
    struct Color {
        double red = 1, green = 1, blue = 1, alpha = 1;
        static Color fromArgb(std::uint32_t argb);
    };

    std::shared_ptr<const Texture> texture;
    Spread x, y;                // where they are born, around the emitter
    Spread lifespan{1, 0};      // seconds
    Spread speed, angle;        // units a second, radians
    Spread startSize, endSize;  // units
    Spread startRotation, endRotation;
    double gravityX = 0, gravityY = 0;
    Spread radialAcceleration, tangentialAcceleration;
    // Particles that circle the emitter instead of flying.
    bool circles = false;
    Spread startRadius, endRadius, turnSpeed;
    Color startColor, startColorVariance, endColor, endColorVariance;
    int maxParticles = 100;
    double duration = -1;  // seconds; below 0: until stopped
    bool lights = false;   // adds itself to what is below

    // None if the document is not of this kind.
    static std::optional<ParticleOptions> fromXml(std::string_view xml,
                                                  std::shared_ptr<const Texture> texture);
};

struct Particle;

// Shows particles from an emitter that can move. It advances by itself with each step of velum while it is on
// the stage, takes no touches, and stays a child after it has died out.
class ParticleSystem : public DisplayObject {
public:
    explicit ParticleSystem(const ParticleOptions& options);
    ~ParticleSystem() override;

    void start();  // for as long as its options say
    void start(double seconds);
    bool isEmitting() const { return emitting_ > 0; }
    int particleCount() const;

    double emitterX() const { return emitterX_; }
    double emitterY() const { return emitterY_; }
    void setEmitterX(double x) { emitterX_ = x; }
    void setEmitterY(double y) { emitterY_ = y; }
    void setGravityY(double gravity) { options_.gravityY = gravity; }
    void setSpeed(double speed) { options_.speed.value = speed; }
    void setStartColor(std::uint32_t argb);
    void setEndColor(std::uint32_t argb);

    void advance(double seconds);

    Rect boundsThrough(const Matrix& matrix) const override;
    void draw(Painter& painter) const override;

protected:
    void onAddedToStage() override;
    void onRemovedFromStage() override;

private:
    Particle born() const;
    void move(Particle& particle, double seconds) const;

    ParticleOptions options_;
    double emitterX_ = 0, emitterY_ = 0, emitting_ = 0, toEmit_ = 0;
    std::vector<Particle> particles_;
    Connection step_;
};

}  // namespace velum
