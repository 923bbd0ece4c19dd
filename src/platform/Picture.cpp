/*
 * Turns WebP, PNG and JPEG bytes into pictures of four bytes per pixel, and shrinks such pictures
 * or saves them as PNG. decodePicture chooses a decoder by the file's first bytes; the decoder
 * sizes a Picture from the header and has the library write into its pixels in the order asked
 * for. Failure is told by an empty optional, without an exception of its own. For shrinking and
 * saving, SDL surfaces are laid over the pixels without copying them.
 */
#include "platform/Picture.h"

#include <SDL.h>
#include <SDL_image.h>
#include <png.h>
#include <webp/decode.h>

#include <algorithm>
#include <array>
#include <cstring>
#include <fstream>
#include <memory>

namespace platform {

namespace {

using Surface = std::unique_ptr<SDL_Surface, void (*)(SDL_Surface*)>;

// The formats ending in 32 name the order of bytes in memory, so they fit the byte-wise pixels on
// machines of either endianness.
std::uint32_t sdlFormat(Picture::Order order) {
    return order == Picture::Order::rgba ? SDL_PIXELFORMAT_RGBA32 : SDL_PIXELFORMAT_BGRA32;
}

// Rounds c · a / 255 exactly.
std::uint8_t scaled(unsigned c, unsigned a) {
    // Adding 128 rounds to nearest, and the second shift corrects dividing by 256 instead of 255:
    // 255 · 255 gives 65153, then 65153 + 254 = 65407, and 65407 >> 8 = 255.
    const unsigned product = c * a + 128;
    return static_cast<std::uint8_t>((product + (product >> 8)) >> 8);
}

bool isWebP(std::span<const std::uint8_t> file) {
    int width = 0, height = 0;
    return WebPGetInfo(file.data(), file.size(), &width, &height);
}

// The game's atlases are WebP and large: they are decoded straight into their final form.
std::optional<Picture> decodeWebP(std::span<const std::uint8_t> file, Picture::Order order,
                                  bool premultiplied) {
    WebPDecoderConfig config;
    if (!WebPInitDecoderConfig(&config) ||
        WebPGetFeatures(file.data(), file.size(), &config.input) != VP8_STATUS_OK)
        return {};
    Picture picture(config.input.width, config.input.height, order);
    picture.premultiplied = premultiplied;
    config.output.colorspace = order == Picture::Order::rgba ? (premultiplied ? MODE_rgbA : MODE_RGBA)
                                                             : (premultiplied ? MODE_bgrA : MODE_BGRA);
    // The decoder writes into the picture's own buffer, so there is no output of WebP's to free.
    config.output.is_external_memory = 1;
    config.output.u.RGBA = {picture.pixels.data(), picture.width * 4, picture.pixels.size()};
    if (WebPDecode(file.data(), file.size(), &config) != VP8_STATUS_OK) return {};
    return picture;
}

// Not with SDL_image, which may read on for ever behind the end of a file that was cut.
std::optional<Picture> decodePng(std::span<const std::uint8_t> file, Picture::Order order,
                                 bool premultiplied) {
    png_image png{};
    png.version = PNG_IMAGE_VERSION;
    if (!png_image_begin_read_from_memory(&png, file.data(), file.size())) return {};
    // Set only after the header is read, because that call fills in the format found in the file.
    png.format = order == Picture::Order::rgba ? PNG_FORMAT_RGBA : PNG_FORMAT_BGRA;
    Picture picture(static_cast<int>(png.width), static_cast<int>(png.height), order);
    if (!png_image_finish_read(&png, nullptr, picture.pixels.data(), 0, nullptr)) return {};
    picture.premultiplied = premultiplied;
    // Alpha is the fourth byte in both orders, and stays untouched while the three before it are
    // scaled.
    for (std::size_t i = 0; premultiplied && i < picture.pixels.size(); i += 4)
        for (std::size_t color = i; color < i + 3; ++color)
            picture.pixels[color] = scaled(picture.pixels[color], picture.pixels[i + 3]);
    return picture;
}

std::optional<Picture> decodeJpeg(std::span<const std::uint8_t> file, Picture::Order order,
                                  bool premultiplied) {
    // Thread-safe and once: the decoder's library is loaded here.
    static const int formats = IMG_Init(IMG_INIT_JPG);
    (void)formats;

    // The stream reads the caller's bytes in place, and the loader leaves closing it to its owner.
    const std::unique_ptr<SDL_RWops, int (*)(SDL_RWops*)> stream(
        SDL_RWFromConstMem(file.data(), static_cast<int>(file.size())), SDL_RWclose);
    if (!stream) return {};
    const Surface raw(IMG_LoadJPG_RW(stream.get()), SDL_FreeSurface);
    if (!raw) return {};
    Picture picture(raw->w, raw->h, order);
    picture.premultiplied = premultiplied;
    // A JPEG has no alpha, so every pixel becomes opaque and premultiplying would change nothing.
    const bool isConverted =
        SDL_ConvertPixels(raw->w, raw->h, raw->format->format, raw->pixels, raw->pitch, sdlFormat(order),
                          picture.pixels.data(), picture.width * 4) == 0;
    return isConverted ? std::optional(std::move(picture)) : std::nullopt;
}

}  // namespace

std::optional<Picture> decodePicture(std::span<const std::uint8_t> file, Picture::Order order,
                                     bool premultiplied) {
    if (isWebP(file)) return decodeWebP(file, order, premultiplied);
    // The size is checked first because the comparison reads eight bytes. Whatever is neither WebP
    // nor PNG is tried as JPEG.
    const bool isPng = file.size() >= 8 && png_sig_cmp(file.data(), 0, 8) == 0;
    return (isPng ? decodePng : decodeJpeg)(file, order, premultiplied);
}

std::optional<Picture> pictureWithoutPixels(const std::filesystem::path& file) {
    // Zeroed, so that a file that cannot be opened leaves no WebP header to find.
    std::array<char, 64> start{};
    std::ifstream(file, std::ios::binary).read(start.data(), start.size());
    Picture picture;
    const auto* bytes = reinterpret_cast<const std::uint8_t*>(start.data());
    if (!WebPGetInfo(bytes, start.size(), &picture.width, &picture.height)) return {};
    // "RIFF", then how much follows: a copy that has stopped half-way has less.
    std::uint32_t rest = 0;
    std::memcpy(&rest, bytes + 4, sizeof rest);
    std::error_code ignored;
    // The 8 bytes are the tag and the length itself: a length of 1000 needs a file of at least
    // 1008. The sum is made in the wider type, so it cannot wrap.
    if (std::filesystem::file_size(file, ignored) < std::uintmax_t{SDL_SwapLE32(rest)} + 8) return {};
    return picture;
}

namespace {

// Looks at the picture's own pixels.
Surface surfaceOf(const Picture& picture) {
    // Freeing the surface leaves the pixels alone; the picture must outlive it.
    return {
        SDL_CreateRGBSurfaceWithFormatFrom(const_cast<std::uint8_t*>(picture.pixels.data()), picture.width,
                                           picture.height, 32, picture.width * 4, sdlFormat(picture.order)),
        SDL_FreeSurface};
}

}  // namespace

Picture shrunk(const Picture& picture, int width) {
    // Keeps the proportions, rounded down but at least one row: 1000 × 5 at width 100 gives 0,
    // hence 1. The source's width must not be 0.
    Picture result(width, std::max(1, picture.height * width / picture.width), picture.order);
    result.premultiplied = picture.premultiplied;
    const Surface from = surfaceOf(picture), to = surfaceOf(result);
    // The stretch wants equal formats, which the copied order ensures. If it fails, the caller
    // gets a copy in the old size.
    if (!from || !to || SDL_SoftStretchLinear(from.get(), nullptr, to.get(), nullptr) != 0) return picture;
    return result;
}

bool savePng(const Picture& picture, const std::filesystem::path& file) {
    const Surface surface = surfaceOf(picture);
    return surface && IMG_SavePNG(surface.get(), file.c_str()) == 0;
}

}  // namespace platform
