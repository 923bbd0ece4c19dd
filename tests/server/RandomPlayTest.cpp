/*
 * Plays whole games of random requests against a visit and compares two views of the city.
 * Knowledge starts from the first snapshot and follows the answers and notices, while a second one
 * is built from a fresh snapshot after each step, and both must hold the same facts. Whims draws
 * the requests from a seeded generator, so a seed gives the same game again. After each request
 * expectSound checks the rules of the city, and the player leaves and returns to show that the
 * stored state stays as it was.
 */
#include <gmock/gmock.h>

#include <cmath>
#include <random>

#include "data/BuildingTypeInfo.h"
#include "data/TypeIds.h"
#include "server/Visit.h"
#include "wire/BuildingMessages.h"
#include "wire/MessageTypes.h"

using namespace wire;
using enum MessageTypes;

namespace {

// What a player knows of the city, as a list: "building 7" is at level 3. It begins with the first picture,
// and goes on with answers and notices alone.
class Knowledge {
public:
    // The names of the facts here must be those that hear uses. Otherwise the two views differ
    // although both are right.
    explicit Knowledge(const UserSnapshot& city) {
        know("gold", *city.resources->resources[0].amount);
        know("gems", *city.commons->gem);
        know("experience", *city.scores->currentXP);
        know("level", *city.scores->level);

        const UserConstructionsSnapshot& built = *city.constructions;
        knowBuilding(*built.mainBuilding);
        for (const auto& mine : built.resourceProducers) knowBuilding(mine);
        for (const auto& storage : built.resourceStorages) knowBuilding(storage);
        for (const auto& building : built.utilityBuildings) knowBuilding(building);
        for (const auto& trap : built.traps) knowBuilding(trap);
        for (const auto& tower : built.towers) {
            knowBuilding(tower);
            know("class of", *tower.instanceId, *tower.towerType);
        }
        for (const auto& job : city.jobs->constructionJobs)
            know("work on", *job.instanceId, *job.targetLevel);
        for (const auto& job : city.jobs->changeTowerClassJobs)
            know("change of", *job.instanceId, *job.targetTowerClassId);
        // For spells and troops only the fact that the work goes on is noted, not its level. hear
        // does the same.
        for (const auto& job : city.jobs->spellUpgradeJobs) know("work on", *job.spellId, anyLevel);
        for (const auto& job : city.jobs->troopTrainingJobs) know("work on", *job.troopId, anyLevel);
        for (const auto& job : city.jobs->statUpgradeJobs) know(statOf(job) + " rises", anyLevel);

        const UserMilitarySnapshot& army = *city.military;
        // The order gives each list its type, but only the ids of unit and stat get into the name
        // of the fact.
        const std::pair<StatType, const std::vector<UnitStatsSnapshot>&> owners[] = {
            {StatType::SPELL_STAT, army.spellStats},
            {StatType::TROOP_STAT, army.troopStats},
            {StatType::ABILITY_STAT, army.abilityStats},
            {StatType::HERO_STAT, army.heroStats}};
        for (const auto& [type, units] : owners)
            for (const UnitStatsSnapshot& unit : units)
                for (const TypeLevelTuple& stat : unit.unitStatLevels)
                    know(statOf(StatUpgradeEventNotification{
                             .statType = type, .unitId = unit.unitId, .statId = stat.id}),
                         stat.level);
        // The value tells an owned hero (0) from a hired one (1), as does the hiring flag of the
        // answer in hear.
        for (const int hero : army.ownedHeroes) know("hero", hero, 0);
        for (const int hero : army.hiredHeroes) know("hero", hero, 1);
        know("active hero", *army.activeHeroId);
        for (const HeroSlot& slot : army.slotsOfActiveHero->slots) know("slot", *slot.index, *slot.id);
        for (const auto& achievement : city.achievements->achievements) knowAchievement(achievement);
    }

