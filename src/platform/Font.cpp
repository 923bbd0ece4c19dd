/*
 * Shapes text into placed glyphs, draws them as coverage, maps between bytes and places on a line,
 * and breaks text into lines. font() keeps one LoadedFont per face and size; its shape() cuts a
 * text by reading direction, then by the face that has the characters, and lets HarfBuzz place
 * each part. draw() adds cached FreeType pictures of those glyphs to a Coverage. Glyphs hold face
 * numbers that count within one font, so a shaped text must be drawn by the font that shaped it.
 * Faces, pictures and the shaping buffer change even in const methods and without a lock, so two
 * threads must not use a font at once.
 */
#include "platform/Font.h"

#include <fontconfig/fontconfig.h>
#include <ft2build.h>
#include FT_FREETYPE_H
#include FT_OUTLINE_H
#include <hb-ft.h>
#include <unicode/ubidi.h>
#include <unicode/utf16.h>

#include <algorithm>
#include <cmath>
#include <fstream>
#include <iterator>
#include <map>
#include <memory>
#include <set>
#include <string>
#include <unordered_map>
#include <utility>

#include "base/Error.h"
#include "base/Log.h"
#include "base/Text.h"
#include "platform/Files.h"

namespace platform {

namespace {

FT_Library freeType() {
    static FT_Library library = [] {
        FT_Library made = nullptr;
        if (FT_Init_FreeType(&made)) throw Error("FreeType does not start");
        return made;
    }();
    return library;
}

// Font files stay in memory, because every size of a face reads them.
const std::string& fileContent(const std::string& path) {
    // FreeType does not copy this memory, so it must stay in place as long as a face uses it;
    // entries of a map do not move. An unreadable file is kept as an empty text, which addFace
    // then refuses.
    static auto& files = *new std::map<std::string, std::string>;
    auto [file, isNew] = files.try_emplace(path);
    if (isNew) {
        std::ifstream stream(path, std::ios::binary);
        file->second.assign(std::istreambuf_iterator<char>(stream), {});
    }
    return file->second;
}

// The system's sans-serif, or the one that comes nearest and has this character.
std::string systemFontFile(char32_t character = 0) {
    FcPattern* wish =
        FcNameParse(reinterpret_cast<const FcChar8*>("sans-serif:scalable=true:slant=0:weight=80"));
    // The pattern holds its own reference to the set, so ours can be released at once. The match
    // gives the nearest font, which may still lack the character; faceFor checks that.
    if (character) {
        FcCharSet* characters = FcCharSetCreate();
        FcCharSetAddChar(characters, character);
        FcPatternAddCharSet(wish, FC_CHARSET, characters);
        FcCharSetDestroy(characters);
    }
    FcConfigSubstitute(nullptr, wish, FcMatchPattern);
    FcDefaultSubstitute(wish);
    FcResult result;
    FcPattern* font = FcFontMatch(nullptr, wish, &result);
    FcPatternDestroy(wish);
    std::string path;
    FcChar8* text = nullptr;
    // The text belongs to the pattern and must be copied before that is destroyed.
    if (font && FcPatternGetString(font, FC_FILE, 0, &text) == FcResultMatch)
        path = reinterpret_cast<const char*>(text);
    if (font) FcPatternDestroy(font);
    return path;
}

std::string fileOf(FontFace face) {
    if (face == FontFace::system) return systemFontFile();
    const auto ours =
        installFolder() / "builtin/fonts" / (face == FontFace::bold ? "bold.ttf" : "normal.ttf");
    if (std::filesystem::exists(ours)) return ours.string();
    trace("Font missing: " + ours.filename().string());
    return systemFontFile();
}

// Blanks, joiners and combining marks go with the character before them.
bool staysWithItsNeighbour(char32_t c) {
    // Without this, a joiner (U+200D) or a variation selector (U+FE0F) could fall to another face
    // than its character, and the two could not be shaped together.
    return c <= 0x20 || c == 0xA0 || (c >= 0x300 && c < 0x370) || (c >= 0x2000 && c < 0x2010) ||
           (c >= 0xFE00 && c < 0xFE10);
}

// A piece of a line that is read in one direction.
struct Run {
    std::size_t begin, end;
    bool fromRight;
};

// As they stand on the line, from left to right.
std::vector<Run> runsOf(std::string_view text, bool fromRight) {
    constexpr unsigned char firstFromRight = 0xD6;  // Hebrew; no sign of such a script begins with less
    // Bytes inside a character are below 0xC0 and never mislead this test. Some characters read
    // from the left also begin higher, such as a dash with 0xE2; they only take the longer way
    // below.
    const auto isFromLeft = [](char c) { return static_cast<unsigned char>(c) < firstFromRight; };
    // The whole text as one run is the answer for simple text, and also if ICU fails.
    std::vector<Run> runs{{0, text.size(), fromRight}};
    if (text.empty() || (!fromRight && std::ranges::all_of(text, isFromLeft))) return runs;

    std::u16string units;
    // ICU counts in UTF-16, the rest of this code in bytes. For "a", an emoji of four bytes and
    // "b", the places are 0, 1, 1, 5 and, for the end, 6: both halves of the pair point to the
    // same byte.
    std::vector<std::size_t> places;  // of each unit, in the text
    for (std::size_t at = 0; at < text.size();) {
        const std::size_t begin = at;
        const char32_t character = nextCharacter(text, at);
        if (character > 0xFFFF) units += static_cast<char16_t>(U16_LEAD(character));
        units += static_cast<char16_t>(character > 0xFFFF ? U16_TRAIL(character) : character);
        places.resize(units.size(), begin);
    }
    // The end is needed too, because a last run asks for the place behind its last unit.
    places.push_back(text.size());

    UErrorCode error = U_ZERO_ERROR;
    const std::unique_ptr<UBiDi, void (*)(UBiDi*)> order(ubidi_open(), ubidi_close);
    // The number before the null is the paragraph's level, 1 if it is read from the right. ICU
    // calls do nothing after an error, so one check after both is enough.
    ubidi_setPara(order.get(), units.data(), static_cast<std::int32_t>(units.size()), fromRight ? 1 : 0,
                  nullptr, &error);
    const int count = ubidi_countRuns(order.get(), &error);
    if (U_FAILURE(error)) return runs;
    runs.clear();
    for (int i = 0; i < count; ++i) {
        std::int32_t first = 0, length = 0;
        const bool isFromRight = ubidi_getVisualRun(order.get(), i, &first, &length) == UBIDI_RTL;
        runs.push_back({places[first], places[first + length], isFromRight});
    }
    return runs;
}

// `left` and `top` lead from the pen to the picture's corner, `top` counting upwards. A blank, or
// a glyph that could not be drawn, has no size and adds nothing.
struct GlyphPicture {
    int left = 0, top = 0, width = 0, height = 0;
    std::vector<std::uint8_t> alpha;
};

class LoadedFont : public Font {
public:
    LoadedFont(const std::string& file, double size) : size_(size) {
        if (!addFace(file)) throw Error("font cannot be read: " + file);
        const FT_Face face = faces_[0].face;
        // Faces measure in their own units: at 16 px and 1000 units per em the scale is 0.016, and
        // a descender of -250 becomes a descent of 4 px.
        const double scale = size / face->units_per_EM;
        ascent = face->ascender * scale;
        descent = -face->descender * scale;
        lineHeight = face->height * scale;
    }

