/*
 * Turns a string into lines of shaped letters, then into one picture with its outlines, and draws
 * that as a texture. The setters only drop what a change makes stale, layout_ or drawn_; the next
 * question for a size, a caret or a drawing builds it again through layout() and drawn(). A layout
 * is in px at the current content scale, while the public methods speak units and convert with the
 * layout's scale. So const methods write to mutable state, and when shrinking even to the size in
 * the current format.
 */
#include "velum/TextRenderer.h"

#include <algorithm>
#include <cmath>
#include <limits>

#include "base/Numbers.h"
#include "platform/GpuContext.h"
#include "velum/Painter.h"
#include "velum/TextPages.h"
#include "velum/Velum.h"

namespace velum {

using platform::Coverage;

namespace {

// Stands for an unset size. NaN equals nothing, not even itself, hence the isnan tests here and in
// the setters.
constexpr double none = std::numeric_limits<double>::quiet_NaN();
constexpr double smallestSize = 3;

}  // namespace

// All in px.
struct TextRenderer::Layout {
    struct Line {
        std::size_t begin, end;  // bytes of the text
        platform::ShapedText shaped;
        double x = 0;
    };
    const platform::Font* font;
    double scale;
    std::vector<Line> lines;
    double width = 0, height = 0;  // of the text
    double areaWidth = 0;          // in which it is aligned