    void hear(const Notice& heard) {
        // Numbers below 500 belong to answers. They are read as one certain answer only to get at
        // the result code, so this needs the code to stand at the same place in those that come
        // here. A refused request must change nothing that is known.
        const Bytes& data = heard.data;
        // Of an answer, only what is granted counts.
        if (static_cast<int>(heard.type) < 500 &&
            *decode<FinishConstructionResponseMessage>(data).resultCode != ResultCodes::RESULT_SUCCESS)
            return;
        switch (heard.type) {
            case TYPE_RESOURCE_AMOUNTS_CHANGED_EVENT_NOTIFICATION:
                return know(
                    "gold",
                    *decode<ResourceAmountsChangedEventNotification>(data).resources->resources[0].amount);
            case TYPE_HARD_CURRENCY_CHANGED_EVENT_NOTIFICATION:
                return know("gems",
                            *decode<HardCurrencyAmountChangedEventNotification>(data).amountOfHardCurrency);
            case TYPE_XP_AMOUNT_CHANGED_EVENT_NOTIFICATION:
                return know("experience", *decode<XPAmountChangedEventNotification>(data).xp);
            case TYPE_USER_LEVEL_INCREASED_EVENT_NOTIFICATION:
                return know("level", *decode<UserLevelIncreasedEventNotification>(data).newLevel);
            case TYPE_ACHIEVEMENT_PROGRESS_UPDATED_EVENT_NOTIFICATION:
                return knowAchievement(*decode<AchievementProgressUpdatedEventNotification>(data).snapshot);

            case TYPE_CONSTRUCTION_EVENT_NOTIFICATION: {
                const auto notice = decode<ConstructionEventNotification>(data);
                const int id = *notice.instanceId;
                // The level in the notice is the one the building has now, both at the start of
                // the work and at its end.
                knowBuilding(notice);
                if (notice.eventType == UpgradeEventType::COMPLETED) return forget("work on", id);
                // A tower at level 0 has just been placed, and the notice does not give its class.
                // It begins as LONG_BOW, as the snapshot will say.
                if (*notice.level == 0 && *notice.buildingId == BuildingTypeInfo::TOWER)
                    know("class of", id, TowerTypeInfo::LONG_BOW);
                // A new building 7 is told with level 0, so "work on 7" becomes 1. An upgrade from
                // level 3 gives 4.
                return know("work on", id, *notice.level + 1);
            }
            case TYPE_CANCEL_CONSTRUCTION_RESPONSE_MSG: {
                const int id = *decode<CancelConstructionResponseMessage>(data).instanceId;
                forget("work on", id);
                // Above level 0 only an upgrade was cancelled, and the building stays. At level 0
                // it was never finished and goes with its place and its class. If it was unknown,
                // the look-up adds it with 0, and the loop below removes it again.
                if (facts["building " + std::to_string(id)] > 0) return;
                for (const char* what : {"building", "x of", "y of", "class of"}) forget(what, id);
                return;
            }
            case TYPE_MOVE_BUILDING_RESPONSE_MSG: {
                const auto answer = decode<MoveBuildingResponseMessage>(data);
                return knowPlace(*answer.instanceId, *answer.finalPosition);
            }

            case TYPE_TOWER_CLASS_CHANGE_STARTED_EVENT_NOTIFICATION: {
                const auto notice = decode<TowerClassChangeStartedEventNotification>(data);
                return know("change of", *notice.instanceId, *notice.towerClassId);
            }
            case TYPE_TOWER_CLASS_CHANGE_CANCELED_EVENT_NOTIFICATION:
                return forget("change of",
                              *decode<TowerClassChangeCanceledEventNotification>(data).instanceId);
            case TYPE_TOWER_CLASS_CHANGED_EVENT_NOTIFICATION: {
                const auto notice = decode<TowerClassChangedEventNotification>(data);
                // The change has to be forgotten as well, or it would remain as a fact that the
                // fresh snapshot lacks.
                forget("change of", *notice.instanceId);
                return know("class of", *notice.instanceId, *notice.towerClassId);
            }

            // Those of troops have the same form, and other ids.
            case TYPE_SPELL_UPGRADE_EVENT_NOTIFICATION:
            // Both kinds of work share the name "work on" with that of buildings, so an id may
            // stand for only one of them.
            case TYPE_TROOP_TRAINING_EVENT_NOTIFICATION: {
                const auto notice = decode<SpellUpgradeEventNotification>(data);
                if (notice.type == UpgradeEventType::COMPLETED) return forget("work on", *notice.spellId);
                return know("work on", *notice.spellId, anyLevel);
            }
            case TYPE_CANCEL_SPELL_UPGRADE_RESPONSE_MSG:
            case TYPE_CANCEL_TROOP_TRAINING_RESPONSE_MSG:
                return forget("work on", *decode<CancelSpellUpgradeResponseMessage>(data).spellId);
            case TYPE_STAT_UPGRADE_EVENT_NOTIFICATION: {
                const auto notice = decode<StatUpgradeEventNotification>(data);
                // A start notes only that the stat rises. The other notices end that and bring the
                // level that now holds.
                if (notice.upgradeEventType == UpgradeEventType::UPGRADE_STARTED)
                    return know(statOf(notice) + " rises", anyLevel);
                facts.erase(statOf(notice) + " rises");
                return know(statOf(notice), *notice.level);
            }
            case TYPE_CANCEL_STAT_UPGRADE_RESPONSE_MSG:
                facts.erase(statOf(decode<CancelStatUpgradeResponseMessage>(data)) + " rises");
                return;

            case TYPE_UNLOCK_HERO_RESPONSE_MSG: {
                const auto answer = decode<UnlockHeroResponseMessage>(data);
                return know("hero", *answer.unlockedHeroId, *answer.hiring);
            }
            case TYPE_HERO_ACTIVATED_EVENT_NOTIFICATION: {
                const auto notice = decode<HeroActivatedEventNotification>(data);
                know("active hero", *notice.heroId);
                // Another hero brings slots of his own, and the facts about slots are always those
                // of the active one.
                for (const HeroSlot& slot : notice.snapshot->slots) know("slot", *slot.index, *slot.id);
                return;
            }
            case TYPE_HERO_SLOTS_OF_ACTIVE_HERO_CHANGED_EVENT_NOTIFICATION:
                for (const HeroSlot& slot :
                     decode<HeroSlotsOfActiveHeroChangedEventNotification>(data).changedSlots)
                    know("slot", *slot.index, *slot.id);
                return;
            case TYPE_CLAIM_ACHIEVEMENT_RESPONSE_MSG:
                // Once claimed, the progress must be missing from the fresh snapshot too, unless
                // another notice brings it back.
                return forget("progress of", *decode<ClaimAchievementResponseMessage>(data).achievementId);
            // Other messages change no fact. If one of them should have, the comparison in play
            // shows it.
            default:
                return;
        }
    }

