/*
 * Checks, measures and decodes UTF-8 by hand, and asks ICU only which characters leave ink.
 * isLine() joins the parts: it lets isUtf8() refuse damaged bytes first, then walks the text with
 * nextCharacter() until canBeSeen() accepts one. The functions share no state, and the views they
 * return point into the caller's text.
 */
#include "base/Text.h"

#include <unicode/uchar.h>

#include <algorithm>
#include <charconv>
#include <cstdint>

std::string_view trim(std::string_view text, std::string_view removeChars) {
    const auto first = text.find_first_not_of(removeChars);
    // Nothing is left to keep, also for an empty text; without this return, npos would go into the
    // arithmetic below.
    if (first == text.npos) return {};
    return text.substr(first, text.find_last_not_of(removeChars) - first + 1);
}

std::size_t utf16Length(std::string_view text) {
    // A character of four bytes becomes a surrogate pair, so its first byte counts twice: "aé"
    // gives 2, a single emoji of four bytes also 2.
    std::size_t length = 0;
    for (const char c : text) {
        const auto byte = static_cast<unsigned char>(c);
        if ((byte & 0xC0) != 0x80) ++length;  // the first byte of a character
        if (byte >= 0xF0) ++length;           // one that takes two units
    }
    return length;
}

bool isUtf8(std::string_view text) {
    // Refuses forms longer than needed: C0 80 decodes to 0 with one byte following, which is below
    // 0x80.
    constexpr std::uint32_t smallest[] = {0, 0x80, 0x800, 0x10000};  // by the number of bytes that follow
    for (std::size_t i = 0; i < text.size();) {
        const auto first = static_cast<unsigned char>(text[i++]);
        if ((first >= 0x80 && first < 0xC0) || first >= 0xF8) return false;
        // Each comparison that holds adds one byte: 0xE2 gives 1 + 1 + 0 = 2, and the mask 0x3F >>
        // 2 keeps its low four bits.
        const int following = (first >= 0xC0) + (first >= 0xE0) + (first >= 0xF0);
        std::uint32_t character = following ? first & (0x3F >> following) : first;
        for (int n = 0; n < following; ++n, ++i) {
            if (i == text.size() || (static_cast<unsigned char>(text[i]) & 0xC0) != 0x80) return false;
            character = character << 6 | (static_cast<unsigned char>(text[i]) & 0x3F);
        }
        const bool isHalfPair = character >= 0xD800 && character < 0xE000;
        if (character < smallest[following] || character > 0x10FFFF || isHalfPair) return false;
    }
    return true;
}

// `at` must lie inside the text. On damage it has moved by one byte only, so the next call tries
// again with the byte after it.
char32_t nextCharacter(std::string_view text, std::size_t& at) {
    const auto first = static_cast<unsigned char>(text[at++]);
    if (first < 0x80) return first;
    const int more = first >= 0xF0 && first < 0xF8   ? 3
                     : first >= 0xE0 && first < 0xF0 ? 2
                     : first >= 0xC2 && first < 0xE0 ? 1
                                                     : 0;
    if (more == 0 || at + more > text.size()) return 0xFFFD;
    char32_t character = first & (0x3F >> more);
    for (int i = 0; i < more; ++i) {
        const auto next = static_cast<unsigned char>(text[at + i]);
        if ((next & 0xC0) != 0x80) return 0xFFFD;
        character = character << 6 | (next & 0x3F);
    }
    at += more;
    return character;
}

bool canBeSeen(char32_t character) {
    constexpr std::uint32_t withoutInk = U_GC_CC_MASK | U_GC_CF_MASK | U_GC_Z_MASK;
    constexpr char32_t brailleBlank = 0x2800, placeOfAnObject = 0xFFFC;
    const auto c = static_cast<UChar32>(character);
    return !(U_MASK(u_charType(c)) & withoutInk) && character != brailleBlank &&
           character != placeOfAnObject && !u_hasBinaryProperty(c, UCHAR_DEFAULT_IGNORABLE_CODE_POINT);
}

bool isLine(std::string_view text) {
    // The cast matters where char is signed: bytes from 0x80 on would be negative there and pass
    // for control characters.
    const auto isControl = [](char c) { return static_cast<unsigned char>(c) < 0x20 || c == 0x7F; };
    if (!isUtf8(text) || std::ranges::any_of(text, isControl)) return false;
    for (std::size_t i = 0; i < text.size();)
        if (canBeSeen(nextCharacter(text, i))) return true;
    return false;
}

std::string decimalText(double number) {
    // Tiny numbers need the room too: 5e-324 is written with 324 digits behind the point.
    char text[400];  // the largest real has 309 digits
    const auto end = std::to_chars(text, text + sizeof(text), number, std::chars_format::fixed).ptr;
    // Negative zero equals 0 and would otherwise come out as "-0".
    return number == 0 ? "0" : std::string(text, end);
}

std::string_view getSimpleClassName(std::string_view qualifiedName) {
    const auto package = qualifiedName.rfind("::");
    return package == qualifiedName.npos ? qualifiedName : qualifiedName.substr(package + 2);
}
