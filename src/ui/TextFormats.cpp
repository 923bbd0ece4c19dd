/*
 * Hands out shared text formats, making one only when no equal one is known, and applies them to
 * renderers. Filter wishes are first resolved to sizes for the given letter size, and the search
 * compares these results. The returned references stay valid, so callers may hold on to them.
 */
#include "ui/TextFormats.h"

#include <list>
#include <map>
#include <tuple>

#include "base/Numbers.h"

namespace {

// Strength and shape belong to the display list; here only the size of the outline is decided.
velum::TextFilter resolve(const FilterDefinition& wish, double size) {
    // At size 24 a shadow gets 24 / 11 = 2.18, rounded to 2, and a glow without a blur of its own
    // gets 24 / 8 = 3.
    if (wish.kind == FilterDefinition::Kind::dropShadow)
        return {velum::TextFilter::Kind::dropShadow, wish.color, 0, toInt32(roundHalfUp(size / 11))};
    return {velum::TextFilter::Kind::glow, wish.color, wish.blur > 0 ? wish.blur : size / 8, 0};
}

}  // namespace

void MPTextFormat::applyTo(velum::TextRenderer& renderer) const {
    renderer.setElementFormat(elementFormat);
    renderer.setDisabledElementFormat(elementFormat);
    renderer.setTextAlign(align);
    renderer.setNativeFilters(filters);
}

const MPTextFormat& getTextFormat(double size, velum::TextAlign align, std::uint32_t color,
                                  const FilterDefinitions& definitions) {
    static std::list<MPTextFormat> formats;  // they never move and never go
    // Formats that differ only in their filters share a key, which is why one key may have several
    // entries.
    static std::multimap<std::tuple<double, velum::TextAlign, std::uint32_t>, const MPTextFormat*> known;

    std::vector<velum::TextFilter> filters;
    for (const FilterDefinition& wish : definitions) filters.push_back(resolve(wish, size));
    const std::tuple key{size, align, color};
    // Two wishes that resolve alike, such as a glow with blur 3 and one without at size 24, find
    // the same format.
    for (auto [found, end] = known.equal_range(key); found != end; ++found)
        if (found->second->filters == filters) return *found->second;

    formats.push_back({{velum::FontFace::normal, size, color}, align, definitions, std::move(filters)});
    known.emplace(key, &formats.back());
    return formats.back();
}

const MPTextFormat& getPaperTextFormat(double size, velum::TextAlign align, std::uint32_t color) {
    return getTextFormat(size, align, color, TextFormats::NO_FILTER);
}

const MPTextFormat& getCaptionTextFormat(double size, velum::TextAlign align, std::uint32_t color,
                                         const FilterDefinitions& filters) {
    return getTextFormat(size, align, color, filters);
}
