#pragma once

#include <cstdint>
#include <vector>

#include "velum/TextRenderer.h"

// An outline, as a view asks for it.
struct FilterDefinition {
    enum class Kind { glow, dropShadow };
    Kind kind = Kind::glow;
    std::uint32_t color = 0;
    int blur = 0;  // units; 0: by the size of the letters
};
using FilterDefinitions = std::vector<FilterDefinition>;

namespace TextFormats {
inline const FilterDefinitions DEFAULT_FILTERS{{}};
inline const FilterDefinitions CAPTION_FILTERS{{}};
inline const FilterDefinitions TAB_FILTERS_DARK{{.blur = 6}};
inline const FilterDefinitions TAB_FILTERS_LIGHT{{.color = 0xFFFFFF, .blur = 6}};
inline const FilterDefinitions WHITE_FILTERS{{.color = 0xFFFFFF}};
inline const FilterDefinitions BROWN_GLOW_FILTER{{.color = 0x542110}};
inline const FilterDefinitions NO_FILTER{};

inline constexpr std::uint32_t COLOR_DARK_BROWN = 0x31140C;
inline constexpr std::uint32_t COLOR_DARK_GREY = 0x404040;
inline constexpr std::uint32_t COLOR_DARK_BLUE = 0x093240;
}  // namespace TextFormats

// How a text looks. Equal wishes get the same format, which nobody changes.
struct MPTextFormat {
    velum::ElementFormat elementFormat;
    velum::TextAlign align = velum::TextAlign::left;
    FilterDefinitions filterDefinitions;
    std::vector<velum::TextFilter> filters;

    void applyTo(velum::TextRenderer& renderer) const;
};

const MPTextFormat& getTextFormat(double size, velum::TextAlign align = velum::TextAlign::left,
                                  std::uint32_t color = 0xFFFFFF,
                                  const FilterDefinitions& filters = TextFormats::DEFAULT_FILTERS);
// On light paper, where a rim would fill the letters.
const MPTextFormat& getPaperTextFormat(double size, velum::TextAlign align = velum::TextAlign::left,
                                       std::uint32_t color = TextFormats::COLOR_DARK_BROWN);
// For headers: black, unless another colour is given.
const MPTextFormat& getCaptionTextFormat(double size, velum::TextAlign align = velum::TextAlign::left,
                                         std::uint32_t color = 0x000000,
                                         const FilterDefinitions& filters = TextFormats::DEFAULT_FILTERS);
