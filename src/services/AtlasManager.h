#pragma once

#include <filesystem>
#include <map>
#include <memory>
#include <string>
#include <string_view>
#include <unordered_map>

#include "base/AtlasReference.h"
#include "base/Signal.h"
#include "velum/AssetManager.h"

// All the game's atlases, for the interface as textures by name, for the scene as references by name. There
// is one name space over all of them: of two pictures with one name the one loaded later counts.
//
// It outlives a restart, which disposes every atlas and loads it again. An atlas keeps its id and, as long as
// its files are the same, the places of its references.
class AtlasManager {
public:
    // The picture of that name, or none. Whoever asks for one of a sleeping atlas wakes it.
    const AtlasReference* getAtlasReference(std::string_view id);
    std::shared_ptr<velum::Texture> texture(std::string_view id);
    // For sounds, and for what belongs to no atlas.
    velum::AssetManager& assetManager() { return assetManager_; }

    // --- Loading. `name` is the name of the image without folder and extension; `scale` is the number of its
    // texels in a unit, `hitPath` leads to the source of its HitData, which no atlas has.
    void enqueueStaticTextureAtlas(const std::string& name, const std::string& atlasPath,
                                   const std::string& xmlPath, double scale = 1,
                                   const std::string& hitPath = {});
    // For an atlas that many sessions never need. It is known as if it were loaded, but its image is read
    // when somebody asks for one of its pictures; a moment later they can be seen.
    void enqueueSleepingTextureAtlas(const std::string& name, const std::string& atlasPath,
                                     const std::string& xmlPath);
    void loadStaticTextureAtlasQueue();
    Signal<double> queueOnProgress;  // 0 to 1
    Signal<> queueCompleted;         // also if an atlas could not be read: it is then left out
    // An atlas that was woken cannot be seen yet.
    bool isReading() const { return reading_.use_count() > 1; }
    bool isAtlasContainerLoaded(std::string_view name) const;

    void disposeTextureAtlas(std::string_view name);
    void dispose();

private:
    struct Sleeper {
        MorakiAtlas* atlas;
        std::shared_ptr<velum::TextureAtlas> textures;
        std::filesystem::path image;
        bool isAwake = false;
    };
    MorakiAtlas& registered(const std::string& name);
    void build(const std::string& name, MorakiAtlas& atlas);
    void wake(Sleeper& sleeper);
    void forget(MorakiAtlas& atlas);

    velum::AssetManager assetManager_;
    std::map<std::string, MorakiAtlas, std::less<>> atlasMap_;
    std::map<const MorakiAtlas*, Sleeper> sleepers_;
    const std::shared_ptr<void> reading_ = std::make_shared<int>();  // held by all who read
    std::shared_ptr<velum::Texture> nothing_;                        // what the scene sees of them
    std::unordered_map<std::string_view, const AtlasReference*> references_;
    // Everything that was ever handed out: the scene holds plain pointers.
    std::unordered_multimap<std::string, AtlasReference> made_;
};

// The one of this process.
AtlasManager& theAtlasManager();
