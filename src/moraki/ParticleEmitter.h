#pragma once

#include <cstdint>
#include <deque>
#include <limits>
#include <memory>
#include <vector>

#include "moraki/Component.h"
#include "moraki/ComponentProvider.h"

// Anything from value − spread to value + spread. Each particle draws its own.
struct Varied {
    double value = 0, spread = 0;
    double draw() const;
};

// What particles look like and how they move: the whole of an effect. Lengths are in the units of the
// projection, times are milliseconds of the game, angles radians; what changes does so by the logical frame.
struct Emission {
    static constexpr std::int32_t endless = std::numeric_limits<std::int32_t>::max();
    struct Tint {
        double r = 1, g = 1, b = 1, a = 1;
    };

    // --- The picture: `picture`, or one of `picture<first>` to `picture<last>`.
    const char* picture = "";
    int first = 0, last = -1;
    int layer = 0;
    ComponentProvider::ProjectionKind projection = ComponentProvider::PROJECTION_BASE;
    Point anchor = {0.5, 0.5};
    Varied scale = {1}, turn = {};
    Tint tint = {}, tintTo = tint;  // somewhere between the two
    double appear = 0, fade = 0;    // over this first and this last share of its life
    double growth = 0;              // by this share, by half of it while it fades
    double spin = 0;

    // --- How many.
    std::int32_t duration = endless;
    double rate = 0;  // particles a second
    int frameLimit = 10;
    int sharedSprites = 0;  // all effects of this kind have so many together; 0: as many as they need
    bool isSlow = false;    // so that a step in every fourth pass will do
    Varied life = {};
    Point birthplace = {};  // so far from the emitter's point at most
    double height = 0;      // above it
    Varied rise = {};       // in all its life

    // --- The way: it flies …
    Varied speed = {}, direction = {};
    Point gravity = {};
    double radialAcceleration = 0, tangentialAcceleration = 0;  // seen from the emitter's point
    bool isGuided = false;                                      // turned to where it flies
    Varied bounce = {};  // falling faster than this it jumps up again, half as high; 0: never

    // … or it circles the emitter's point.
    bool circles = false;
    Varied radius = {}, shrinking = {};
    Varied angle = {}, turning = {};
    double angleStep = 0;  // from one particle to the next
    bool endsInTheMiddle = false;
};

// One effect at work. It ends with its last particle.
class ParticleEmitter {
public:
    Emission emission;  // a change takes hold with the next particle
    Point3 location;

    // Goes along with the point, at the carrier's height, and stops when the carrier is destroyed. Without a
    // point it is the carrier's own.
    void follow(GameSprite& carrier, std::shared_ptr<const Point3> point = nullptr);
    // What was due until now still comes, and what is out finishes its life.
    void stopEmittion() { stops_ = true; }

    bool isOver() const { return !emits_ && particles_.empty(); }
    std::size_t particleCount() const { return particles_.size(); }

private:
    friend class ParticleEmitterSystem;
    // A sprite with its tint. The scene's are used again and again.
    struct Body {
        std::shared_ptr<GameSprite> sprite;
        std::shared_ptr<SpriteFilter> tint;
    };
    struct Pool {
        const AtlasReference* picture;
        int layer;
        int most;  // 0: no limit
        std::vector<Body> free = {};
        int made = 0;
    };
    struct Particle {
        Body body;
        Pool* pool;  // none: it ends with its sprite
        Point3 at;
        Point birth;
        double life, end, alpha;
        double rise;
        Point velocity;
        double fallLimit, jump;
        double radius, shrinking, angle, turning;
        Matrix upright;
    };

    void update(double now, double frames);
    void step(double now, double frames);
    void emit(std::int32_t now);
    void addParticle(std::int32_t now);
    bool lives(Particle& particle, double now, double frames) const;
    void fly(Particle& particle, double frames) const;
    void circle(Particle& particle, double frames) const;

    class ParticleEmitterSystem* system_ = nullptr;
    std::shared_ptr<GameSprite> parent_;  // of the particles, if it is not the scene
    std::vector<const AtlasReference*> pictures_;
    std::shared_ptr<GameSprite> carrier_;
    std::shared_ptr<const Point3> followed_;
    std::vector<Particle> particles_;
    std::int32_t lastEmissionTime_ = 0, endTime_ = 0;
    int passes_ = 0;
    double framesSinceStep_ = 0;
    bool emits_ = false, stops_ = false;
};

// All effects of a scene. Their randomness is for the looks only and never touches the battle's.
class ParticleEmitterSystem : public Behavior {
public:
    static constexpr ComponentKey<ParticleEmitterSystem> key{"ParticleEmitterSystem"};
    ParticleEmitterSystem() { startEnabled = false; }

    // Begins at once. Particles that hang under a sprite move along with it and end with it.
    std::shared_ptr<ParticleEmitter> emit(const Emission& emission, const Point3& at,
                                          GameSprite* parent = nullptr);
    // Once more, also after its end.
    void startEmittion(const std::shared_ptr<ParticleEmitter>& emitter, const Point3& at);
    void clearAll();

    void bind() override;
    void update() override;
    void destroy() override;
    void clockJumped(std::int32_t realTime, std::int32_t gameTime) override;

private:
    friend class ParticleEmitter;
    using Pool = ParticleEmitter::Pool;
    Pool& poolOf(const Emission& emission, const AtlasReference& picture);
    ParticleEmitter::Body take(Pool& pool, const Emission& emission);

    GameRoot* root_ = nullptr;
    std::vector<std::shared_ptr<ParticleEmitter>> emitters_;
    std::deque<Pool> pools_;
    std::shared_ptr<Entity> home_;  // of all sprites in the pools
};
