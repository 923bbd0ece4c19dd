/*
 * Runs particle effects from birth to end. The system's update() drives its emitters; a step first
 * moves or ends the living particles, then adds those that have come due. Sprites come from pools
 * shared by the scene's effects, or are made under a parent sprite and destroyed with their
 * particle. An emitter leaves the list once it has stopped emitting and its last particle is gone,
 * and the system disables itself when the list is empty; startEmittion() wakes it again. bind()
 * has to come before the first effect, since it sets the root that gives clock and pictures.
 */
#include "moraki/ParticleEmitter.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "base/Numbers.h"
#include "base/RandomLooks.h"
#include "moraki/FpsSync.h"
#include "moraki/GameRoot.h"

// Value 5 with spread 2 and a random number of 0.25 gives 5 + 2 * -0.5 = 4. Without spread no
// random number is used up.
double Varied::draw() const {
    return spread == 0 ? value : value + spread * (randomLooks().next() * 2 - 1);
}

namespace {

std::vector<const AtlasReference*> picturesOf(const Emission& emission, const GameRoot& root) {
    std::vector<const AtlasReference*> pictures;
    // With last below first the plain name is taken and the loop does not run; 1 to 3 gives three
    // numbered names.
    if (emission.last < emission.first) pictures.push_back(root.atlasReference(emission.picture));
    for (int i = emission.first; i <= emission.last; ++i)
        pictures.push_back(root.atlasReference(emission.picture + std::to_string(i)));
    // Names without a picture drop out. If none is left, addParticle() makes nothing.
    std::erase(pictures, nullptr);
    return pictures;
}

std::shared_ptr<GameSprite> makeSprite(Entity& parent, const Emission& emission,
                                       const AtlasReference& picture) {
    auto sprite = ComponentProvider::createGameSprite(
        parent, emission.layer,
        {.projection = emission.projection,
         .reference = &picture,
         .offset = {picture.width * emission.anchor.x, picture.height * emission.anchor.y}});
    sprite->init();
    return sprite;
}

}  // namespace

// --- One effect

void ParticleEmitter::follow(GameSprite& carrier, std::shared_ptr<const Point3> point) {
    // Holding the carrier lets step() still ask whether it is being destroyed.
    carrier_ = hold(&carrier);
    followed_ = point ? std::move(point) : carrier.position->point;
    location = {followed_->x, followed_->y, carrier.position->point->z};
}

void ParticleEmitter::update(double now, double frames) {
    framesSinceStep_ += frames;
    // A slow effect saves up its frames: after four passes of one frame it makes one step of 4, so
    // it moves as far as any other.
    if (emission.isSlow && ++passes_ % 4 != 0) return;
    step(now, std::exchange(framesSinceStep_, 0));
}

void ParticleEmitter::step(double now, double frames) {
    // lives() also moves the particle. It runs before emit(), so a new particle stays at its
    // birthplace until the next step.
    std::erase_if(particles_, [&](Particle& particle) { return !lives(particle, now, frames); });
    if (parent_ && parent_->isBeingDestroyed()) emits_ = false;
    if (!emits_) return;
    // Unlike the loss of the parent, which ends emission at once, this still lets the emit() below
    // bring what is due.
    if (carrier_ && carrier_->isBeingDestroyed())
        stopEmittion();
    else if (carrier_)
        location = {followed_->x, followed_->y, carrier_->position->point->z};
    emit(toInt32(now));
}

void ParticleEmitter::emit(std::int32_t now) {
    // Catches up by the interval. At a rate of 50 that is 20 ms: from 1000 to a now of 1050 it
    // passes 1020, 1040 and 1060, which makes three particles. What frameLimit cuts off waits for
    // the next step.
    for (int i = 0; i < emission.frameLimit && emission.rate > 0 && lastEmissionTime_ < now; ++i) {
        lastEmissionTime_ = toInt32(lastEmissionTime_ + 1000 / emission.rate);
        addParticle(now);
    }
    // Checked after the loop, so that the last step still emits.
    if (stops_ || now > endTime_) emits_ = false;
}