    ShapedText shape(std::string_view text, bool fromRight) const override {
        ShapedText shaped;
        shaped.length = text.size();
        shaped.glyphs.reserve(text.size());
        for (const Run& run : runsOf(text, fromRight)) {
            std::vector<FaceRun> parts;
            for (std::size_t end = run.begin; end < run.end;) {
                const std::size_t begin = end;
                // The text is cut only at its end, so that `end` still counts from the start of
                // the whole text.
                const int face = faceOfRun(text.substr(0, run.end), end);
                parts.push_back({{begin, end, run.fromRight}, face});
            }
            // The parts were found in reading order, but glyphs must stand from left to right, so
            // in a run from the right the last part comes first.
            if (run.fromRight) std::ranges::reverse(parts);
            for (const FaceRun& part : parts) shapeRun(shaped, text, part);
        }
        return shaped;
    }

    void draw(const ShapedText& text, Coverage& onto, double x, double baseline) const override {
        for (const ShapedText::Glyph& glyph : text.glyphs) {
            const double left = x + glyph.x;
            // At 10.6 the glyph goes to pixel 10 with quarter 2, half a pixel further right.
            // Rounding down also holds left of zero: -0.3 gives pixel -1 and quarter 2. Vertically
            // only whole pixels are used, which keeps baselines even.
            const double whole = std::floor(left);
            const int quarter = static_cast<int>((left - whole) * 4);
            const int y = static_cast<int>(std::floor(baseline + glyph.y + 0.5));
            add(pictureOf(glyph, quarter), onto, static_cast<int>(whole), y);
        }
    }

private:
    struct Face {
        FT_Face face;
        hb_font_t* shaper;
    };
    struct FaceRun : Run {
        int face;
    };

