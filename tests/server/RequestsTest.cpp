#include <gmock/gmock.h>

#include "base/Clock.h"
#include "data/TypeIds.h"
#include "server/GameService.h"

using testing::ElementsAreArray;
using wire::MessageTypes;
using enum wire::MessageTypes;
using enum wire::ResultCodes;

namespace {

const Content& content() {
    static const Content content(VARN_SOURCE_DIR "/content");
    return content;
}

struct Listener : Client {
    using Client::send;
    void send(MessageTypes type, const Bytes& data) override { heard.push_back({type, data}); }
    void close() override { isClosed = true; }
    std::vector<Notice> heard;
    bool isClosed = false;
};

// One player at the game server, from the login on.
class Visit {
public:
    explicit Visit(const std::function<void(PlayerState&)>& change) {
        useClock(&clock);
        login = accounts.create();
        id = login.id;
        PlayerState my = Player::newcomer(content().rules(), id, clock.wallTime());
        change(my);
        accounts.savePlayer(id, Json(my).dump(), 0, "");
        arrive();
    }
    ~Visit() { useClock(nullptr); }

    void arrive() {
        say(TYPE_SERVER_AUTH_MSG, wire::ServerAuthMessage{.id = id, .gameToken = login.token, .deviceType = "test"});
        say(TYPE_STATUS_MSG, wire::UserStatusMessage{.id = id});
        city = *wire::decode<wire::UserStatusResponseMessage>(client.heard.back().data).snapshot;
        client.heard.clear();
    }
    void say(MessageTypes type, wire::MessageView message) { game.receive(client, type, wire::encode(message)); }
    Json stored() { return Json::parse(*accounts.loadPlayer(id)); }
    PlayerState state() { return stored().get<PlayerState>(); }
    std::vector<int> heardTypes() const {
        std::vector<int> types;
        for (const Notice& notice : client.heard) types.push_back(static_cast<int>(notice.type));
        return types;
    }