void ParticleEmitter::addParticle(std::int32_t now) {
    const double life = emission.life.draw();
    if (life <= 0 || pictures_.empty()) return;
    const auto index = static_cast<std::size_t>(randomLooks().next() * static_cast<double>(pictures_.size()));
    const AtlasReference& picture = *pictures_[index];
    Particle particle{};
    if (parent_) {
        particle.body.sprite = makeSprite(*parent_, emission, picture);
        particle.body.tint = particle.body.sprite->filter->applyFilter();
    } else {
        particle.pool = &system_->poolOf(emission, picture);
        particle.body = system_->take(*particle.pool, emission);
        // The shared limit is reached: this particle is left out, though its interval has been
        // counted.
        if (!particle.body.sprite) return;
    }
    particle.birth = location;
    particle.at = {location.x + Varied{0, emission.birthplace.x}.draw(),
                   location.y + Varied{0, emission.birthplace.y}.draw(), location.z + emission.height};
    particle.life = life;
    particle.end = now + life;
    // From the rise of a whole life to that of a frame: 60 over 2000 ms at 30 fps is 60 frames, so
    // 1 a frame.
    particle.rise = emission.rise.draw() / (life * system_->root_->sync().fps / 1000);

    const double direction = emission.direction.draw(), speed = emission.speed.draw();
    particle.velocity = {speed * std::cos(direction), speed * std::sin(direction)};
    particle.fallLimit = emission.bounce.draw();
    particle.jump = particle.velocity.y;

    // Changes the emitter's own copy of the emission, so the fan goes on from particle to
    // particle, also after a restart.
    emission.angle.value += emission.angleStep;
    particle.radius = emission.radius.draw();
    particle.shrinking = emission.shrinking.draw();
    particle.angle = emission.angle.draw();
    particle.turning = emission.turning.draw();

    // A sprite that was used before comes with its old looks.
    GameSprite& sprite = *particle.body.sprite;
    SpriteFilter& tint = *particle.body.tint;
    const double size = emission.scale.draw(), shade = randomLooks().next();
    // One random shade serves all four channels, which keeps the colour on the line between the
    // two tints: from 1 to 0.5 at shade 0.5 is 0.75.
    const auto between = [&](double from, double to) { return from + shade * (to - from); };
    const Emission::Tint &from = emission.tint, &to = emission.tintTo;
    tint.r = between(from.r, to.r);
    tint.g = between(from.g, to.g);
    tint.b = between(from.b, to.b);
    particle.alpha = between(from.a, to.a);
    tint.a = emission.appear > 0 ? 0 : particle.alpha;
    tint.updateFilterAllMembers();
    Matrix look;
    look.scale(size, size);
    look.rotate(emission.turn.draw());
    // Kept without the turn towards the flight. fly() starts from it each time, so that the turns
    // do not add up.
    particle.upright = look;
    if (emission.isGuided) look.rotate(std::atan2(particle.velocity.y, particle.velocity.x));
    sprite.matrix->setMatrix(look);
    sprite.position->move3(particle.at.x, particle.at.y, particle.at.z);
    particles_.push_back(std::move(particle));
}

// One step. At its end the sprite goes back to where it came from.
bool ParticleEmitter::lives(Particle& particle, double now, double frames) const {
    GameSprite& sprite = *particle.body.sprite;
    // Its sprite may have ended with the parent; then there is nothing to give back.
    if (sprite.isBeingDestroyed()) return false;

    emission.circles ? circle(particle, frames) : fly(particle, frames);
    particle.at.z += particle.rise * frames;
    const double left = particle.end - now;
    if (left < 0 || (emission.endsInTheMiddle && particle.radius < 0.1)) {
        if (particle.pool) {
            sprite.view->removeFromScene();
            particle.pool->free.push_back(std::move(particle.body));
        } else {
            sprite.destroy();
        }
        return false;
    }

    const double fadeTime = particle.life * emission.fade, appearTime = particle.life * emission.appear;
    const double age = particle.life - left;
    const bool fades = left < fadeTime;
    // With a life of 1000, appear 0.1 and fade 0.25, an age of 50 shows 0.5 and the last 100 ms
    // begin at 0.4. Where both shares overlap, fading wins.
    const double seen = fades ? left / fadeTime : age < appearTime ? age / appearTime : 1;
    if (particle.body.tint->a != particle.alpha * seen) {
        particle.body.tint->a = particle.alpha * seen;
        particle.body.tint->updateFilterAllMembers();
    }
    if (emission.growth != 0) {
        // Growth compounds by the frame, so one step of 2 frames at 0.1 gives 1.21, the same as
        // two steps of 1.
        const double size = std::pow(1 + emission.growth / (fades ? 2 : 1), frames);
        sprite.matrix->scale(size, size);
    }
    if (emission.spin != 0) sprite.matrix->rotate(emission.spin * frames);
    sprite.position->move3(particle.at.x, particle.at.y, particle.at.z);
    return true;
}

void ParticleEmitter::fly(Particle& particle, double frames) const {
    const Point way = particle.at - particle.birth;
    const double distance = std::hypot(way.x, way.y);
    // At the point of birth there is no outward direction; zero avoids the division. `across` is
    // outward turned by a quarter: (1, 0) becomes (0, 1).
    const Point outward = distance == 0 ? Point{} : way * (1 / distance), across{-outward.y, outward.x};
    particle.velocity = particle.velocity + (outward * emission.radialAcceleration +
                                             across * emission.tangentialAcceleration + emission.gravity) *
                                                frames;
    particle.at = Point3(particle.at + particle.velocity * frames, particle.at.z);
    // Each bounce starts with half the vertical speed of the one before: a particle born with -8
    // jumps with -4, then -2.
    if (particle.fallLimit > 0 && particle.velocity.y > particle.fallLimit)
        particle.velocity.y = particle.jump /= 2;
    if (!emission.isGuided) return;
    Matrix turned = particle.upright;
    turned.rotate(std::atan2(particle.velocity.y, particle.velocity.x));
    particle.body.sprite->matrix->setMatrix(turned);
}

