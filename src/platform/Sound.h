#pragma once

#include <cstdint>
#include <map>
#include <memory>
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "base/Signal.h"

namespace platform {

// A sound that can play any number of times at once.
class Sound;
using SoundPointer = std::shared_ptr<const Sound>;

// WAV, or OGG of 44,100 Hz. Nothing if it is neither, or damaged. Any thread may call it.
SoundPointer decodeSound(std::span<const std::uint8_t> file);

// SDL 3 also looks after its sound devices whenever it is asked for events, and would find this one half
// made. After a second it only waits for a sound server that does not answer.
bool isSoundDeviceHalfMade();

// One playing copy. It plays on without being held. All of this works the same without a sound device, only
// unheard: the end comes when the clock says so.
class SoundChannel {
public:
    virtual ~SoundChannel() = default;
    virtual void setVolume(double volume) = 0;  // 0 to 1
    virtual double volume() const = 0;
    virtual void stop() = 0;
    virtual bool isPlaying() const = 0;

    Signal<> soundComplete;  // it has played to its end; a stop is no end
};

inline constexpr int untilStopped = 2147483647;
// Nothing if there is no sound to play.
std::shared_ptr<SoundChannel> play(const SoundPointer& sound, double positionMs = 0, int repeats = 0,
                                   double volume = 1);

// Sounds by name that are muted, paused and stopped together.
class SoundGroup {
public:
    struct Play {
        double volume = 1;
        bool allowInterrupt = true;  // a playing copy starts again; else it is left alone
        double startTime = 0;        // ms
        int loops = 0;
        bool allowMultiple = false;  // a new copy sounds beside the others
    };
    // An id without a sound plays nothing, and says so once.
    void add(std::string_view id, SoundPointer sound);
    void play(std::string_view id, const Play& how);
    void play(std::string_view id) { play(id, Play{}); }
    // Endlessly. A loop that already plays and is not fading goes on untouched.
    void playLoop(std::string_view id, double volume = 1);

    bool isPlaying(std::string_view id) const;
    void fadeTo(std::string_view id, double volume, double milliseconds);  // to 0: it stops there
    // Some copy of it has played to its end. A stop or a fade-out is no end.
    Signal<>& ended(std::string_view id);

    // Sounds run on while they are muted, and new ones join them.
    void setMute(bool mute);
    void pauseAll();
    bool isPaused() const { return paused_; }
    void resumeAll();
    void stopAll();

private:
    struct Voice;
    struct Entry {
        SoundPointer sound;
        bool toldMissing = false;
        std::vector<std::shared_ptr<Voice>> voices;
        Signal<> ended;
    };
    Entry& entry(std::string_view id);
    const Entry* find(std::string_view id) const;
    void start(Entry& entry, const Play& how);
    double heardVolume(const Voice& voice) const;
    void fadeOn();
    template <class F>
    void forAllVoices(F&& stays);

    std::map<std::string, Entry, std::less<>> entries_;
    bool muted_ = false;
    bool paused_ = false;
    Connection fading_;
};

// The two groups of the game. They outlive a restart.
SoundGroup& musicGroup();
SoundGroup& sfxGroup();

}  // namespace platform
