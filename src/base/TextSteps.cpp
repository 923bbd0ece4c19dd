/*
 * Moves a caret by letters or words, with the boundaries that ICU finds under its root locale.
 * Both steps build a new iterator for each call, so no state has to follow changes of the text.
 */
#include "base/TextSteps.h"

#include <unicode/brkiter.h>
#include <unicode/utext.h>

#include <memory>

#include "base/Error.h"

namespace {

std::unique_ptr<icu::BreakIterator> breaksOf(std::string_view text, TextStep step) {
    // ICU calls do nothing once this holds a failure, so one check at the end covers them.
    UErrorCode error = U_ZERO_ERROR;
    const icu::LocalUTextPointer source(
        utext_openUTF8(nullptr, text.data(), static_cast<std::int64_t>(text.size()), &error));
    auto* const make = step == TextStep::word ? icu::BreakIterator::createWordInstance
                                              : icu::BreakIterator::createCharacterInstance;
    std::unique_ptr<icu::BreakIterator> breaks(make(icu::Locale::getRoot(), error));
    // The iterator keeps a shallow clone of the source, not the bytes: the text must outlive it.
    if (U_SUCCESS(error)) breaks->setText(source.getAlias(), error);
    if (U_FAILURE(error)) throw Error(u_errorName(error));
    return breaks;
}

bool isBlank(char c) {
    return c == ' ' || c == '\n';
}

}  // namespace

std::size_t stepBack(std::string_view text, std::size_t from, TextStep step) {
    // Blanks go first: from the end of "one two " the step leads to 4, where "two" begins.
    if (step == TextStep::word)
        while (from > 0 && isBlank(text[from - 1])) --from;
    // At 0 ICU would answer DONE, which is -1 and a huge number as size_t.
    return from == 0 ? 0 : breaksOf(text, step)->preceding(static_cast<std::int32_t>(from));
}

std::size_t stepOn(std::string_view text, std::size_t from, TextStep step) {
    if (step == TextStep::word)
        while (from < text.size() && isBlank(text[from])) ++from;
    return from == text.size() ? from : breaksOf(text, step)->following(static_cast<std::int32_t>(from));
}