    // Adds the face and its shaper, or leaves the list as it was and returns false. FreeType takes
    // sizes in 64ths of a point, and at 72 dpi a point is a pixel: 13.5 px becomes 864.
    bool addFace(const std::string& file) const {
        const std::string& content = fileContent(file);
        FT_Face face = nullptr;
        if (FT_New_Memory_Face(freeType(), reinterpret_cast<const FT_Byte*>(content.data()),
                               static_cast<FT_Long>(content.size()), 0, &face))
            return false;
        if (!FT_IS_SCALABLE(face) ||
            FT_Set_Char_Size(face, 0, static_cast<FT_F26Dot6>(std::lround(size_ * 64)), 72, 72)) {
            FT_Done_Face(face);
            return false;
        }
        hb_font_t* shaper = hb_ft_font_create_referenced(face);
        // Must agree with the flags in pictureOf, or advances would be measured on other outlines
        // than those drawn.
        hb_ft_font_set_load_flags(shaper, FT_LOAD_NO_HINTING);
        faces_.push_back({face, shaper});
        return true;
    }

    // Asks the faces in their order, so the font's own face wins, and then the system. What no
    // font has is remembered, since asking the system again would be slow, and goes to face 0.
    int faceFor(char32_t character) const {
        for (std::size_t i = 0; i < faces_.size(); ++i)
            if (FT_Get_Char_Index(faces_[i].face, character)) return static_cast<int>(i);
        if (!inNoFont_.contains(character)) {
            // The limit keeps face numbers within the byte that a glyph has for them.
            const std::string file = faces_.size() < 200 ? systemFontFile(character) : "";
            if (!file.empty() && addFace(file)) {
                if (FT_Get_Char_Index(faces_.back().face, character))
                    return static_cast<int>(faces_.size()) - 1;
                // The shaper holds its own reference to the face, so both must be released. No
                // glyph can have this face's number yet.
                hb_font_destroy(faces_.back().shaper);
                FT_Done_Face(faces_.back().face);
                faces_.pop_back();
            }
            inNoFont_.insert(character);
        }
        return 0;
    }

    // From `end` on, moves it behind all that one face can draw.
    int faceOfRun(std::string_view text, std::size_t& end) const {
        // -1 means that no character has chosen yet, so blanks in front join the first that does;
        // blanks alone get face 0. The first choice is always accepted, so `end` moves on and the
        // loop in shape() ends.
        int face = -1;
        while (end < text.size()) {
            std::size_t next = end;
            const char32_t character = nextCharacter(text, next);
            if (!staysWithItsNeighbour(character)) {
                const int wanted = faceFor(character);
                if (face >= 0 && wanted != face) break;
                face = wanted;
            }
            end = next;
        }
        return std::max(face, 0);
    }

