#include "server/Accounts.h"

#include <openssl/evp.h>
#include <openssl/rand.h>

#include <algorithm>
#include <array>
#include <cmath>

#include "base/Error.h"
#include "data/TypeIds.h"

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

std::string newToken() {
    std::array<unsigned char, 24> bytes;
    if (RAND_bytes(bytes.data(), bytes.size()) != 1)
        throw Error("The system gives no random numbers for a new account.");
    return hex(bytes.data(), bytes.size());
}

int headquartersOf(const PlayerState& player) {
    const auto found =
        std::ranges::find(player.buildings, BuildingTypeInfo::CITY_CENTER, &CityBuilding::typeId);
    return found == player.buildings.end() ? 0 : found->level;
}

std::string column(Accounts::Score score) {
    return score == Accounts::Score::fame ? "fame" : "experience";
}

// Whoever reads the file shall not be able to log in with it.
std::string hashed(const std::string& token) {
    std::array<unsigned char, EVP_MAX_MD_SIZE> digest;
    unsigned length = 0;
    EVP_Digest(token.data(), token.size(), digest.data(), &length, EVP_sha256(), nullptr);
    return hex(digest.data(), length);
}

}  // namespace

Accounts::Login Accounts::create() {
    Login login{0, newToken()};
    Query(database_, "INSERT INTO accounts (token) VALUES (?)").with(hashed(login.token)).next();
    login.id = database_.lastId();
    return login;
}
bool Accounts::exists(std::int64_t id) {
    return Query(database_, "SELECT 1 FROM accounts WHERE id = ?").with(id).next();
}
bool Accounts::isTokenRight(std::int64_t id, const std::string& token) {
    return Query(database_, "SELECT 1 FROM accounts WHERE id = ? AND token = ?")
        .with(id)
        .with(hashed(token))
        .next();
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
        for (const PlayerState* player : players)
            Query(database_,
                  "UPDATE accounts SET player = ?, name = ?, fame = ?, experience = ?, level = ?,"
                  " headquarters = ?, protected_until = ? WHERE id = ?")
                .with(Json(*player).dump(-1, ' ', false, Json::error_handler_t::replace))
                .with(player->name)
                .with(player->fame)
                .with(player->experience)
                .with(player->level)
                .with(headquartersOf(*player))
                .with(std::llround(player->protectedUntil()))
                .with(player->id)
                .next();
    });
}

std::string Accounts::settings(std::int64_t id) {
    Query query(database_, "SELECT settings FROM accounts WHERE id = ?");
    return query.with(id).next() ? query.text(0) : "";
}
void Accounts::saveSettings(std::int64_t id, const std::string& settings) {
    Query(database_, "UPDATE accounts SET settings = ? WHERE id = ?").with(settings).with(id).next();
}

void Accounts::keepReport(const std::string& text) {
    Query(database_, "INSERT INTO reports (text) VALUES (?)").with(text).next();
    Query(database_, "DELETE FROM reports WHERE id <= ?").with(database_.lastId() - 1000).next();
}

std::vector<std::int64_t> Accounts::targets(int fromLevel, int toLevel, double now, int count) {
    std::vector<std::int64_t> found;
    Query query(database_,
                "SELECT id FROM accounts WHERE headquarters BETWEEN ? AND ? AND protected_until <= ?"
                " ORDER BY RANDOM() LIMIT ?");
    query.with(fromLevel).with(toLevel).with(std::llround(now)).with(count);
    while (query.next()) found.push_back(query.number(0));
    return found;
}

std::vector<Accounts::Ranked> Accounts::ranking(Score by, int firstRank, int count) {
    std::vector<Ranked> players;
    Query query(database_,
                "SELECT id, name, fame, experience, level FROM accounts WHERE player IS NOT NULL"
                " ORDER BY " +
                    column(by) + " DESC, id LIMIT ? OFFSET ?");
    query.with(count).with(firstRank - 1);
    while (query.next())
        players.push_back({query.number(0), query.text(1), query.number(2), query.number(3),
                           static_cast<int>(query.number(4))});
    return players;
}
int Accounts::rankOf(std::int64_t id, Score by) {
    const std::string score = column(by);
    // Two counts, each a walk along the index. A single one with OR would look at every account.
    const std::string better = "(SELECT COUNT(*) FROM accounts WHERE player IS NOT NULL AND " + score;
    Query query(database_, "SELECT 1 + " + better + " > own) + " + better +
                               " = own AND id < ?1) FROM (SELECT " + score +
                               " AS own FROM accounts WHERE id = ?1)");
    return query.with(id).next() ? static_cast<int>(query.number(0)) : 0;
}
