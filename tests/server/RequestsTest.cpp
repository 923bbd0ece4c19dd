#include <gmock/gmock.h>

#include <climits>

#include "data/TypeIds.h"
#include "server/Visit.h"

using testing::ElementsAreArray;
using wire::MessageTypes;
using enum wire::MessageTypes;
using enum wire::ResultCodes;

namespace {

// A city in which everything can be tried: each building once, at level 3, and something to spend.
enum Instance { headquarters = 1, mine, storage, hall, tower, academy, factory, workshop };
constexpr int seeker = UnitType::SEEKER, ketheran = 6, ranger = 101, heal = 201, damage = 1;

void grownUp(PlayerState& my) {
    my.buildings.push_back({academy, BuildingTypeInfo::TROOP_ACADEMY, 1, -8, 5});
    my.buildings.push_back({factory, BuildingTypeInfo::SPELL_FACTORY, 1, -2, -9});
    my.buildings.push_back({workshop, BuildingTypeInfo::WORKSHOP, 1, 5, -9});
    for (CityBuilding& building : my.buildings) building.level = 3;
    my.buildings[mine - 1].stock = 100;
    my.gold = 9000;
    my.gems = 1000;
    my.level = 10;
    my.troopStats[ranger] = {{damage, 1}};
    my.spellStats[heal] = {{damage, 1}};
    my.rest = 60'000;
}

using Work = CityJob::Kind;
struct Job : CityJob {
    void operator()(PlayerState& my) const { my.jobs.push_back(*this); }
};
Job job(Work kind, int subject, int target, int statType = 0) {
    return {{.kind = kind,
             .subject = subject,
             .target = target,
             .statType = statType,
             .remaining = 60'000,
             .price = 100}};
}

}  // namespace

