/*
 * Checks text from measuring to drawing: breaking it into lines, shaping it into glyphs, drawing
 * these into a mask and finding the place of a caret. A shaped text links the steps, as its glyphs
 * remember the byte offsets they came from and its width is held against what is really drawn. The
 * last test is about pictures, which go through a PNG file and back and must be refused when
 * damaged.
 */
#include "platform/Font.h"

#include <gmock/gmock.h>

#include <numeric>

#include "platform/Files.h"
#include "platform/Picture.h"
#include "services/Kept.h"

using namespace platform;
using testing::ElementsAre;

TEST(Font, wrapsLines) {
    const Font& letters = font(FontFace::normal, 20);
    // One pixel more than ten letters need, so that rounding cannot push out the tenth, while an
    // eleventh still finds no room.
    const double tenLetters = letters.widthOf("nnnnnnnnnn") + 1;
    struct Case {
        const char* what;
        std::string text;
        std::vector<std::string_view> lines;
    };
    // The last case gives five lines: \r\n is one line end, two ends in a row leave an empty line,
    // and an end after the last letter opens one more. In the case before, twelve letters break
    // after ten, and the two left share their line with the next word.
    const Case cases[] = {
        {"nothing has no line", "", {}},
        {"what fits stays together", "nnnn nnnn", {"nnnn nnnn"}},
        {"the blank at a break belongs to no line", "nnnn nnnn nnnn", {"nnnn nnnn", "nnnn"}},
        {"a number keeps its groups together", "nnnnnn 999 999", {"nnnnnn", "999 999"}},
        {"a word that is too long breaks anywhere", "nnnnnnnnnnnn n", {"nnnnnnnnnn", "nn n"}},
        {"line ends count", "n\nn\r\n\nn\n", {"n", "n", "", "n", ""}},
    };
    for (const Case& c : cases) EXPECT_EQ(linesOf(letters, c.text, tenLetters), c.lines) << c.what;
    EXPECT_THAT(linesOf(letters, "nnnn nnnn nnnn\nn", {}), ElementsAre("nnnn nnnn nnnn", "n"));
}

TEST(Font, setsLettersInTheOrderOfTheirScript) {
    const Font& letters = font(FontFace::normal, 20);
    const struct Case {
        const char *what, *text, *seen;
    } cases[] = {
        {"Latin", "one, two", "one, two"},
        {"Hebrew", "אבג, דהו", "והד ,גבא"},
        {"with a number and a name", "אב 12 Varn גד", "דג Varn 12 בא"},
        {"in the middle of Latin", "one אב גד two", "one דג בא two"},
    };
    for (const Case& c : cases) {
        const ShapedText shaped = letters.shape(c.text);
        std::string seen;
        // Glyphs stand in the order seen from left to right, and their offsets count bytes. A
        // negative char begins a letter of two bytes here, so both are taken.
        for (const ShapedText::Glyph& glyph : shaped.glyphs)
            seen.append(c.text, glyph.offset, c.text[glyph.offset] < 0 ? 2 : 1);
        EXPECT_EQ(seen, c.seen) << c.what;
        for (const ShapedText::Glyph& glyph : shaped.glyphs) {
            // A letter read from the right has its start at its right edge, so half a pixel to the
            // left lies inside it.
            const double reads = glyph.fromRight ? -0.5 : 0.5;
            EXPECT_EQ(shaped.offsetAt(shaped.positionOf(glyph.offset) + reads), glyph.offset) << c.what;
        }
    }
}

TEST(Font, wrapsWhatIsReadFromTheRight) {
    const Font& letters = font(FontFace::normal, 20);
    const std::string text = "שלום לכולם, מי רוצה להצטרף 3 פעמים אל Varn היום בערב? أهلا وسهلا بكم جميعا";
    std::string together;
    for (const std::string_view line : linesOf(letters, text, 150)) {
        EXPECT_LE(letters.widthOf(line), 150.5) << line;
        together.append(together.empty() ? "" : " ").append(line);
    }
    EXPECT_EQ(together, text);
}

