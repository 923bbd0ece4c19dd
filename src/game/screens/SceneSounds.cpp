#include "game/screens/SceneSounds.h"

#include <algorithm>
#include <cmath>

#include "base/Clock.h"
#include "platform/Sound.h"
#include "services/AtlasManager.h"

namespace {

class SceneSoundChannel : public CanvasSound::Channel {
public:
    SceneSoundChannel(std::shared_ptr<platform::SoundChannel> channel, double share)
        : channel_(std::move(channel)), share_(share) {}
    void setVolume(double volume) override { channel_->setVolume(volume * share_); }
    void stop() override { channel_->stop(); }
    bool isPlaying() const override { return channel_->isPlaying(); }

private:
    std::shared_ptr<platform::SoundChannel> channel_;
    double share_;
};

// Without the number of a variation.
std::string_view familyOf(std::string_view id) {
    return id.substr(0, id.find_last_not_of("0123456789") + 1);
}

}  // namespace

std::shared_ptr<CanvasSound::Channel> SceneSounds::play(std::string_view id, double volume, bool loops) {
    if (!loops && isDrownedOut(familyOf(id), volume)) return nullptr;
    const platform::SoundPointer sound = theAtlasManager().assetManager().sound(std::string(id));
    const double share = loops || volume == 0 ? 1 : shareOfOneMore();
    auto channel = platform::play(sound, 0, loops ? platform::untilStopped : 0, volume * share);
    return channel ? std::make_shared<SceneSoundChannel>(std::move(channel), share) : nullptr;
}

bool SceneSounds::isDrownedOut(std::string_view family, double volume) {
    constexpr std::int64_t together = 100;  // ms
    auto last = last_.find(family);
    if (last == last_.end()) last = last_.try_emplace(std::string(family)).first;
    const std::int64_t now = theClock().now();
    if (last->second.begin && now - last->second.begin < together && volume <= last->second.volume)
        return true;
    last->second = {now, volume};
    return false;
}

double SceneSounds::shareOfOneMore() {
    constexpr double forgotten = 500, atFullVolume = 4;
    const std::int64_t now = theClock().now();
    crowd_ = 1 + crowd_ * std::exp(static_cast<double>(lastOfCrowd_ - now) / forgotten);
    lastOfCrowd_ = now;
    return std::min(1.0, std::sqrt(atFullVolume / crowd_));
}