    double top(std::size_t line) const { return static_cast<double>(line) * lineHeight(); }
    double lineHeight() const { return std::ceil(font->lineHeight); }
};

struct TextRenderer::Drawn {
    std::shared_ptr<const Texture> texture;
    int margin;  // px around the text, for glows and what letters hang over
};

TextRenderer::TextRenderer(std::string text)
    : text_(std::move(text)), givenWidth_(none), givenHeight_(none), maxWidth_(none) {}
TextRenderer::~TextRenderer() = default;

void TextRenderer::layoutChanged() {
    layout_.reset();
    lookChanged();
}

void TextRenderer::lookChanged() {
    drawn_.reset();
    changed();
}

void TextRenderer::setText(std::string text) {
    if (text_ == text) return;
    text_ = std::move(text);
    layoutChanged();
}
void TextRenderer::setElementFormat(const ElementFormat& format) {
    // The stored size may have been shrunk by layout(), so giving the first format again then
    // counts as a change and starts measuring from its full size.
    if (format_ == format) return;
    format_ = format;
    if (enabled_) layoutChanged();
}
void TextRenderer::setDisabledElementFormat(const ElementFormat& format) {
    if (disabledFormat_ == format) return;
    disabledFormat_ = format;
    if (!enabled_) layoutChanged();
}
void TextRenderer::setEnabled(bool enabled) {
    if (enabled_ == enabled) return;
    enabled_ = enabled;
    if (format_ != disabledFormat_) layoutChanged();
}
void TextRenderer::setTextAlign(TextAlign align) {
    if (align_ == align) return;
    align_ = align;
    layoutChanged();
}
// Filters don't count in the measures, so the layout stays and only the picture is made anew.
void TextRenderer::setNativeFilters(std::vector<TextFilter> filters) {
    if (filters_ == filters) return;
    filters_ = std::move(filters);
    lookChanged();
}
void TextRenderer::setWordWrap(bool wrap) {
    if (wordWrap_ == wrap) return;
    wordWrap_ = wrap;
    layoutChanged();
}
void TextRenderer::setLeavesNoRest(bool leavesNone) {
    if (leavesNoRest_ == leavesNone) return;
    leavesNoRest_ = leavesNone;
    layoutChanged();
}
void TextRenderer::setShrinksToOneLine(bool shrinks) {
    if (shrinks_ == shrinks) return;
    shrinks_ = shrinks;
    layoutChanged();
}
void TextRenderer::setWidth(double width) {
    if (givenWidth_ == width || (std::isnan(givenWidth_) && std::isnan(width))) return;
    givenWidth_ = width;
    layoutChanged();
}
void TextRenderer::setHeight(double height) {
    // Neither lines nor picture depend on the height: draw() cuts the picture to it.
    givenHeight_ = height;
    changed();
}
void TextRenderer::setMaxWidth(double width) {
    if (maxWidth_ == width || (std::isnan(maxWidth_) && std::isnan(width))) return;
    maxWidth_ = width;
    layoutChanged();
}

const TextRenderer::Layout& TextRenderer::layout() const {
    if (layout_ && layout_->scale == contentScaleFactor()) return *layout_;
    drawn_.reset();
    layout_ = std::make_unique<Layout>(measured());
    ElementFormat& format = enabled_ ? format_ : disabledFormat_;
    while (shrinks_ && layout_->lines.size() > 1 && format.size > smallestSize) {
        // Lowers the stored format itself, so later layouts start from the small size. From 10 the
        // steps end at 3 at the latest, from 3.5 at 2.5.
        format.size -= 1;
        *layout_ = measured();
    }
    return *layout_;
}

namespace {

// Takes words from the longer lines until the last one is no mere rest, if that needs no further line.
std::vector<std::string_view> linesWithoutRest(const platform::Font& font, std::string_view text,
                                               double room) {
    constexpr double leastShare = 0.25;
    std::vector<std::string_view> wrapped = platform::linesOf(font, text, room);
    std::vector<std::string_view> lines = wrapped;
    while (lines.size() > 1 && lines.size() == wrapped.size()) {
        const auto width = [&](std::string_view line) { return font.widthOf(line); };
        const std::string_view widest = std::ranges::max(lines, {}, width);
        const double taken = width(widest);
        if (width(lines.back()) >= leastShare * taken) return lines;
        if (widest.find(' ') == std::string_view::npos) break;  // nor is a word taken apart
        // Half a px less than the widest line makes that line give up a word. Lines of 200, 180
        // and 30 px are wrapped again at 199.5, as 30 is less than a quarter of 200; if that gives
        // 170, 190 and 50, the loop ends, as 50 is more than 47.5.
        lines = platform::linesOf(font, text, taken - 0.5);
    }
    // There is just one line, or evening out would cost a further one or cannot go on: the plain
    // wrapping stands.
    return wrapped;
}

}  // namespace

TextRenderer::Layout TextRenderer::measured() const {
    Layout layout;
    layout.scale = contentScaleFactor();
    const ElementFormat& format = currentFormat();
    layout.font = &platform::font(format.face, format.size * layout.scale);

    const double room = std::isnan(givenWidth_) ? maxWidth_ : givenWidth_;
    std::optional<double> wrapWidth;
    if (wordWrap_ && !std::isnan(room)) wrapWidth = std::max(room, 1.0) * layout.scale;
    const std::vector<std::string_view> lines = leavesNoRest_ && wrapWidth
                                                    ? linesWithoutRest(*layout.font, text_, *wrapWidth)
                                                    : platform::linesOf(*layout.font, text_, wrapWidth);
    bool fromRight = false;
    for (std::string_view line : lines) {
        const auto begin = static_cast<std::size_t>(line.data() - text_.data());
        const bool isNewParagraph = begin == 0 || text_[begin - 1] == '\n' || text_[begin - 1] == '\r';
        // The direction is decided once for a paragraph; a wrapped line keeps that of the lines
        // before it.
        if (isNewParagraph) fromRight = platform::isReadFromRight(std::string_view(text_).substr(begin));
        layout.lines.push_back({begin, begin + line.size(), layout.font->shape(line, fromRight)});
        layout.width = std::max(layout.width, std::ceil(layout.lines.back().shaped.width));
    }
    if (!std::isnan(maxWidth_)) layout.width = std::min(layout.width, maxWidth_ * layout.scale);
    layout.height = layout.top(layout.lines.size());

    layout.areaWidth = std::isnan(givenWidth_) ? layout.width : std::max(0.0, givenWidth_) * layout.scale;
    for (Layout::Line& line : layout.lines) {
        // A line wider than its area gets no free room and starts at the left, so its end is what
        // is cut off. In an area of 100 px a line of 60.4 starts at 19 when centred and at 39 when
        // aligned right.
        const double free = std::max(0.0, layout.areaWidth - line.shaped.width);
        if (align_ == TextAlign::center) line.x = std::floor(free / 2);
        if (align_ == TextAlign::right) line.x = std::floor(free);
    }
    return layout;
}

int TextRenderer::lineCount() const {
    return static_cast<int>(layout().lines.size());
}
double TextRenderer::textWidth() const {
    return layout().width / layout().scale;
}
double TextRenderer::textHeight() const {
    return layout().height / layout().scale;
}

Rect TextRenderer::caretAt(std::size_t offset) const {
    const Layout& l = layout();
    const double height = l.lineHeight() / l.scale;
    if (l.lines.empty()) {
        // With no line to ask, the caret follows the alignment within the given width and is still
        // one line high.
        const double free = std::isnan(givenWidth_) ? 0 : givenWidth_;
        return {align_ == TextAlign::left ? 0 : align_ == TextAlign::center ? free / 2 : free, 0, 0, height};
    }
    // Finds the last line that begins at or before the offset. If lines begin at bytes 0 and 3,
    // offset 2 belongs to the first, and the min below keeps it from going past that line's end.
    std::size_t line = l.lines.size() - 1;
    while (line > 0 && l.lines[line].begin > offset) --line;
    const Layout::Line& at = l.lines[line];
    const double x = at.x + at.shaped.positionOf(std::min(offset, at.end) - at.begin);
    return {x / l.scale, l.top(line) / l.scale, 0, height};
}

std::size_t TextRenderer::offsetAt(Point local) const {
    const Layout& l = layout();
    if (l.lines.empty()) return 0;
    const double row = std::floor(local.y * l.scale / l.lineHeight());
    const auto line = static_cast<std::size_t>(std::clamp(row, 0.0, static_cast<double>(l.lines.size() - 1)));
    return l.lines[line].begin + l.lines[line].shaped.offsetAt(local.x * l.scale - l.lines[line].x);
}

std::vector<Rect> TextRenderer::areasOf(std::size_t begin, std::size_t end) const {
    const Layout& l = layout();
    std::vector<Rect> areas;
    for (std::size_t i = 0; i < l.lines.size(); ++i) {
        const Layout::Line& line = l.lines[i];
        if (end <= line.begin || begin >= line.end) continue;
        const std::size_t first = std::max(begin, line.begin) - line.begin;
        for (const auto& [left, right] : line.shaped.spansOf(first, end - line.begin))
            areas.push_back({(line.x + left) / l.scale, l.top(i) / l.scale, (right - left) / l.scale,
                             l.lineHeight() / l.scale});
    }
    return areas;
}

Rect TextRenderer::boundsThrough(const Matrix& matrix) const {
    // With both sizes given this needs no layout. The margin for outlines is not counted.
    const double width = std::isnan(givenWidth_) ? textWidth() : givenWidth_;
    const double height = std::isnan(givenHeight_) ? textHeight() : givenHeight_;
    return matrix.bounds({0, 0, width, height});
}

void TextRenderer::dispose() {
    drawn_.reset();
    DisplayObject::dispose();
}

namespace {

// The mean over a box as wide as `blur`, along rows (step 1) or columns (step = width). An even box ends in
// the middle of two px, so that the glow stays centred.
void blurAlong(const Coverage& from, Coverage& to, int blur, int lineCount, int lineStep, int length,
               int step) {
    // Sums are doubled so that the half-weighted ends of an even box stay whole numbers. For blur
    // 4 the box is three full px and two halves: a lone px of 200 spreads as 25, 50, 50, 50, 25.
    const int reach = blur / 2;
    const int edgeWeight = blur % 2 ? 2 : 1;  // in halves
    for (int line = 0; line < lineCount; ++line) {
        const std::uint8_t* source = from.alpha.data() + line * lineStep;
        std::uint8_t* target = to.alpha.data() + line * lineStep;
        const auto at = [&](int i) { return i < 0 || i >= length ? 0 : int{source[i * step]}; };
        int inner = 0;  // all but the two ends of the box around i
        for (int i = -reach + 1; i < reach; ++i) inner += at(i);
        for (int i = 0; i < length; ++i) {
            const int sum = reach == 0 ? 2 * at(i) : 2 * inner + edgeWeight * (at(i - reach) + at(i + reach));
            target[i * step] = static_cast<std::uint8_t>((sum + blur) / (2 * blur));
            // Moves the box one px on: its right end becomes an inner px, and its leftmost inner
            // px becomes the left end.
            inner += at(i + reach) - at(i - reach + 1);
        }
    }
}

Coverage glowOf(const Coverage& letters, int blur) {
    constexpr int strength = 12;
    Coverage rows(letters.width, letters.height), glow(letters.width, letters.height);
    blurAlong(letters, rows, blur, letters.height, letters.width, letters.width, 1);
    blurAlong(rows, glow, blur, letters.width, 1, letters.height, letters.width);
    // Makes the blurred edge nearly solid: from an alpha of 22 on it is 255, since 22 * 12 is 264.
    for (std::uint8_t& alpha : glow.alpha) alpha = static_cast<std::uint8_t>(std::min(255, alpha * strength));
    return glow;
}

Coverage shadowOf(const Coverage& letters, int distance) {
    Coverage shadow(letters.width, letters.height);
    const auto shift = static_cast<std::size_t>(distance * letters.width);
    // Each px takes half the alpha of the one `distance` rows higher in the same column: with a
    // width of 100 and a distance of 2, px 250 is made from px 50.
    for (std::size_t i = shift; i < shadow.alpha.size(); ++i)
        shadow.alpha[i] = static_cast<std::uint8_t>(letters.alpha[i - shift] / 2);
    return shadow;
}

// Fills up what is still free below the earlier layers.
void addBelow(platform::Picture& picture, const Coverage& layer, std::uint32_t color) {
    const std::uint32_t channels[] = {color & 255, color >> 8 & 255, color >> 16 & 255, 255};  // blue first
    for (std::size_t i = 0; i < layer.alpha.size(); ++i) {
        if (!layer.alpha[i]) continue;
        std::uint8_t* pixel = &picture.pixels[i * 4];
        // Only the share not yet covered is filled: where letters have alpha 200, a full glow adds
        // 55 and brings it to 255, so alpha can't overflow. Adding 127 rounds to the nearest.
        const std::uint32_t seen = (layer.alpha[i] * (255u - pixel[3]) + 127) / 255;
        for (int c = 0; c < 4; ++c)
            pixel[c] = static_cast<std::uint8_t>(pixel[c] + (channels[c] * seen + 127) / 255);
    }
}

}  // namespace

const TextRenderer::Drawn& TextRenderer::drawn() const {
    // Must come before the check of drawn_, as layout() drops the picture if the scale has
    // changed.
    const Layout& l = layout();
    if (drawn_) return *drawn_;

    const auto blurOf = [&](const TextFilter& glow) {
        constexpr int leastSeen = 2;  // with less than a px on either side it would only eat at the letters
        return std::max(leastSeen, static_cast<int>(roundHalfUp(glow.blur * l.scale)));
    };
    const auto shiftOf = [&](const TextFilter& shadow) {
        return static_cast<int>(std::lround(shadow.distance * l.scale));
    };
    // Wide enough for the filter that reaches farthest. At scale 2, a glow of blur 4 is 8 px and
    // needs 2 + 4 + 1 = 7, a shadow at distance 3 needs 2 + 6 = 8, so with both the margin is 8.
    int margin = 2;
    for (const TextFilter& filter : filters_)
        margin = std::max(
            margin, 2 + (filter.kind == TextFilter::Kind::glow ? blurOf(filter) / 2 + 1 : shiftOf(filter)));
    const int largest = platform::theGpu().maxTextureSize();
    // Takes the width of the area, not of the text, so an overlong line is cut. The cap keeps the
    // picture within what the GPU takes as one texture.
    const int width = std::min(toInt32(std::ceil(l.areaWidth)) + 2 * margin, largest);
    const int height = std::min(toInt32(std::ceil(l.height)) + 2 * margin, largest);

    Coverage letters(width, height);
    for (std::size_t i = 0; i < l.lines.size(); ++i) {
        const double baseline = margin + l.top(i) + std::ceil(l.font->ascent);
        l.font->draw(l.lines[i].shaped, letters, margin + l.lines[i].x, baseline);
    }
    // What is too long ends where its room ends, not in the margin.
    if (l.width > l.areaWidth)
        for (int y = 0; y < height; ++y)
            std::fill_n(&letters.alpha[static_cast<std::size_t>((y + 1) * width - margin)], margin,
                        std::uint8_t{0});

    platform::Picture picture(width, height, platform::Picture::Order::bgra);
    picture.premultiplied = true;
    // The letters go first, as addBelow fills only what earlier layers leave free; likewise
    // earlier filters lie above later ones.
    addBelow(picture, letters, currentFormat().color);
    for (const TextFilter& filter : filters_)
        addBelow(picture,
                 filter.kind == TextFilter::Kind::glow ? glowOf(letters, blurOf(filter))
                                                       : shadowOf(letters, shiftOf(filter)),
                 filter.color);
    drawn_ = std::make_unique<Drawn>(Drawn{textureOnPage(picture, l.scale), margin});
    return *drawn_;
}

void TextRenderer::draw(Painter& painter) const {
    if (layout().lines.empty()) return;
    const Drawn& text = drawn();
    const double margin = text.margin / layout().scale;
    // Without its empty edge: in a text drawn smaller, older ones beside it would shine through.
    const double edge = 1 / layout().scale;
    Rect all{edge, edge, text.texture->width() - 2 * edge, text.texture->height() - 2 * edge};
    // Leaves out the bottom margin too. With scale 1, margin 2 and a height of 20, 21 px are taken
    // from y = 1 on and drawn from -1 to 20.
    if (!std::isnan(givenHeight_) && givenHeight_ < textHeight()) all.height = givenHeight_ + margin - edge;
    painter.texture(*text.texture, all, {edge - margin, edge - margin, all.width, all.height});
}

}  // namespace velum