    DrivenClock clock;
    Accounts accounts{":memory:"};
    GameService game{content(), accounts};
    Listener client;
    Accounts::Login login;
    std::int64_t id = 0;
    wire::UserSnapshot city;  // as it was when they came
};

// A city in which everything can be tried: each building once, at level 3, and something to spend.
enum Instance { headquarters = 1, mine, storage, hall, tower, academy, factory, workshop };
constexpr int seeker = UnitType::SEEKER, ketheran = 6, ranger = 101, heal = 201, damage = 1, abilityOfSeeker = 301;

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

struct Job : CityJob {
    void operator()(PlayerState& my) const { my.jobs.push_back(*this); }
};
using Work = CityJob::Kind;
Job working(Work kind, int subject, int target, int statType = 0) {
    return {{.kind = kind, .subject = subject, .target = target, .statType = statType, .remaining = 60'000, .price = 100}};
}
void asItIs(PlayerState&) {}
void poor(PlayerState& my) { my.gold = my.gems = 0; }
void young(PlayerState& my) { my.level = 1; }

struct Case {
    const char* what;
    std::function<void(PlayerState&)> given;
    MessageTypes request;
    Bytes data;
    wire::ResultCodes code;
    std::vector<int> heard;  // the answer first
};

template <class Message>
Bytes wish(const Message& message) {
    return wire::encode(message);
}
wire::ParcelPosition at(int x, int y) { return {x, y, {}}; }

}  // namespace

TEST(Requests, areAnsweredByTheRules) {
    using namespace wire;
    const Bytes mineAt12 = wish(ConstructBuildingMessage{.typeId = BuildingTypeInfo::RESOURCE_PRODUCER, .position = at(12, 12)});
    const Case cases[] = {
        {"a new mine", asItIs, TYPE_CONSTRUCT_BUILDING_MSG, mineAt12, RESULT_SUCCESS, {15, 505, 500}},
        {"without gold", poor, TYPE_CONSTRUCT_BUILDING_MSG, mineAt12, INSUFFICIENT_RESOURCES, {15}},
        {"while the builder is busy", working(Work::building, tower, 4), TYPE_CONSTRUCT_BUILDING_MSG, mineAt12,
         CONST_ONGOING_JOB_EXISTS, {15}},
        {"the builder is freed with gems", working(Work::building, tower, 4), TYPE_CONSTRUCT_BUILDING_MSG,
         wish(ConstructBuildingMessage{.typeId = BuildingTypeInfo::RESOURCE_PRODUCER, .position = at(12, 12), .finishOngoingJob = true}),
         RESULT_SUCCESS, {15, 500, 506, 519, 505, 501, 500}},
        {"on the headquarters", asItIs, TYPE_CONSTRUCT_BUILDING_MSG,
         wish(ConstructBuildingMessage{.typeId = BuildingTypeInfo::RESOURCE_PRODUCER, .position = at(0, 0)}),
         CONST_AREA_ALREADY_OCCUPIED, {15}},
        {"a second headquarters", asItIs, TYPE_CONSTRUCT_BUILDING_MSG,
         wish(ConstructBuildingMessage{.typeId = BuildingTypeInfo::CITY_CENTER, .position = at(12, 12)}), CONST_NO_SUCH_BUILDING, {15}},

        {"an upgrade", asItIs, TYPE_UPGRADE_BUILDING_MSG, wish(UpgradeBuildingMessage{.instanceId = headquarters}), RESULT_SUCCESS,
         {17, 505, 500}},
        {"of a headquarters beyond the player's own level", young, TYPE_UPGRADE_BUILDING_MSG,
         wish(UpgradeBuildingMessage{.instanceId = headquarters}), CONST_BUILDING_PREREQUISITES_PER_LEVEL_NOT_OK, {17}},
        {"of nothing", asItIs, TYPE_UPGRADE_BUILDING_MSG, wish(UpgradeBuildingMessage{.instanceId = 99}), CONST_NO_SUCH_BUILDING, {17}},
        {"finished now", working(Work::building, tower, 4), TYPE_FINISH_CONSTRUCTION_MSG,
         wish(FinishConstructionMessage{.instanceId = tower}), RESULT_SUCCESS, {25, 501, 500, 506, 519}},
        {"nothing to finish", asItIs, TYPE_FINISH_CONSTRUCTION_MSG, wish(FinishConstructionMessage{.instanceId = tower}),
         CONST_JOB_DOES_NOT_EXIST, {25}},
        {"cancelled", working(Work::building, tower, 4), TYPE_CANCEL_CONSTRUCTION_MSG,
         wish(CancelConstructionMessage{.instanceId = tower}), RESULT_SUCCESS, {21, 505}},
        {"nothing to cancel", asItIs, TYPE_CANCEL_CONSTRUCTION_MSG, wish(CancelConstructionMessage{.instanceId = tower}),
         CONST_JOB_DOES_NOT_EXIST, {21}},

        {"moved", asItIs, TYPE_MOVE_BUILDING_MSG, wish(MoveBuildingMessage{.instanceId = mine, .targetPosition = at(12, 12)}),
         RESULT_SUCCESS, {19}},
        {"moved out of the city", asItIs, TYPE_MOVE_BUILDING_MSG,
         wish(MoveBuildingMessage{.instanceId = mine, .targetPosition = at(17, 12)}), CONST_AREA_NOT_WITHIN_CITY, {19}},
        {"harvested", [](PlayerState& my) { my.gold = 0; }, TYPE_HARVEST_RESOURCES_MSG,
         wish(HarvestResourcesMessage{.instanceId = mine}), RESULT_SUCCESS, {23, 504, 505, 519}},
        {"no room for more gold", [](PlayerState& my) { my.gold = 1e6; }, TYPE_HARVEST_RESOURCES_MSG,
         wish(HarvestResourcesMessage{.instanceId = mine}), CONST_RESOURCE_CAPACITY_NOT_ENOUGH, {23}},

        {"another tower class", asItIs, TYPE_CHANGE_TOWER_CLASS_MSG, wish(ChangeTowerClassMessage{.instanceId = tower, .towerClassId = 2}),
         RESULT_SUCCESS, {53, 505, 516}},
        {"one that the workshop cannot make yet", asItIs, TYPE_CHANGE_TOWER_CLASS_MSG,
         wish(ChangeTowerClassMessage{.instanceId = tower, .towerClassId = 6}), CONST_BUILDING_PREREQUISITES_PER_LEVEL_NOT_OK, {53}},
        {"finished now: only notices tell", working(Work::towerClass, tower, 2), TYPE_FINISH_CHANGE_TOWER_CLASS_MSG,
         wish(FinishChangeTowerClassMessage{.instanceId = tower}), RESULT_SUCCESS, {501, 515, 519}},
        {"cancelled: only notices tell", working(Work::towerClass, tower, 2), TYPE_CANCEL_CHANGE_TOWER_CLASS_MSG,
         wish(CancelChangeTowerClassMessage{.instanceId = tower}), RESULT_SUCCESS, {505, 517}},
        {"nothing to cancel: silence", asItIs, TYPE_CANCEL_CHANGE_TOWER_CLASS_MSG,
         wish(CancelChangeTowerClassMessage{.instanceId = tower}), CONST_JOB_DOES_NOT_EXIST, {}},

        {"a better stat", asItIs, TYPE_UPGRADE_STAT_MSG,
         wish(UpgradeStatMessage{.statType = StatType::TROOP_STAT, .unitId = ranger, .statId = damage}), RESULT_SUCCESS, {76, 505, 523}},
        {"heroes and their abilities learn in the same hall", working(Work::stat, seeker, damage, StatOwnerType::HERO),
         TYPE_UPGRADE_STAT_MSG, wish(UpgradeStatMessage{.statType = StatType::ABILITY_STAT, .unitId = abilityOfSeeker, .statId = damage}),
         STAT_ONGOING_JOB_EXISTS, {76}},
        {"finished now", working(Work::stat, ranger, damage, StatOwnerType::TROOP), TYPE_FINISH_STAT_UPGRADE_MSG,
         wish(FinishStatUpgradeMessage{.statType = StatType::TROOP_STAT, .unitId = ranger, .statId = damage}), RESULT_SUCCESS,
         {78, 501, 523, 519}},
        {"nothing to finish", asItIs, TYPE_FINISH_STAT_UPGRADE_MSG,
         wish(FinishStatUpgradeMessage{.statType = StatType::TROOP_STAT, .unitId = ranger, .statId = damage}), STAT_UPG_JOB_DOES_NOT_EXIST,
         {78}},

        {"a troop trains", asItIs, TYPE_TRAIN_TROOP_MSG, wish(TrainTroopMessage{.troopId = ranger}), RESULT_SUCCESS, {29, 505, 503}},
        {"one that is not there yet", asItIs, TYPE_TRAIN_TROOP_MSG, wish(TrainTroopMessage{.troopId = 106}), TROOP_NOT_UNLOCKED, {29}},
        {"finished now", working(Work::troop, ranger, 4), TYPE_FINISH_TROOP_TRAINING_MSG, wish(FinishTroopTrainingMessage{.troopId = ranger}),
         RESULT_SUCCESS, {35, 501, 503}},
        {"nothing to finish", asItIs, TYPE_FINISH_TROOP_TRAINING_MSG, wish(FinishTroopTrainingMessage{.troopId = ranger}),
         TROOP_TRN_JOB_DOES_NOT_EXIST, {35}},
        {"cancelled", working(Work::troop, ranger, 4), TYPE_CANCEL_TROOP_TRAINING_MSG, wish(CancelTroopTrainingMessage{.troopId = ranger}),
         RESULT_SUCCESS, {70, 505}},
        {"a better spell", asItIs, TYPE_UPGRADE_SPELL_MSG, wish(UpgradeSpellMessage{.spellId = heal}), RESULT_SUCCESS, {27, 505, 502}},
        {"one that is not there yet", asItIs, TYPE_UPGRADE_SPELL_MSG, wish(UpgradeSpellMessage{.spellId = 202}), SPELL_NOT_UNLOCKED, {27}},
        {"finished now", working(Work::spell, heal, 4), TYPE_FINISH_SPELL_UPGRADE_MSG, wish(FinishSpellUpgradeMessage{.spellId = heal}),
         RESULT_SUCCESS, {33, 501, 502}},
        {"nothing to cancel", asItIs, TYPE_CANCEL_SPELL_UPGRADE_MSG, wish(CancelSpellUpgradeMessage{.spellId = heal}),
         SPELL_UPG_JOB_DOES_NOT_EXIST, {68}},

        {"a hero is won", asItIs, TYPE_UNLOCK_HERO_MSG, wish(UnlockHeroMessage{.heroId = ketheran}), RESULT_SUCCESS, {39, 501}},
        {"who is here already", asItIs, TYPE_UNLOCK_HERO_MSG, wish(UnlockHeroMessage{.heroId = seeker}), HERO_ALREADY_UNLOCKED, {39}},
        {"another one leads", [](PlayerState& my) { my.ownedHeroes.push_back(ketheran); }, TYPE_ACTIVATE_HERO_MSG,
         wish(ActivateHeroMessage{.heroId = ketheran}), RESULT_SUCCESS, {41, 526}},
        {"who does not serve this player", asItIs, TYPE_ACTIVATE_HERO_MSG, wish(ActivateHeroMessage{.heroId = ketheran}),
         HERO_NOT_UNLOCKED, {41}},
        {"a slot is filled", asItIs, TYPE_CHANGE_HERO_SLOT_MSG, wish(ChangeHeroSlotMessage{HeroSlot{1, HeroSlotType::TROOP, ranger, {}}, {}}),
         RESULT_SUCCESS, {45, 521}},
        {"there is no such slot", asItIs, TYPE_CHANGE_HERO_SLOT_MSG,
         wish(ChangeHeroSlotMessage{HeroSlot{3, HeroSlotType::TROOP, ranger, {}}, {}}), HERO_SLOT_INDEX_OVERFLOW, {45}},
        {"rested at once", asItIs, TYPE_RESTORE_REST_MSG, wish(RestoreRestMessage{}), RESULT_SUCCESS, {43, 501}},
        {"not without gems", poor, TYPE_RESTORE_REST_MSG, wish(RestoreRestMessage{}), INSUFFICIENT_GEMS, {43}},

        {"a name", asItIs, TYPE_CHANGE_NAME_MSG, wish(ChangeNameMessage{.name = "Anna"}), RESULT_SUCCESS, {74}},
        {"too short a name", asItIs, TYPE_CHANGE_NAME_MSG, wish(ChangeNameMessage{.name = " "}), NAME_LENGTH_NOT_OKAY, {74}},
        {"a reward", [](PlayerState& my) { my.achievements[0].progress = 5; }, TYPE_CLAIM_ACHIEVEMENT_MSG,
         wish(ClaimAchievementMessage{.achievementId = 1}), RESULT_SUCCESS, {86, 501, 519}},
        {"not earned yet", asItIs, TYPE_CLAIM_ACHIEVEMENT_MSG, wish(ClaimAchievementMessage{.achievementId = 1}),
         ACH_PROGRESS_NOT_COMPLETE, {86}},
    };
    for (const Case& c : cases) {
        SCOPED_TRACE(std::string(c.what) + ", request " + std::to_string(static_cast<int>(c.request)));
        Visit visit([&](PlayerState& my) {
            grownUp(my);
            c.given(my);
        });
        const Json before = visit.stored();
        visit.game.receive(visit.client, c.request, c.data);

        EXPECT_THAT(visit.heardTypes(), ElementsAreArray(c.heard));
        const bool isAnswered = !c.heard.empty() && c.heard.front() < 500;
        if (isAnswered && !visit.client.heard.empty()) {
            // The code is the first field of every answer.
            const auto answer = wire::decode<FinishConstructionResponseMessage>(visit.client.heard.front().data);
            EXPECT_EQ(*answer.resultCode, c.code);
        }
        EXPECT_EQ(visit.stored() == before, c.code != RESULT_SUCCESS) << "a refusal changes nothing, all else is kept at once";
    }
}

TEST(Jobs, endInTimeWithOrWithoutTheirPlayer) {
    Visit visit([](PlayerState& my) {
        grownUp(my);
        working(Work::building, mine, 4)(my);
        working(Work::towerClass, tower, 2)(my);
    });
    visit.clock.advance(59'000);
    visit.game.passTime();
    EXPECT_THAT(visit.heardTypes(), testing::IsEmpty());
    visit.clock.advance(1'000);
    visit.game.passTime();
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
        working(Work::building, academy, 1)(my);
        my.achievements[0].progress = 4;
        my.asOf -= 3'600'000;
    });
    EXPECT_THAT(visit.city.achievements->unclaimedAchievements, testing::ElementsAre(1));
    ASSERT_THAT(visit.city.commons->newFeatureEvents, testing::SizeIs(1));
    EXPECT_EQ(*visit.city.commons->newFeatureEvents[0].featureId, ranger);
    visit.arrive();
    EXPECT_THAT(visit.city.commons->newFeatureEvents, testing::IsEmpty()) << "news are told once";
}