    // Two maps are equal only if names and values agree. So a fact that should have been forgotten
    // is found just as a wrong value is.
    std::map<std::string, std::int64_t> facts;

private:
    // The value of work whose target is not compared. It says only that the work is there.
    static constexpr int anyLevel = 0;

    void know(const std::string& what, std::int64_t value) { facts[what] = value; }
    void know(const char* what, int id, std::int64_t value) {
        // Turns "building" and 7 into "building 7". forget has to build the same name.
        know(what + (' ' + std::to_string(id)), value);
    }
    void forget(const char* what, int id) { facts.erase(what + (' ' + std::to_string(id))); }

    template <class Building>
    void knowBuilding(const Building& building) {
        // Takes snapshots and notices alike, as long as they have an id, a level and a position.
        know("building", *building.instanceId, *building.level);
        knowPlace(*building.instanceId, *building.position);
    }
    void knowPlace(int instanceId, const ParcelPosition& place) {
        know("x of", instanceId, place.x);
        know("y of", instanceId, place.y);
    }
    void knowAchievement(const AchievementProgressSnapshot& achievement) {
        know("progress of", *achievement.id, *achievement.progress);
    }
    template <class Stat>
    static std::string statOf(const Stat& stat) {
        // Stat 2 of unit 105 becomes "stat 2 of 105". The type is left out, so units of different
        // types need different ids.
        return "stat " + std::to_string(*stat.statId) + " of " + std::to_string(*stat.unitId);
    }
};

// Requests as a client sends them, though not always at the right moment.
class Whims {
public:
    explicit Whims(unsigned seed) : random_(seed) {}

