#include "server/Accounts.h"

#include <openssl/evp.h>
#include <openssl/rand.h>

#include <algorithm>
#include <array>
#include <cmath>

#include "base/Clock.h"
#include "base/Error.h"
#include "data/BuildingTypeInfo.h"
#include "server/Season.h"

using Query = Database::Query;

namespace {

std::string hex(const unsigned char* bytes, std::size_t count) {
    constexpr char digits[] = "0123456789abcdef";
    std::string text;
    for (std::size_t i = 0; i < count; ++i) {
        text += digits[bytes[i] >> 4];
        text += digits[bytes[i] & 15];
    }
    return text;
}

int headquartersOf(const PlayerState& player) {
    const auto found =
        std::ranges::find(player.buildings, BuildingTypeInfo::CITY_CENTER, &CityBuilding::typeId);
    return found == player.buildings.end() ? 0 : found->level;
}

// Whoever reads the file shall not be able to log in with it.
std::string hashed(const std::string& token) {
    std::array<unsigned char, EVP_MAX_MD_SIZE> digest;
    unsigned length = 0;
    EVP_Digest(token.data(), token.size(), digest.data(), &length, EVP_sha256(), nullptr);
    return hex(digest.data(), length);
}

const std::string rankedColumns = "id, name, fame, experience, level, country, headquarters, protected_until";
std::vector<Ranking::Ranked> rankedOf(Query query) {
    std::vector<Ranking::Ranked> players;
    while (query.next())
        players.push_back({query.number(0), query.text(1), query.number(2), query.number(3),
                           static_cast<int>(query.number(4)), query.text(5),
                           static_cast<int>(query.number(6)), query.number(7)});
    return players;
}

bool isSeasonPausing() {
    return Season::isPausing(theClock().wallTime());
}

}  // namespace

std::string randomName() {
    std::array<unsigned char, 24> bytes;
    if (RAND_bytes(bytes.data(), bytes.size()) != 1) throw Error("The system gives no random numbers.");
    return hex(bytes.data(), bytes.size());
}

Accounts::Accounts(const std::filesystem::path& file) : database_(file) {
    remember(rankedOf({database_, "SELECT " + rankedColumns +
                                      " FROM accounts WHERE player <> '' AND merged_into IS NULL"}));
    if (!isSeasonPausing()) beginSeason();  // while no server ran, perhaps
}

Accounts::Login Accounts::create() {
    Login login;
    database_.inOneStep([&] {
        Query(database_, "INSERT INTO accounts DEFAULT VALUES").next();
        login = loginFor(database_.lastId());
    });
    return login;
}
Accounts::Login Accounts::loginFor(std::int64_t id) {
    Login login{id, randomName()};
    Query(database_, "INSERT INTO keys (token, account) VALUES (?, ?)")
        .with(hashed(login.token))
        .with(id)
        .next();
    return login;
}
bool Accounts::exists(std::int64_t id) {
    return Query(database_, "SELECT 1 FROM accounts WHERE id = ?").with(id).next();
}
std::optional<std::int64_t> Accounts::ownerOf(const Login& login) {
    Query query(database_,
                "SELECT account FROM keys WHERE token = ? AND account ="
                " (SELECT IFNULL(merged_into, id) FROM accounts WHERE id = ?)");
    if (!query.with(hashed(login.token)).with(login.id).next()) return {};
    return query.number(0);
}

void Accounts::merge(std::int64_t kept, std::int64_t other) {
    database_.inOneStep([&] {
        for (const char* change : {"UPDATE accounts SET merged_into = ?1 WHERE id = ?2 OR merged_into = ?2",
                                   "UPDATE keys SET account = ? WHERE account = ?",
                                   "UPDATE sign_ins SET account = ? WHERE account = ?",
                                   "UPDATE purchases SET account = ? WHERE account = ?"})
            Query(database_, change).with(kept).with(other).next();
        database_.whenKept([this, other] {
            ranking_.remove(other);
            names_.release(other);
        });
    });
}

