#pragma once

#include <initializer_list>
#include <map>
#include <string>
#include <string_view>

#include "base/Json.h"
#include "base/Languages.h"

// Every fixed text that the player sees, by language and dotted key. The core texts come with the program,
// the others with the login; both stay over a restart. Most code asks through i18n().
class PText {
public:
    static constexpr std::string_view ERROR_TEXT = "[notext]";

    // --- The texts.
    bool hasKey(std::string_view key) const;
    // Each value takes the place of its number, "{0}" or "{0/what it is}". They go in one after the other: a
    // value may bring a later placeholder.
    std::string getText(std::string_view key, std::initializer_list<std::string_view> values = {}) const;

    // Puts a tree of texts over those that are there. Groups of the first level grow, those of the second are
    // replaced whole.
    void install(const Language& language, const Json& content);
    // The few that the game needs before its first login.
    void installCoreTexts();

    // --- Languages.
    void addLanguage(const Language& language) { languages_.insert_or_assign(language.id, language); }
    bool hasLanguageId(std::string_view id) const { return languages_.contains(id); }
    const Language* getLanguageById(std::string_view id) const;
    // Throws if the language was never added.
    void setActiveLanguageById(std::string_view id);
    const Language* activeLanguage() const { return activeLanguage_; }

private:
    const Json* find(std::string_view key) const;

    std::map<std::string_view, Language> languages_;
    const Language* activeLanguage_ = nullptr;
    std::map<std::string, Json, std::less<>> definitions_;
};

// The text store of this process.
PText& theTexts();
