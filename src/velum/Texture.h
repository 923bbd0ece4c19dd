#pragma once

#include <cstdint>
#include <memory>
#include <optional>
#include <string>

#include "base/Geometry.h"
#include "platform/Picture.h"

namespace velum {

// A picture on the GPU, or a region of one. Sizes are units: texels divided by the scale it was loaded with.
//
// A region may have been trimmed: then `frame` is the untrimmed picture, as seen from the region, so its x
// and y are zero or negative. Width and height are those of the untrimmed picture.
class Texture : public std::enable_shared_from_this<Texture> {
public:
    struct Options {
        double scale = 1;
        bool mipMapping = false;
        std::string format = "bgra";
    };
    // Uploads it; without a GPU only the sizes count.
    static std::shared_ptr<Texture> fromPicture(const platform::Picture& picture, const Options& options);
    static std::shared_ptr<Texture> fromPicture(const platform::Picture& picture, double scale = 1) {
        return fromPicture(picture, Options{.scale = scale});
    }
    // From an image file; none if it cannot be read.
    static std::shared_ptr<Texture> fromFile(const std::string& path, double scale = 1);
    // A part of another one, which it keeps alive. The region is in units of `whole`.
    static std::shared_ptr<Texture> region(const std::shared_ptr<const Texture>& whole, const Rect& region,
                                           const std::optional<Rect>& frame = {});
    Texture(const Texture&) = delete;
    Texture& operator=(const Texture&) = delete;
    ~Texture();

    double width() const { return frame_ ? frame_->width : region_.width; }
    double height() const { return frame_ ? frame_->height : region_.height; }
    double scale() const { return scale_; }

    const Rect& region() const { return region_; }  // in the whole picture
    const std::optional<Rect>& frame() const { return frame_; }
    const Texture& whole() const { return whole_ ? *whole_ : *this; }

    // Where the region stands in the untrimmed picture.
    Rect content() const {
        return {frame_ ? -frame_->x : 0, frame_ ? -frame_->y : 0, region_.width, region_.height};
    }

    // The GPU's name of the whole picture; 0 without a GPU.
    unsigned handle() const { return whole().handle_; }
    bool mipMapping() const { return whole().mipMapping_; }
    const std::string& format() const { return whole().format_; }  // "bgra" or "compressedAlpha"

    // Its first texel is plain white, so that quads of one colour can be drawn with it.
    bool startsWhite() const { return whole().startsWhite_; }

    // Puts a picture over a part of the whole one. The place is in texels.
    void write(const platform::Picture& picture, int x, int y) const;

    // Frees the GPU's memory now, whoever still holds the texture. It shows nothing from then on.
    void release();

private:
    Texture() = default;

    std::shared_ptr<const Texture> whole_;
    Rect region_;
    std::optional<Rect> frame_;
    double scale_ = 1;
    unsigned handle_ = 0;
    bool mipMapping_ = false, startsWhite_ = false;
    std::string format_ = "bgra";
};

}  // namespace velum