    void shapeRun(ShapedText& shaped, std::string_view text, const FaceRun& run) const {
        hb_buffer_t* buffer = buffer_;
        hb_buffer_clear_contents(buffer);
        // HarfBuzz gets the whole text and the range within it: letters at the edges can join
        // according to their neighbours, and clusters come back as byte offsets in the whole text.
        hb_buffer_add_utf8(buffer, text.data(), static_cast<int>(text.size()),
                           static_cast<unsigned>(run.begin), static_cast<int>(run.end - run.begin));
        // Set before the guess, which only fills in what is still open, such as the script.
        hb_buffer_set_direction(buffer, run.fromRight ? HB_DIRECTION_RTL : HB_DIRECTION_LTR);
        hb_buffer_guess_segment_properties(buffer);
        hb_shape(faces_[run.face].shaper, buffer, nullptr, 0);

        unsigned count = 0;
        const hb_glyph_info_t* infos = hb_buffer_get_glyph_infos(buffer, &count);
        const hb_glyph_position_t* places = hb_buffer_get_glyph_positions(buffer, &count);
        for (unsigned i = 0; i < count; ++i) {
            // HarfBuzz answers in 64ths of a pixel, so 640 is 10 px. Its y grows upwards, hence
            // the minus below.
            const float advance = static_cast<float>(places[i].x_advance) / 64;
            shaped.glyphs.push_back(
                {infos[i].cluster, advance,
                 static_cast<float>(shaped.width) + static_cast<float>(places[i].x_offset) / 64,
                 -static_cast<float>(places[i].y_offset) / 64, infos[i].codepoint,
                 static_cast<std::uint8_t>(run.face), run.fromRight});
            shaped.width += advance;
        }
    }

    // Drawn once for each quarter of a pixel, so that letters keep their distances.
    const GlyphPicture& pictureOf(const ShapedText::Glyph& glyph, int quarter) const {
        // The three numbers do not overlap: glyph 5 of face 1 at quarter 2 gives 5 * 65536 + 256 +
        // 2 = 327938.
        const std::uint64_t key =
            std::uint64_t{glyph.index} << 16 | std::uint64_t{glyph.face} << 8 | unsigned(quarter);
        auto [found, isNew] = pictures_.try_emplace(key);
        GlyphPicture& picture = found->second;
        // References into this map stay valid as it grows. A glyph that failed stays as an empty
        // picture and is not tried again.
        if (!isNew) return picture;

        const FT_Face face = faces_[glyph.face].face;
        if (FT_Load_Glyph(face, glyph.index, FT_LOAD_NO_HINTING | FT_LOAD_NO_BITMAP)) return picture;
        // The typeface joins strokes that overlap. Unless told so, the edges count twice there.
        face->glyph->outline.flags |= FT_OUTLINE_OVERLAP;
        // Outlines count in 64ths of a pixel, so 16 is a quarter: quarter 3 moves the glyph by
        // 0.75 px before it is rendered.
        FT_Outline_Translate(&face->glyph->outline, quarter * 16, 0);
        if (FT_Render_Glyph(face->glyph, FT_RENDER_MODE_NORMAL)) return picture;
        const FT_Bitmap& bitmap = face->glyph->bitmap;
        picture.left = face->glyph->bitmap_left;
        picture.top = face->glyph->bitmap_top;
        picture.width = static_cast<int>(bitmap.width);
        picture.height = static_cast<int>(bitmap.rows);
        for (int row = 0; row < picture.height; ++row) {
            // Rows of the bitmap may be padded up to its pitch. They are packed here, because
            // add() steps by the width.
            const std::uint8_t* from = bitmap.buffer + static_cast<std::ptrdiff_t>(row) * bitmap.pitch;
            picture.alpha.insert(picture.alpha.end(), from, from + picture.width);
        }
        return picture;
    }

    static void add(const GlyphPicture& picture, Coverage& onto, int x, int baseline) {
        const int left = x + picture.left;
        const int top = baseline - picture.top;
        // Cuts the picture to the target: at left = -3 its columns begin with 3, and at left = 95
        // in a width of 100 they end before 5. If it lies wholly outside, nothing is added.
        const int firstColumn = std::max(0, -left), endColumn = std::min(picture.width, onto.width - left);
        const int firstRow = std::max(0, -top), endRow = std::min(picture.height, onto.height - top);
        for (int row = firstRow; row < endRow; ++row) {
            const std::uint8_t* from = &picture.alpha[static_cast<std::size_t>(row) * picture.width];
            // May point before the row when `left` is negative; it is only used from firstColumn
            // on, which leads back inside.
            std::uint8_t* to = onto.alpha.data() + static_cast<std::ptrdiff_t>(top + row) * onto.width + left;
            for (int i = firstColumn; i < endColumn; ++i)
                to[i] = static_cast<std::uint8_t>(std::min(255, to[i] + from[i]));
        }
    }

