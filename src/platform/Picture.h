#pragma once

#include <cstdint>
#include <filesystem>
#include <optional>
#include <span>
#include <vector>

namespace platform {

// Pixels in memory, four bytes each, the top row first.
struct Picture {
    enum class Order { rgba, bgra };

    int width = 0;
    int height = 0;
    Order order = Order::rgba;
    bool premultiplied = false;
    std::vector<std::uint8_t> pixels;

    Picture() = default;
    Picture(int w, int h, Order o = Order::rgba)
        : width(w),
          height(h),
          order(o),
          pixels(static_cast<std::size_t>(w) * static_cast<std::size_t>(h) * 4) {}
    std::uint8_t* at(int x, int y) { return &pixels[(static_cast<std::size_t>(y) * width + x) * 4]; }
    const std::uint8_t* at(int x, int y) const {
        return &pixels[(static_cast<std::size_t>(y) * width + x) * 4];
    }
};

// Reads PNG, JPEG or WebP, told apart by their content. Nothing if it is none of them, or damaged. Any thread
// may call it.
std::optional<Picture> decodePicture(std::span<const std::uint8_t> file,
                                     Picture::Order order = Picture::Order::rgba, bool premultiplied = true);
// A picture of the size that a WebP file tells in its first bytes, as yet without pixels. Nothing for any
// other file, or if its end is missing.
std::optional<Picture> pictureWithoutPixels(const std::filesystem::path& file);
// The same picture at `width` pixels, its height in proportion.
Picture shrunk(const Picture& picture, int width);
bool savePng(const Picture& picture, const std::filesystem::path& file);

}  // namespace platform
