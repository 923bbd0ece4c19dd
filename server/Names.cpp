#include "server/Names.h"

#include <unicode/normalizer2.h>
#include <unicode/uchar.h>
#include <unicode/unistr.h>
#include <unicode/uspoof.h>

#include <algorithm>
#include <stdexcept>

#include "base/Text.h"

namespace {

bool isForNames(UChar32 character) {
    // From here on there are signs for programs, and then symbols, not letters of a language that the game
    // speaks.
    constexpr UChar32 firstSpecial = 0xFFF0;
    if (character == ' ') return true;
    return character < firstSpecial && !(U_MASK(u_charType(character)) & U_GC_C_MASK) &&
           canBeSeen(static_cast<char32_t>(character));
}

void check(UErrorCode error) {
    if (U_FAILURE(error)) throw std::runtime_error(u_errorName(error));
}

// Letters of all alphabets become those that they look like.
icu::UnicodeString lookOf(icu::UnicodeString text) {
    static const USpoofChecker* const looks = [] {
        UErrorCode error = U_ZERO_ERROR;
        const USpoofChecker* opened = uspoof_open(&error);
        check(error);
        return opened;
    }();
    text.findAndReplace(u"\u2D4D", u"\u0418");  // Berber and Cyrillic, which its tables keep apart
    UErrorCode error = U_ZERO_ERROR;
    icu::UnicodeString look;
    uspoof_getSkeletonUnicodeString(looks, 0, text, look, &error);
    check(error);
    return look;
}

icu::UnicodeString withoutCase(const icu::UnicodeString& text) {
    UErrorCode error = U_ZERO_ERROR;
    const icu::Normalizer2* folding = icu::Normalizer2::getNFKCCasefoldInstance(error);
    check(error);
    icu::UnicodeString folded = folding->normalize(text, error);
    check(error);
    return folded;
}

std::string plainText(const icu::UnicodeString& text) {
    std::string plain;
    text.toUTF8String(plain);
    std::erase(plain, ' ');
    std::ranges::replace(plain, 'i', 'l');  // a capital one is an l
    return plain;
}

}  // namespace

bool isPlain(std::string_view name) {
    constexpr int mostMarks = 2;  // over one letter; a tower of them would cover the names above
    const icu::UnicodeString text =
        icu::UnicodeString::fromUTF8({name.data(), static_cast<int>(name.size())});
    int marks = mostMarks;
    for (int i = 0; i < text.length(); i = text.moveIndex32(i, 1)) {
        const UChar32 character = text.char32At(i);
        marks = U_MASK(u_charType(character)) & U_GC_M_MASK ? marks + 1 : 0;
        if (!isForNames(character) || marks > mostMarks) return false;
    }
    return true;
}

// A capital can look like another letter than the small one.
Names::Looks Names::looksOf(const std::string& name) {
    const icu::UnicodeString text = icu::UnicodeString::fromUTF8(name);
    return {plainText(lookOf(withoutCase(text))), plainText(withoutCase(lookOf(text)))};
}

bool Names::take(std::int64_t owner, const std::string& name) {
    const Looks looks = looksOf(name);
    for (const std::string& look : looks)
        if (const auto known = owners_.find(look); known != owners_.end() && known->second != owner)
            return false;
    for (const std::string& look : looks)
        if (owners_.emplace(look, owner).second) looks_[owner].push_back(look);
    return true;
}

void Names::keep(std::int64_t owner, const std::string& name) {
    const Looks kept = looksOf(name);
    std::erase_if(looks_[owner], [&](const std::string& look) {
        return std::ranges::count(kept, look) == 0 && owners_.erase(look) > 0;
    });
}

void Names::release(std::int64_t owner) {
    const auto before = looks_.find(owner);
    if (before == looks_.end()) return;
    for (const std::string& look : before->second) owners_.erase(look);
    looks_.erase(before);
}