    double size_;
    // Grows when a character needs another font.
    mutable std::vector<Face> faces_;
    mutable std::set<char32_t> inNoFont_;
    mutable std::unordered_map<std::uint64_t, GlyphPicture> pictures_;
    hb_buffer_t* buffer_ = hb_buffer_create();
};

}  // namespace

// The first character with a strong direction decides; digits, blanks and signs are passed over.
// Without one up to the line end, the answer is left to right.
bool isReadFromRight(std::string_view paragraph) {
    for (std::size_t at = 0; at < paragraph.size() && paragraph[at] != '\n';) {
        const UCharDirection direction = u_charDirection(static_cast<UChar32>(nextCharacter(paragraph, at)));
        if (direction == U_LEFT_TO_RIGHT) return false;
        if (direction == U_RIGHT_TO_LEFT || direction == U_RIGHT_TO_LEFT_ARABIC) return true;
    }
    return false;
}

namespace {

// All glyphs that stand for the same character, or for several that have grown together.
struct Sign {
    std::size_t offset;
    double left, right;
    bool fromRight;

    // The edges in reading order: one begins to read a character from the right at its right edge.
    double start() const { return fromRight ? right : left; }
    double end() const { return fromRight ? left : right; }
};

// Neighbouring glyphs with the same offset become one sign. Offsets 0, 0, 2 with advances 8, 0, 6
// give one sign from 0 to 8 and one from 8 to 14.
std::vector<Sign> signsOf(const ShapedText& text) {
    std::vector<Sign> signs;
    double x = 0;
    for (const ShapedText::Glyph& glyph : text.glyphs) {
        if (signs.empty() || signs.back().offset != glyph.offset)
            signs.push_back({glyph.offset, x, x, glyph.fromRight});
        signs.back().right = x += glyph.advance;
    }
    return signs;
}

}  // namespace

double ShapedText::positionOf(std::size_t offset) const {
    std::vector<Sign> signs = signsOf(*this);
    if (signs.empty()) return 0;
    // Signs come as they stand on the line, while the search needs them in reading order. An
    // offset inside a sign, as in the middle of a ligature, gives the start of the next one; one
    // behind them all gives the end of the last.
    std::ranges::sort(signs, {}, &Sign::offset);
    const auto sign = std::ranges::lower_bound(signs, offset, {}, &Sign::offset);
    return sign == signs.end() ? signs.back().end() : sign->start();
}

std::size_t ShapedText::offsetAt(double x) const {
    const std::vector<Sign> signs = signsOf(*this);
    if (signs.empty()) return 0;
    auto sign = std::ranges::find_if(signs, [x](const Sign& s) { return x < s.right; });
    // Behind the last sign the last one counts, and before the first the first.
    if (sign == signs.end()) --sign;
    const bool isInLeftHalf = x < (sign->left + sign->right) / 2;
    // The half where reading begins gives the sign's own offset, the other half the next one. For
    // a sign from 8 to 14 read from the left, x = 10 gives its own and x = 12 the next.
    if (isInLeftHalf != sign->fromRight) return sign->offset;
    // The next in the text need not be the neighbour on the line, so the smallest larger offset is
    // searched for; after the last character it is the text's length.
    std::size_t next = length;
    for (const Sign& other : signs)
        if (other.offset > sign->offset) next = std::min(next, other.offset);
    return next;
}

std::vector<ShapedText::Span> ShapedText::spansOf(std::size_t begin, std::size_t end) const {
    std::vector<Span> spans;
    for (const Sign& sign : signsOf(*this)) {
        if (sign.offset < begin || sign.offset >= end) continue;
        // Exact comparison works here, because signsOf gives a sign's right edge and its
        // neighbour's left edge from the same sum. `end` itself is not included, and a sign counts
        // by its first byte.
        if (spans.empty() || spans.back().right != sign.left) spans.push_back({sign.left, sign.left});
        spans.back().right = sign.right;
    }
    return spans;
}

namespace {

void wrapParagraph(const Font& font, std::string_view text, double width,
                   std::vector<std::string_view>& lines) {
    ShapedText shaped = font.shape(text);
    // In the order in which they are read.
    std::ranges::stable_sort(shaped.glyphs, {}, &ShapedText::Glyph::offset);
    // `x` adds up advances in reading order, so it is no place on the line where directions mix.
    // With 10 px per character and a width of 50, "ab cd ef" overflows at "e": the line is "ab
    // cd", and the next begins at byte 6 with lineStart 60.
    std::size_t begin = 0;                  // of the line
    std::size_t wordEnd = 0, nextWord = 0;  // around the last blank in it
    double lineStart = 0, nextWordStart = 0, x = 0;
    bool afterBlank = false;
    const auto isDigit = [&](std::size_t at) {
        // For the first byte, offset - 1 wraps to a huge number, which this comparison turns away.
        return at < text.size() && text[at] >= '0' && text[at] <= '9';
    };
    for (const ShapedText::Glyph& glyph : shaped.glyphs) {
        // "1 000 000" stays in one piece.
        const bool blank =
            text[glyph.offset] == ' ' && !(isDigit(glyph.offset - 1) && isDigit(glyph.offset + 1));
        // Of several blanks, the first ends the word and the character after the last begins the
        // next, so none of them belongs to a line.
        if (blank && !afterBlank) wordEnd = glyph.offset;
        if (!blank && afterBlank) nextWord = glyph.offset, nextWordStart = x;
        afterBlank = blank;
        // Blanks may hang over the end of a line.
        if (!blank && x + glyph.advance - lineStart > width && glyph.offset > begin) {
            // Without a blank since the line began, the word itself is cut before this glyph. The
            // test above for an offset beyond `begin` leaves at least one character on a line,
            // however narrow the width.
            const bool atBlank = nextWord > begin;
            lines.push_back(text.substr(begin, (atBlank ? wordEnd : glyph.offset) - begin));
            begin = atBlank ? nextWord : glyph.offset;
            lineStart = atBlank ? nextWordStart : x;
        }
        x += glyph.advance;
    }
    // Also runs for an empty paragraph, so an empty line still counts as one.
    lines.push_back(text.substr(begin));
}

}  // namespace

std::vector<std::string_view> linesOf(const Font& font, std::string_view text, std::optional<double> width) {
    std::vector<std::string_view> lines;
    while (!text.empty()) {
        const std::size_t end = std::min(text.find_first_of("\r\n"), text.size());
        const std::string_view paragraph = text.substr(0, end);
        if (width)
            wrapParagraph(font, paragraph, *width, lines);
        else
            lines.push_back(paragraph);
        if (end == text.size()) break;
        // "\r\n" is one line end, not two. "a\r\nb" gives "a" and "b", while "a\n" gives "a" and
        // an empty line. The lines are views into the caller's text, which must outlive them.
        text.remove_prefix(text.substr(end, 2) == "\r\n" ? end + 2 : end + 1);
        if (text.empty()) lines.push_back(text);  // behind a last line end
    }
    return lines;
}

const Font& font(FontFace face, double size) {
    static auto& fonts = *new std::map<std::pair<FontFace, long>, std::unique_ptr<LoadedFont>>;
    // Sizes are rounded to 64ths of a pixel as in addFace, so 13.5 and 13.501 share a font. If
    // loading throws, the entry stays empty and the next call tries again.
    std::unique_ptr<LoadedFont>& loaded = fonts[{face, std::lround(size * 64)}];
    if (!loaded) loaded = std::make_unique<LoadedFont>(fileOf(face), size);
    return *loaded;
}

}  // namespace platform
