#pragma once

#include <functional>
#include <memory>
#include <string>
#include <string_view>

#include "base/ByteBuffer.h"
#include "platform/Sound.h"
#include "velum/Texture.h"
#include "velum/TextureAtlas.h"

namespace velum {

// Loads files in the background and keeps them by name. What a file is is told from its content: an image
// becomes a texture, a sound a sound, an atlas description an atlas under the name of its image, anything
// else stays as bytes.
//
// A file without an extension may stand for the image of that name with any extension.
class AssetManager {
public:
    AssetManager();
    ~AssetManager();

    // --- Queue. Without a name a file goes by its own, without folder and extension.
    void enqueue(const std::string& path, const Texture::Options& options = {});
    void enqueueWithName(const std::string& path, const std::string& name,
                         const Texture::Options& options = {});
    void enqueueFolder(const std::string& path);
    void purgeQueue();

    // Calls `progress` between frames with growing ratios, last with exactly 1, when everything can be used.
    // A file that cannot be read is logged and left out.
    void loadQueue(std::function<void(double ratio)> progress);
    bool isLoading() const;

    // --- Use. None for an unknown name.
    std::shared_ptr<TextureAtlas> textureAtlas(std::string_view name) const;
    std::shared_ptr<Texture> texture(std::string_view name) const;  // also a part of any atlas
    std::shared_ptr<const Bytes> byteArray(std::string_view name) const;
    platform::SoundPointer sound(std::string_view name) const;
    void removeByteArray(std::string_view name);     // who holds the bytes keeps them
    void removeTextureAtlas(std::string_view name);  // and frees its texture

    // Drops the queue and frees everything, whoever still holds a texture.
    void dispose();

private:
    struct State;
    std::shared_ptr<State> state_;
};

}  // namespace velum
