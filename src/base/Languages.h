#pragma once

#include <string>
#include <string_view>

// Compares texts as a dictionary of the language orders them: less than 0 if the first one stands before the
// second, 0 if they are equal.
struct Collator {
    std::string_view languageId;

    int compare(std::string_view first, std::string_view second) const;
};

// One language, with its rules for capital letters and for the order of texts.
struct Language {
    std::string_view id;
    std::string_view webApiId = "";
    std::string_view fullName = "";
    bool active = true;
    Collator collator{id};  // nothing is sorted by it yet

    std::string toUpperCase(std::string_view text) const;
    std::string toLowerCase(std::string_view text) const;
};

namespace Languages {

inline constexpr Language TURKISH{"tr", "1", "Türkçe"};
inline constexpr Language ENGLISH{"en", "2", "English"};
inline constexpr Language FRENCH{"fr", "3", "Français"};
inline constexpr Language GERMAN{"de", "4", "Deutsch"};
inline constexpr Language PORTUGUESE{"pt", "5", "Portugues"};
inline constexpr Language ITALIAN{"it", "6", "Italiano"};
inline constexpr Language SPANISH{"es", "7", "Espanol"};
inline constexpr Language ARABIC{"ar", "8", "Arabic", false};
inline constexpr Language CUSTOM{"custom", "0", "Custom", false};

inline constexpr const Language* supportedLanguages[] = {&ENGLISH, &TURKISH,    &FRENCH, &GERMAN,
                                                         &ITALIAN, &PORTUGUESE, &SPANISH};

// English for every id that the table lacks.
const Language& determineLanguage(std::string_view id);

inline std::string_view activeLanguageId = ENGLISH.id;

}  // namespace Languages