TEST(Font, drawsWhatItMeasures) {
    const Font& letters = font(FontFace::normal, 32);
    const std::string text = "Tower — Ærø Ω 城";  // the last ones may need other fonts
    const ShapedText shaped = letters.shape(text);
    Coverage coverage(static_cast<int>(shaped.width) + 40, 60);
    letters.draw(shaped, coverage, 20, 40);
    int left = coverage.width, right = 0;
    for (int i = 0; i < coverage.width * coverage.height; ++i)
        if (coverage.alpha[static_cast<std::size_t>(i)])
            left = std::min(left, i % coverage.width), right = std::max(right, i % coverage.width);
    EXPECT_NEAR(left, 20, 4);
    EXPECT_NEAR(right, 20 + shaped.width, 4);

    Coverage small(10, 10);
    letters.draw(shaped, small, -15, 5);  // cut, not written elsewhere
    EXPECT_GT(std::accumulate(small.alpha.begin(), small.alpha.end(), 0), 0);
}

TEST(Font, drawsStemsWithoutKinks) {
    const Font& letters = font(FontFace::normal, 40);
    Coverage coverage(20, 60);
    letters.draw(letters.shape("l"), coverage, 4.5, 45);
    // Where its parts overlap, in the middle, the stem is as wide as above and below.
    const auto row = [&](int y) {
        // The sum over a row is the stem's width there, wherever it lies; 20 is the width of the
        // mask.
        return std::accumulate(&coverage.alpha[std::size_t(y) * 20], &coverage.alpha[std::size_t(y + 1) * 20],
                               0);
    };
    for (int y = 22; y < 40; ++y) EXPECT_NEAR(row(y), row(22), 50) << "row " << y;
}

TEST(Font, showsThatACharacterIsMissing) {
    const Font& letters = font(FontFace::normal, 32);
    const ShapedText shaped = letters.shape("\U0010FFFD");  // in no font of the world
    Coverage coverage(60, 60);
    letters.draw(shaped, coverage, 10, 40);
    EXPECT_GT(shaped.width, 5);
    EXPECT_GT(std::accumulate(coverage.alpha.begin(), coverage.alpha.end(), 0), 0);
}

TEST(Font, findsTheCaretsPlace) {
    const std::string text = "Łódź";
    const ShapedText shaped = font(FontFace::normal, 24).shape(text);
    // Offsets are in bytes: Ł, ó and ź take two each and d one, so letters start at 0, 2, 4 and 5,
    // and 7 is the end.
    for (std::size_t offset : {0, 2, 4, 5, 7})
        EXPECT_EQ(shaped.offsetAt(shaped.positionOf(offset) + 0.5), offset);
    EXPECT_EQ(shaped.positionOf(text.size()), shaped.width);
    EXPECT_EQ(shaped.offsetAt(-5), 0u);
}

TEST(Picture, isReadFromPngAndJpeg) {
    Picture made(2, 1);
    made.pixels = {200, 100, 50, 128, 0, 0, 255, 255};
    const Kept kept;
    ASSERT_TRUE(savePng(made, kept.folder / "picture.png"));
    const std::string text = Folder(kept.folder).read("picture.png").value();
    const std::span png(reinterpret_cast<const std::uint8_t*>(text.data()), text.size());
    EXPECT_THAT(decodePicture(png, Picture::Order::rgba, false)->pixels,
                ElementsAre(200, 100, 50, 128, 0, 0, 255, 255));
    // By default the colours come multiplied by alpha: 200 * 128 / 255 gives 100, then 50 and 25,
    // and here blue goes first.
    EXPECT_THAT(decodePicture(png, Picture::Order::bgra)->pixels,
                ElementsAre(25, 50, 100, 128, 255, 0, 0, 255));
    EXPECT_FALSE(decodePicture(png.first(png.size() / 2)));
    // Eight bytes of signature and 25 of the header chunk: length 4, type 4, data 13, checksum 4.
    constexpr std::size_t start = 33;  // up to the size of the picture
    // The count 17 must be given, as the text holds zeros: 4 for the length, 4 for the type, 5 of
    // data, 4 for the checksum.
    const std::string cut = text.substr(0, start) + std::string("\0\0\0\5tEXta\0abc\xC4\x85\x64\xD4", 17);
    EXPECT_FALSE(decodePicture({reinterpret_cast<const std::uint8_t*>(cut.data()), cut.size()}))
        << "an end behind a remark";
    EXPECT_FALSE(decodePicture({}));
    EXPECT_EQ(decodePicture(readInstalled("builtin/LoadingBackground.jpg"))->pixels[3], 255);
}
