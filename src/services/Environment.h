#pragma once

#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <string_view>

#include "base/Geometry.h"
#include "base/Signal.h"
#include "platform/Picture.h"
#include "platform/Sound.h"

// What holds for the whole process, whatever restarts: the screen, the device and its owner.
struct Environment {
    static constexpr std::string_view SERVER = "prod";  // the name under which logs are shipped

    // --- The screen: as large as the game's window can become, and the longer side is always the width.
    double fullScreenWidthPx = 1136;
    double fullScreenHeightPx = 640;
    bool hiRes = false;  // the interface's art comes in double size
    void setFullScreen(Size px);

    // --- The stage: the window, or what else the game is drawn on. The interface is laid out in units, and
    // the stage's size in units depends on nothing but its shape: at least 852 by 639. It changes whenever
    // the player pulls at the window.
    Size stagePx{1136, 640};
    double stageWidthDp = 1136;
    double stageHeightDp = 640;
    double ONE_DP = 1;              // px of a unit
    double contentScaleFactor = 1;  // the same, as velum counts it
    void setStageSize(Size px);
    Signal<> stageResized;  // during a run, when the interface has its new size

    // --- What is there before anything is loaded.
    std::optional<platform::Picture> splashPicture;              // stays behind every loading screen
    std::shared_ptr<platform::SoundChannel> splashSoundChannel;  // the intro, while it may still be heard

    // --- The device. Its advertising id comes late or never; until then the one of an earlier run counts.
    bool isDeveloper = false;
    void setDeviceId(const std::string& id);
    std::optional<std::string> getDeviceIdValue() const;
    const std::string& deviceIdOfThisRun() const { return deviceId_; }  // empty: not known, or not to be told
    Signal<> systemAdvertisingIdPopulated;

    // --- The server of this machine, if the game has one of its own. Empty while nothing keeps it from
    // working.
    std::function<std::string()> troubleOfOwnServer = [] { return std::string(); };

private:
    std::string deviceId_;
};

// The one of this process.
Environment& theEnvironment();
