#include "app/Client.h"

#ifdef __GLIBC__
#include <malloc.h>
#endif

#include <algorithm>
#include <cmath>
#include <utility>

#include "app/Rooms.h"
#include "app/StartUp.h"
#include "base/Clock.h"
#include "base/Error.h"
#include "base/Log.h"
#include "base/Logger.h"
#include "base/Pace.h"
#include "base/Text.h"
#include "city/CanvasGameRoot.h"
#include "context/Command.h"
#include "context/Mediator.h"
#include "moraki/BaseRender.h"
#include "platform/Device.h"
#include "platform/Files.h"
#include "platform/GpuContext.h"
#include "platform/NativeStage.h"
#include "platform/Picture.h"
#include "platform/Sound.h"
#include "services/AnalyticsUtil.h"
#include "services/AtlasManager.h"
#include "services/Constants.h"
#include "services/EncryptedLocalStoreUtil.h"
#include "services/Environment.h"
#include "services/StartUpEvents.h"
#include "state/GlobalInfo.h"
#include "ui/TwoPassLayout.h"

using platform::theLoop;
using platform::theStage;

void Client::start() {
#ifdef __GLIBC__
    // Decoded pictures are large and short-lived. Their memory goes back to the system at once, instead of
    // leaving holes between what stays.
    mallopt(M_MMAP_THRESHOLD, 256 * 1024);
#endif
    theEnvironment().setFullScreen(theStage().screen());
    followStage();
    connections_ += theStage().resized.add([this] { followStage(); });
    showSplash();
    playIntro();

    connections_ += theLoop().uncaughtError.add([this](const auto& error) { report(error); });
    learnDeviceId();
    AnalyticsUtil::trackCustomEvent(
        "FlashLoadStart",
        {.st1 = platform::device::model(), .st3 = theEnvironment().getDeviceIdValue().value_or("")});

    const auto tellInstallTracker = [](std::string_view what) {
        const Constants& ids = theConstants();
        platform::device::services().reportToInstallTracker(
            what, {ids.ADX_URLSCHEME, ids.ADX_CLIENTID, ids.APP_ID_IOS});
    };
    connections_ += platform::theApplication().activate.add([=] { tellInstallTracker("resumed"); });
    tellInstallTracker("opened");

    connections_ += platform::theGpu().complete.add([this] { onGpuReady(); });
    platform::theGpu().init();
}

Client::~Client() {
    connections_.disconnectAll();
    endRun();
}

void Client::readSplash() {
    splash_ = std::async(std::launch::async, [] {
        return platform::decodePicture(platform::readInstalled("builtin/LoadingBackground.jpg"),
                                       platform::Picture::Order::bgra);
    });
}

void Client::showSplash() {
    if (!splash_.valid()) readSplash();
    std::optional<platform::Picture>& splash = theEnvironment().splashPicture;
    try {
        splash = splash_.get();
    } catch (const Error& error) {
        trace(error.what());
    }
    if (!splash) return;  // then the first seconds are dark

    // It covers the screen. More pixels than that would only take memory.
    const double scale = std::max(static_cast<double>(theStage().width()) / splash->width,
                                  static_cast<double>(theStage().height()) / splash->height);
    if (scale < 1) splash = platform::shrunk(*splash, static_cast<int>(std::ceil(splash->width * scale)));
    theStage().showSplash(*splash);
}

void Client::playIntro() {
    if (EncryptedLocalStoreUtil::getLocalData(ConfigFileNameUtil::KEY_MUSIC_ENABLED) == "false") return;
    theLoop().inBackground(
        [] { return platform::decodeSound(platform::readInstalled("builtin/s_intro.ogg")); },
        [](const platform::SoundPointer& intro) {
            theEnvironment().splashSoundChannel = platform::play(intro);
        });
}

void Client::learnDeviceId() {
    const platform::device::Answer<std::string> answer(connections_, [](const std::string& id) {
        if (!id.empty() && id != "limited") theEnvironment().setDeviceId(id);
    });
    platform::device::services().loadAdvertisingId({theConstants().AD_UNIT_ID_1, theConstants().AD_UNIT_ID_2},
                                                   answer);
}

// The player changes the window whenever they like, and everything goes on in the new size.
void Client::followStage() {
    Environment& environment = theEnvironment();
    environment.setStageSize(
        {static_cast<double>(theStage().width()), static_cast<double>(theStage().height())});
    if (!velum_) return;
    velum_->resize({environment.stageWidthDp, environment.stageHeightDp}, environment.stagePx);
    environment.contentScaleFactor = velum_->contentScaleFactor();
    environment.stageResized.dispatch();
}

