/*
 * Reads values out of parsed JSON by key and, when one is missing or odd, says where in the file
 * it stands. An entry is a light view: a pointer into the JSON plus the names that led there,
 * which part() copies from parent to child on the way inwards. Mistakes go three ways: warn() logs
 * and reading goes on, an AbsurdNumber costs the list entry that forEach() is reading, and fail()
 * throws a plain Error, which forEach() lets through.
 */
#include "data/DataEntry.h"

#include <cmath>
#include <limits>

#include "base/JsonRead.h"
#include "base/Log.h"

namespace {

// The fallback is static because callers get a reference, and entries keep pointers to what they
// view. An absent key and a value that is no list both end as the empty array.
const Json& itemsOf(const Json& object, std::string_view key) {
    static const Json none = Json::array();
    const Json* list = jsonMember(object, key);
    return list && list->is_array() ? *list : none;
}

// Whether jsonReal() makes sense of it.
bool isNumber(const Json& value) {
    if (!value.is_string()) return value.is_primitive();
    // A result of 0 may also mean unreadable text, so it counts only if the string begins with
    // that digit, as "0.0" does.
    return jsonReal(value) != 0 || value.get_ref<const std::string&>().starts_with('0');
}

std::string inQuotes(std::string_view text) {
    return '"' + std::string(text) + '"';
}

}  // namespace

int DataEntry::integer(std::string_view key) const {
    checkNumber(key);
    return jsonInt(*json_, key);
}
int DataEntry::integer(std::string_view key, int least, int most) const {
    const int value = integer(key);
    // An absent key reads as 0, so it throws as well when `least` is above 0.
    if (value < least || value > most)
        throw AbsurdNumber(place() + inQuotes(key) + " cannot be " + std::to_string(value));
    return value;
}
double DataEntry::real(std::string_view key) const {
    checkNumber(key);
    return plausible(jsonReal(*json_, key), key);
}
// What windows show as whole numbers must fit into one.
double DataEntry::plausible(double value, std::string_view key) const {
    // Not-a-number compares false, so an absent real passes through here unchanged. Infinity
    // throws.
    if (std::abs(value) > std::numeric_limits<int>::max())
        throw AbsurdNumber(place() + inQuotes(key) + " cannot be " + std::to_string(value));
    return value;
}
void DataEntry::logLeftOut(const AbsurdNumber& error) {
    log(LoggerContexts::GAME, std::string(error.what()) + ". It is left out.");
}
void DataEntry::checkNumber(std::string_view key) const {
    const Json* value = jsonMember(*json_, key);
    if (value && !isNumber(*value)) warn(inQuotes(key) + " is no number");
}
bool DataEntry::flag(std::string_view key) const {
    return integer(key) != 0;
}
std::string DataEntry::text(std::string_view key) const {
    return jsonText(*json_, key);
}

std::uint32_t DataEntry::color(std::string_view key) const {
    // A colour with a red part of 0x80 or more is too large for an int: 0xFF0000FF is 4278190335.
    // So it is read in 64 bits and then cut to 32.
    return static_cast<std::uint32_t>(jsonInt64(*json_, key));
}

Point DataEntry::point(std::string_view key) const {
    return hasValue(key) ? object(key).point() : Point{};
}
Point DataEntry::point() const {
    // Each half is asked for first, as real() would give not-a-number for an absent one.
    return {has("x") ? real("x") : 0, has("y") ? real("y") : 0};
}

std::vector<int> DataEntry::integers(std::string_view key) const {
    std::vector<int> values;
    for (const Json& value : itemsOf(*json_, key)) values.push_back(static_cast<int>(jsonInt64(value)));
    return values;
}

std::vector<std::string> DataEntry::texts(std::string_view key) const {
    std::vector<std::string> values;
    // Entries that are no strings are kept as their JSON text, so 7 becomes "7" and positions stay
    // the same.
    for (const Json& value : itemsOf(*json_, key))
        values.push_back(value.is_string() ? value.get<std::string>() : value.dump());
    return values;
}

PerLevel DataEntry::perLevel(std::string_view key) const {
    return hasValue(key) ? object(key).asPerLevel(key) : PerLevel({}, key);
}

