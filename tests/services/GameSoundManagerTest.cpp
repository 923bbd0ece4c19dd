/*
 * Plays silent sounds under the game's own names on a driven clock, and checks the fade between
 * two pieces of music and the timing of ambient sounds. The fixture fills the shared sound groups,
 * and its tests move time on with driven.play() before asking a group what is playing.
 */
#include "services/GameSoundManager.h"

#include <gtest/gtest.h>

#include "platform/Driven.h"
#include "platform/Sound.h"
#include "services/UiSounds.h"
#include "velum/Frames.h"

using platform::musicGroup;
using platform::sfxGroup;

namespace {

// A second of silence.
platform::SoundPointer silence() {
    constexpr std::uint32_t rate = 8000;
    std::string wave = "RIFF....WAVEfmt ";
    // Writes the lowest byte first, as WAVE wants it: 8000 is 0x1F40 and becomes 40 1F 00 00.
    const auto number = [&](std::uint32_t value, int bytes) {
        for (; bytes > 0; --bytes, value >>= 8) wave += static_cast<char>(value & 0xFF);
    };
    // Length of this block, PCM, one channel, samples a second, bytes a second, bytes a sample,
    // bits a sample.
    number(16, 4), number(1, 2), number(1, 2), number(rate, 4), number(rate, 4), number(1, 2), number(8, 2);
    wave += "data";
    number(rate, 4);
    // Samples of eight bits are unsigned, so silence lies in the middle at 0x80, not at 0.
    wave += std::string(rate, '\x80');
    return platform::decodeSound({reinterpret_cast<const std::uint8_t*>(wave.data()), wave.size()});
}

class GameSounds : public testing::Test {
protected:
    GameSounds() {
        // The 0 leaves a driver alone that the environment already names.
        setenv("SDL_AUDIODRIVER", "dummy", 0);
        frames += showFrames(velum);
        sounds.addSounds();
        for (const char* id : {"s_city", "s_combat"}) musicGroup().add(id, silence());
        sfxGroup().add("s_ambient", silence());
    }
    ~GameSounds() override {
        musicGroup().stopAll();
        sfxGroup().stopAll();
    }
    // Goes on in steps of 100 ms and stops at the first that hears the sound, so the rest of the
    // time is not used up.
    bool hearsAmbientWithin(double seconds) {
        for (double passed = 0; passed < seconds; passed += 0.1) {
            driven.play(100);
            if (sfxGroup().isPlaying("s_ambient")) return true;
        }
        return false;
    }

    Driven driven;
    velum::Velum velum;
    Connections frames;
    Context context;
    GameSoundManager& sounds = context.get<GameSoundManager>();
};

}  // namespace

TEST_F(GameSounds, fadeFromCityToBattleAndBack) {
    sounds.playCityMusic();
    EXPECT_TRUE(musicGroup().isPlaying("s_city"));
    sounds.playCombatMusic();
    EXPECT_TRUE(musicGroup().isPlaying("s_combat"));
    // The fade ends between 1900 and 2100 ms; until then both pieces play.
    driven.play(1900);
    EXPECT_TRUE(musicGroup().isPlaying("s_city"));
    driven.play(200);
    EXPECT_FALSE(musicGroup().isPlaying("s_city"));
    sounds.playCityMusic();
    driven.play(2100);
    EXPECT_TRUE(musicGroup().isPlaying("s_city"));
    EXPECT_FALSE(musicGroup().isPlaying("s_combat"));
}

TEST_F(GameSounds, bringAnAmbientSoundNowAndThenWhileInTheCity) {
    bool isInCity = true;
    sounds.isInCity = [&] { return isInCity; };
    sounds.playCityMusic();
    EXPECT_FALSE(hearsAmbientWithin(9.8));
    EXPECT_TRUE(hearsAmbientWithin(20.4));
    // Lets the one-second sound run out, or the next question would hear the same one again.
    driven.play(1100);
    EXPECT_TRUE(hearsAmbientWithin(30.4));
    isInCity = false;
    driven.play(1100);
    EXPECT_FALSE(hearsAmbientWithin(60));
}
