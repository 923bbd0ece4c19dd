/*
 * Hands the loaded sounds to the music and effects groups and switches between city and combat
 * music by fading one out while the other loops. The ambient sound is not looped: whenever it
 * ends, a delayed call is set up that may play it again. addSounds comes first, as it fills the
 * groups and connects the listener that keeps this chain going.
 */
#include "services/GameSoundManager.h"

#include "base/RandomLooks.h"
#include "platform/Sound.h"
#include "services/AtlasManager.h"
#include "services/UiSounds.h"
#include "velum/Velum.h"

using platform::musicGroup;
using platform::sfxGroup;

namespace {

constexpr const char* cityMusic = "s_city";
constexpr const char* combatMusic = "s_combat";
constexpr const char* ambient = "s_ambient";

void fadeOut(platform::SoundGroup& group, const char* id) {
    constexpr double milliseconds = 2000;
    if (group.isPlaying(id)) group.fadeTo(id, 0, milliseconds);
}

}  // namespace

void GameSoundManager::addSounds() {
    const velum::AssetManager& loaded = theAtlasManager().assetManager();
    for (const char* id : {"s_intro", cityMusic, combatMusic}) musicGroup().add(id, loaded.sound(id));
    for (const char* id :
         {ambient, "s_tap", "s_error", "s_crystal_spent", "s_counter_increase", "s_victory",
          "s_victory_splash", "s_victory_star_splash", "s_notification_1", "s_notification_2", "s_star_gain",
          "s_star_gain_achievement", "s_reward_swoosh", "s_city_job_finished", "s_job_start", "s_chat_send",
          "s_fireworks_1", "s_hero_select"})
        sfxGroup().add(id, loaded.sound(id));

    // Without this, a second call would leave two listeners, and each ending would schedule two
    // ambient sounds.
    connections_.disconnectAll();
    connections_ += sfxGroup().ended(ambient).add([this] { playAmbientLater(isInCity); });
}

void GameSoundManager::playCityMusic() {
    fadeOut(musicGroup(), combatMusic);
    // The first ambient sound after the city music starts does not ask isInCity; only the repeats
    // do.
    playAmbientLater([] { return true; });
    musicGroup().playLoop(cityMusic);
}

void GameSoundManager::playCombatMusic() {
    fadeOut(musicGroup(), cityMusic);
    fadeOut(sfxGroup(), ambient);
    musicGroup().playLoop(combatMusic);
}

// When it ends, the next one is due; if none may play then, there will be silence until the next city music.
void GameSoundManager::playAmbientLater(std::function<bool()> mayPlay) {
    const double seconds = 10 + randomLooks().next() * 20;
    velum::theJuggler().call(seconds, connections_, [mayPlay = std::move(mayPlay)] {
        // Asked when the delay is over, not when it was set up, so the answer fits the moment of
        // playing.
        if (mayPlay()) playSFX(ambient);
    });
}

void GameSoundManager::muteMusic(bool mute) {
    musicGroup().setMute(mute);
}
void GameSoundManager::muteSFX(bool mute) {
    sfxGroup().setMute(mute);
}
