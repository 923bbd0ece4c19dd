/*
 * Makes textures from pictures or files, and regions of them, and frees the GPU's memory with the
 * texture that owns it. Only fromPicture creates a handle; a region keeps its own at 0 and reaches
 * the GPU through the whole texture it holds. A texture made without an open stage has no handle,
 * and write and release then leave the GPU alone.
 */
#include "velum/Texture.h"

#include <algorithm>
#include <fstream>
#include <iterator>

#include "platform/Gl.h"
#include "platform/NativeStage.h"

namespace velum {

std::shared_ptr<Texture> Texture::fromPicture(const platform::Picture& picture, const Options& options) {
    std::shared_ptr<Texture> texture(new Texture);
    texture->scale_ = options.scale;
    texture->region_ = {0, 0, picture.width / options.scale, picture.height / options.scale};
    texture->mipMapping_ = options.mipMapping;
    texture->format_ = options.format;
    texture->startsWhite_ =
        picture.pixels.size() >= 4 && std::all_of(picture.pixels.begin(), picture.pixels.begin() + 4,
                                                  [](auto channel) { return channel == 255; });
    if (platform::theStage().isOpen()) texture->handle_ = platform::makeTexture(picture, options.mipMapping);
    return texture;
}

std::shared_ptr<Texture> Texture::fromFile(const std::string& path, double scale) {
    std::ifstream file(path, std::ios::binary);
    const std::vector<std::uint8_t> bytes{std::istreambuf_iterator<char>(file), {}};
    const auto picture = platform::decodePicture(bytes, platform::Picture::Order::bgra);
    return picture ? fromPicture(*picture, scale) : nullptr;
}

std::shared_ptr<Texture> Texture::region(const std::shared_ptr<const Texture>& whole, const Rect& region,
                                         const std::optional<Rect>& frame) {
    std::shared_ptr<Texture> texture(new Texture);
    // A region of a region refers straight to the whole picture, so offsets add up: x 5 in a
    // region that begins at 10 is 15.
    texture->whole_ = whole->whole_ ? whole->whole_ : whole;
    texture->region_ = {whole->region_.x + region.x, whole->region_.y + region.y, region.width,
                        region.height};
    texture->frame_ = frame;
    texture->scale_ = whole->scale_;
    return texture;
}

Texture::~Texture() {
    release();
}

void Texture::release() {
    if (handle_ && platform::theStage().isOpen()) glDeleteTextures(1, &handle_);
    // A second call, such as the destructor's, then deletes nothing.
    handle_ = 0;
}

void Texture::write(const platform::Picture& picture, int x, int y) const {
    if (!handle()) return;
    // The place counts from the corner of the whole picture, even when called on a region.
    glBindTexture(GL_TEXTURE_2D, handle());
    glTexSubImage2D(GL_TEXTURE_2D, 0, x, y, picture.width, picture.height,
                    platform::uploadFormat(picture.order), GL_UNSIGNED_BYTE, picture.pixels.data());
}

}  // namespace velum
