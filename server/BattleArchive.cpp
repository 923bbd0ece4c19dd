#include "server/BattleArchive.h"

#include <algorithm>
#include <cmath>

#include "base/Log.h"
#include "wire/Codec.h"

using Query = Database::Query;

namespace {

// One damaged row is no reason to hide the others.
void ifReadable(const std::function<void()>& read) {
    try {
        read();
    } catch (const Error& error) {
        log(LoggerContexts::GAME, std::string("A stored battle is damaged: ") + error.what());
    }
}

}  // namespace

BattleArchive::BattleArchive(Database& database) : database_(database) {
    Query query(database_,
                "SELECT MAX((SELECT IFNULL(MAX(id), 0) FROM battles),"
                "           (SELECT IFNULL(MAX(id), 0) FROM battle_reports))");
    if (query.next()) lastId_ = query.number(0);
}

std::int64_t BattleArchive::newId(double now) {
    return lastId_ = std::max(lastId_ + 1, static_cast<std::int64_t>(std::llround(now)));
}

void BattleArchive::keep(const FoughtBattle& battle) {
    Query(database_, "INSERT OR REPLACE INTO battles (id, is_judged, report, detail) VALUES (?, 0, ?, ?)")
        .with(battle.id())
        .with(wire::encode(battle.report))
        .with(wire::encode(battle.detail))
        .next();
}

std::vector<FoughtBattle> BattleArchive::unjudged() {
    std::vector<FoughtBattle> battles;
    Query query(database_, "SELECT report, detail FROM battles WHERE is_judged = 0 ORDER BY id");
    while (query.next())
        ifReadable([&] {
            battles.push_back({wire::decode<wire::BattleReport>(query.bytes(0)),
                               wire::decode<wire::GetBattleDetailResponseMessage>(query.bytes(1))});
        });
    return battles;
}

void BattleArchive::close(const FoughtBattle& battle, const std::vector<wire::BattleReport>& reports) {
    database_.inOneStep([&] {
        Query(database_, "UPDATE battles SET is_judged = 1 WHERE id = ?").with(battle.id()).next();
        for (const wire::BattleReport& report : reports) {
            Query(database_, "INSERT INTO battle_reports (id, battle, owner, report) VALUES (?, ?, ?, ?)")
                .with(*report.id)
                .with(battle.id())
                .with(*report.ownerId)
                .with(wire::encode(report))
                .next();
            Query(database_,
                  "DELETE FROM battle_reports WHERE owner = ?1 AND id <="
                  " (SELECT id FROM battle_reports WHERE owner = ?1 ORDER BY id DESC LIMIT 1 OFFSET ?2)")
                .with(*report.ownerId)
                .with(keptReports)
                .next();
        }
        // A few at a time: the clock may be wrong, and then right again.
        Query(database_,
              "DELETE FROM battle_reports WHERE id IN"
              " (SELECT id FROM battle_reports WHERE id < ? ORDER BY id LIMIT 4)")
            .with(battle.id() - static_cast<std::int64_t>(keptTime))
            .next();
    });
}

std::vector<wire::BattleReport> BattleArchive::reportsOf(std::int64_t owner) {
    std::vector<wire::BattleReport> reports;
    Query query(database_, "SELECT report FROM battle_reports WHERE owner = ? ORDER BY id DESC");
    query.with(owner);
    while (query.next())
        ifReadable([&] { reports.push_back(wire::decode<wire::BattleReport>(query.bytes(0))); });
    return reports;
}

std::optional<wire::GetBattleDetailResponseMessage> BattleArchive::detail(std::int64_t id,
                                                                          std::int64_t owner) {
    Query query(database_,
                "SELECT detail FROM battles WHERE id = ?1 AND EXISTS"
                " (SELECT 1 FROM battle_reports WHERE battle = ?1 AND owner = ?2)");
    if (!query.with(id).with(owner).next()) return {};
    std::optional<wire::GetBattleDetailResponseMessage> found;
    ifReadable([&] { found = wire::decode<wire::GetBattleDetailResponseMessage>(query.bytes(0)); });
    return found;
}