void ParticleEmitter::circle(Particle& particle, double frames) const {
    particle.angle += particle.turning * frames;
    particle.radius -= particle.shrinking * frames;
    // Measured from the birth point, so the ring stays where it began when the emitter moves on,
    // and the random birthplace offset is gone after the first step.
    particle.at.x = particle.birth.x - std::cos(particle.angle) * particle.radius;
    particle.at.y = particle.birth.y - std::sin(particle.angle) * particle.radius;
}

// --- All effects

void ParticleEmitterSystem::bind() {
    root_ = &GameRoot::of(*owner());
}

std::shared_ptr<ParticleEmitter> ParticleEmitterSystem::emit(const Emission& emission, const Point3& at,
                                                             GameSprite* parent) {
    auto emitter = std::make_shared<ParticleEmitter>();
    emitter->emission = emission;
    emitter->system_ = this;
    emitter->parent_ = hold(parent);
    emitter->pictures_ = picturesOf(emission, *root_);
    startEmittion(emitter, at);
    return emitter;
}

void ParticleEmitterSystem::startEmittion(const std::shared_ptr<ParticleEmitter>& emitter, const Point3& at) {
    const std::int32_t now = root_->sync().currentGameTime;
    emitter->location = at;
    emitter->lastEmissionTime_ = now;
    emitter->endTime_ = toInt32(static_cast<double>(now) + emitter->emission.duration);
    emitter->emits_ = true;
    emitter->stops_ = false;
    // An emitter still at work is not listed twice; its living particles go on beside the new
    // ones.
    if (std::ranges::find(emitters_, emitter) == emitters_.end()) emitters_.push_back(emitter);
    enable();
}

ParticleEmitter::Pool& ParticleEmitterSystem::poolOf(const Emission& emission,
                                                     const AtlasReference& picture) {
    for (Pool& pool : pools_)
        if (pool.picture == &picture && pool.layer == emission.layer && pool.most == emission.sharedSprites)
            return pool;
    // A deque leaves its elements in place when it grows at the end, and particles keep pointers
    // to their pools.
    pools_.push_back({&picture, emission.layer, emission.sharedSprites});
    return pools_.back();
}

// The one given back last, or a new one; none when there are too many.
ParticleEmitter::Body ParticleEmitterSystem::take(Pool& pool, const Emission& emission) {
    if (!pool.free.empty()) {
        ParticleEmitter::Body body = std::move(pool.free.back());
        pool.free.pop_back();
        body.sprite->view->addToScene();
        return body;
    }
    // The empty body tells addParticle() to give up. `made` never falls on a return, because
    // returned bodies are reused first.
    if (pool.most > 0 && pool.made == pool.most) return {};
    ++pool.made;
    if (!home_) home_ = root_->create<Entity>();
    auto sprite = makeSprite(*home_, emission, *pool.picture);
    return {sprite, sprite->filter->applyFilter()};
}

void ParticleEmitterSystem::update() {
    const FpsSync& clock = root_->sync();
    for (const auto& emitter : emitters_) emitter->update(clock.currentGameTime, clock.precise);
    std::erase_if(emitters_, [](const auto& emitter) { return emitter->isOver(); });
    if (emitters_.empty()) disable();
}

void ParticleEmitterSystem::clockJumped(std::int32_t, std::int32_t gameTime) {
    for (const auto& emitter : emitters_) {
        // Moves the stored times along with the clock: after a jump of 300 an end of 5000 becomes
        // 5300 and the particle keeps its remaining life. An endless end stays, as the sum would
        // wrap round.
        emitter->lastEmissionTime_ = wrappingSum(emitter->lastEmissionTime_, gameTime);
        if (emitter->endTime_ != Emission::endless)
            emitter->endTime_ = wrappingSum(emitter->endTime_, gameTime);
        for (auto& particle : emitter->particles_) particle.end += gameTime;
    }
}

void ParticleEmitterSystem::clearAll() {
    // Emptying both lists and the flag makes isOver() true for whoever still holds an emitter.
    // Pooled sprites are passed over here because they hang under home_, which is destroyed last.
    for (const auto& emitter : std::exchange(emitters_, {})) {
        emitter->emits_ = false;
        for (const auto& particle : std::exchange(emitter->particles_, {}))
            if (!particle.pool) particle.body.sprite->destroy();
    }
    pools_.clear();
    if (home_) std::exchange(home_, nullptr)->destroy();
}

void ParticleEmitterSystem::destroy() {
    clearAll();
    Behavior::destroy();
}
