#pragma once

#include <string_view>

#include "platform/Sound.h"

// Plays a sound of the interface by its id, "s_tap" say.
inline void playSFX(std::string_view soundId, const platform::SoundGroup::Play& how = {}) {
    platform::sfxGroup().play(soundId, how);
}
