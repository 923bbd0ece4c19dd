/*
 * Simulates small textured squares that are born, move, change colour and size, and die. advance()
 * moves the living, drops the dead and then emits new ones. born() takes its random values once
 * and turns each pair of start and end into a speed per second, so move() only has to add. draw()
 * hands each particle to the painter with a matrix of its own. While the system is on the stage, a
 * connection to velum's steps calls advance(). Lists of particles pass from ended systems to new
 * ones through a shared pool.
 */
#include "velum/Particles.h"

#include <algorithm>
#include <cmath>
#include <limits>
#include <numbers>
#include <pugixml.hpp>
#include <utility>

#include "base/RandomLooks.h"
#include "velum/Painter.h"
#include "velum/Velum.h"

namespace velum {

// Speeds are per second. One that flies adds speedX and speedY to x and y; one that circles gets x
// and y anew from angle and radius around startX and startY.
struct Particle {
    double age, lifespan;
    double x, y, startX, startY, speedX, speedY;
    double radialAcceleration, tangentialAcceleration;
    double angle, turnSpeed, radius, radiusSpeed;  // of one that circles
    double size, sizeSpeed, rotation, rotationSpeed;
    ParticleOptions::Color color, colorSpeed;
};

namespace {

using Color = ParticleOptions::Color;
using Spread = ParticleOptions::Spread;

// Lists of ended systems, to be used again with the room that they have.
std::vector<std::vector<Particle>>& pool() {
    // Allocated with new and not deleted, so a system destroyed late in the program's exit can
    // still hand its list back.
    static auto& lists = *new std::vector<std::vector<Particle>>;
    return lists;
}

// With value 10 and variance 2, a random number of 0.25 gives 10 + 2 * (−0.5) = 9.
double oneOf(const Spread& spread) {
    return spread.value + spread.variance * (2 * randomLooks().next() - 1);
}

template <class Combine>
Color combined(const Color& a, const Color& b, Combine combine) {
    return {combine(a.red, b.red), combine(a.green, b.green), combine(a.blue, b.blue),
            combine(a.alpha, b.alpha)};
}

// Each channel takes its own random number, so a variance can shift the hue too. The sums may
// leave 0 to 1; they are clamped only for drawing.
Color oneOf(const Color& color, const Color& variance) {
    return combined(color, variance, [](double c, double v) { return oneOf(Spread{c, v}); });
}

// Adding 0.5 rounds to the nearest step: 0.5 becomes 128. Alpha is left out, as the painter takes
// it separately.
std::uint32_t rgbOf(const Color& color) {
    const auto channel = [](double c) {
        return static_cast<std::uint32_t>(std::clamp(c, 0.0, 1.0) * 255 + 0.5);
    };
    return channel(color.red) << 16 | channel(color.green) << 8 | channel(color.blue);
}

}  // namespace

Color Color::fromArgb(std::uint32_t argb) {
    const auto channel = [&](int shift) { return static_cast<double>(argb >> shift & 255) / 255; };
    return {channel(16), channel(8), channel(0), channel(24)};
}

// Only an unreadable document or another root gives none. What is missing inside reads as 0 and
// replaces the defaults of ParticleOptions: without a duration, start() emits nothing.
std::optional<ParticleOptions> ParticleOptions::fromXml(std::string_view xml,
                                                        std::shared_ptr<const Texture> texture) {
    pugi::xml_document document;
    if (!document.load_buffer(xml.data(), xml.size())) return {};
    const pugi::xml_node config = document.child("particleEmitterConfig");
    if (!config) return {};

    const auto number = [&](const char* name, const char* attribute = "value") {
        const double value = config.child(name).attribute(attribute).as_double();
        // A NaN would pass through std::clamp() and make the cast of maxParticles undefined.
        return std::isfinite(value) ? value : 0;
    };
    const auto spread = [&](const char* name, const char* variance, double factor = 1) {
        return Spread{number(name) * factor, number(variance) * factor};
    };
    const auto color = [&](const char* name) {
        return Color{number(name, "red"), number(name, "green"), number(name, "blue"), number(name, "alpha")};
    };
    constexpr double degree = std::numbers::pi / 180;

    ParticleOptions o;
    o.texture = std::move(texture);
    o.x = {number("sourcePosition", "x"), number("sourcePositionVariance", "x")};
    o.y = {number("sourcePosition", "y"), number("sourcePositionVariance", "y")};
    o.lifespan = spread("particleLifeSpan", "particleLifespanVariance");
    o.speed = spread("speed", "speedVariance");
    o.angle = spread("angle", "angleVariance", degree);
    o.startSize = spread("startParticleSize", "startParticleSizeVariance");
    // pugixml compares names by exact case, so the uneven spelling, such as this capital F, has to
    // stay as the documents have it.
    o.endSize = spread("finishParticleSize", "FinishParticleSizeVariance");
    o.startRotation = spread("rotationStart", "rotationStartVariance", degree);
    o.endRotation = spread("rotationEnd", "rotationEndVariance", degree);
    o.gravityX = number("gravity", "x");
    o.gravityY = number("gravity", "y");
    o.radialAcceleration = spread("radialAcceleration", "radialAccelVariance");
    o.tangentialAcceleration = spread("tangentialAcceleration", "tangentialAccelVariance");
    o.circles = number("emitterType") == 1;
    o.startRadius = spread("maxRadius", "maxRadiusVariance");
    o.endRadius = spread("minRadius", "minRadiusVariance");
    o.turnSpeed = spread("rotatePerSecond", "rotatePerSecondVariance", degree);
    o.startColor = color("startColor");
    o.startColorVariance = color("startColorVariance");
    o.endColor = color("finishColor");
    o.endColorVariance = color("finishColorVariance");
    constexpr double mostParticles = 10000;
    // Clamped before the cast, since a double too large for an int has no defined result. At least
    // 1 keeps the rate of births above 0.
    o.maxParticles = static_cast<int>(std::clamp(number("maxParticles"), 1.0, mostParticles));
    o.duration = number("duration");
    constexpr double addToTarget = 1;  // OpenGL's number of the blend factor ONE
    o.lights = number("blendFuncDestination") == addToTarget;
    return o;
}

ParticleSystem::ParticleSystem(const ParticleOptions& options)
    : options_(options), emitterX_(options.x.value), emitterY_(options.y.value) {
    setTouchable(false);
    if (!pool().empty()) {
        particles_ = std::move(pool().back());
        pool().pop_back();
    }
    // advance() keeps to maxParticles, so the list does not grow beyond this room.
    particles_.reserve(static_cast<std::size_t>(options.maxParticles));
}

ParticleSystem::~ParticleSystem() {
    step_.disconnect();
    // clear() keeps the capacity, which is what the next system gains from the pool.
    particles_.clear();
    pool().push_back(std::move(particles_));
}

void ParticleSystem::start() {
    // Infinity less any step is still infinity, so advance() needs no case for endless emission.
    start(options_.duration < 0 ? std::numeric_limits<double>::infinity() : options_.duration);
}
void ParticleSystem::start(double seconds) {
    // Replaces the time that was left instead of adding to it. With 0 the births stop while the
    // living particles go on.
    emitting_ = seconds;
}

int ParticleSystem::particleCount() const {
    return static_cast<int>(particles_.size());
}

void ParticleSystem::setStartColor(std::uint32_t argb) {
    // Affects only particles born later, as each carries its own colour. Gravity, in contrast, is
    // read in move() and acts at once on those already flying.
    options_.startColor = Color::fromArgb(argb);
}
void ParticleSystem::setEndColor(std::uint32_t argb) {
    options_.endColor = Color::fromArgb(argb);
}

void ParticleSystem::onAddedToStage() {
    // The handler holds a bare this, so it must be disconnected before the system goes.
    if (hasVelum()) step_ = theVelum().advanced.add([this](double seconds) { advance(seconds); });
}
void ParticleSystem::onRemovedFromStage() {
    step_.disconnect();
}

void ParticleSystem::advance(double seconds) {
    // A system that has died out returns before changed() and so reports no change.
    if (particles_.empty() && emitting_ <= 0) return;
    changed();
    // The living move before any births, or newborn particles would be moved twice in one step.
    for (Particle& particle : particles_) move(particle, seconds);
    std::erase_if(particles_, [](const Particle& p) { return p.age >= p.lifespan; });

    if (emitting_ <= 0) return;
    // At full emission as many are born as die.
    const double perSecond = options_.maxParticles / std::max(options_.lifespan.value, 0.001);
    // The last step counts only the time that emission had left.
    const double emittingNow = std::min(seconds, emitting_);
    // The fraction carries over. At 50 a second, a step of 0.016 s adds 0.8 and bears none; the
    // next makes 1.6, bears one and leaves 0.6.
    toEmit_ += emittingNow * perSecond;
    emitting_ -= emittingNow;
    for (; toEmit_ >= 1; toEmit_ -= 1) {
        // Goes on counting down when full, so that missed births do not pile up and burst out
        // later.
        if (particleCount() >= options_.maxParticles) continue;
        // With 2.6 owed at 50 a second, the first moves ahead by 0.052 s and the second by 0.032
        // s.
        Particle particle = born();
        // Evenly over the step, so that a slow frame shows no clumps.
        move(particle, toEmit_ / perSecond);
        // After a long step a newborn may already have outlived its time.
        if (particle.age < particle.lifespan) particles_.push_back(particle);
    }
}

Particle ParticleSystem::born() const {
    const ParticleOptions& o = options_;
    Particle p{};
    // The floor keeps the divisions by lifespan below finite.
    p.lifespan = std::max(oneOf(o.lifespan), 0.01);
    // Kept from birth, so a moving emitter does not drag along particles that are already out.
    p.startX = emitterX_;
    p.startY = emitterY_;
    p.x = oneOf(Spread{emitterX_, o.x.variance});
    p.y = oneOf(Spread{emitterY_, o.y.variance});
    p.angle = oneOf(o.angle);
    const double speed = oneOf(o.speed);
    p.speedX = speed * std::cos(p.angle);
    p.speedY = speed * std::sin(p.angle);
    p.radialAcceleration = oneOf(o.radialAcceleration);
    p.tangentialAcceleration = oneOf(o.tangentialAcceleration);
    p.turnSpeed = oneOf(o.turnSpeed);
    p.radius = oneOf(o.startRadius);
    // From radius 100 to 20 in 4 s makes −20 a second.
    p.radiusSpeed = (oneOf(o.endRadius) - p.radius) / p.lifespan;
    p.size = std::max(oneOf(o.startSize), 0.1);
    // Both ends are at least 0.1, so the size does not pass through 0 during the lifespan.
    p.sizeSpeed = (std::max(oneOf(o.endSize), 0.1) - p.size) / p.lifespan;
    p.rotation = oneOf(o.startRotation);
    p.rotationSpeed = (oneOf(o.endRotation) - p.rotation) / p.lifespan;
    p.color = oneOf(o.startColor, o.startColorVariance);
    p.colorSpeed = combined(oneOf(o.endColor, o.endColorVariance), p.color,
                            [&](double end, double start) { return (end - start) / p.lifespan; });
    return p;
}

void ParticleSystem::move(Particle& p, double seconds) const {
    p.age += seconds;
    if (options_.circles) {
        p.angle += p.turnSpeed * seconds;
        p.radius += p.radiusSpeed * seconds;
        // Subtracting puts angle 0 to the left: with radius 50, x is startX − 50.
        p.x = p.startX - std::cos(p.angle) * p.radius;
        p.y = p.startY - std::sin(p.angle) * p.radius;
    } else {
        const double awayX = p.x - p.startX, awayY = p.y - p.startY;
        // The floor avoids dividing by 0 at the starting point, where the outward direction
        // becomes 0 and only gravity acts.
        const double distance = std::max(std::hypot(awayX, awayY), 0.01);
        const double outX = awayX / distance, outY = awayY / distance;
        // The tangent is the outward direction turned a quarter: outward (1, 0) gives (0, 1).
        p.speedX +=
            seconds * (options_.gravityX + outX * p.radialAcceleration - outY * p.tangentialAcceleration);
        p.speedY +=
            seconds * (options_.gravityY + outY * p.radialAcceleration + outX * p.tangentialAcceleration);
        // Uses the speed just updated: from rest, gravity 100 over 0.1 s gives speed 10 and a way
        // of 1.
        p.x += p.speedX * seconds;
        p.y += p.speedY * seconds;
    }
    p.size += p.sizeSpeed * seconds;
    p.rotation += p.rotationSpeed * seconds;
    p.color = combined(p.color, p.colorSpeed, [&](double c, double speed) { return c + speed * seconds; });
}

Rect ParticleSystem::boundsThrough(const Matrix& matrix) const {
    const Point emitter = matrix.apply({emitterX_, emitterY_});
    // An empty rectangle at the emitter: the particles themselves do not count towards the bounds.
    return {emitter.x, emitter.y, 0, 0};
}

void ParticleSystem::draw(Painter& painter) const {
    if (!options_.texture) return;
    for (const Particle& p : particles_) {
        // Centres the unit square before turning it, so it turns about its middle: size 10 spans
        // −5 to 5. Moving it to x and y has to come last.
        Matrix place{p.size, 0, 0, p.size, -p.size / 2, -p.size / 2};
        if (p.rotation != 0) place.rotate(p.rotation);
        place.translate(p.x, p.y);
        painter.placed(*options_.texture, place, rgbOf(p.color), std::clamp(p.color.alpha, 0.0, 1.0),
                       options_.lights);
    }
}

}  // namespace velum
