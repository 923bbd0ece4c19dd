/*
 * Asks TextRenderer for its measures without a stage or a drawn frame: line count, width, height,
 * reduced font size and the places of carets. The tests change text, format and width and read the
 * results at once, so the getters have to take in pending changes themselves. Offsets into a text
 * count bytes, which for the plain letters here are also characters.
 */
#include <gtest/gtest.h>

#include <limits>

#include "velum/TextRenderer.h"

using namespace velum;

TEST(TextRenderer, countsItsLinesAtOnce) {
    struct Case {
        const char* what;
        const char* text;
        double width;  // 0: none given
        bool wraps;
        int lines;
    };
    const Case cases[] = {
        {"no text, no height", "", 100, true, 0},
        {"without a width it stays on one line", "a long text that never ends", 0, true, 1},
        {"line breaks always count", "one\ntwo", 0, false, 2},
        {"too long, but not allowed to wrap", "a long text that never ends", 60, false, 1},
        {"wrapped", "wide wide", 50, true, 2},
    };
    for (const Case& c : cases) {
        TextRenderer text(c.text);
        text.setElementFormat({FontFace::normal, 20, 0xFFFFFF});
        text.setWordWrap(c.wraps);
        if (c.width > 0) text.setWidth(c.width);
        EXPECT_EQ(text.lineCount(), c.lines) << c.what;
        EXPECT_EQ(text.height() > 0, c.lines > 0) << c.what;
        // A given width stays as it is, even where the text is wider, as with 60 and no wrapping.
        EXPECT_TRUE(c.width == 0 || text.width() == c.width) << c.what;
    }
}

TEST(TextRenderer, leavesNoShortWordAloneOnItsLastLine) {
    struct Case {
        const char* text;
        const char* lastLine;  // in a width that the text without its last word just fills
    };
    const Case cases[] = {
        {"Wake this hero for gems and let her fight for them", "fight for them"},
        {"Wonderfulness it", "it"},              // a word is not taken apart
        {"Many words that end here\nSo", "So"},  // nor is what stands by itself on purpose
    };
    for (const Case& c : cases) {
        const std::string all = c.text;
        TextRenderer text(all.substr(0, all.find_last_of(" \n")));
        text.setElementFormat({FontFace::normal, 20, 0xFFFFFF});
        // One px to spare, so that rounding does not break the shorter text. The last word no
        // longer fits; it would stand alone below if setLeavesNoRest did not bring others down
        // with it.
        const double width = text.textWidth() + 1;
        text.setText(all);
        text.setWordWrap(true);
        text.setLeavesNoRest(true);
        text.setWidth(width);
        EXPECT_EQ(text.lineCount(), 2) << c.text;
        const std::size_t begin = all.size() - std::string_view(c.lastLine).size();
        EXPECT_GT(text.caretAt(begin).y, 0) << c.text;
        // begin - 1 is the space or line break before the last line, so begin - 2 is the last
        // letter of the line above and must still be at the top.
        EXPECT_EQ(text.caretAt(begin - 2).y, 0) << c.text;
    }
}

TEST(TextRenderer, shrinksToOneLineAndStaysSmall) {
    TextRenderer text("Upgrade the town hall");
    text.setElementFormat({FontFace::normal, 30, 0xFFFFFF});
    text.setWordWrap(true);
    text.setShrinksToOneLine(true);
    EXPECT_EQ(text.lineCount(), 1);
    EXPECT_EQ(text.elementFormat().size, 30);  // without a width there is no need
    text.setWidth(150);
    EXPECT_EQ(text.lineCount(), 1);
    const double reduced = text.elementFormat().size;
    EXPECT_LT(reduced, 30);
    EXPECT_LE(text.textWidth(), 150);
    // This would fit at size 30 again, but the reduction is kept.
    text.setText("Up");
    EXPECT_EQ(text.lineCount(), 1);
    EXPECT_EQ(text.elementFormat().size, reduced);

    // No size removes a line break, so the shrinking goes down to its lower limit of 3 and stops
    // there.
    text.setText("two\nlines never become one");
    EXPECT_GE(text.lineCount(), 2);
    EXPECT_EQ(text.elementFormat().size, 3);
}

TEST(TextRenderer, findsThePlaceOfACharacter) {
    TextRenderer text("first\nsecond");
    text.setElementFormat({FontFace::normal, 20, 0xFFFFFF});
    // Both sides of the line break are among them: 5 is the end of the first line, 6 the start of
    // the second, and 12 the end of the text. Half the caret's height aims at the middle of a line
    // instead of the border between two.
    for (std::size_t offset : {0u, 3u, 5u, 6u, 9u, 12u}) {
        const Rect caret = text.caretAt(offset);
        EXPECT_EQ(text.offsetAt({caret.x, caret.y + caret.height / 2}), offset);
    }
    EXPECT_GT(text.caretAt(6).y, 0);
    // Far below the text means the last line, and left of it means that line's start.
    EXPECT_EQ(text.offsetAt({-50, 1000}), 6u);
}
