/*
 * Tests the city server from the client's side. A Visit is made from a function that prepares a
 * PlayerState; the test then says requests to it or moves its clock, and compares the notices
 * heard, the state kept and the picture of the city that is sent. The first test runs a long table
 * of requests through the same steps, each case in a fresh Visit, while the others follow a single
 * rule through time, absence or the scoreboard. Moving the clock is not enough to finish a job:
 * passTime, arrive or goHome has to follow before its results are looked at.
 */
#include <gmock/gmock.h>

#include <climits>

#include "data/BuildingTypeInfo.h"
#include "data/TypeIds.h"
#include "server/Visit.h"
#include "wire/BuildingMessages.h"
#include "wire/MessageTypes.h"
#include "wire/RankingMessages.h"
#include "wire/WireForm.h"

using testing::ElementsAreArray;
using wire::MessageTypes;
using enum wire::ResultCodes;

namespace {

// A city in which everything can be tried: each building once, at level 3, and something to spend.
enum Instance { headquarters = 1, mine, storage, hall, tower, academy, factory, workshop };
constexpr int seeker = UnitType::SEEKER, ketheran = 6, ranger = 101, heal = 201, damage = 1, healing = 5;

// Counts on a new city that already has the buildings 1 to 5, since the ones added here go on with
// 6, 7 and 8 in the order of Instance. Whatever a test wants to be different has to be set after
// this call, or it is overwritten.
void grownUp(PlayerState& my) {
    my.buildings.push_back({academy, BuildingTypeInfo::TROOP_ACADEMY, 1, -8, 5});
    my.buildings.push_back({factory, BuildingTypeInfo::SPELL_FACTORY, 1, -2, -9});
    my.buildings.push_back({workshop, BuildingTypeInfo::WORKSHOP, 1, 5, -9});
    // Runs after the three additions so that they are raised to level 3 as well; the tests
    // therefore use 4 as the next level of a building.
    for (CityBuilding& building : my.buildings) building.level = 3;
    // Ids begin at 1 and positions at 0, so id - 1 finds a building as long as the list is in the
    // order of the ids.
    my.buildings[mine - 1].stock = 100;
    my.gold = 9000;
    my.gems = 1000;
    my.level = 10;
    my.troopStats[ranger] = {{damage, 1}};
    my.spellStats[heal] = {{healing, 1}};
    my.rest = 60'000;
}

using Work = CityJob::Kind;
// A job that can be called with a state and adds itself to it, which lets it stand wherever the
// tests take a function that prepares the player.
struct Job : CityJob {
    void operator()(PlayerState& my) const { my.jobs.push_back(*this); }
};
// The inner braces fill the CityJob base. The remaining time is one minute in milliseconds, and
// the tests of jobs ending in time count on it.
Job job(Work kind, int subject, int target, int statType = 0) {
    return {{.kind = kind,
             .subject = subject,
             .target = target,
             .statType = statType,
             .remaining = 60'000,
             .price = 100}};
}

// What the client hears.
using enum MessageTypes;
// Zero stands for the answer in the lists of expected notices, because its real type depends on
// the request. The first test puts that type in before it compares.
constexpr MessageTypes ANSWER{},
    GOLD = TYPE_RESOURCE_AMOUNTS_CHANGED_EVENT_NOTIFICATION,
    GEMS = TYPE_HARD_CURRENCY_CHANGED_EVENT_NOTIFICATION, XP = TYPE_XP_AMOUNT_CHANGED_EVENT_NOTIFICATION,
    ACHIEVEMENT = TYPE_ACHIEVEMENT_PROGRESS_UPDATED_EVENT_NOTIFICATION,
    HARVEST = TYPE_RESOURCES_HARVESTED_EVENT_NOTIFICATION, BUILDING = TYPE_CONSTRUCTION_EVENT_NOTIFICATION,
    TOWER_CLASS_STARTED = TYPE_TOWER_CLASS_CHANGE_STARTED_EVENT_NOTIFICATION,
    TOWER_CLASS_CANCELLED = TYPE_TOWER_CLASS_CHANGE_CANCELED_EVENT_NOTIFICATION,
    TOWER_CLASS = TYPE_TOWER_CLASS_CHANGED_EVENT_NOTIFICATION, TROOP = TYPE_TROOP_TRAINING_EVENT_NOTIFICATION,
    SPELL = TYPE_SPELL_UPGRADE_EVENT_NOTIFICATION, STAT = TYPE_STAT_UPGRADE_EVENT_NOTIFICATION,
    HERO = TYPE_HERO_ACTIVATED_EVENT_NOTIFICATION,
    SLOTS = TYPE_HERO_SLOTS_OF_ACTIVE_HERO_CHANGED_EVENT_NOTIFICATION;

// Most requests hold little more than a number.
template <class Request>
Notice about(int id) {
    // Fills the first field by position, so it suits those messages that begin with the id they
    // are about.
    return Notice(Request{id});
}
template <class Request>
Notice ofRanger() {
    // Also by position: kind of stat, owner, stat. It names the same stat as the job in drilling,
    // so finishing and cancelling find that job.
    return Notice(Request{wire::StatType::TROOP_STAT, ranger, damage, {}});
}

}  // namespace

