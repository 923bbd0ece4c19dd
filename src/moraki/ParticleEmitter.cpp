#include "moraki/ParticleEmitter.h"

#include <cmath>
#include <utility>

#include "base/Numbers.h"
#include "base/RandomLooks.h"
#include "moraki/FpsSync.h"
#include "moraki/GameRoot.h"

// --- Particles

void ParticleEmission::destroy() {
    if (std::exchange(destroyed_, true)) return;
    if (sprite) sprite->destroy();
    if (particleEmitter) particleEmitter->forget(*this);
}

double ParticleEmission::gameTime() const {
    return particleEmitter->gameRoot->sync().currentGameTime;
}
double ParticleEmission::precise() const {
    return particleEmitter->gameRoot->sync().precise;
}

void ParticleEmission::moveSprite() {
    if (sprite) sprite->position->move(x, y);
}

void DefaultParticleEmission::update() {
    const double frames = precise();
    const double dx = x - startX, dy = y - startY;
    const double distance = std::hypot(dx, dy);
    const Point radial = distance == 0 ? Point{} : Point{dx / distance, dy / distance};
    velocityX += (radial.x * radialAcceleration - radial.y * tangentialAcceleration + gravityX) * frames;
    velocityY += (radial.y * radialAcceleration + radial.x * tangentialAcceleration + gravityY) * frames;
    x += velocityX * frames;
    y += velocityY * frames;
    moveSprite();
    if (gameTime() > endLifeTime) destroy();
}

void GuidedParticleEmission::init() {
    if (!sprite) return;
    upright_ = sprite->matrix->modificationMatrix();
    sprite->matrix->rotate(std::atan2(velocityY, velocityX));
}

void GuidedParticleEmission::update() {
    DefaultParticleEmission::update();
    if (destroyed_ || !sprite) return;
    Matrix turned = upright_;
    turned.rotate(std::atan2(velocityY, velocityX));
    sprite->matrix->setMatrix(turned);
}

void RadialParticleEmission::update() {
    const double frames = precise();
    emitRotation += emitRotationDelta * frames;
    emitRadius -= emitRadiusDelta * frames;
    x = startX - std::cos(emitRotation) * emitRadius;
    y = startY - std::sin(emitRotation) * emitRadius;
    moveSprite();
    if (gameTime() > endLifeTime) destroy();
}

void LateFade::begin(GameSprite& sprite, double life, double share) {
    time_ = life * share;
    if (sprite.filter) filter_ = sprite.filter->applyFilterAlpha(1);
}

void LateFade::update(double left) {
    if (!filter_ || left >= time_) return;
    filter_->a = left / time_;
    filter_->updateFilterAllMembers();
}

void TimedRadialParticleEmission::init() {
    if (sprite) fade_.begin(*sprite, endLifeTime - gameTime(), fadeShare_);
}

void TimedRadialParticleEmission::update() {
    RadialParticleEmission::update();
    if (!destroyed_) fade_.update(endLifeTime - gameTime());
}

// --- Templates

double EmissionReference::spread() {
    return randomLooks().next() * 2 - 1;
}

std::shared_ptr<ParticleEmission> EmissionReference::createParticle(ParticleEmitter&) {
    return nullptr;
}

namespace {

// What both kinds begin with. False if the particle would not live.
template <class Template, class Particle>
bool beginLife(const Template& t, Particle& particle, ParticleEmitter& emitter, double (*spread)()) {
    particle.particleEmitter = &emitter;
    particle.startX = emitter.mEmitterX;
    particle.startY = emitter.mEmitterY;
    particle.x = particle.startX + t.parameterEmitterXVariance * spread();
    particle.y = particle.startY + t.parameterEmitterYVariance * spread();
    const double life = t.parameterLifespan + t.parameterLifespanVariance * spread();
    particle.endLifeTime = emitter.gameRoot->sync().currentGameTime + life;
    return life > 0;
}

}  // namespace

std::shared_ptr<ParticleEmission> DefaultEmissionReference::createParticle(ParticleEmitter& emitter) {
    auto particle = newParticle();
    if (!beginLife(*this, *particle, emitter, spread)) return nullptr;
    particle->sprite = createParticleSprite(particle->x, particle->y);
    const double angle = parameterEmitAngle + parameterEmitAngleVariance * spread();
    const double speed = parameterSpeed + parameterSpeedVariance * spread();
    particle->velocityX = speed * std::cos(angle);
    particle->velocityY = speed * std::sin(angle);
    particle->gravityX = parameterGravityX;
    particle->gravityY = parameterGravityY;
    particle->radialAcceleration = particleRadialAcceleration;
    particle->tangentialAcceleration = particleTangentialAcceleration;
    particle->init();
    return particle;
}

