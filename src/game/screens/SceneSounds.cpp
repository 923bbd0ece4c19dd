#include "game/screens/SceneSounds.h"

#include "platform/Sound.h"
#include "services/AtlasManager.h"

namespace {

class SceneSoundChannel : public CanvasSound::Channel {
public:
    explicit SceneSoundChannel(std::shared_ptr<platform::SoundChannel> channel)
        : channel_(std::move(channel)) {}
    void setVolume(double volume) override { channel_->setVolume(volume); }
    void stop() override { channel_->stop(); }
    bool isPlaying() const override { return channel_->isPlaying(); }

private:
    std::shared_ptr<platform::SoundChannel> channel_;
};

}  // namespace

std::shared_ptr<CanvasSound::Channel> SceneSounds::play(std::string_view id, double volume, bool loops) {
    const platform::SoundPointer sound = theAtlasManager().assetManager().sound(std::string(id));
    auto channel = platform::play(sound, 0, loops ? platform::untilStopped : 0, volume);
    return channel ? std::make_shared<SceneSoundChannel>(std::move(channel)) : nullptr;
}