TEST(Requests, areAnsweredByTheRules) {
    using namespace wire;
    // Before the request.
    using Given = std::function<void(PlayerState&)>;
    const Given asItIs = [](PlayerState&) {};
    // Without gold there is also room in the stores, which is why the successful harvest starts
    // from here.
    const Given poor = [](PlayerState& my) { my.gold = my.gems = 0; };
    // More than the stores hold at level 3, so that even the 100 waiting in the mine are refused.
    const Given rich = [](PlayerState& my) { my.gold = 1e6; };
    const Given young = [](PlayerState& my) { my.level = 1; };
    const Given smallHall = [](PlayerState& my) { my.buildings[hall - 1].level = 1; };
    // Hired and owned heroes are kept in separate lists: a hired one may not learn stats, while an
    // owned one can be made the leader.
    const Given hired = [](PlayerState& my) { my.hiredHeroes.push_back(ketheran); };
    const Given served = [](PlayerState& my) { my.ownedHeroes.push_back(ketheran); };
    // Enough progress to claim achievement 1; without it the same claim is refused.
    const Given busy = [](PlayerState& my) { my.achievements[0].progress = 5; };
    // Both jobs concern the tower but differ in kind. The first keeps the builder busy and the
    // second does not answer to construction requests but to those for tower classes.
    const Given upgrading = job(Work::building, tower, 4), changing = job(Work::towerClass, tower, 2);
    // Id 9 is the next one free after grownUp. The trap stands at level 0 while its job leads to
    // level 1, which is how a building looks that is still being built for the first time.
    const Given trapping = [](PlayerState& my) {
        my.buildings.push_back({9, BuildingTypeInfo::STUN_TRAP, 0, 12, 12});
        job(Work::building, 9, 1)(my);
    };
    // The tower goes back to level 0 with a job to level 1, so a change of its class is refused
    // because of the construction and not for lack of a workshop.
    const Given founding = [](PlayerState& my) {
        my.buildings[tower - 1].level = 0;
        job(Work::building, tower, 1)(my);
    };
    const Given training = job(Work::troop, ranger, 4), studying = job(Work::spell, heal, 4);
    const Given drilling = job(Work::stat, ranger, damage, StatOwnerType::TROOP);
    // The hero's own stat and the ability in abilityStat are different subjects, yet this job
    // blocks the other, as both are learned in the same hall.
    const Given learning = job(Work::stat, seeker, damage, StatOwnerType::HERO);

    // With finishOngoing the job in the way is completed for gems first, and only then is the new
    // building begun.
    const auto build = [](int type, int x, int y, bool finishOngoing = false) {
        return Notice(ConstructBuildingMessage{
            .typeId = type, .position = ParcelPosition{x, y, {}}, .finishOngoingJob = finishOngoing});
    };
    // The cases go from just over the edge, x = 17, to INT_MAX, where adding the width of a
    // building to x would overflow an int. Both have to end in the same refusal.
    const auto move = [](int id, int x, int y) {
        return Notice(MoveBuildingMessage{.instanceId = id, .targetPosition = ParcelPosition{x, y, {}}});
    };
    // With the workshop at level 3, class 2 can be had and class 6 cannot.
    const auto towerClass = [](int id) {
        return Notice(ChangeTowerClassMessage{.instanceId = tower, .towerClassId = id});
    };
    const auto stat = [](StatType type, int owner, bool finishOngoing = false) {
        return Notice(UpgradeStatMessage{
            .statType = type, .unitId = owner, .statId = damage, .finishOngoingJob = finishOngoing});
    };
    // Index 1 is a slot the hero has; index 3 lies past the last one and is refused.
    const auto rangerInSlot = [](int index) {
        return Notice(ChangeHeroSlotMessage{HeroSlot{index, HeroSlotType::TROOP, ranger, {}}, {}});
    };
    // The content is opaque bytes, so 0xFF will do. What counts is the size: 300 bytes are kept,
    // 3'000 are refused.
    const auto tutorial = [](std::size_t bytes) {
        return Notice(UpdateTutorialProgressMessage{.content = {Bytes(bytes, 0xFF)}});
    };
    // The text goes out as raw bytes, so a case can send broken UTF-8: \xC3 opens a character of
    // two bytes that a space cannot complete, and \xFF occurs in no valid text. Such bytes, line
    // breaks, invisible signs, a reversed direction and piled-up accents share one result code,
    // while a lone space counts as too short.
    const auto name = [](const char* text) { return Notice(ChangeNameMessage{.name = text}); };
    const Notice newMine = build(BuildingTypeInfo::RESOURCE_PRODUCER, 12, 12),
                 mineNow = build(1, 12, 12, true);
    // rangerStatNow meets a job for the very same stat in drilling. Gems do not help there: the
    // request is refused although it asks to finish what is going on.
    const Notice rangerStat = stat(StatType::TROOP_STAT, ranger),
                 rangerStatNow = stat(StatType::TROOP_STAT, ranger, true),
                 abilityStat = stat(StatType::ABILITY_STAT, 301);
    // One code covers several shortages: a player's level, a workshop and a hall that are too low.
    constexpr ResultCodes notYet = CONST_BUILDING_PREREQUISITES_PER_LEVEL_NOT_OK;

    const struct Case {
        // Several cases share a text such as "finished", so it names a case only together with its
        // message.
        const char* what;
        Given given;
        Notice wish;
        // Where no answer is expected, this code is not compared with anything heard, but it still
        // decides whether the stored state may change.
        ResultCodes code;
        // In the order of hearing. When gems free the builder, the finished tower is told with its
        // experience and achievement before the answer; the price and the new mine follow after
        // it.
        std::vector<MessageTypes> heard;
    } cases[] = {
        {"a new mine", asItIs, newMine, RESULT_SUCCESS, {ANSWER, GOLD, BUILDING}},
        {"without gold", poor, newMine, INSUFFICIENT_RESOURCES, {ANSWER}},
        {"without a free builder", upgrading, newMine, CONST_ONGOING_JOB_EXISTS, {ANSWER}},
        {"gems free him",
         upgrading,
         mineNow,
         RESULT_SUCCESS,
         {BUILDING, XP, ACHIEVEMENT, ANSWER, GOLD, GEMS, BUILDING}},
        {"on the headquarters", asItIs, build(1, 0, 0), CONST_AREA_ALREADY_OCCUPIED, {ANSWER}},
        {"a second headquarters", asItIs, build(0, 12, 12), CONST_NO_SUCH_BUILDING, {ANSWER}},
        {"an upgrade",
         asItIs,
         about<UpgradeBuildingMessage>(headquarters),
         RESULT_SUCCESS,
         {ANSWER, GOLD, BUILDING}},
        {"the player is too young", young, about<UpgradeBuildingMessage>(headquarters), notYet, {ANSWER}},
        {"of nothing", asItIs, about<UpgradeBuildingMessage>(99), CONST_NO_SUCH_BUILDING, {ANSWER}},
        {"finished now",
         upgrading,
         about<FinishConstructionMessage>(tower),
         RESULT_SUCCESS,
         {ANSWER, GEMS, BUILDING, XP, ACHIEVEMENT}},
        {"a trap brings no experience",
         trapping,
         about<FinishConstructionMessage>(9),
         RESULT_SUCCESS,
         {ANSWER, GEMS, BUILDING, ACHIEVEMENT}},
        {"nothing to finish",
         asItIs,
         about<FinishConstructionMessage>(tower),
         CONST_JOB_DOES_NOT_EXIST,
         {ANSWER}},
        {"cancelled", upgrading, about<CancelConstructionMessage>(tower), RESULT_SUCCESS, {ANSWER, GOLD}},
        {"nothing to cancel",
         asItIs,
         about<CancelConstructionMessage>(tower),
         CONST_JOB_DOES_NOT_EXIST,
         {ANSWER}},
        {"moved", asItIs, move(mine, 12, 12), RESULT_SUCCESS, {ANSWER}},
        {"over the edge", asItIs, move(mine, 17, 12), CONST_AREA_NOT_WITHIN_CITY, {ANSWER}},
        {"out of this world", asItIs, move(mine, INT_MAX, 0), CONST_AREA_NOT_WITHIN_CITY, {ANSWER}},
        {"harvested",
         poor,
         about<HarvestResourcesMessage>(mine),
         RESULT_SUCCESS,
         {ANSWER, HARVEST, GOLD, ACHIEVEMENT}},
        {"no room for more gold",
         rich,
         about<HarvestResourcesMessage>(mine),
         CONST_RESOURCE_CAPACITY_NOT_ENOUGH,
         {ANSWER}},

        {"another tower class", asItIs, towerClass(2), RESULT_SUCCESS, {ANSWER, GOLD, TOWER_CLASS_STARTED}},
        {"too much for the workshop", asItIs, towerClass(6), notYet, {ANSWER}},
        {"of a tower that is not built yet", founding, towerClass(2), CONST_ONGOING_JOB_EXISTS, {ANSWER}},
        {"finished: only notices tell",
         changing,
         about<FinishChangeTowerClassMessage>(tower),
         RESULT_SUCCESS,
         {GEMS, TOWER_CLASS, ACHIEVEMENT}},
        {"cancelled: only notices tell",
         changing,
         about<CancelChangeTowerClassMessage>(tower),
         RESULT_SUCCESS,
         {GOLD, TOWER_CLASS_CANCELLED}},
        {"nothing to cancel: silence",
         asItIs,
         about<CancelChangeTowerClassMessage>(tower),
         CONST_JOB_DOES_NOT_EXIST,
         {}},

        {"a better troop", asItIs, rangerStat, RESULT_SUCCESS, {ANSWER, GOLD, STAT}},
        {"the hero has the hall", learning, abilityStat, STAT_ONGOING_JOB_EXISTS, {ANSWER}},
        {"what is being learned already", drilling, rangerStatNow, STAT_ONGOING_JOB_EXISTS, {ANSWER}},
        {"who is only hired learns nothing",
         hired,
         stat(StatType::HERO_STAT, ketheran),
         HERO_NOT_UNLOCKED,
         {ANSWER}},
        {"finished",
         drilling,
         ofRanger<FinishStatUpgradeMessage>(),
         RESULT_SUCCESS,
         {ANSWER, GEMS, STAT, ACHIEVEMENT}},
        {"nothing to finish",
         asItIs,
         ofRanger<FinishStatUpgradeMessage>(),
         STAT_UPG_JOB_DOES_NOT_EXIST,
         {ANSWER}},
        {"cancelled", drilling, ofRanger<CancelStatUpgradeMessage>(), RESULT_SUCCESS, {ANSWER, GOLD}},
        {"nothing to cancel",
         asItIs,
         ofRanger<CancelStatUpgradeMessage>(),
         STAT_UPG_JOB_DOES_NOT_EXIST,
         {ANSWER}},
        {"a troop trains", asItIs, about<TrainTroopMessage>(ranger), RESULT_SUCCESS, {ANSWER, GOLD, TROOP}},
        {"one that is still to come", asItIs, about<TrainTroopMessage>(106), TROOP_NOT_UNLOCKED, {ANSWER}},
        {"finished",
         training,
         about<FinishTroopTrainingMessage>(ranger),
         RESULT_SUCCESS,
         {ANSWER, GEMS, TROOP}},
        {"nothing to finish",
         asItIs,
         about<FinishTroopTrainingMessage>(ranger),
         TROOP_TRN_JOB_DOES_NOT_EXIST,
         {ANSWER}},
        {"cancelled", training, about<CancelTroopTrainingMessage>(ranger), RESULT_SUCCESS, {ANSWER, GOLD}},
        {"nothing to cancel",
         asItIs,
         about<CancelTroopTrainingMessage>(ranger),
         TROOP_TRN_JOB_DOES_NOT_EXIST,
         {ANSWER}},
        {"a better spell", asItIs, about<UpgradeSpellMessage>(heal), RESULT_SUCCESS, {ANSWER, GOLD, SPELL}},
        {"one that is still to come", asItIs, about<UpgradeSpellMessage>(202), SPELL_NOT_UNLOCKED, {ANSWER}},
        {"finished", studying, about<FinishSpellUpgradeMessage>(heal), RESULT_SUCCESS, {ANSWER, GEMS, SPELL}},
        {"nothing to finish",
         asItIs,
         about<FinishSpellUpgradeMessage>(heal),
         SPELL_UPG_JOB_DOES_NOT_EXIST,
         {ANSWER}},
        {"cancelled", studying, about<CancelSpellUpgradeMessage>(heal), RESULT_SUCCESS, {ANSWER, GOLD}},
        {"nothing to cancel",
         asItIs,
         about<CancelSpellUpgradeMessage>(heal),
         SPELL_UPG_JOB_DOES_NOT_EXIST,
         {ANSWER}},

        {"a hero is won", asItIs, about<UnlockHeroMessage>(ketheran), RESULT_SUCCESS, {GEMS, ANSWER}},
        {"the hall is too small", smallHall, about<UnlockHeroMessage>(ketheran), notYet, {ANSWER}},
        {"who is here already", asItIs, about<UnlockHeroMessage>(seeker), HERO_ALREADY_UNLOCKED, {ANSWER}},
        {"another one leads", served, about<ActivateHeroMessage>(ketheran), RESULT_SUCCESS, {ANSWER, HERO}},
        {"who serves somebody else",
         asItIs,
         about<ActivateHeroMessage>(ketheran),
         HERO_NOT_UNLOCKED,
         {ANSWER}},
        {"a slot is filled", asItIs, rangerInSlot(1), RESULT_SUCCESS, {ANSWER, SLOTS}},
        {"that is not there", asItIs, rangerInSlot(3), HERO_SLOT_INDEX_OVERFLOW, {ANSWER}},
        {"rested at once", asItIs, Notice(RestoreRestMessage{}), RESULT_SUCCESS, {GEMS, ANSWER}},
        {"not without gems", poor, Notice(RestoreRestMessage{}), INSUFFICIENT_GEMS, {ANSWER}},

        {"a name", asItIs, name("Anna"), RESULT_SUCCESS, {ANSWER}},
        {"nothing but a space", asItIs, name(" "), NAME_LENGTH_NOT_OKAY, {ANSWER}},
        {"a name of four lines", asItIs, name("An\n\n\nna"), NAME_INVOLVES_EMOJI, {ANSWER}},
        {"no letters at all", asItIs, name("\xC3 \xFF\xFE!"), NAME_INVOLVES_EMOJI, {ANSWER}},
        {"a name of other letters", asItIs, name("Ωмέγα ö"), RESULT_SUCCESS, {ANSWER}},
        {"four letters without width",
         asItIs,
         name("\u200B\u200B\u200B\u200B"),
         NAME_INVOLVES_EMOJI,
         {ANSWER}},
        {"letters that are blank", asItIs, name("\u3164\u3164\u3164"), NAME_INVOLVES_EMOJI, {ANSWER}},
        {"a letter and a sign without ink", asItIs, name("Anna\uFFFC"), NAME_INVOLVES_EMOJI, {ANSWER}},
        {"a line that runs back", asItIs, name("\u202EecilA"), NAME_INVOLVES_EMOJI, {ANSWER}},
        {"a tower of accents", asItIs, name("a\u0300\u0300\u0300\u0300"), NAME_INVOLVES_EMOJI, {ANSWER}},
        {"the tutorial goes on", asItIs, tutorial(300), RESULT_SUCCESS, {ANSWER}},
        {"a flood of it", asItIs, tutorial(3'000), RESULT_FAIL_GENERIC, {ANSWER}},
        {"a reward", busy, about<ClaimAchievementMessage>(1), RESULT_SUCCESS, {ANSWER, GEMS, ACHIEVEMENT}},
        {"not earned yet", asItIs, about<ClaimAchievementMessage>(1), ACH_PROGRESS_NOT_COMPLETE, {ANSWER}},
    };
    for (const Case& c : cases) {
        SCOPED_TRACE(std::string(messageClassOf(c.wish.type)->name()) + ", " + c.what);
        // A new Visit for each case keeps one request from affecting the next. The case's own
        // changes come after grownUp, which would otherwise set gold, gems and levels again.
        Visit visit([&](PlayerState& my) {
            grownUp(my);
            c.given(my);
        });
        // Taken after the preparation and before the request, so that a difference later on can
        // come from the request alone.
        const Json before = visit.stored();
        visit.say(c.wish.type, c.wish.data);

        // An answer has the number after its request's, and begins with the code.
        const auto answer = static_cast<MessageTypes>(static_cast<int>(c.wish.type) + 1);
        std::vector<MessageTypes> expected = c.heard;
        // Lists without ANSWER stay as they are, and so demand that no answer is heard at all.
        std::ranges::replace(expected, ANSWER, answer);
        EXPECT_THAT(visit.heardTypes(), ElementsAreArray(expected));
        // One response type serves to decode the answers to all requests here, because nothing but
        // the leading code is read from it.
        for (const Notice& heard : visit.client.heard) {
            if (heard.type != answer) continue;
            EXPECT_EQ(*decode<FinishConstructionResponseMessage>(heard.data).resultCode, c.code);
        }
        // Both sides have to agree: a refusal must leave the stored state equal, and a success
        // must have changed it already, without the clock moving. For the silent refusal this and
        // the empty list are the whole check.
        EXPECT_EQ(visit.stored() == before, c.code != RESULT_SUCCESS)
            << "a refusal changes nothing, all else is kept at once";
    }
}

// A building is said to have its old level until it is finished; all else the one that is being reached.
TEST(Notices, tellTheLevel) {
    Visit visit(grownUp);
    // The message passed in is empty and serves only to tell its type; the levels come from the
    // notices heard so far, in their order.
    const auto expectLevels = [&]<class Message>(Message, std::vector<int> expected) {
        std::vector<int> levels;
        for (const Notice& heard : visit.client.heard)
            if (heard.type == Message::messageType)
                levels.push_back(*wire::decode<Message>(heard.data).level);
        EXPECT_EQ(levels, expected) << Message::messageClass.name();
    };
    visit.say(wire::UpgradeBuildingMessage{.instanceId = headquarters});
    // This and the next two requests allow missing resources to be topped off, so the 9'000 gold
    // need not cover all four works.
    visit.say(wire::TrainTroopMessage{.troopId = ranger, .topOffResources = true});
    visit.say(wire::UpgradeSpellMessage{.spellId = heal, .topOffResources = true});
    visit.say(wire::UpgradeStatMessage{
        .statType = wire::StatType::TROOP_STAT, .unitId = ranger, .statId = damage, .topOffResources = true});
    // A day in milliseconds, long enough for the four works to end in one step. Each kind of
    // notice has then been heard twice, at the start and at the end.
    visit.clock.advance(24 * 3'600'000);
    visit.passTime();
    // The headquarters rise from 3 to 4: the start still tells 3, the end 4. A troop going from 3
    // to 4 tells 4 both times.
    expectLevels(wire::ConstructionEventNotification{}, {3, 4});
    expectLevels(wire::TroopTrainingEventNotification{}, {4, 4});
    expectLevels(wire::SpellUpgradeEventNotification{}, {4, 4});
    expectLevels(wire::StatUpgradeEventNotification{}, {2, 2});
}

TEST(Jobs, endInTimeWithOrWithoutTheirPlayer) {
    Visit visit([](PlayerState& my) {
        grownUp(my);
        job(Work::building, mine, 4)(my);
        job(Work::towerClass, tower, 2)(my);
    });
    // One second short of the minute that both jobs take, so nothing may be heard yet.
    visit.clock.advance(59'000);
    visit.passTime();
    EXPECT_THAT(visit.heardTypes(), testing::IsEmpty());
    // Now exactly 60'000 have passed, and a job with nothing remaining counts as finished.
    visit.clock.advance(1'000);
    visit.passTime();
    // The building before the experience that rises from it.
    EXPECT_THAT(visit.heardTypes(), ElementsAreArray({BUILDING, XP, ACHIEVEMENT, TOWER_CLASS, ACHIEVEMENT}));
    EXPECT_EQ(visit.state().buildings[mine - 1].level, 4);

    visit.say(wire::UpgradeBuildingMessage{.instanceId = headquarters});
    // From here nobody calls passTime; the upgrade has to be caught up with when the player
    // arrives again.
    visit.leave();
    visit.clock.advance(24 * 3'600'000);
    visit.arrive();
    EXPECT_EQ(visit.state().buildings[headquarters - 1].level, 4);
    EXPECT_THAT(visit.city.jobs->constructionJobs, testing::IsEmpty());
}

TEST(Jobs, bringBackHalfOfTheGoldEvenIfTheStoresAreFull) {
    Visit visit([](PlayerState& my) {
        grownUp(my);
        // Far above what the stores hold, as 1e6 is already too much for a harvest at level 3. A
        // refund is not cut off by that limit.
        my.gold = 1e9;
        // Half of 7'500 is 3'750, the sum expected back. The kind is left out, and the job is
        // cancelled as a construction.
        my.jobs = {{.subject = headquarters, .target = 4, .remaining = 60'000, .price = 7'500}};
    });
    visit.say(wire::CancelConstructionMessage{.instanceId = headquarters});
    EXPECT_EQ(visit.state().gold, 1e9 + 3'750);
}

// What was reached while the player was away waits for them in the first picture of the city.
TEST(FirstPicture, showsWhatIsNew) {
    Visit visit([](PlayerState& my) {
        grownUp(my);
        // The ranger must be unknown beforehand, or the finished academy would bring nothing new
        // to tell.
        my.troopStats.clear();
        my.buildings[academy - 1].level = 0;
        job(Work::building, academy, 1)(my);
        // The academy finished on the way adds the missing step, and achievement 1 is then waiting
        // to be claimed.
        my.achievements[0].progress = 4;
        my.achievements.erase(9);       // an account from before there were inventors
        my.achievements[7] = {0, 250};  // and from when strategists had four steps
        // Four steps are claimed and the progress of 250 reaches further, so 75 is the one that
        // has to show up as unclaimed.
        my.claimed = {71, 72, 73, 74};
        // Sets the state an hour back, so the academy's job of one minute ended while the player
        // was away.
        my.asOf -= 3'600'000;
    });
    EXPECT_THAT(visit.city.achievements->unclaimedAchievements, testing::ElementsAre(1, 75));
    EXPECT_TRUE(std::ranges::any_of(visit.city.achievements->achievements, [](const auto& achievement) {
        return *achievement.family == wire::AchievementFamilyType::BRIGHT_INVENTOR;
    }));
    // An assertion that stops the test, since the next line reads the first event.
    ASSERT_THAT(visit.city.commons->newFeatureEvents, testing::SizeIs(1));
    EXPECT_EQ(*visit.city.commons->newFeatureEvents[0].featureId, ranger);
    // The clock has not moved since the first picture, so the news must be sent again; ten seconds
    // later it counts as seen.
    visit.arrive();
    EXPECT_THAT(visit.city.commons->newFeatureEvents, testing::SizeIs(1)) << "nobody can have seen it yet";
    visit.clock.advance(10'000);
    visit.arrive();
    EXPECT_THAT(visit.city.commons->newFeatureEvents, testing::IsEmpty()) << "news are told once";
}

TEST(Scoreboard, letsWhoPlaysAloneClimbPastComputerRunCities) {
    Visit visit([](PlayerState& my) { my.fame = 25; });
    visit.say(wire::GetScoreboardMessage{});
    const auto answer = wire::decode<wire::GetScoreboardResponseMessage>(visit.client.heard.back().data);
    const auto& rows = answer.general->rankingInfos;
    // The number of cities ahead, and so also the player's position in the rows: with ten cities
    // it is 7, and the rank is 8. There have to be more than three cities, as the row before the
    // player's is read too and the numbers are unsigned.
    const std::size_t own = content().computerCities().size() - 3;
    ASSERT_EQ(static_cast<std::size_t>(*answer.userRanking), own + 1) << "three of them are less famous";
    EXPECT_EQ(*rows[own].entityId, visit.id);
    EXPECT_GT(*rows[own - 1].entityScore, 25);
    EXPECT_LT(*rows[own + 1].entityScore, 25);
    EXPECT_THAT(*rows[own + 1].entityName, testing::Not(testing::IsEmpty()));
}

TEST(Scoreboard, leavesNoColumnEmpty) {
    Visit visit([](PlayerState& my) { my.fame = 25; });
    visit.say(wire::GetScoreboardMessage{});
    const auto answer = wire::decode<wire::GetScoreboardResponseMessage>(visit.client.heard.back().data);
    const wire::RankingInfo& row = answer.general->rankingInfos.at(0);
    // Goes through the fields the message itself describes, so a column added later is checked
    // without a change here.
    for (const wire::FieldInfo& field : row.messageClass.fields())
        EXPECT_TRUE(wire::isPresent(&row, field)) << field.name;
}

TEST(Scoreboard, showsTheBestAndThenTheNeighbours) {
    struct Case {
        int others, rank, firstNeighbour;  // 0: they are among the best
    };
    // Up to rank 50 the player is on the first page and there is no second. Beyond it the
    // neighbours begin 25 ranks above the player, 100 - 25 = 75, but not within the first page:
    // for rank 60 that would be 35, so they begin at 51.
    for (const Case& c : {Case{2, 3, 0}, Case{49, 50, 0}, Case{59, 60, 51}, Case{199, 100, 75}}) {
        SCOPED_TRACE(std::to_string(c.others) + " others");
        // More fame than the computer-run cities have, so that only the other players decide the
        // rank.
        Visit visit([](PlayerState& my) { my.fame = 10000; });
        // The first rank - 1 others get more fame and stand above; the rest are equal in fame but
        // came later. For rank 100 of 200 that makes 99 above and 100 below.
        for (int i = 1; i <= c.others; ++i) {
            PlayerState other;
            other.id = visit.accounts.create().id;
            other.fame = i < c.rank ? 10000 + i : 10000;  // of two with the same fame, who came first leads
            // The cast adds const so that std::array is deduced with pointers to const players;
            // the state itself is not changed.
            visit.accounts.savePlayers(std::array{const_cast<const PlayerState*>(&other)});
        }
        visit.say(wire::GetScoreboardMessage{});
        const auto answer = wire::decode<wire::GetScoreboardResponseMessage>(visit.client.heard.back().data);
        EXPECT_EQ(*answer.userRanking, c.rank);
        EXPECT_EQ(*answer.general->firstRankInPage, 1);
        const auto players = static_cast<std::size_t>(c.others + 1);
        // The page is filled up with computer-run cities but ends at 50: two others and the player
        // leave up to 47 rows for them.
        EXPECT_EQ(answer.general->rankingInfos.size(),
                  std::min<std::size_t>(players + content().computerCities().size(), 50))
            << "the computer-run cities stand below";
        // Has to stop the test on a mismatch, because the page around the player is opened next.
        ASSERT_EQ(answer.aroundUser.has_value(), c.firstNeighbour != 0);
        const wire::RankingPage& page = c.firstNeighbour ? *answer.aroundUser : *answer.general;
        EXPECT_EQ(*page.firstRankInPage, std::max(1, c.firstNeighbour));
        // Ranks begin at 1 and rows at 0: rank 60 on a page from 51 is row 9, rank 100 on a page
        // from 75 is row 25.
        const int row = c.rank - *page.firstRankInPage;
        EXPECT_EQ(*page.rankingInfos.at(static_cast<std::size_t>(row)).entityId, visit.id);
    }
}

TEST(Scoreboard, showsThoseNearbyAlone) {
    Visit visit([](PlayerState& my) { my.fame = 50; });
    // Sets the country of an account and stores a copy of the visitor's state under its id with
    // another fame. The id is returned for comparing the rows later.
    const auto settle = [&](std::int64_t id, const char* country, std::int64_t fame) {
        visit.accounts.movedTo(id, country);
        PlayerState player = visit.state();
        player.id = id;
        player.fame = fame;
        visit.accounts.savePlayers(std::array{const_cast<const PlayerState*>(&player)});
        return id;
    };
    const std::int64_t better = settle(visit.accounts.create().id, "AT", 70);
    // Its fame of 60 lies between 70 and 50, so without the filter the visitor would be third and
    // not second.
    settle(visit.accounts.create().id, "DE", 60);
    const std::int64_t worse = settle(visit.accounts.create().id, "AT", 40);
    settle(visit.id, "AT", 50);

    visit.say(wire::GetScoreboardMessage{.filterType = wire::ScoreboardFilterType::LOCAL});
    const auto answer = visit.hear<wire::GetScoreboardResponseMessage>();
    EXPECT_EQ(*answer.userRanking, 2);
    std::vector<std::int64_t> shown;
    for (const wire::RankingInfo& row : answer.general->rankingInfos) {
        shown.push_back(*row.entityId);
        EXPECT_EQ(*row.entityName, "A newcomer");
    }
    // Exactly three rows: the player from elsewhere is left out, and so are the computer-run
    // cities.
    EXPECT_THAT(shown, testing::ElementsAre(better, visit.id, worse));
}

TEST(Works, finishedWhileAwayAreCelebratedAtHome) {
    using namespace wire;
    Visit visit([](PlayerState& my) {
        my.jobs.push_back({.subject = my.buildings[0].instanceId, .target = 2, .remaining = 3'600'000});
    });
    visit.leave();
    visit.clock.advance(2 * 3'600'000);
    // Logs in again with the token from before, but does not yet ask for the city.
    visit.say(ServerAuthMessage{.id = visit.id, .gameToken = visit.login.token, .deviceType = "test"});
    // Drops what the login brought. A completion told that early would be lost here, so the notice
    // expected below has to come with going home.
    visit.client.heard.clear();
    visit.goHome();
    EXPECT_EQ(visit.city.constructions->mainBuilding->level, 2);
    EXPECT_THAT(visit.heardTypes(), testing::ElementsAre(UserStatusResponseMessage::messageType,
                                                         ConstructionEventNotification::messageType));
    EXPECT_EQ(*visit.hear<ConstructionEventNotification>().eventType, UpgradeEventType::COMPLETED);
}

TEST(Spells, haveOnlyStatsOfTheirOwn) {
    Visit visit([](PlayerState& my) {
        // Of these three stats only healing belongs to the spell. Its level 3 must survive while
        // the other two disappear from the picture.
        my.spellStats[heal] = {{damage, 1}, {healing, 3}, {6, 1}};  // as they were once kept
        // Finishing level 10 is what opens the last of the spells, so the picture can be compared
        // with the full list in the rules.
        my.buildings.push_back({factory, BuildingTypeInfo::SPELL_FACTORY, 9, -2, -9});
        my.jobs.push_back({.subject = factory, .target = 10, .remaining = 1000});
    });
    visit.clock.advance(2000);
    visit.goHome();
    EXPECT_EQ(visit.city.military->spellStats.size(), content().rules().getSpells().size());
    for (const wire::UnitStatsSnapshot& spell : visit.city.military->spellStats)
        EXPECT_EQ(spell.unitStatLevels.size(), 1u) << *spell.unitId;
    EXPECT_EQ(visit.city.military->spellStats.at(0).unitStatLevels.at(0).level, 3);
}

TEST(NewTroops, joinTheHeroWhileThereIsRoom) {
    Visit visit([](PlayerState& my) {
        my.buildings.push_back(
            {.instanceId = 99, .typeId = BuildingTypeInfo::TROOP_ACADEMY, .x = 12, .y = 12});
        // Four jobs for one academy, ending a second apart and caught up with in a single step, so
        // the troops have to join in the order of the levels. The product is a double because an
        // int variable would not be allowed to narrow inside the braces.
        for (const int level : {1, 2, 3, 4})
            my.jobs.push_back({.subject = 99, .target = level, .remaining = level * 1000.0});
    });
    visit.clock.advance(10'000);
    visit.passTime();
    const PlayerState my = visit.state();
    std::vector<int> going;
    for (const SlotContent& slot : my.slots.at(UnitType::SEEKER)) going.push_back(slot.id);
    EXPECT_THAT(going, testing::ElementsAre(101, 102, 103)) << "and the fourth stays at home";
}

TEST(NewHeroes, comeWithTheArmyOfWhoeverLeads) {
    Visit visit([](PlayerState& my) {
        my.gems = 10'000;
        my.buildings.push_back(
            {.instanceId = 99, .typeId = BuildingTypeInfo::HALL_OF_HEROES, .level = 2, .x = 12, .y = 12});
        // The troop is put in the middle slot, with empty ones around it, so that the comparison
        // also notices a shifted position.
        my.slots[seeker] = {{}, {AbilityType::TROOP, ranger}, {}};
    });
    visit.say(wire::UnlockHeroMessage{.heroId = ketheran, .isHiring = true});
    const PlayerState my = visit.state();
    EXPECT_TRUE(my.slots.at(ketheran) == my.slots.at(seeker));
}

TEST(HiredHeroes, keepUpWithTheHall) {
    Visit visit([](PlayerState& my) {
        my.hiredHeroes = {ketheran};
        // Looks the hall up by its type, as this city is not prepared by grownUp. The call adds to
        // the jobs and not to the buildings, so the loop stays valid.
        for (const CityBuilding& building : my.buildings)
            if (building.typeId == BuildingTypeInfo::HALL_OF_HEROES)
                job(Work::building, building.instanceId, 5)(my);
    });
    visit.clock.advance(60'000);
    visit.passTime();
    // The player's own hero gains nothing from the larger hall; the hired one is raised to 10 when
    // it reaches level 5.
    EXPECT_EQ(visit.state().heroStats.at(seeker).at(damage), 1);
    EXPECT_EQ(visit.state().heroStats.at(ketheran).at(damage), 10);
    // Searches all that was heard, because the finished hall brings other notices as well and the
    // order does not matter here.
    EXPECT_TRUE(std::ranges::any_of(visit.client.heard, [](const Notice& notice) {
        if (notice.type != wire::StatUpgradeEventNotification::messageType) return false;
        const auto news = wire::decode<wire::StatUpgradeEventNotification>(notice.data);
        return *news.unitId == ketheran && *news.level == 10;
    })) << "the game shows it at once";
}