std::optional<PlayerState> Accounts::loadPlayer(std::int64_t id) {
    Query query(database_, "SELECT player FROM accounts WHERE id = ? AND player IS NOT NULL");
    if (!query.with(id).next()) return {};
    try {
        return Json::parse(query.text(0)).get<PlayerState>();
    } catch (const Json::exception& error) {
        throw StorageError("The city of account " + std::to_string(id) + " is damaged: " + error.what());
    }
}
void Accounts::savePlayers(std::span<const PlayerState* const> players) {
    database_.inOneStep([&] {
        std::vector<Ranking::Ranked> ranked;
        for (const PlayerState* player : players) {
            const int headquarters = headquartersOf(*player);
            // Of those without protection it is the same each time, or their place would change for nothing.
            const double until = player->protectedUntil();
            const std::int64_t protectedUntil = until > player->asOf ? std::llround(until) : 0;
            Query query(database_,
                        "UPDATE accounts SET player = ?, name = ?, fame = IIF(?3, fame, ?4),"
                        " next_fame = IIF(?3, ?4, NULL), experience = ?, level = ?,"
                        " headquarters = ?, protected_until = ? WHERE id = ?"
                        " RETURNING merged_into IS NULL, country, fame");
            query.with(Json(*player).dump(-1, ' ', false, Json::error_handler_t::replace))
                .with(player->name)
                .with(std::int64_t{isSeasonPausing()})
                .with(player->fame)
                .with(player->experience)
                .with(player->level)
                .with(headquarters)
                .with(protectedUntil)
                .with(player->id);
            if (query.next() && query.number(0))
                ranked.push_back({player->id, player->name, query.number(2), player->experience,
                                  player->level, query.text(1), headquarters, protectedUntil});
        }
        database_.whenKept([this, ranked = std::move(ranked)] {
            for (const Ranking::Ranked& player : ranked) {
                ranking_.set(player);
                if (renamed_.erase(player.id)) names_.keep(player.id, player.name);
            }
        });
    });
}

void Accounts::beginSeason() {
    const auto changed = rankedOf({database_,
                                   "UPDATE accounts SET fame = next_fame, next_fame = NULL"
                                   " WHERE next_fame IS NOT NULL AND merged_into IS NULL"
                                   " RETURNING " +
                                       rankedColumns});
    database_.whenKept([this, changed] {
        for (const Ranking::Ranked& player : changed) ranking_.set(player);
    });
}

void Accounts::movedTo(std::int64_t id, const std::string& country) {
    // Without a change nothing is written, and nobody waits for the disk.
    Query(database_, "UPDATE accounts SET country = ?2 WHERE id = ?1 AND country <> ?2")
        .with(id)
        .with(country)
        .next();
}

std::string Accounts::settings(std::int64_t id) {
    Query query(database_, "SELECT settings FROM accounts WHERE id = ?");
    return query.with(id).next() ? query.text(0) : "";
}
void Accounts::saveSettings(std::int64_t id, const std::string& settings) {
    Query(database_, "UPDATE accounts SET settings = ? WHERE id = ?").with(settings).with(id).next();
}

// With another blank at its end, or the file would stay as it is.
void Accounts::tryToKeep(std::int64_t id) {
    Query(database_, "UPDATE accounts SET player = player || ' ' WHERE id = ?").with(id).next();
}

void Accounts::keepReport(const std::string& text) {
    // Whoever misses the answer sends it again.
    Query(database_,
          "INSERT INTO reports (text) SELECT ?1 WHERE NOT EXISTS (SELECT 1 FROM reports WHERE text = ?1)")
        .with(text)
        .next();
    Query(database_, "DELETE FROM reports WHERE id <= (SELECT MAX(id) FROM reports) - 1000").next();
}

void Accounts::rankAlso(const std::vector<Ranking::Ranked>& others) {
    for (const Ranking::Ranked& other : others) ranking_.remove(other.id);
    remember(others);
}
bool Accounts::takeName(std::int64_t id, const std::string& name) {
    if (!names_.take(id, name)) return false;
    renamed_.insert(id);
    return true;
}
void Accounts::remember(const std::vector<Ranking::Ranked>& players) {
    ranking_.add(players);
    for (const Ranking::Ranked& player : players)
        if (!player.name.empty()) names_.take(player.id, player.name);
}