    // Both ends belong to the range: upTo(3) gives 0, 1, 2 or 3. The argument must not be
    // negative, since -1 would divide by zero.
    int upTo(int most) { return static_cast<int>(random_() % static_cast<unsigned>(most + 1)); }
    bool maybe() { return upTo(1) == 1; }
    double between(double least, double most) { return std::uniform_real_distribution(least, most)(random_); }
    template <class List>
    auto& oneOf(List& list) {
        // The list must not be empty, because upTo would then get -1.
        return *std::next(std::begin(list), upTo(static_cast<int>(std::size(list)) - 1));
    }

    // Draws an id for each kind of thing first, and then the request that uses some of them. The
    // state is a copy, so nothing done here touches the city.
    Notice next(PlayerState my) {
        // Goes beyond the number of buildings, so that some requests name one that does not exist.
        // With 10 buildings the ids run from 0 to 12.
        int building = upTo(static_cast<int>(my.buildings.size()) + 2);
        int troop = 101 + upTo(6), spell = 201 + upTo(6);
        auto statType = upTo(3), owner = upTo(320), stat = upTo(9);
        std::map<int, LevelByStat>* const owners[] = {&my.spellStats, &my.troopStats, &my.abilityStats,
                                                      &my.heroStats};
        // In nine of ten cases the stat is one that the city has, if there are any of that type.
        // The rest stay wild, and most of those must be refused.
        if (auto& units = *owners[statType]; !units.empty() && upTo(9) > 0) {
            const auto& [unit, levels] = oneOf(units);
            owner = unit;
            if (!levels.empty()) stat = oneOf(levels).first;
        }
        // Half of the time the ids are those of work that is going on. Otherwise requests to
        // finish or cancel would seldom hit anything. For work on a spell or a troop both ids are
        // set, and the request drawn later picks one.
        if (!my.jobs.empty() && maybe()) {
            const CityJob& job = oneOf(my.jobs);
            if (job.kind == CityJob::Kind::building || job.kind == CityJob::Kind::towerClass)
                building = job.subject;
            else if (job.kind == CityJob::Kind::stat)
                statType = job.statType, owner = job.subject, stat = job.target;
            else
                troop = spell = job.subject;
        }
        int achievement = upTo(100);
        // One in ten keeps the free number, which may belong to no achievement.
        if (upTo(9) > 0) achievement = oneOf(my.achievements).second.id;

        // Many hold nothing but an id.
        const Notice about[] = {
            Notice(CancelConstructionMessage{building}),     Notice(HarvestResourcesMessage{building}),
            Notice(FinishConstructionMessage{building}),     Notice(CancelChangeTowerClassMessage{building}),
            Notice(FinishChangeTowerClassMessage{building}), Notice(FinishSpellUpgradeMessage{spell}),
            Notice(CancelSpellUpgradeMessage{spell}),        Notice(FinishTroopTrainingMessage{troop}),
            Notice(CancelTroopTrainingMessage{troop}),       Notice(ActivateHeroMessage{upTo(8)}),
            Notice(ClaimAchievementMessage{achievement})};
        // Both coordinates run from -20 to 20, while the ground that expectSound allows begins at
        // -18. So some places lie outside.
        const ParcelPosition place{upTo(40) - 20, upTo(40) - 20, {}};
        // There are 17 draws. Cases with two labels come twice as often, and the last four draws
        // go to the list above.
        switch (upTo(16)) {
            case 0:
            case 1:
                return Notice(ConstructBuildingMessage{.typeId = upTo(13),
                                                       .position = place,
                                                       .topOffResources = maybe(),
                                                       .finishOngoingJob = maybe()});
            case 2:
            case 3:
                return Notice(UpgradeBuildingMessage{
                    .instanceId = building, .topOffResources = maybe(), .finishOngoingJob = maybe()});
            case 4:
                return Notice(MoveBuildingMessage{.instanceId = building, .targetPosition = place});
            case 5:
                return Notice(UpgradeSpellMessage{.spellId = spell, .topOffResources = maybe()});
            case 6:
                return Notice(TrainTroopMessage{.troopId = troop, .topOffResources = maybe()});
            case 7:
                return Notice(UnlockHeroMessage{.heroId = upTo(8), .isHiring = maybe()});
            case 8: {
                const auto type = static_cast<HeroSlotType>(upTo(3));
                // The id fits the type of the slot only roughly: what is no spell gets the id of a
                // troop, even an empty slot.
                const int id = type == HeroSlotType::SPELL ? spell : troop;
                // The index runs from -1 to 3, so that a wrong one is asked for as well.
                return Notice(ChangeHeroSlotMessage{HeroSlot{upTo(4) - 1, type, id, {}}, {}});
            }
            case 9:
                return Notice(ChangeTowerClassMessage{
                    .instanceId = building, .towerClassId = upTo(7), .topOffResources = maybe()});
            case 10:
            case 11: {
                const auto type = static_cast<StatType>(statType);
                // One fifth finishes. Of the other four fifths a quarter cancels, which is again
                // one fifth of the whole, and three fifths begin an upgrade.
                if (upTo(4) == 0) return Notice(FinishStatUpgradeMessage{type, owner, stat});
                if (upTo(3) == 0) return Notice(CancelStatUpgradeMessage{type, owner, stat});
                return Notice(UpgradeStatMessage{.statType = type,
                                                 .unitId = owner,
                                                 .statId = stat,
                                                 .topOffResources = maybe(),
                                                 .finishOngoingJob = maybe()});
            }
            case 12:
                return Notice(RestoreRestMessage{});
            default:
                return oneOf(about);
        }
    }

private:
    std::mt19937 random_;
};

// What no request may bring about.
void expectSound(const PlayerState& my) {
    const DomainInfo& rules = content().rules();
    EXPECT_GE(my.gold, 0);
    EXPECT_GE(my.gems, 0);

    for (const CityBuilding& building : my.buildings) {
        const BuildingTypeDIO& type = *rules.getBuilding(building.typeId);
        // The ground ends at 18. A building of size 3 covers 16, 17 and 18 if it stands at 16, and
        // that is the last place for it.
        const int last = 18 - type.baseSize + 1;
        EXPECT_LE(building.level, type.maxLevel);
        EXPECT_LE(std::ranges::count(my.buildings, type.id, &CityBuilding::typeId), type.maxInstances);
        EXPECT_TRUE(building.x >= -18 && building.y >= -18 && building.x <= last && building.y <= last);
        // At level 0 only running work can finish a building. A cancelled one must therefore be
        // gone altogether.
        const bool isBegun = std::ranges::any_of(my.jobs, [&](const CityJob& job) {
            return job.kind == CityJob::Kind::building && job.subject == building.instanceId;
        });
        EXPECT_TRUE(building.level > 0 || isBegun) << "it would stay a building site for ever";
        for (const CityBuilding& other : my.buildings) {
            // Compares only with those before it in the list, so that each pair is looked at once
            // and no building with itself.
            if (&other == &building) break;
            const int size = type.baseSize, otherSize = rules.getBuilding(other.typeId)->baseSize;
            // They overlap only if they do so in both directions. With size 3 at x 0, another at x
            // 3 merely touches it, for 3 < 0 + 3 is false.
            EXPECT_FALSE(building.x < other.x + otherSize && other.x < building.x + size &&
                         building.y < other.y + otherSize && other.y < building.y + size)
                << building.instanceId << " and " << other.instanceId << " stand on the same ground";
        }
    }
    EXPECT_LE(std::ranges::count(my.jobs, CityJob::Kind::building, &CityJob::kind), 1) << "one builder";
    for (const CityJob& job : my.jobs) {
        // Work without time left should have been completed and removed.
        EXPECT_GT(job.remaining, 0);
        if (job.kind != CityJob::Kind::building) continue;
        const auto building = std::ranges::find(my.buildings, job.subject, &CityBuilding::instanceId);
        // Work raises a building by one level. The target is 1 for a new one at level 0, and the
        // building must still be there.
        EXPECT_TRUE(building != my.buildings.end() && building->level + 1 == job.target);
    }

    // The place in this list is the number of the stat type that getStat is asked with, so the
    // order must not change.
    const std::array owners{&my.spellStats, &my.troopStats, &my.abilityStats, &my.heroStats};
    for (int type = 0; type < 4; ++type)
        for (const auto& [unit, levels] : *owners[static_cast<std::size_t>(type)])
            for (const auto& [stat, level] : levels) EXPECT_LE(level, rules.getStat(type, stat)->maxLevel);
    // Nothing may stand in two slots of one hero. The count includes the slot itself, so 1 is
    // right, and empty slots may repeat.
    for (const auto& [hero, slots] : my.slots)
        for (const SlotContent& slot : slots)
            EXPECT_TRUE(slot.type == AbilityType::EMPTY || std::ranges::count(slots, slot) == 1);
}

void play(unsigned seed) {
    Whims whims(seed);
    // The gems and the level of the buildings, from 1 to 10, depend on the seed too. So the games
    // meet cities that are poor or rich, small or grown.
    Visit visit([&](PlayerState& my) {
        my.gems = whims.upTo(1'000'000);
        my.level = 13;
        const int level = 1 + whims.upTo(9);
        for (CityBuilding& building : my.buildings) building.level = level;
    });
    // Made once for the game, and never from a later snapshot. All it learns afterwards has to
    // come through hear.
    Knowledge known(visit.city);
    const auto listen = [&] {
        // The list is emptied before the status is asked for. What came before is learned first,
        // in the order it arrived.
        for (const Notice& heard : std::exchange(visit.client.heard, {})) known.hear(heard);
        visit.say(UserStatusMessage{.id = visit.id});
        // The snapshot is taken from the last message. The bytes are copied, because the list they
        // come from ends with this line.
        const Bytes seen = std::exchange(visit.client.heard, {}).back().data;
        EXPECT_EQ(known.facts, Knowledge(*decode<UserStatusResponseMessage>(seen).snapshot).facts)
            << "what was told is not what is";
    };
    // Stops at the first failure. After it the two views may differ for good, and each further
    // request would only repeat that.
    for (int i = 0; i < 500 && !testing::Test::HasFailure(); ++i) {
        if (whims.upTo(3) == 0) {
            // The exponent is drawn evenly, so short waits are as likely as long ones. They go
            // from 1 millisecond to about 316 million, which is more than three and a half days.
            visit.clock.advance(static_cast<std::int64_t>(std::pow(10, whims.between(0, 8.5))));
            visit.passTime();
            // Work that ends with time must be told without a request. This is heard by itself, so
            // that a failure is not put down to the next request.
            listen();
        }
        // Drawn from the state of this moment, after the time has passed, so that it can aim at
        // buildings and work that exist now.
        const Notice wish = whims.next(visit.state());
        SCOPED_TRACE("request " + std::to_string(i) + ", " + std::string(messageClassOf(wish.type)->name()));
        visit.say(wish.type, wish.data);
        listen();
        expectSound(visit.state());

        // Taken before he leaves. If leaving or returning stored something else, the request had
        // not been saved completely.
        const Json after = visit.stored();
        visit.leave();
        // What is known is not begun anew here, so the next comparison also covers anything that
        // changed by coming back.
        visit.arrive();
        EXPECT_EQ(visit.stored(), after) << "who comes back finds something else";
    }
}

}  // namespace

// Whatever a client asks for, and whenever: the city stays sound, and nobody who listened has to look again.
// It is the same game each time, and another one for each --gtest_repeat with --gtest_shuffle.
TEST(RandomPlay, leavesCitiesSoundAndPlayersInformed) {
    constexpr unsigned players = 10;
    // Each random seed gets ten numbers of its own: 3 leads to the games 30 to 39, and 4 goes on
    // with 40.
    const unsigned first = players * static_cast<unsigned>(testing::UnitTest::GetInstance()->random_seed());
    for (unsigned seed = first; seed < first + players && !HasFailure(); ++seed) {
        // Names the game in a failure, so that it can be played again alone.
        SCOPED_TRACE("seed " + std::to_string(seed));
        play(seed);
    }
}