// --- Runs.

void Client::onGpuReady() {
    trace("GPU READY " + std::to_string(theClock().now()) + " ms");
    theLogger().reset();
    platform::sfxGroup().stopAll();
    platform::musicGroup().stopAll();
    endRun();

    constexpr double leastHeight = 1.5 * 639;
    Environment& environment = theEnvironment();
    environment.hiRes =
        platform::theGpu().isBaselineExtendedProfile() && environment.fullScreenHeightPx > leastHeight;
    run_ += theLoop().onFrame([this] {
        if (context_)
            showFrame();
        else if (mayBegin())
            beginRun();
    });
}

void Client::endRun() {
    run_.disconnectAll();
    if (!context_) return;
    canReport_ = false;
    context_->get<CommandMap>().unmapAll();
    // The stage goes first: its mediators need their services to the last. Then nobody draws the atlases any
    // more.
    velum_->stage().removeChildren(true);
    context_.reset();
    velum_.reset();
    theAtlasManager().dispose();
}

void Client::beginRun() {
    Environment& environment = theEnvironment();
    velum_ = std::make_unique<velum::Velum>(velum::Velum::Options{
        .stage = {environment.stageWidthDp, environment.stageHeightDp}, .viewport = environment.stagePx});
    environment.contentScaleFactor = velum_->contentScaleFactor();
    trace("Stage " + decimalText(environment.stageWidthDp) + " x " + decimalText(environment.stageHeightDp) +
          ", " + decimalText(environment.ONE_DP) + " px a unit, " +
          (environment.hiRes ? "double" : "single") + " art");
    std::string flags;
    for (const auto& [name, isOn] : Constants::buildFlags)
        flags += " " + std::string(name) + (isOn ? " on" : " off");
    trace("Build:" + flags);

    context_ = std::make_unique<Context>();
    MediatorMap& mediators = context_->get<MediatorMap>();
    velum_->stage().viewCame.add([&](View& view) { mediators.viewCame(view); });
    velum_->stage().viewLeaves.add([&](View& view) { mediators.viewLeaves(view); });

    runBegins.dispatch(*context_);
    startUp(*context_);
    theStage().removeSplash();
    canReport_ = true;
    for (const platform::UncaughtError& error : std::exchange(earlyErrors_, {})) report(error);

    // Only now: a restart during the start-up would pull the floor from under it.
    EventBus& bus = context_->get<EventBus>();
    bus.listen(ApplicationEvent::RESTART, [this] { prepareRestart(); });
    bus.listen(ApplicationEvent::EXIT, [] { platform::theApplication().exit(); });
}

// All that happens in a frame. What fails in a step ends that step, and the rest is shown.
void Client::showFrame() {
    const GameRootHolder& city = context_->get<GameRootHolder>();
    context_->get<MediatorMap>().sweep();

    theLoop().guarded([&] {
        if (city.gameRoot()) city.gameRoot()->update();
    });
    theLoop().guarded([&] {
        velum_->advance();
        TwoPassLayout::drawWaitingLayouts();
    });

    if (!theStage().isSeen()) return restAtHome(100);
    velum_->clear();
    if (city.gameRoot()) city.gameRoot()->render->draw();
    velum_->draw();
    theStage().present();
    if (!theStage().isAttended()) restAtHome(2 * Pace::usualFrame);
}

// Nobody looks, or only now and then, so the city can live in larger steps. A battle keeps its own, which the
// replay will repeat.
void Client::restAtHome(int milliseconds) {
    if (context_->get<GlobalInfo>().gameMode == GameModeType::NORMAL) theLoop().takeItEasy(milliseconds);
}

// Somewhere up the stack the run's own event bus is at work, so the run must not end yet. But nothing of it
// shall be seen or heard any more.
void Client::prepareRestart() {
    canReport_ = false;
    fallSilent(*context_);
    theLogger().reset();
    velum_->stage().removeChildren(true);
    context_->ending.dispatch();
    velum_->juggler().stopAll();
    platform::theGpu().release();
}

// --- Errors.

void Client::report(const platform::UncaughtError& error) {
    constexpr std::size_t mostEarlyErrors = 20;
    if (canReport_)
        context_->get<EventBus>().dispatch(WebSendClientExceptionEvent::SEND, error);
    else if (earlyErrors_.size() < mostEarlyErrors)
        earlyErrors_.push_back(error);
}
