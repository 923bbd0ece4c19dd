#pragma once

#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "city/Parts.h"

// The ears of the scene. Another room puts its own in place of this one, which is silent.
class CanvasSound {
public:
    virtual ~CanvasSound() = default;

    // One playing copy of a sound.
    class Channel {
    public:
        virtual ~Channel() = default;
        virtual void setVolume(double volume) = 0;  // 0 to 1
        virtual void stop() = 0;
        virtual bool isPlaying() const = 0;
    };
    // Once, or until it is stopped; none if there is no such sound.
    virtual std::shared_ptr<Channel> play(std::string_view id, double volume, bool loops) {
        static_cast<void>(id), static_cast<void>(volume), static_cast<void>(loops);
        return nullptr;
    }
};

// What the scene can play. Each is one sound or one of several that vary.
enum class SceneSound {
    ARROW_LAUNCH,
    BEAM_FIRE,
    BLAST_LAUNCH,
    BUILDING_EXPLOSION,
    CITY_BUILDING_SELECTMOVE,
    CITY_CONSTRUCTION_STARTED,
    CITY_HARVEST_RESOURCES,
    CITY_JOB_FINISHED,
    CRYSTAL_SPENT,
    CURSE_IMPACT,
    CURSE_LAUNCH,
    ERROR,
    FLAME,
    FREEZE,
    HARVEST_COMPLETE,
    HEALING_BEAM,
    HEAL_EFFECT,
    HEAVY_ARTILLERY,
    HIT_EXPLOSIVE,
    HIT_NORMAL,
    HURLING_AIR,
    KETHERAN_BLACKOUT,
    KETHERAN_BURNING,
    KETHERAN_IGNITE,
    KETHERAN_LAUNCH,
    LIGHTNING,
    LIGHT_ARTILLERY,
    LONG_LIGHTNING,
    MAGIC_SPHERE,
    POSSESS_EFFECT,
    POSSESS_LAUNCH,
    PUNCH,
    PYROBLAST_HIT,
    QUORIN_CONSTRUCT,
    RECOVER_EFFECT,
    ROCKET,
    SHORT_LIGHTNING,
    STAR_GAIN,
    STUN,
    SWORD_SWING,
    TAP,
    TELEPORT_EFFECT,
    TRAPS_EXPLODE,
    TROOP_DEATH,
    TROOP_DEPLOY,
    VARN_BLAST_PREPARE,
    VICTORY,
};

// A sound that plays. Whoever started a loop stops it; a sound that has ended does not mind.
class SoundContainer {
public:
    void stopSound();

private:
    friend class SoundPlayer;
    std::shared_ptr<CanvasSound::Channel> channel_;
    std::shared_ptr<GameSprite> owner_;
    double coefficient_ = 1;
    double volume_ = 0;
};

// All sounds of a scene. They become quiet while their owner is off the screen.
class SoundPlayer : public ScenePart<Behavior> {
public:
    static constexpr ComponentKey<SoundPlayer> key{"SoundPlayer"};
    explicit SoundPlayer(CanvasSound& sound) : sound_(sound) {}

    // Without a coefficient, most hits are silent. Those that loop do so until their handle stops them.
    std::shared_ptr<SoundContainer> play(SceneSound sound, GameSprite* owner = nullptr);
    std::shared_ptr<SoundContainer> play(SceneSound sound, GameSprite* owner, double coefficient);

    // Sounds go on while it is off, unheard.
    void setSfxEnabled(bool enabled) { sfxEnabled_ = enabled; }

    // For who loads them: every id that may be asked for.
    static std::vector<std::string> allIds();

    void update() override;

private:
    double volumeOf(const SoundContainer& sound) const;

    CanvasSound& sound_;
    std::vector<std::shared_ptr<SoundContainer>> playing_;
    bool sfxEnabled_ = true;
    double wait_ = 20;  // logical frames to the next look at all volumes
};
