#pragma once

#include <cstdint>
#include <optional>
#include <string_view>
#include <vector>

namespace platform {

// How much of each pixel a text covers, 0 to 255, the top row first.
struct Coverage {
    int width = 0;
    int height = 0;
    std::vector<std::uint8_t> alpha;

    Coverage() = default;
    Coverage(int w, int h)
        : width(w), height(h), alpha(static_cast<std::size_t>(w) * static_cast<std::size_t>(h)) {}
};

// A piece of text as it will be drawn on one line, kerned and ligated. Glyphs stand from left to right, also
// where the text is read from right to left. To wrap a text, shape it whole, choose the breaks by its
// advances, and shape each line again.
struct ShapedText {
    struct Glyph {
        std::uint32_t offset;  // the byte of the text where its character begins
        float advance;         // px to the next glyph
        float x, y;            // where it is drawn, from the line's start and baseline; y grows downwards
        std::uint32_t index;
        std::uint8_t face;  // 0 is the font's own, others stand in for characters that it lacks
        bool fromRight;     // it is read from right to left
    };
    std::vector<Glyph> glyphs;
    double width = 0;
    std::size_t length = 0;  // of the text, in bytes

    // Where one reads the character that begins at this byte, or the text's end.
    double positionOf(std::size_t offset) const;
    // The nearest gap between two characters.
    std::size_t offsetAt(double x) const;
    // Where some of the characters stand: several places if the reading direction changes among them.
    struct Span {
        double left, right;
    };
    std::vector<Span> spansOf(std::size_t begin, std::size_t end) const;
};

// Whether a paragraph is read from right to left, as its first letter is.
bool isReadFromRight(std::string_view paragraph);

enum class FontFace {
    normal,
    bold,
    system,  // the system's own sans-serif
};

// One face at one size, in px. Get it from font(), which keeps every font for good.
class Font {
public:
    virtual ~Font() = default;

    // The baseline stands `ascent` below a line's top; lines follow each other at `lineHeight`.
    double ascent = 0, descent = 0, lineHeight = 0;

    // Neither wraps nor looks for line breaks. A character that no font has shows as an empty box. A line of
    // a longer paragraph is read as that is.
    virtual ShapedText shape(std::string_view text, bool fromRight) const = 0;
    ShapedText shape(std::string_view text) const { return shape(text, isReadFromRight(text)); }
    double widthOf(std::string_view text) const { return shape(text).width; }
    // Adds the text to the coverage, its line's start and baseline at (x, baseline). What lies outside is
    // cut.
    virtual void draw(const ShapedText& text, Coverage& onto, double x, double baseline) const = 0;
};

const Font& font(FontFace face, double size);

// The lines of a text that shall be no wider than this. It breaks at blanks, which then belong to no line,
// and inside a word only if the word alone is too wide. Line ends in the text always count; an empty text has
// no lines. Without a width only they do.
std::vector<std::string_view> linesOf(const Font& font, std::string_view text, std::optional<double> width);

}  // namespace platform
