/*
 * Reads the XML of an atlas into named parts measured in texels, and cuts one shared texture into
 * regions by those parts. Reading needs no texture, so a caller can learn the image path first and
 * pass the parts to the constructor once the image is loaded.
 */
#include "velum/TextureAtlas.h"

#include <cmath>
#include <pugixml.hpp>

namespace velum {

std::optional<TextureAtlas::Description> TextureAtlas::readDescription(std::string_view xml) {
    pugi::xml_document document;
    if (!document.load_buffer(xml.data(), xml.size())) return {};
    const pugi::xml_node atlas = document.child("TextureAtlas");
    if (!atlas) return {};

    Description description{atlas.attribute("imagePath").value(), {}};
    for (const pugi::xml_node& entry : atlas.children("SubTexture")) {
        const auto number = [&](const char* name) { return entry.attribute(name).as_double(); };
        Part part{entry.attribute("name").value(),
                  {number("x"), number("y"), number("width"), number("height")},
                  {}};
        // frameWidth alone decides whether there is a frame; a missing frameX, frameY or
        // frameHeight reads as 0.
        if (entry.attribute("frameWidth"))
            part.frame =
                Rect{number("frameX"), number("frameY"), number("frameWidth"), number("frameHeight")};
        const Rect& r = part.region;
        // One infinite or NaN number makes the whole sum infinite or NaN, so a single test covers
        // all four.
        const bool usable =
            !part.name.empty() && std::isfinite(r.x + r.y + r.width + r.height) && !r.isEmpty();
        if (usable) description.parts.push_back(std::move(part));
    }
    return description;
}

TextureAtlas::TextureAtlas(std::shared_ptr<Texture> texture, const std::vector<Part>& parts)
    : texture_(std::move(texture)) {
    // From texels to units: at scale 2, a region 100 texels wide becomes 50 units. The texture
    // must not be null.
    const double unit = 1 / texture_->scale();
    const auto inUnits = [&](const Rect& r) {
        return Rect{r.x * unit, r.y * unit, r.width * unit, r.height * unit};
    };
    for (const Part& part : parts) {
        std::optional<Rect> frame;
        if (part.frame) frame = inUnits(*part.frame);
        parts_[part.name] = Texture::region(texture_, inUnits(part.region), frame);
    }
}

// Sorted by name, as the map keeps them, not in the order of the parts.
std::vector<std::string> TextureAtlas::names() const {
    std::vector<std::string> names;
    for (auto& [name, texture] : parts_) names.push_back(name);
    return names;
}

std::shared_ptr<Texture> TextureAtlas::texture(std::string_view name) const {
    const auto found = parts_.find(name);
    return found == parts_.end() ? nullptr : found->second;
}

}  // namespace velum