TEST(Requests, areAnsweredByTheRules) {
    using namespace wire;
    // Before the request.
    using Given = std::function<void(PlayerState&)>;
    const Given asItIs = [](PlayerState&) {};
    const Given poor = [](PlayerState& my) { my.gold = my.gems = 0; };
    const Given rich = [](PlayerState& my) { my.gold = 1e6; };
    const Given young = [](PlayerState& my) { my.level = 1; };
    const Given smallHall = [](PlayerState& my) { my.buildings[hall - 1].level = 1; };
    const Given hired = [](PlayerState& my) { my.hiredHeroes.push_back(ketheran); };
    const Given served = [](PlayerState& my) { my.ownedHeroes.push_back(ketheran); };
    const Given busy = [](PlayerState& my) { my.achievements[0].progress = 5; };
    const Given upgrading = job(Work::building, tower, 4), changing = job(Work::towerClass, tower, 2);
    const Given trapping = [](PlayerState& my) {
        my.buildings.push_back({9, BuildingTypeInfo::STUN_TRAP, 0, 12, 12});
        job(Work::building, 9, 1)(my);
    };
    const Given founding = [](PlayerState& my) {
        my.buildings[tower - 1].level = 0;
        job(Work::building, tower, 1)(my);
    };
    const Given training = job(Work::troop, ranger, 4), studying = job(Work::spell, heal, 4);
    const Given drilling = job(Work::stat, ranger, damage, StatOwnerType::TROOP);
    const Given learning = job(Work::stat, seeker, damage, StatOwnerType::HERO);

    // Most requests hold nothing but a number.
    const auto about = [](int id) { return encode(FinishConstructionMessage{.instanceId = id}); };
    const auto build = [](int type, int x, int y, bool finishOngoing = false) {
        return encode(ConstructBuildingMessage{
            .typeId = type, .position = ParcelPosition{x, y, {}}, .finishOngoingJob = finishOngoing});
    };
    const auto move = [](int id, int x, int y) {
        return encode(MoveBuildingMessage{.instanceId = id, .targetPosition = ParcelPosition{x, y, {}}});
    };
    const auto towerClass = [](int id) {
        return encode(ChangeTowerClassMessage{.instanceId = tower, .towerClassId = id});
    };
    const auto stat = [](StatType type, int owner, bool finishOngoing = false) {
        return encode(UpgradeStatMessage{
            .statType = type, .unitId = owner, .statId = damage, .finishOngoingJob = finishOngoing});
    };
    const auto rangerInSlot = [](int index) {
        return encode(ChangeHeroSlotMessage{HeroSlot{index, HeroSlotType::TROOP, ranger, {}}, {}});
    };
    const auto tutorial = [](std::size_t bytes) {
        return encode(UpdateTutorialProgressMessage{.content = {Bytes(bytes, 0xFF)}});
    };
    const auto name = [](const char* text) { return encode(ChangeNameMessage{.name = text}); };
    const Bytes newMine = build(BuildingTypeInfo::RESOURCE_PRODUCER, 12, 12),
                mineNow = build(1, 12, 12, true);
    const Bytes rangerStat = stat(StatType::TROOP_STAT, ranger),
                rangerStatNow = stat(StatType::TROOP_STAT, ranger, true),
                abilityStat = stat(StatType::ABILITY_STAT, 301);
    constexpr ResultCodes notYet = CONST_BUILDING_PREREQUISITES_PER_LEVEL_NOT_OK;

    const struct Case {
        int request;
        const char* what;
        Given given;
        Bytes data;
        ResultCodes code;
        std::vector<int> heard;
    } cases[] = {
        {14, "a new mine", asItIs, newMine, RESULT_SUCCESS, {15, 505, 500}},
        {14, "without gold", poor, newMine, INSUFFICIENT_RESOURCES, {15}},
        {14, "without a free builder", upgrading, newMine, CONST_ONGOING_JOB_EXISTS, {15}},
        {14, "gems free him", upgrading, mineNow, RESULT_SUCCESS, {500, 506, 519, 15, 505, 501, 500}},
        {14, "on the headquarters", asItIs, build(1, 0, 0), CONST_AREA_ALREADY_OCCUPIED, {15}},
        {14, "a second headquarters", asItIs, build(0, 12, 12), CONST_NO_SUCH_BUILDING, {15}},
        {16, "an upgrade", asItIs, about(headquarters), RESULT_SUCCESS, {17, 505, 500}},
        {16, "the player is too young", young, about(headquarters), notYet, {17}},
        {16, "of nothing", asItIs, about(99), CONST_NO_SUCH_BUILDING, {17}},
        {24, "finished now", upgrading, about(tower), RESULT_SUCCESS, {25, 501, 500, 506, 519}},
        {24, "a trap brings no experience", trapping, about(9), RESULT_SUCCESS, {25, 501, 500, 519}},
        {24, "nothing to finish", asItIs, about(tower), CONST_JOB_DOES_NOT_EXIST, {25}},
        {20, "cancelled", upgrading, about(tower), RESULT_SUCCESS, {21, 505}},
        {20, "nothing to cancel", asItIs, about(tower), CONST_JOB_DOES_NOT_EXIST, {21}},
        {18, "moved", asItIs, move(mine, 12, 12), RESULT_SUCCESS, {19}},
        {18, "over the edge", asItIs, move(mine, 17, 12), CONST_AREA_NOT_WITHIN_CITY, {19}},
        {18, "out of this world", asItIs, move(mine, INT_MAX, 0), CONST_AREA_NOT_WITHIN_CITY, {19}},
        {22, "harvested", poor, about(mine), RESULT_SUCCESS, {23, 504, 505, 519}},
        {22, "no room for more gold", rich, about(mine), CONST_RESOURCE_CAPACITY_NOT_ENOUGH, {23}},

        {52, "another tower class", asItIs, towerClass(2), RESULT_SUCCESS, {53, 505, 516}},
        {52, "too much for the workshop", asItIs, towerClass(6), notYet, {53}},
        {52, "of a tower that is not built yet", founding, towerClass(2), CONST_ONGOING_JOB_EXISTS, {53}},
        {65, "finished: only notices tell", changing, about(tower), RESULT_SUCCESS, {501, 515, 519}},
        {63, "cancelled: only notices tell", changing, about(tower), RESULT_SUCCESS, {505, 517}},
        {63, "nothing to cancel: silence", asItIs, about(tower), CONST_JOB_DOES_NOT_EXIST, {}},

        {75, "a better troop", asItIs, rangerStat, RESULT_SUCCESS, {76, 505, 523}},
        {75, "the hero has the hall", learning, abilityStat, STAT_ONGOING_JOB_EXISTS, {76}},
        {75, "what is being learned already", drilling, rangerStatNow, STAT_ONGOING_JOB_EXISTS, {76}},
        {75,
         "who is only hired learns nothing",
         hired,
         stat(StatType::HERO_STAT, ketheran),
         HERO_NOT_UNLOCKED,
         {76}},
        {77, "finished", drilling, rangerStat, RESULT_SUCCESS, {78, 501, 523, 519}},
        {77, "nothing to finish", asItIs, rangerStat, STAT_UPG_JOB_DOES_NOT_EXIST, {78}},
        {79, "cancelled", drilling, rangerStat, RESULT_SUCCESS, {80, 505}},
        {79, "nothing to cancel", asItIs, rangerStat, STAT_UPG_JOB_DOES_NOT_EXIST, {80}},
        {28, "a troop trains", asItIs, about(ranger), RESULT_SUCCESS, {29, 505, 503}},
        {28, "one that is still to come", asItIs, about(106), TROOP_NOT_UNLOCKED, {29}},
        {34, "finished", training, about(ranger), RESULT_SUCCESS, {35, 501, 503}},
        {34, "nothing to finish", asItIs, about(ranger), TROOP_TRN_JOB_DOES_NOT_EXIST, {35}},
        {69, "cancelled", training, about(ranger), RESULT_SUCCESS, {70, 505}},
        {69, "nothing to cancel", asItIs, about(ranger), TROOP_TRN_JOB_DOES_NOT_EXIST, {70}},
        {26, "a better spell", asItIs, about(heal), RESULT_SUCCESS, {27, 505, 502}},
        {26, "one that is still to come", asItIs, about(202), SPELL_NOT_UNLOCKED, {27}},
        {32, "finished", studying, about(heal), RESULT_SUCCESS, {33, 501, 502}},
        {32, "nothing to finish", asItIs, about(heal), SPELL_UPG_JOB_DOES_NOT_EXIST, {33}},
        {67, "cancelled", studying, about(heal), RESULT_SUCCESS, {68, 505}},
        {67, "nothing to cancel", asItIs, about(heal), SPELL_UPG_JOB_DOES_NOT_EXIST, {68}},

        {38, "a hero is won", asItIs, about(ketheran), RESULT_SUCCESS, {501, 39}},
        {38, "the hall is too small", smallHall, about(ketheran), notYet, {39}},
        {38, "who is here already", asItIs, about(seeker), HERO_ALREADY_UNLOCKED, {39}},
        {40, "another one leads", served, about(ketheran), RESULT_SUCCESS, {41, 526}},
        {40, "who serves somebody else", asItIs, about(ketheran), HERO_NOT_UNLOCKED, {41}},
        {44, "a slot is filled", asItIs, rangerInSlot(1), RESULT_SUCCESS, {45, 521}},
        {44, "that is not there", asItIs, rangerInSlot(3), HERO_SLOT_INDEX_OVERFLOW, {45}},
        {42, "rested at once", asItIs, {}, RESULT_SUCCESS, {501, 43}},
        {42, "not without gems", poor, {}, INSUFFICIENT_GEMS, {43}},

        {73, "a name", asItIs, name("Anna"), RESULT_SUCCESS, {74}},
        {73, "nothing but a space", asItIs, name(" "), NAME_LENGTH_NOT_OKAY, {74}},
        {73, "no letters at all", asItIs, name("\xC3 \xFF\xFE!"), NAME_INVOLVES_EMOJI, {74}},
        {81, "the tutorial goes on", asItIs, tutorial(300), RESULT_SUCCESS, {82}},
        {81, "a flood of it", asItIs, tutorial(300'000), RESULT_FAIL_GENERIC, {82}},
        {85, "a reward", busy, about(1), RESULT_SUCCESS, {86, 501, 519}},
        {85, "not earned yet", asItIs, about(1), ACH_PROGRESS_NOT_COMPLETE, {86}},
    };
    for (const Case& c : cases) {
        SCOPED_TRACE(std::to_string(c.request) + ", " + c.what);
        Visit visit([&](PlayerState& my) {
            grownUp(my);
            c.given(my);
        });
        const Json before = visit.stored();
        visit.say(static_cast<MessageTypes>(c.request), c.data);

        EXPECT_THAT(visit.heardTypes(), ElementsAreArray(c.heard));
        // The numbers of notices begin with 500. The code is the first field of every answer.
        for (const Notice& heard : visit.client.heard) {
            if (static_cast<int>(heard.type) >= 500) continue;
            EXPECT_EQ(*decode<FinishConstructionResponseMessage>(heard.data).resultCode, c.code);
        }
        EXPECT_EQ(visit.stored() == before, c.code != RESULT_SUCCESS)
            << "a refusal changes nothing, all else is kept at once";
    }
}

// A building is said to have its old level until it is finished; all else the one that is being reached.
TEST(Notices, tellTheLevel) {
    Visit visit(grownUp);
    const auto expectLevels = [&]<class Message>(Message, MessageTypes type, std::vector<int> expected) {
        std::vector<int> levels;
        for (const Notice& heard : visit.client.heard)
            if (heard.type == type) levels.push_back(*wire::decode<Message>(heard.data).level);
        EXPECT_EQ(levels, expected) << "type " << static_cast<int>(type);
    };
    visit.say(TYPE_UPGRADE_BUILDING_MSG, wire::UpgradeBuildingMessage{.instanceId = headquarters});
    visit.say(TYPE_TRAIN_TROOP_MSG, wire::TrainTroopMessage{.troopId = ranger, .topOffResources = true});
    visit.say(TYPE_UPGRADE_SPELL_MSG, wire::UpgradeSpellMessage{.spellId = heal, .topOffResources = true});
    visit.say(TYPE_UPGRADE_STAT_MSG, wire::UpgradeStatMessage{.statType = wire::StatType::TROOP_STAT,
                                                              .unitId = ranger,
                                                              .statId = damage,
                                                              .topOffResources = true});
    visit.clock.advance(24 * 3'600'000);
    visit.passTime();
    expectLevels(wire::ConstructionEventNotification{}, TYPE_CONSTRUCTION_EVENT_NOTIFICATION, {3, 4});
    expectLevels(wire::TroopTrainingEventNotification{}, TYPE_TROOP_TRAINING_EVENT_NOTIFICATION, {4, 4});
    expectLevels(wire::SpellUpgradeEventNotification{}, TYPE_SPELL_UPGRADE_EVENT_NOTIFICATION, {4, 4});
    expectLevels(wire::StatUpgradeEventNotification{}, TYPE_STAT_UPGRADE_EVENT_NOTIFICATION, {2, 2});
}

TEST(Jobs, endInTimeWithOrWithoutTheirPlayer) {
    Visit visit([](PlayerState& my) {
        grownUp(my);
        job(Work::building, mine, 4)(my);
        job(Work::towerClass, tower, 2)(my);
    });
    visit.clock.advance(59'000);
    visit.passTime();
    EXPECT_THAT(visit.heardTypes(), testing::IsEmpty());
    visit.clock.advance(1'000);
    visit.passTime();
    // The building before the experience that rises from it.
    EXPECT_THAT(visit.heardTypes(), ElementsAreArray({500, 506, 519, 515, 519}));
    EXPECT_EQ(visit.state().buildings[mine - 1].level, 4);

    visit.say(TYPE_UPGRADE_BUILDING_MSG, wire::UpgradeBuildingMessage{.instanceId = headquarters});
    visit.game.left(visit.client);
    visit.clock.advance(24 * 3'600'000);
    visit.arrive();
    EXPECT_EQ(visit.state().buildings[headquarters - 1].level, 4);
    EXPECT_THAT(visit.city.jobs->constructionJobs, testing::IsEmpty());
}

// What was reached while the player was away waits for them in the first picture of the city.
TEST(FirstPicture, showsWhatIsNew) {
    Visit visit([](PlayerState& my) {
        grownUp(my);
        my.troopStats.clear();
        my.buildings[academy - 1].level = 0;
        job(Work::building, academy, 1)(my);
        my.achievements[0].progress = 4;
        my.achievements.erase(9);  // an account from before there were inventors
        my.asOf -= 3'600'000;
    });
    EXPECT_THAT(visit.city.achievements->unclaimedAchievements, testing::ElementsAre(1));
    EXPECT_TRUE(std::ranges::any_of(visit.city.achievements->achievements, [](const auto& achievement) {
        return *achievement.family == wire::AchievementFamilyType::BRIGHT_INVENTOR;
    }));
    ASSERT_THAT(visit.city.commons->newFeatureEvents, testing::SizeIs(1));
    EXPECT_EQ(*visit.city.commons->newFeatureEvents[0].featureId, ranger);
    visit.arrive();
    EXPECT_THAT(visit.city.commons->newFeatureEvents, testing::IsEmpty()) << "news are told once";
}

TEST(Scoreboard, showsTheBestAndThenTheNeighbours) {
    struct Case {
        int others, rank, firstNeighbour;  // 0: they are among the best
    };
    for (const Case& c : {Case{2, 3, 0}, Case{49, 50, 0}, Case{59, 60, 51}, Case{199, 100, 75}}) {
        SCOPED_TRACE(std::to_string(c.others) + " others");
        Visit visit([](PlayerState& my) { my.fame = 1000; });
        for (int i = 1; i <= c.others; ++i) {
            PlayerState other;
            other.id = visit.accounts.create().id;
            other.fame = i < c.rank ? 1000 + i : 1000;  // of two with the same fame, who came first leads
            visit.accounts.savePlayers(std::array{const_cast<const PlayerState*>(&other)});
        }
        visit.say(TYPE_GET_SCOREBOARD_MSG, wire::GetScoreboardMessage{});
        const auto answer = wire::decode<wire::GetScoreboardResponseMessage>(visit.client.heard.back().data);
        EXPECT_EQ(*answer.userRanking, c.rank);
        EXPECT_EQ(*answer.general->firstRankInPage, 1);
        EXPECT_EQ(static_cast<int>(answer.general->rankingInfos.size()), std::min(c.others + 1, 50));
        ASSERT_EQ(answer.aroundUser.has_value(), c.firstNeighbour != 0);
        const wire::RankingPage& page = c.firstNeighbour ? *answer.aroundUser : *answer.general;
        EXPECT_EQ(*page.firstRankInPage, std::max(1, c.firstNeighbour));
        const int row = c.rank - *page.firstRankInPage;
        EXPECT_EQ(*page.rankingInfos.at(static_cast<std::size_t>(row)).entityId, visit.id);
    }
}
