#include "services/VarnAtlasManager.h"

#include <string>

#include "platform/Files.h"
#include "platform/NativeStage.h"
#include "platform/Sound.h"
#include "services/AtlasManager.h"
#include "services/Environment.h"
#include "velum/Velum.h"

namespace {

// In this order: of two pictures with one name the later one counts.
struct CanvasAtlas {
    const char* path;
    // Heroes and troops are many and large. A city shows one hero, and an archer on its headquarters.
    bool sleeps = false;
};
constexpr CanvasAtlas canvasAtlases[] = {
    {"canvas/heroes/Seeker", true},
    {"canvas/heroes/Ketheran", true},
    {"canvas/units/Carrier"},
    {"canvas/troops/Ranger"},
    {"canvas/troops/Grunt", true},
    {"canvas/troops/Blade", true},
    {"canvas/troops/Rocketeer", true},
    {"canvas/troops/Doc", true},
    {"canvas/troops/Valkyrie", true},
    {"canvas/Terrain"},
    {"canvas/Essentials1"},
    {"canvas/buildings/Buildings1"},
    {"canvas/buildings/Buildings2"},
    {"canvas/buildings/Buildings3"},
};
constexpr const char* interfaceAtlases[] = {"Ui", "UiExtras1", "UiExtras2"};

std::string nameOf(const std::string& path) {
    return path.substr(path.rfind('/') + 1);
}

void enqueue(const std::string& path, double scale, bool sleeps = false) {
    const std::string name = nameOf(path);
    const std::string file = (platform::installFolder() / path).string();
    if (sleeps)
        theAtlasManager().enqueueSleepingTextureAtlas(name, file, file + ".xml");
    else
        theAtlasManager().enqueueStaticTextureAtlas(name, file, file + ".xml", scale);
}

// Nobody can play in a city of which half is missing.
void failUnlessThere(const std::string& name) {
    if (theAtlasManager().isAtlasContainerLoaded(name)) return;
    platform::theApplication().fail(
        "The pictures \"" + name +
        "\" are missing or damaged. Please copy the game's folder \"assets\" once more.");
}

// The player is in, but neither sees nor taps the city's buttons yet.
void coverWith(velum::Container& screen) {
    velum::Container& stage = velum::theVelum().stage();
    stage.setChildIndex(screen, stage.numChildren() - 1);
    const auto& parts = screen.children();  // its picture, and what lies on it
    for (const auto& part : parts) part->setTouchable(part == parts.front());
}

}  // namespace

void VarnAtlasManager::loadAllAtlas(std::function<void()> completed) {
    if (initialScreen_) initialScreen_->removeFromParent();
    if (makeInitialScreen) initialScreen_ = velum::theVelum().stage().addChild(makeInitialScreen());

    AtlasManager& atlases = theAtlasManager();
    connections_.disconnectAll();
    connections_ += atlases.queueCompleted.addOnce([completed = std::move(completed)] {
        for (const CanvasAtlas& atlas : canvasAtlases) failUnlessThere(nameOf(atlas.path));
        for (const char* name : interfaceAtlases) failUnlessThere(name);
        completed();
    });
    atlases.assetManager().purgeQueue();
    for (const CanvasAtlas& atlas : canvasAtlases) enqueue(atlas.path, 1, atlas.sleeps);
    const bool hiRes = theEnvironment().hiRes;
    for (const char* name : interfaceAtlases)
        enqueue((hiRes ? "hd/" : "sd/") + std::string(name), hiRes ? 2 : 1);
    atlases.assetManager().enqueueFolder((platform::installFolder() / "sounds").string());
    atlases.loadStaticTextureAtlasQueue();
}

void VarnAtlasManager::removeInitialScreen() {
    // Heroes are read when the city asks for them, and nobody shall see their shadows alone.
    if (theAtlasManager().isReading()) {
        if (initialScreen_) coverWith(*initialScreen_);
        velum::theJuggler().call(0.05, connections_, [this] { removeInitialScreen(); });
        return;
    }
    if (const auto intro = theEnvironment().splashSoundChannel)
        velum::theJuggler()
            .tween(intro, 1)
            .to<&platform::SoundChannel::volume, &platform::SoundChannel::setVolume>(0)
            .onEnd([](platform::SoundChannel& faded) { faded.stop(); });
    if (initialScreen_) initialScreen_->removeFromParent();
    initialScreen_.reset();
}
