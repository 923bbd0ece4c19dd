#pragma once

#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

#include "base/Error.h"
#include "base/Geometry.h"
#include "base/Json.h"
#include "data/PerLevel.h"

// A number so absurd that the game cannot use what it stands in.
class AbsurdNumber : public Error {
    using Error::Error;
};

// One object of a data file. It knows where it stands, so that a mistake can be found by its message. It
// views the file, and must not outlive it. Keys are literals: messages remember them.
class DataEntry {
public:
    DataEntry(const Json& file, std::string_view fileName) : json_(&file), fileName_(fileName) {}

    // An absent key reads as 0, "", false, an empty list, or (0, 0). A real that is absent is not a number.
    // Reals that no price, strength or time could reach throw an AbsurdNumber.
    int integer(std::string_view key) const;
    int integer(std::string_view key, int least, int most) const;  // the same beyond these
    double real(std::string_view key) const;
    bool flag(std::string_view key) const;
    std::string text(std::string_view key) const;
    std::uint32_t color(std::string_view key) const;  // 0xRRGGBBAA
    Point point(std::string_view key) const;
    Point point() const;  // of this object's own "x" and "y"
    std::vector<int> integers(std::string_view key) const;
    std::vector<std::string> texts(std::string_view key) const;
    PerLevel perLevel(std::string_view key) const;
    // The amounts of [{"type", "amounts"}]. Gold is the only resource, so the first entry is all that counts.
    PerLevel gold(std::string_view key) const;

    bool has(std::string_view key) const;
    bool hasValue(std::string_view key) const;  // and it is not null
    DataEntry object(std::string_view key) const;
    std::vector<DataEntry> list(std::string_view key) const;
    // Reads each entry of a list. One with an absurd number costs a line in the log and is left out.
    template <class Read>
    void forEach(std::string_view key, Read read) const {
        for (const DataEntry& entry : list(key)) try {
                read(entry);
            } catch (const AbsurdNumber& error) {
                logLeftOut(error);
            }
    }
    // What it holds, if it is itself a list within a list.
    std::vector<DataEntry> items() const;
    PerLevel asPerLevel(std::string_view name) const;

    // A mistake that the game can live with, and one that it cannot.
    void warn(const std::string& mistake) const;
    void warnOfName(std::string_view key,
                    const std::string& unknown) const;  // of something that is not there
    [[noreturn]] void fail(const std::string& mistake) const;
    // Fails if the key is absent.
    void need(std::string_view key) const;
    void needList(std::string_view key) const;
    // `"buildings" entry 3 (id 7, "Tower")`
    std::string title() const;

private:
    static void logLeftOut(const AbsurdNumber& error);
    double plausible(double value, std::string_view key) const;
    void checkNumber(std::string_view key) const;
    DataEntry part(const Json& json, std::string_view key) const;
    std::vector<DataEntry> entriesOf(const Json& items, std::string_view listName) const;
    std::string place() const;

    const Json* json_;
    std::string_view fileName_;
    // The entry of the file's own list in which this object lies, and the key within it that led here.
    std::string_view listName_;
    const Json* entry_ = nullptr;
    std::size_t index_ = 0;
    std::string_view part_;
};
