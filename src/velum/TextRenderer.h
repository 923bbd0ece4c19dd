#pragma once

#include <string>
#include <vector>

#include "platform/Font.h"
#include "velum/DisplayObject.h"

namespace velum {

using platform::FontFace;

// How letters look. Sizes are units.
struct ElementFormat {
    FontFace face = FontFace::normal;
    double size = 10;
    std::uint32_t color = 0xFFFFFF;
    bool operator==(const ElementFormat&) const = default;
};

// An outline that is drawn under the letters. It does not count in the size of a text.
struct TextFilter {
    enum class Kind { glow, dropShadow };
    Kind kind = Kind::glow;
    std::uint32_t color = 0;
    double blur = 0;   // glow: units
    int distance = 0;  // shadow: units, straight down
    bool operator==(const TextFilter&) const = default;
};

enum class TextAlign { left, center, right };

// Shows a text. Without a width it stands on one line and is as wide as it needs; with one it wraps, if it
// may, and what is too long is cut off. Line breaks in the text always count. Its sizes are right at once.
class TextRenderer : public DisplayObject {
public:
    explicit TextRenderer(std::string text = {});
    ~TextRenderer() override;

    const std::string& text() const { return text_; }
    void setText(std::string text);

    // Two formats: for the enabled and for the disabled state.
    const ElementFormat& elementFormat() const { return format_; }
    bool isEnabled() const { return enabled_; }
    virtual void setElementFormat(const ElementFormat& format);
    virtual void setDisabledElementFormat(const ElementFormat& format);
    void setEnabled(bool enabled);

    TextAlign textAlign() const { return align_; }
    void setTextAlign(TextAlign align);
    void setNativeFilters(std::vector<TextFilter> filters);
    void setWordWrap(bool wrap);
    // Whether a wrapped text takes care that no short word ends up alone on its last line.
    void setLeavesNoRest(bool leavesNone);
    // Takes the letters one size smaller until the text fits on one line or the size is 3. They stay small.
    void setShrinksToOneLine(bool shrinks);

    // NaN: as large as the text. A greatest width makes wrapped texts narrower that do not need it all.
    void setWidth(double width) override;
    void setHeight(double height) override;
    void setMaxWidth(double width);

    // An empty text has no lines and no height.
    int lineCount() const;
    double textWidth() const;
    double textHeight() const;

    // Where the character that begins at a byte of the text stands, and the byte nearest to a point: for
    // carets.
    Rect caretAt(std::size_t offset) const;
    std::size_t offsetAt(Point local) const;
    // What lies behind some of the characters when they are selected.
    std::vector<Rect> areasOf(std::size_t begin, std::size_t end) const;

    std::string_view shownText() const override { return text_; }
    Rect boundsThrough(const Matrix& matrix) const override;
    void draw(Painter& painter) const override;
    void dispose() override;

private:
    struct Layout;
    struct Drawn;
    const ElementFormat& currentFormat() const { return enabled_ ? format_ : disabledFormat_; }
    const Layout& layout() const;
    Layout measured() const;
    const Drawn& drawn() const;
    void layoutChanged();
    void lookChanged();

    std::string text_;
    mutable ElementFormat format_, disabledFormat_;  // measuring may shrink them
    TextAlign align_ = TextAlign::left;
    std::vector<TextFilter> filters_;
    bool enabled_ = true, wordWrap_ = false, leavesNoRest_ = false, shrinks_ = false;
    double givenWidth_, givenHeight_, maxWidth_;
    mutable std::unique_ptr<Layout> layout_;
    mutable std::unique_ptr<Drawn> drawn_;
};

}  // namespace velum
