#include "game/screens/SceneSounds.h"

#include <algorithm>
#include <cmath>
#include <set>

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

platform::SoundPointer soundNamed(const std::string& id) {
    return theAtlasManager().assetManager().sound(id);
}

// Without the number of a variation.
std::string_view familyOf(std::string_view id) {
    return id.substr(0, id.find_last_not_of("0123456789") + 1);
}

}  // namespace

std::shared_ptr<CanvasSound::Channel> SceneSounds::play(std::string_view id, double volume, bool loops) {
    if (loops) return joinLoop(std::string(id), volume);
    if (isDrownedOut(familyOf(id), volume)) return nullptr;
    const double share = volume == 0 ? 1 : shareOfOneMore();
    auto channel = platform::play(soundNamed(std::string(id)), 0, 0, volume * share);
    return channel ? std::make_shared<SceneSoundChannel>(std::move(channel), share) : nullptr;
}

struct SceneSounds::Loop {
    std::shared_ptr<platform::SoundChannel> sound;
    std::multiset<double> volumes;  // of all who are in it

    explicit Loop(std::shared_ptr<platform::SoundChannel> heard) : sound(std::move(heard)) {}
    Loop(const Loop&) = delete;
    Loop& operator=(const Loop&) = delete;
    ~Loop() { sound->stop(); }
    void tune() {
        if (!volumes.empty()) sound->setVolume(*volumes.rbegin());
    }

    class Member : public Channel {
    public:
        Member(std::shared_ptr<Loop> loop, double volume)
            : loop_(std::move(loop)), volume_(loop_->volumes.insert(volume)) {
            loop_->tune();
        }
        ~Member() override { Member::stop(); }
        void setVolume(double volume) override {
            if (!loop_) return;
            loop_->volumes.erase(volume_);
            volume_ = loop_->volumes.insert(volume);
            loop_->tune();
        }
        void stop() override {
            if (!loop_) return;
            loop_->volumes.erase(volume_);
            loop_->tune();
            loop_.reset();
        }
        bool isPlaying() const override { return loop_ != nullptr; }

    private:
        std::shared_ptr<Loop> loop_;
        std::multiset<double>::iterator volume_;
    };
};

std::shared_ptr<CanvasSound::Channel> SceneSounds::joinLoop(const std::string& id, double volume) {
    std::shared_ptr<Loop> loop = loops_[id].lock();
    if (!loop) {
        auto sound = platform::play(soundNamed(id), 0, platform::untilStopped, volume);
        if (!sound) return nullptr;
        loop = std::make_shared<Loop>(std::move(sound));
        loops_[id] = loop;
    }
    return std::make_shared<Loop::Member>(std::move(loop), volume);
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
