#pragma once

#include <functional>
#include <memory>
#include <vector>

#include "base/Quadratic.h"
#include "city/Parts.h"
#include "city/Trails.h"

// Moves everything that flies from one fighter to another: arrows, bombs, rockets, bolts. Whoever launches
// something makes its sprite where it starts and says what happens on arrival; damage hangs on that.
//
// Distances are tiles, times logical frames.
class ParticleManager : public ScenePart<Behavior> {
public:
    static constexpr ComponentKey<ParticleManager> key{"ParticleManager"};
    static ParticleManager& of(const CanvasGameRoot& root);

    // Runs when the sprite stands on its target, and has to end it, or to send it on.
    using Arrival = std::function<void()>;

    // Straight on.
    struct Line {
        double speed = 0.3;
        bool rotate = false;  // turns the sprite to where it flies, once
        Trail trail = Trail::NONE;
    };
    void pushLinearParticle(std::shared_ptr<GameSprite> particle, const Point3& start, const Point3& target,
                            const Line& line, Arrival arrived);

    // In an arc.
    struct Arc {
        double speed = 0.4;
        double degree = 0.4;          // height half way, as a share of the distance
        bool maxHeightFixed = false;  // then it is the height itself
        bool rotate = false;          // keeps the sprite turned to where it flies
        Trail trail = Trail::NONE;
        std::shared_ptr<GameSprite> followSprite = {};  // moves, and the flight moves along
    };
    void pushProjectileParticle(std::shared_ptr<GameSprite> particle, const Point3& start,
                                const Point3& target, const Arc& arc, Arrival arrived);

    void update() override;
    // All sprites vanish, and none arrives.
    void reset() override;

private:
    struct Flight {
        std::shared_ptr<GameSprite> particle;
        Point3 target;
        Point3 step;  // of a logical frame; on an arc without height
        Trail trail;
        Arrival arrived;
        double traceWait = 1;  // logical frames

        bool hasArrived(bool hasHeight) const;
    };
    struct ArcFlight : Flight {
        Quadratic height;  // by the distance that is left
        bool isGuided;
        Matrix initialMatrix;
        std::shared_ptr<GameSprite> followed;
        Point followedFrom;
        Point shift = {};  // by how much the followed one has moved

        double turn(Point way);  // on the canvas; the angle
    };
    static Point3 stepOf(const Point3& start, const Point3& target, double speed);
    void leaveTrace(Flight& flight, double frames, double angle);
    bool move(Flight& flight, double frames);
    bool move(ArcFlight& flight, double frames);
    template <class Kind>
    void moveAll(std::vector<Kind>& flights);

    std::vector<Flight> linearParticles_;
    std::vector<ArcFlight> projectileParticles_;
};