std::shared_ptr<ParticleEmission> RadialEmissionReference::createParticle(ParticleEmitter& emitter) {
    auto particle = newParticle();
    if (!beginLife(*this, *particle, emitter, spread)) return nullptr;
    particle->sprite = createParticleSprite(particle->x, particle->y);
    particle->emitRadiusDelta = emitRadiusDelta + emitRadiusDeltaVariance * spread();
    particle->emitRotationDelta = emitRotationDelta + emitRotationDeltaVariance * spread();
    particle->emitRadius = emitRadius + emitRadiusVariance * spread();
    particle->emitRotation = emitRotation + emitRotationVariance * spread();
    particle->init();
    return particle;
}

std::shared_ptr<GameSprite> DefaultEmissionReference::createParticleSprite(double, double) {
    return nullptr;
}
std::shared_ptr<GameSprite> RadialEmissionReference::createParticleSprite(double, double) {
    return nullptr;
}

std::shared_ptr<DefaultParticleEmission> DefaultEmissionReference::newParticle() {
    return std::make_shared<DefaultParticleEmission>();
}
std::shared_ptr<DefaultParticleEmission> GuidedEmissionReference::newParticle() {
    return std::make_shared<GuidedParticleEmission>();
}
std::shared_ptr<RadialParticleEmission> RadialEmissionReference::newParticle() {
    return std::make_shared<RadialParticleEmission>();
}

// --- ParticleEmitter

void ParticleEmitter::bind() {
    gameRoot = static_cast<GameRoot*>(owner()->root());
}

void ParticleEmitter::startEmittion(double x, double y) {
    setLocation(x, y);
    lastEmissionTime_ = gameRoot->sync().currentGameTime;
    enable();
}

void ParticleEmitter::stopEmittion() {
    emissionReference->parameterEmissionEndTime = gameRoot->sync().currentGameTime;
}

void ParticleEmitter::start() {
    Behavior::start();
    emissionActive_ = true;
}

void ParticleEmitter::stop() {
    Behavior::stop();
    if (!isBeingDestroyed() && emissionReference->destroyOnEnd) destroy();
}

void ParticleEmitter::update() {
    for (std::size_t i = particles_.size(); i-- > 0;) {
        if (i >= particles_.size()) continue;
        const std::shared_ptr<ParticleEmission> particle = particles_[i];  // it may end itself
        particle->update();
    }
    if (emissionActive_) emit();
    if (gameRoot->sync().currentGameTime > emissionReference->parameterEmissionEndTime)
        emissionActive_ = false;
    if (!emissionActive_ && particles_.empty()) disable();
}

void ParticleEmitter::emit() {
    const double rate = emissionReference->parameterEmissionRate;
    if (!(rate > 0)) return;
    const std::int32_t now = gameRoot->sync().currentGameTime;
    for (int emitted = 0; emitted < emissionReference->frameLimit && lastEmissionTime_ < now; ++emitted) {
        lastEmissionTime_ = toInt32(lastEmissionTime_ + 1000 / rate);
        if (auto particle = emissionReference->createParticle(*this))
            particles_.push_back(std::move(particle));
    }
}

void ParticleEmitter::forget(const ParticleEmission& particle) {
    std::erase_if(particles_, [&](const auto& other) { return other.get() == &particle; });
}

void ParticleEmitter::clockJumped(std::int32_t, std::int32_t gameTime) {
    lastEmissionTime_ = wrappingSum(lastEmissionTime_, gameTime);
    std::int32_t& end = emissionReference->parameterEmissionEndTime;
    if (end != EmissionReference::endless) end = wrappingSum(end, gameTime);
    for (const auto& particle : particles_) particle->endLifeTime += gameTime;
}

void ParticleEmitter::destroy() {
    if (isBeingDestroyed()) return;
    Entity* home = owner();
    Behavior::destroy();
    for (const auto& particle : std::exchange(particles_, {})) particle->destroy();
    if (home) system_->removeHome(*home);
}

// --- ParticleEmitterSystem

std::shared_ptr<ParticleEmitter> ParticleEmitterSystem::addEmitter(
    std::shared_ptr<EmissionReference> reference) {
    auto home = owner()->root()->create<Entity>();
    auto emitter = std::make_shared<ParticleEmitter>(*this, std::move(reference));
    home->add(emitter);
    home->init();
    emitters_.push_back(std::move(home));
    return emitter;
}

void ParticleEmitterSystem::removeEmitter(ParticleEmitter& emitter) {
    emitter.destroy();
}

void ParticleEmitterSystem::removeHome(Entity& home) {
    std::erase_if(emitters_, [&](const auto& other) { return other.get() == &home; });
    home.destroy();
}

void ParticleEmitterSystem::clearAll() {
    for (const auto& home : std::exchange(emitters_, {})) home->destroy();
}

void ParticleEmitterSystem::destroy() {
    clearAll();
    Attribute::destroy();
}