PerLevel DataEntry::gold(std::string_view key) const {
    const std::vector<DataEntry> resources = list(key);
    // Every resource must have its amounts, though just the first is read. Otherwise this throws
    // an Error that forEach() does not catch.
    for (const DataEntry& resource : resources) resource.need("amounts");
    return PerLevel(
        resources.empty() ? std::vector<double>{} : resources.front().perLevel("amounts").values(), key);
}

bool DataEntry::has(std::string_view key) const {
    return jsonMember(*json_, key) != nullptr;
}
bool DataEntry::hasValue(std::string_view key) const {
    const Json* value = jsonMember(*json_, key);
    return value && !value->is_null();
}

DataEntry DataEntry::object(std::string_view key) const {
    static const Json nothing = Json::object();
    const Json* member = jsonMember(*json_, key);
    return part(member ? *member : nothing, key);
}

std::vector<DataEntry> DataEntry::list(std::string_view key) const {
    return entriesOf(itemsOf(*json_, key), key);
}
std::vector<DataEntry> DataEntry::items() const {
    return json_->is_array() ? entriesOf(*json_, part_) : std::vector<DataEntry>{};
}
PerLevel DataEntry::asPerLevel(std::string_view name) const {
    std::vector<double> values;
    if (!json_->is_array())
        warn("should be a list, with a value for each level");
    else
        for (const Json& value : *json_) {
            if (!isNumber(value)) warn(value.dump() + " is no number");
            // Pushed even after the warning: dropping it would shift the values of all higher
            // levels.
            values.push_back(plausible(jsonReal(value), name));
        }
    return PerLevel(std::move(values), name);
}

std::vector<DataEntry> DataEntry::entriesOf(const Json& items, std::string_view listName) const {
    std::vector<DataEntry> entries;
    entries.reserve(items.size());
    for (std::size_t i = 0; i < items.size(); ++i) {
        DataEntry& entry = entries.emplace_back(part(items[i], listName));
        // Only the outermost list sets the entry. In lists within it, the copy from part() already
        // holds the right one, so messages keep naming the outer id.
        if (!entry_) {
            entry.entry_ = &items[i];
            entry.index_ = i;
        }
    }
    return entries;
}
// The outermost key says best where to look.
DataEntry DataEntry::part(const Json& json, std::string_view key) const {
    DataEntry inner = *this;
    inner.json_ = &json;
    // Before an entry is reached the key goes to listName_, afterwards to part_, and the first one
    // stays. From the file, "buildings", entry 3, "a", "b" leaves listName_ as "buildings" and
    // part_ as "a".
    std::string_view& name = entry_ ? inner.part_ : inner.listName_;
    if (name.empty()) name = key;
    return inner;
}

void DataEntry::warn(const std::string& mistake) const {
    log(LoggerContexts::GAME, place() + mistake);
}
void DataEntry::warnOfName(std::string_view key, const std::string& unknown) const {
    warn(inQuotes(key) + " names " + inQuotes(unknown) + ", which does not exist");
}
void DataEntry::fail(const std::string& mistake) const {
    throw Error(place() + mistake);
}

void DataEntry::need(std::string_view key) const {
    // A null counts as present here; needList() is stricter and wants a real list.
    if (!has(key)) fail(inQuotes(key) + " is missing");
}
void DataEntry::needList(std::string_view key) const {
    const Json* list = jsonMember(*json_, key);
    if (!list || !list->is_array()) fail("the list " + inQuotes(key) + " is missing");
}

std::string DataEntry::title() const {
    std::string text = inQuotes(listName_);
    if (!entry_) return text;
    const std::string name = jsonText(*entry_, "name");
    return text + " entry " + std::to_string(index_) + " (id " + jsonText(*entry_, "id") +
           (name.empty() ? "" : ", " + inQuotes(name)) + ')';
}

// `Domain file, "buildings" entry 3 (id 7, "Tower"), "buildingPrerequisitesPerLevel": `
std::string DataEntry::place() const {
    return std::string(fileName_) + " file" + (listName_.empty() ? "" : ", " + title()) +
           (part_.empty() ? "" : ", " + inQuotes(part_)) + ": ";
}
