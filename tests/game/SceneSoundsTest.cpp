/*
 * Checks through SDL_mixer's own channels how SceneSounds holds down the noise of a crowded scene.
 * The sounds are loaded and the audio device opened first, since both take turns of the loop. Then
 * come equal loops, which share a channel, and after them single sounds at set times of a driven
 * clock.
 */
#include "game/screens/SceneSounds.h"

#include <SDL_mixer.h>
#include <gtest/gtest.h>

#include <algorithm>

#include "platform/Driven.h"
#include "platform/Files.h"
#include "platform/Sound.h"
#include "services/AtlasManager.h"

TEST(SceneSounds, areNotAddedUpWhenMuchHappensAtOnce) {
    // The last argument 0 keeps a driver that is already set in the environment. It must happen
    // before the first sound opens the device.
    setenv("SDL_AUDIODRIVER", "dummy", 0);
    Driven driven;
    velum::AssetManager& assets = theAtlasManager().assetManager();
    for (const char* id : {"s_troop_death", "s_arrow_launch_1", "s_arrow_launch_2", "s_flame"})
        assets.enqueue((platform::installFolder() / "sounds" / id).string() + ".ogg");
    assets.loadQueue([](double) {});
    turnUntil([&] { return !assets.isLoading(); });

    platform::play(assets.sound("s_flame"))->stop();
    turnUntil([] { return platform::theLoop().awaited() == 0; });  // the device is open
    Mix_HaltChannel(-1);  // what other tests have left in the same process
    SceneSounds ears;
    // Equal loops are one, as loud as the loudest of them, until the last one stops.
    const auto volume = [] {
        // Passing -1 makes the mixer calls report a value without changing it. Channels that fade
        // out still count as playing, so they are left out here.
        int loudest = 0;
        for (int i = 0; i < Mix_AllocateChannels(-1); ++i)
            if (Mix_Playing(i) && Mix_FadingChannel(i) == MIX_NO_FADING)
                loudest = std::max(loudest, Mix_Volume(i, -1));
        return loudest;
    };
    // With MIX_MAX_VOLUME at 128, the shared channel plays at 128 while the near loop runs, at 32
    // once only the far one is left, and then falls silent.
    const auto near = ears.play("s_flame", 1, true), far = ears.play("s_flame", 0.25, true);
    EXPECT_EQ(Mix_Playing(-1), 1);
    EXPECT_EQ(volume(), MIX_MAX_VOLUME);
    near->stop();
    EXPECT_EQ(volume(), MIX_MAX_VOLUME / 4);
    far->stop();
    EXPECT_EQ(volume(), 0);

    struct Case {
        const char* what;
        int at;  // ms
        const char* id;
        double volume;
        bool isHeard;
    };
    const Case cases[] = {
        {"out of sight", 0, "s_arrow_launch_1", 0.3, true},
        {"a variation, but in sight", 10, "s_arrow_launch_2", 1, true},
        {"the third bow in a moment", 20, "s_arrow_launch_1", 1, false},
        {"something else", 20, "s_troop_death", 1, true},
        {"the next salvo", 110, "s_arrow_launch_1", 1, true},
    };
    const std::int64_t start = driven.clock.now();
    for (const Case& c : cases) {
        // The clock moves to a time counted from start, so two cases at 20 ms happen in the same
        // moment.
        driven.clock.advance(start + c.at - driven.clock.now());
        const auto channel = ears.play(c.id, c.volume, false);
        EXPECT_EQ(channel != nullptr, c.isHeard) << c.what;
        if (channel) channel->stop();
    }
    assets.dispose();
}
