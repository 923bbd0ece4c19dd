/*
 * Changes the case of UTF-8 text, compares texts by the rules of a language, and finds a language
 * by its id. Both case methods hand a rule for one letter to changed(), which decodes each letter,
 * applies the rule and encodes the result again. Turkish gets its own rule for the letter i; the
 * rest follows the system's Unicode table. Comparing is left to ICU.
 */
#include "base/Languages.h"

#include <locale.h>
#include <unicode/coll.h>
#include <wctype.h>

#include <cstdint>
#include <memory>

#include "base/Error.h"

namespace {

// Writes three bytes at most, so `c` has to be below 0x10000. 0x130 becomes C4 B0.
void appendUtf8(std::string& text, wint_t c) {
    if (c < 0x80) {
        text += static_cast<char>(c);
    } else if (c < 0x800) {
        text += static_cast<char>(0xC0 | (c >> 6));
        text += static_cast<char>(0x80 | (c & 0x3F));
    } else {
        text += static_cast<char>(0xE0 | (c >> 12));
        text += static_cast<char>(0x80 | ((c >> 6) & 0x3F));
        text += static_cast<char>(0x80 | (c & 0x3F));
    }
}

// Applies `change` to every letter of two or three bytes at most. No other letter has a case that matters
// here.
template <class Change>
std::string changed(std::string_view text, Change change) {
    std::string result;
    result.reserve(text.size());
    for (std::size_t i = 0; i < text.size();) {
        const auto byte = [&](std::size_t n) { return static_cast<unsigned char>(text[i + n]); };
        const std::size_t length = byte(0) < 0x80 ? 1 : byte(0) < 0xE0 ? 2 : byte(0) < 0xF0 ? 3 : 4;
        // A letter cut off at the end of the text is copied bytewise, before byte(1) or byte(2)
        // could read past the end.
        if (length == 4 || i + length > text.size()) {
            result += text[i++];
            continue;
        }
        // The masks strip the marker bits: C3 A9 gives 3 << 6 | 0x29, which is 0xE9.
        const wint_t letter = length == 1 ? byte(0)
                              : length == 2
                                  ? (byte(0) & 0x1Fu) << 6 | (byte(1) & 0x3Fu)
                                  : (byte(0) & 0x0Fu) << 12 | (byte(1) & 0x3Fu) << 6 | (byte(2) & 0x3Fu);
        const wint_t other = change(letter);
        if (other == letter)
            result.append(text, i, length);  // also keeps bytes that are no UTF-8 as they are
        else
            appendUtf8(result, other);
        // Advances by the length of the old letter. The new one may differ: a Turkish "i" of one
        // byte becomes two.
        i += length;
    }
    return result;
}

// Every system has this one, whatever languages are installed.
locale_t unicode() {
    static const locale_t locale = newlocale(LC_CTYPE_MASK, "C.UTF-8", nullptr);
    return locale;
}

constexpr wint_t dotlessSmallI = 0x131, dottedCapitalI = 0x130;

}  // namespace

int Collator::compare(std::string_view first, std::string_view second) const {
    UErrorCode error = U_ZERO_ERROR;
    // Made anew for each call. An id without rules of its own is only a warning to ICU, not a
    // failure, and gets the default order.
    const std::unique_ptr<icu::Collator> order(
        icu::Collator::createInstance(icu::Locale(std::string(languageId).c_str()), error));
    if (U_FAILURE(error)) throw Error(u_errorName(error));
    return order->compareUTF8(first, second, error);
}

std::string Language::toUpperCase(std::string_view text) const {
    const bool turkish = id == Languages::TURKISH.id;
    return changed(text, [&](wint_t c) -> wint_t {
        // Only this direction needs a rule, since the common table pairs "i" with "I". toLowerCase
        // does the same for "I".
        if (turkish && c == 'i') return dottedCapitalI;
        return unicode() ? towupper_l(c, unicode()) : towupper(c);
    });
}

std::string Language::toLowerCase(std::string_view text) const {
    const bool turkish = id == Languages::TURKISH.id;
    return changed(text, [&](wint_t c) -> wint_t {
        if (turkish && c == 'I') return dotlessSmallI;
        return unicode() ? towlower_l(c, unicode()) : towlower(c);
    });
}

const Language& Languages::determineLanguage(std::string_view id) {
    for (const Language* language : supportedLanguages)
        if (language->id == id) return *language;
    // These two are missing from supportedLanguages, so the loop can't find them.
    return id == ARABIC.id ? ARABIC : id == CUSTOM.id ? CUSTOM : ENGLISH;
}
