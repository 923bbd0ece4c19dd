#pragma once

#include <functional>

#include "context/Context.h"

// The game's music, and the sounds of the place in between.
class GameSoundManager : public Service {
public:
    using Service::Service;

    // Gives every sound that was loaded to its group.
    void addSounds();

    void playCityMusic();
    void playCombatMusic();
    void muteMusic(bool mute);
    void muteSFX(bool mute);

    // Whether the player is in the home city, where alone the ambient sound comes again.
    std::function<bool()> isInCity = [] { return true; };

private:
    void playAmbientLater(std::function<bool()> mayPlay);

    Connections connections_;
};
