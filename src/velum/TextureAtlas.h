#pragma once

#include <map>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "velum/Texture.h"

namespace velum {

// The pictures of one image, by name.
class TextureAtlas {
public:
    struct Part {
        std::string name;
        Rect region;  // texels
        std::optional<Rect> frame;
        bool operator==(const Part&) const = default;
    };
    // An XML description: the image that it belongs to, and its SubTexture entries. An entry without a name
    // or with an unusable region is left out.
    struct Description {
        std::string imagePath;
        std::vector<Part> parts;
    };
    static std::optional<Description> readDescription(std::string_view xml);

    TextureAtlas(std::shared_ptr<Texture> texture, const std::vector<Part>& parts);

    const std::shared_ptr<Texture>& texture() const { return texture_; }
    std::vector<std::string> names() const;
    // None for an unknown name. The later of two parts with one name counts.
    std::shared_ptr<Texture> texture(std::string_view name) const;

private:
    std::shared_ptr<Texture> texture_;
    std::map<std::string, std::shared_ptr<Texture>, std::less<>> parts_;
};

}  // namespace velum
