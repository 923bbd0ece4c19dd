#pragma once

#include <cstdint>
#include <map>
#include <memory>
#include <string>

#include "city/SoundPlayer.h"

// The scene's sounds as the machine plays them. Of five troops that fall at once, one is heard: five equal
// sounds say no more than one, only louder. For the same reason all equal loops are one, as loud as the
// loudest of them. The more single sounds begin within a moment, the quieter each of them is: so the busiest
// battle leaves room for its music. The mixer's limiter is no help there: it comes in where the loudspeaker
// ends, and turns down the music with all the rest.
class SceneSounds : public CanvasSound {
public:
    std::shared_ptr<Channel> play(std::string_view id, double volume, bool loops) override;

private:
    std::shared_ptr<Channel> joinLoop(const std::string& id, double volume);
    bool isDrownedOut(std::string_view family, double volume);
    double shareOfOneMore();

    struct Last {
        std::int64_t begin = 0;
        double volume = 0;
    };
    std::map<std::string, Last, std::less<>> last_;  // of each family of sounds
    double crowd_ = 0;                               // how many have begun lately
    std::int64_t lastOfCrowd_ = 0;

    struct Loop;
    std::map<std::string, std::weak_ptr<Loop>> loops_;
};
