#pragma once

#include "city/SoundPlayer.h"

// The scene's sounds as the machine plays them.
class SceneSounds : public CanvasSound {
public:
    std::shared_ptr<Channel> play(std::string_view id, double volume, bool loops) override;
};
