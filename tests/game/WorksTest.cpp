/*
 * Plays the server for a whole city and checks what building, training and celebrating do to its
 * state. Commands are started by events on the bus, and what they send is read from the network
 * log. Notices and answers go in through deliver() as encoded messages, so they pass the codec on
 * their way to the handlers. The fixture builds and shows the town, keeps the last question put to
 * the player, and leaves the commands and mediators to be bound by the tests that need them.
 */
#include <limits>

#include "base/Logger.h"
#include "base/i18n.h"
#include "city/City.h"
#include "city/TutorialLimits.h"
#include "game/army/ArmyCommands.h"
#include "game/army/ArmyNotices.h"
#include "game/army/UnitManager.h"
#include "game/buildings/BuildingCommands.h"
#include "game/buildings/BuildingNotices.h"
#include "game/buildings/HomeBuildingManager.h"
#include "game/celebration/CelebrationLayer.h"
#include "game/hud/BuildingOptionsView.h"
#include "game/progress/AchievementManager.h"
#include "game/progress/ProgressNotices.h"
#include "game/screens/Screens.h"
#include "game/session/GameTick.h"
#include "state/GlobalInfo.h"
#include "state/InterfaceEvents.h"
#include "state/StateEvents.h"
#include "ui/Interface.h"
#include "wire/ArmyMessages.h"
#include "wire/BuildingMessages.h"
#include "wire/TrainingMessages.h"

using testing::ElementsAre;
using testing::IsEmpty;
using testing::StartsWith;

namespace {

// Keeps what goes out to the server.
class Wishes : public LoggerTarget {
public:
    void write(std::string_view line, const Json*, bool) override {
        // Only lines with this mark are kept, and only the part behind it, so each wish begins
        // with the name of its message.
        constexpr std::string_view mark = "-SEND: ";
        if (const std::size_t at = line.find(mark); at != line.npos)
            sent.emplace_back(line.substr(at + mark.size()));
    }
    std::vector<std::string> sent;
};

// The player's city with all that is said between it and the server. The test plays the server.
class Works : public testing::Test, protected Interface {
protected:
    Works() {
        theLogger().addTarget(wishes);
        // The wishes are read from log lines of this context, so it has to be on before a test
        // counts them.
        theLogger().enableContext(LoggerContexts::NETWORK);
        // The handlers ask in which scene the player is, and these tests all take place in the
        // home city.
        messages.scene = [] { return ServerMessages::Scene::homeCity; };
        bindBuildingNotices(messages);
        bindArmyNotices(messages);
        get<GlobalInfo>().gameMode = GameModeType::NORMAL;
        town.buildTown();
        town.show();
        connections += get<EventBus>().listen(WindowEvent::SHOW, [this](const WindowInfo& window) {
            // The cast gives null for a window of another kind, so prompt always speaks of the
            // last window, even if that was no question.
            prompt = std::dynamic_pointer_cast<const GenericPromptWindowParams>(window.params);
        });
    }
    ~Works() override {
        connections.disconnectAll();  // the town goes before the interface
        // The logger is shared by the whole process and would otherwise keep this target and
        // context for later tests.
        theLogger().reset();
    }

    template <class T>
    T& get() {
        return town.context.get<T>();
    }
    // The town must have a building of this type, as the result is dereferenced without a check.
    BuildingInfo& first(int typeId) { return *town.state.basic.getBuildingInfoByTypeId(typeId); }

    template <class Message>
    void tell(const Message& message) {
        get<GameServerConnection>().deliver(wire::inEnvelope(message));
    }
    // Position and remaining time are the same for all works, because the tests differ only in
    // event, building and level.
    void tellOfWorks(wire::UpgradeEventType what, int instanceId, int typeId, int level) {
        wire::ConstructionEventNotification notice;
        notice.eventType = what;
        notice.instanceId = instanceId;
        notice.buildingId = typeId;
        notice.level = level;
        notice.remainingDuration = 20'000;
        notice.position = wire::ParcelPosition{.x = -15, .y = -15};
        tell(notice);
    }

    City town;
    // It is fetched through town, so it has to be declared after it.
    ServerMessages& messages = get<ServerMessages>();
    std::shared_ptr<Wishes> wishes = std::make_shared<Wishes>();
    std::shared_ptr<const GenericPromptWindowParams> prompt;  // the last one
};

}  // namespace

// They would end earlier or later by as much.
TEST_F(Works, areAskedForAnewWhenTheWatchWasSet) {
    get<UserInfo>().gameProfile.gameId = "7";
    CoreManager& scene = get<CoreManager>();
    const auto wishesAfterATick = [&] {
        // The exchange empties the list, so each count belongs to a single tick.
        std::make_shared<UpdateModelUponGameTickCommand>(town.context)->execute();
        return std::exchange(wishes->sent, {}).size();
    };
    // A shift of 300 ms is let pass, while two hours ask for a new status whether the watch went
    // forward or back.
    const struct {
        double milliseconds;
        bool isAsked;
    } cases[] = {{0, false}, {300, false}, {7'200'000, true}, {-7'200'000, true}};
    for (const auto& [milliseconds, isAsked] : cases) {
        // Moving the remembered value has the same effect as setting the watch, since only the
        // difference between the two counts.
        get<GlobalInfo>().watchAheadAtStatus = watchAhead() - milliseconds;
        EXPECT_EQ(wishesAfterATick(), isAsked ? 1u : 0u) << milliseconds;
        EXPECT_EQ(wishesAfterATick(), 0u) << "once is enough";
    }
    // The answer builds the city anew.
    get<GlobalInfo>().watchAheadAtStatus += 7'200'000;
    // The shift is still there, but the request waits while a place is being chosen. It goes out
    // on the first tick after build mode has ended.
    scene.startBuildMode(BuildingTypeInfo::TOWER);
    EXPECT_EQ(wishesAfterATick(), 0u) << "the player looks for a place";
    scene.exitBuildMode();
    scene.selectBuilding(first(BuildingTypeInfo::TOWER).instanceId);
    EXPECT_EQ(wishesAfterATick(), 1u) << "a building that is only selected has its place";
}

TEST_F(Works, costGemsOnlyAfterAQuestion) {
    using E = UpgradeBuildingEvent;
    // Without the commands START_UPGRADE would go unheard, and neither a question nor a message
    // would follow.
    bindBuildingCommands(get<CommandMap>());
    // count() hands out a reference to a running counter, so the value before an action has to be
    // copied to compare with it.
    const int& warnings = town.count(UINotificationEvent::SHOW_WARNING);
    const int mine = first(BuildingTypeInfo::RESOURCE_PRODUCER).instanceId;
    const int cost = *get<HomeBuildingManager>().upgradeCost(mine);

    struct Case {
        const char* what;
        int missing;
        bool isBuilderBusy;
        std::string question;  // empty if there is none
    };
    const Case cases[] = {
        {"gold to the last coin", 0, false, ""},
        {"a coin is missing", 1, false, i18n1("ui.window.buymissingore.desc", "1")},
        {"the builder is busy", 0, true, i18n("ui.window.finishongoing.desc")},
        {"both", 1, true, i18n1("ui.window.buymissingore.finishongoingdesc", "1")},
    };
    for (const Case& c : cases) {
        // A question left from the case before would pass for one of this case.
        prompt = nullptr;
        wishes->sent.clear();
        // With nothing missing the gold equals the cost exactly, which has to be enough.
        town.user().resourceAmounts[0] = cost - c.missing;
        town.state.home.buildingUpgradeJobs.clear();
        // The job belongs to another building and does nothing but keep the builder busy.
        if (c.isBuilderBusy) town.state.home.buildingUpgradeJobs.push_back({1, 2, JobTime(60'000, 60'000)});

        get<EventBus>().dispatch(E::START_UPGRADE, {mine});
        EXPECT_EQ(prompt ? prompt->descriptionText : "", c.question) << c.what;
        // A question and a message exclude each other: nothing may be sent before the player has
        // agreed to pay.
        EXPECT_EQ(wishes->sent.size(), prompt ? 0u : 1u) << c.what;
        if (!prompt) continue;

        const int before = warnings;
        // The last action is the one that pays. Without gems it only warns; the same action,
        // dispatched again with 100 gems, sends the upgrade.
        town.user().gemAmount = 0;
        get<EventBus>().dispatch(prompt->actions.back().event);
        EXPECT_EQ(warnings, before + 1) << c.what << ", without a gem";
        EXPECT_THAT(wishes->sent, IsEmpty()) << c.what;
        town.user().gemAmount = 100;
        get<EventBus>().dispatch(prompt->actions.back().event);
        EXPECT_THAT(wishes->sent, ElementsAre(StartsWith("UpgradeBuildingMessage"))) << c.what;
    }
}

// Questions stay as long as there is something to pay for, whatever else begins or ends meanwhile.
TEST_F(Works, takeTheQuestionsAboutThemAlong) {
    bindBuildingCommands(get<CommandMap>());
    bindArmyCommands(get<CommandMap>());
    HomeCityInfo& home = town.state.home;
    const int tower = first(BuildingTypeInfo::TOWER).instanceId;
    const int mine = first(BuildingTypeInfo::RESOURCE_PRODUCER).instanceId;
    const JobTime minute(60'000, 60'000);
    const auto lessonOf = [&](int owner, int ownerType) {
        return StatUpgradeJob{{1, owner, ownerType}, minute};
    };
    // Taking the prompt out leaves null behind, so a wish that raises no question returns null and
    // not the one before it.
    const auto asks = [&](const auto& type, const auto& wish) {
        get<EventBus>().dispatch(type, wish);
        return std::exchange(prompt, nullptr);
    };
    // The jobs sit in separate lists: the mine occupies the builder, the tower has its own kind of
    // job, and a hero and a troop are learning. Each question has to follow its own entry.
    home.buildingUpgradeJobs = {{mine, 2, minute}};
    home.towerChangeJobs = {{tower, 3, minute}};
    home.statUpgradeJobs = {lessonOf(1, StatOwnerType::HERO), lessonOf(101, StatOwnerType::TROOP)};

    const auto toHurryTheMine = asks(UpgradeBuildingEvent::PROMPT_FINISH_UPGRADE, UpgradeBuildingEvent{mine});
    const auto toHurryTheTower =
        asks(UpgradeBuildingEvent::PROMPT_FINISH_UPGRADE, UpgradeBuildingEvent{tower});
    // The hero's job is the first of the two. Removing the last one therefore ends the troop's
    // lesson and must leave this question open.
    const auto toTeachTheHero =
        asks(UpgradeStatEvent::PROMPT_FINISH_UPGRADE, UpgradeStatEvent{home.statUpgradeJobs[0].statIdentity});
    home.statUpgradeJobs.pop_back();
    EXPECT_TRUE(toTeachTheHero->matters()) << "troops have learnt something";
    home.statUpgradeJobs.clear();
    EXPECT_FALSE(toTeachTheHero->matters());
    home.buildingUpgradeJobs.clear();
    EXPECT_FALSE(toHurryTheMine->matters());
    EXPECT_TRUE(toHurryTheTower->matters()) << "its crew goes on";
    home.towerChangeJobs.clear();
    EXPECT_FALSE(toHurryTheTower->matters());

    // Gold is the only thing missing now, as no job is left to occupy the builder.
    town.user().resourceAmounts[0] = 0;
    const auto toBuyGold =
        asks(ConstructBuildingEvent::CONSTRUCT, ConstructBuildingEvent{BuildingTypeInfo::STOCKPILE, {}});
    home.buildingUpgradeJobs = {{mine, 2, minute}};
    EXPECT_TRUE(toBuyGold->matters()) << "the builder is busy now, but gold is still missing";
    // This question is about gold and the builder together. It stays when the builder is free
    // again, because the gold is still missing, and ends only when there is enough.
    const auto toBuyBoth =
        asks(ConstructBuildingEvent::CONSTRUCT, ConstructBuildingEvent{BuildingTypeInfo::STOCKPILE, {}});
    home.buildingUpgradeJobs.clear();
    EXPECT_TRUE(toBuyBoth->matters());
    town.user().resourceAmounts[0] = 1e6;
    EXPECT_FALSE(toBuyGold->matters() || toBuyBoth->matters());
}

TEST_F(Works, bringWhatTheNewLevelHolds) {
    using enum wire::UpgradeEventType;
    // Goes through one upgrade as the server tells it: the start names the level that the building
    // still has, the completion names the new one. In between there must be a job, and afterwards
    // an idle worker.
    const auto complete = [&](int typeId, int level) {
        const int id = first(typeId).instanceId;
        tellOfWorks(UPGRADE_STARTED, id, typeId, level - 1);
        EXPECT_NE(get<HomeBuildingManager>().getBuildingUpgradeJobByInstanceId(id), nullptr);
        tellOfWorks(COMPLETED, id, typeId, level);
        EXPECT_TRUE(get<HomeBuildingManager>().hasIdleWorker());
        EXPECT_EQ(first(typeId).level, level);
    };
    // The selected mine is not among the buildings completed below, so a selection that changes
    // would come from the notices.
    town.core.selectBuilding(first(BuildingTypeInfo::RESOURCE_PRODUCER).instanceId);
    const GameSprite* selected = town.core.getSelectedBuilding();
    complete(BuildingTypeInfo::STOCKPILE, 2);
    EXPECT_EQ(town.core.getSelectedBuilding(), selected) << "nobody but the player selects";
    // This is a copy, as the capacity itself changes with the next notice.
    const double before = town.user().totalResourceCapacity;
    complete(BuildingTypeInfo::CITY_CENTER, 2);
    EXPECT_GT(town.user().totalResourceCapacity, before) << "the headquarters holds gold, too";
    EXPECT_EQ(town.user().hqLevel, 2);

    // The list is empty until the academy reaches level 2, which brings the first troop in at
    // level 1.
    EXPECT_THAT(town.state.home.troops, IsEmpty());
    complete(BuildingTypeInfo::TROOP_ACADEMY, 2);
    EXPECT_FALSE(town.state.home.troops.empty());
    EXPECT_EQ(town.state.home.troops.at(0)->level, 1);
}

TEST_F(Works, leaveNothingWhenTheyAreCancelled) {
    constexpr int id = 99;
    // Level 0 is a building that is only just being built. The notice therefore adds it to the
    // town and selects it, unlike an upgrade.
    tellOfWorks(wire::UpgradeEventType::UPGRADE_STARTED, id, BuildingTypeInfo::RESOURCE_PRODUCER, 0);
    ASSERT_TRUE(town.core.getBuilding(id));
    EXPECT_EQ(town.core.getSelectedBuilding(), town.core.getBuilding(id));
    // A reference, so that it follows the count: two mines from the town and this one make 3, and
    // after the cancellation 2 remain.
    const int& mines =
        town.state.basic.buildingTypes.at(BuildingTypeInfo::RESOURCE_PRODUCER).currentInstanceCount;
    EXPECT_EQ(mines, 3);

    // The answer has no instance id yet, and then nothing may be removed. Only the second one,
    // with the id, takes the building away.
    wire::CancelConstructionResponseMessage answer;
    tell(answer);
    EXPECT_TRUE(town.core.getBuilding(id)) << "nobody knows what was cancelled";
    answer.instanceId = id;
    tell(answer);
    EXPECT_FALSE(town.core.getBuilding(id));
    EXPECT_FALSE(town.state.basic.getBuildingInfoByInstanceId(id));
    EXPECT_EQ(mines, 2);

    BuildingInfo& headquarters = first(BuildingTypeInfo::CITY_CENTER);
    // At level 0 the headquarters looks like a building under construction, which a cancellation
    // would normally remove.
    headquarters.level = 0;
    answer.instanceId = headquarters.instanceId;
    tell(answer);
    EXPECT_TRUE(town.core.getBuilding(headquarters.instanceId)) << "there is no city without them";
}

TEST_F(Works, giveATowerAnotherClass) {
    const BuildingInfo& tower = first(BuildingTypeInfo::TOWER);
    // One counter stands for the start of a job, the other for news about the builder's jobs. A
    // tower's change may only touch the first.
    const int& windowsClose = town.count(ModelUpdateEvent::JOB_STARTED);
    const int& questionsClose = town.count(ModelUpdateEvent::BUILDING_UPGRADE_JOBS_UPDATED);

    wire::TowerClassChangeStartedEventNotification begun;
    begun.instanceId = tower.instanceId;
    begun.towerClassId = 77;
    begun.remainingDuration = 20'000;
    tell(begun);
    // The job is looked up afresh on each call, since it comes and goes with the notices.
    const auto job = [&] {
        return get<HomeBuildingManager>().getTowerChangeJobByInstanceId(tower.instanceId);
    };
    EXPECT_FALSE(job()) << "nobody knows class 77";
    begun.towerClassId = 3;
    tell(begun);
    // Two notices have been sent, but the one with the unknown class does not count as a start.
    EXPECT_EQ(windowsClose, 1);
    // A notice without a duration must not reset the running job to zero; the 20,000 ms from
    // before stay.
    begun.remainingDuration = {};
    tell(begun);
    EXPECT_EQ(job()->time.durationRemaining, 20'000) << "nothing new was said of it";
    EXPECT_FALSE(town.core.hasSelectedBuilding()) << "only the player selects";
    town.core.selectBuilding(tower.instanceId);
    // The builder is free although the tower's job is running.
    EXPECT_TRUE(get<HomeBuildingManager>().hasIdleWorker()) << "towers have crews of their own";

    wire::TowerClassChangedEventNotification done;
    done.instanceId = tower.instanceId;
    // The unknown class leaves the tower as it is, and the completion with class 3 then changes it
    // and removes the job.
    done.towerClassId = 77;
    tell(done);
    EXPECT_EQ(tower.towerType->id, TowerTypeInfo::LONG_BOW) << "nobody knows class 77";
    done.towerClassId = 3;
    tell(done);
    EXPECT_EQ(tower.towerType->id, 3);
    EXPECT_FALSE(job());
    EXPECT_EQ(town.core.getSelectedBuilding(), town.core.getBuilding(tower.instanceId)) << "as before";
    EXPECT_EQ(questionsClose, 0) << "they are about the builder";
}

TEST_F(Works, raiseWholeTroopsAndSpells) {
    bindUnitUpgrades(get<CommandMap>(), messages);
    HomeCityInfo& home = get<CityInfo>().home;
    // Each list is replaced by a single unit, so the results further down can only come from that
    // one.
    home.troops = {std::make_shared<TroopInfo>(TroopInfo{1, UnitType::RANGER, {}})};
    home.spells = {std::make_shared<SpellInfo>(SpellInfo{1, SpellTypeInfo::HEAL, {}})};
    const UnitManager& units = get<UnitManager>();
    const int& changes = town.count(ModelUpdateEvent::UNIT_UPGRADE_JOBS_UPDATED);
    // Takes one unit through its whole upgrade: question, payment, start, completion. The notice
    // is passed by value and changed from step to step, while level is a reference into the town
    // and shows what the handlers have written.
    const auto study = [&](auto notice, int id, int schoolTypeId, const int& level, const char* wish) {
        wishes->sent.clear();
        get<EventBus>().dispatch(UpgradeUnitEvent::START_UPGRADE, {id});
        EXPECT_THAT(wishes->sent, IsEmpty()) << "gold is missing, so the player is asked";
        get<EventBus>().dispatch(prompt->actions.back().event);
        EXPECT_THAT(wishes->sent, ElementsAre(StartsWith(wish)));

        notice.type = wire::UpgradeEventType::UPGRADE_STARTED;
        notice.level = 2;
        notice.remainingDuration = 20'000;
        tell(notice);
        tell(notice);
        EXPECT_EQ(home.unitUpgradeJobs.size(), 1u) << "the second notice is about the same job";
        // The job has to be found both by the school where it runs and by the unit that it is for.
        EXPECT_EQ(units.jobIn(schoolTypeId), units.jobOf(id));
        notice.type = wire::UpgradeEventType::COMPLETED;
        tell(notice);
        EXPECT_EQ(level, 2);
        EXPECT_EQ(units.jobIn(schoolTypeId), nullptr);
        const int before = changes;
        // A completion without a job may neither raise the level to 3 nor announce a change.
        notice.level = 3;
        tell(notice);
        EXPECT_EQ(level, 2) << "nothing had begun";
        EXPECT_EQ(changes, before);
    };
    // No gold forces the question, and plenty of gems lets its last action go through.
    town.user().resourceAmounts[0] = 0;
    town.user().gemAmount = 100'000;
    study(wire::TroopTrainingEventNotification{.troopId = UnitType::RANGER}, UnitType::RANGER,
          BuildingTypeInfo::TROOP_ACADEMY, home.troops[0]->level, "TrainTroopMessage");
    study(wire::SpellUpgradeEventNotification{.spellId = SpellTypeInfo::HEAL}, SpellTypeInfo::HEAL,
          BuildingTypeInfo::SPELL_FACTORY, home.spells[0]->level, "UpgradeSpellMessage");
}

// In the lessons the bar stays after a tap, and nothing is asked in between.
TEST_F(Works, areHurriedOnceHoweverOftenOneTaps) {
    bindBuildingCommands(get<CommandMap>());
    MediatorMap& mediators = get<MediatorMap>();
    mediators.map<BuildingOptionsViewMediator>();
    // These have to be connected before the bar is added, or its mediator would never learn that
    // it came.
    connections += stage().viewCame.add([&](View& view) { mediators.viewCame(view); });
    connections += stage().viewLeaves.add([&](View& view) { mediators.viewLeaves(view); });
    // While this is false the player is still in the mandatory lessons, where hurrying goes out
    // without a question.
    get<TutorialLimits>().mandatoryTutorialCompleted = false;
    town.user().gemAmount = 100;
    const int mine = first(BuildingTypeInfo::RESOURCE_PRODUCER).instanceId;
    tellOfWorks(wire::UpgradeEventType::UPGRADE_STARTED, mine, BuildingTypeInfo::RESOURCE_PRODUCER, 1);

    const auto bar = stage().add<BuildingOptionsView>(mine);
    // The button is looked up on every tap, as the bar may have changed its buttons since the last
    // one.
    const auto tap = [&] { bar->button(BuildingAction::finishNow)->press(); };
    tap();
    // The second tap comes before any answer and must not send the message again.
    tap();
    EXPECT_THAT(wishes->sent, ElementsAre(StartsWith("FinishConstructionMessage")));
    // A refusal ends the wait for an answer, so the next tap is sent once more.
    tell(wire::FinishConstructionResponseMessage{.resultCode = wire::ResultCodes::RESULT_FAIL_GENERIC});
    tap();
    EXPECT_EQ(wishes->sent.size(), 2u) << "after a refusal one may try again";
    // With the job completed there is nothing left to hurry, and the button goes.
    tellOfWorks(wire::UpgradeEventType::COMPLETED, mine, BuildingTypeInfo::RESOURCE_PRODUCER, 2);
    EXPECT_FALSE(bar->button(BuildingAction::finishNow));
    stage().removeChild(*bar);
}

TEST_F(Works, areCelebratedOneByOneHoweverManyEndAtOnce) {
    MediatorMap& mediators = get<MediatorMap>();
    mediators.map<RootScreenMediator>();
    mediators.map<NewFeatureUnlockedLayerMediator>();
    connections += stage().viewCame.add([&](View& view) { mediators.viewCame(view); });
    connections += stage().viewLeaves.add([&](View& view) { mediators.viewLeaves(view); });
    // The layer comes from this factory, which passes the delay on to it.
    get<Celebrations>().newFeature = [](double delay) {
        return std::make_shared<NewFeatureUnlockedLayer>(delay);
    };
    bindProgressNotices(messages);
    // The root of the fixture gives way to a RootScreen. It is added after the connections above,
    // so that its mediator sees it come.
    root->removeFromParent(true);
    root = stage().add<RootScreen>();

    // All three notices arrive before any time passes. The loop below expects the classes 2, 3 and
    // 4 by name, in the order of their arrival.
    for (const int towerClass : {2, 3, 4}) {
        wire::NewFeatureUnlockedEventNotification notice;
        notice.snapshot =
            wire::NewFeatureEventSnapshot{wire::NewFeatureType::TOWER_CLASS_UNLOCKED_FEATURE, towerClass, {}};
        tell(notice);
    }
    for (const char* name : {"Mortar Tower", "Lightning Tower", "Flame Tower"}) {
        juggler().advance(2);
        EXPECT_TRUE(pilot.sees(name)) << name;
        // The cast gives null if there is no celebration or one of another kind, and the assertion
        // stops the test before it is used.
        const auto layer =
            dynamic_cast<NewFeatureUnlockedLayer*>(root->celebration(RootScreen::Celebration::newFeature));
        ASSERT_TRUE(layer) << name;
        EXPECT_EQ(root->uiLayer()->alpha(), 0) << "nothing shines through";
        // Ending the layer makes room for the next one, which needs a little time to pass before
        // it takes its turn.
        layer->giveUp();
        juggler().advance(0.01);
    }
    // After the last layer no celebration may be left, and the interface has to be fully visible
    // again.
    juggler().advance(1);
    EXPECT_FALSE(root->celebration(RootScreen::Celebration::newFeature));
    EXPECT_EQ(root->uiLayer()->alpha(), 1);
}

TEST_F(Works, areNotGrantedByHalfAnAnswer) {
    const int& refusals = town.count(ResultCodeHandleEvent::HANDLE_RESULT_CODE);
    const int& celebrations = town.count(HeroUnlockedLayerEvent::SHOW);
    // An answer with nothing filled in counts as refused and is not celebrated.
    tell(wire::UnlockHeroResponseMessage{});
    EXPECT_EQ(refusals, 1);
    EXPECT_EQ(celebrations, 0);

    BuildingInfo& mine = first(BuildingTypeInfo::RESOURCE_PRODUCER);
    const Point before = mine.position;
    // The building is named but the new position is missing, so the mine has to stay where it is.
    wire::MoveBuildingResponseMessage moved;
    moved.instanceId = mine.instanceId;
    tell(moved);
    EXPECT_EQ(refusals, 2);
    EXPECT_EQ(mine.position, before);

    bindAchievements(messages);
    const int& progress = town.count(ModelUpdateEvent::ACHIEVEMENTS_UPDATED);
    wire::AchievementProgressUpdatedEventNotification notice;
    // The snapshot is usable by itself, but the failing result code decides, and no progress is
    // reported.
    notice.snapshot.edit().id = 1;
    notice.resultCode = wire::ResultCodes::RESULT_FAIL_GENERIC;
    tell(notice);
    EXPECT_EQ(refusals, 3);
    EXPECT_EQ(progress, 0);
}

TEST_F(Works, countForWhoLearnedWhateverTheNoticeLeavesOut) {
    HomeCityInfo& home = get<CityInfo>().home;
    // The ranger is put at the end of the list, where back() finds it again.
    home.troops.push_back(std::make_shared<TroopInfo>(TroopInfo{1, UnitType::RANGER, {}}));
    home.statUpgradeJobs.push_back({{1, UnitType::RANGER, StatOwnerType::TROOP}, JobTime(0, 1000)});
    // The notice does not say whether its owner is a hero or a troop. Stat and unit id have to be
    // enough to find the job, raise the stat to 2 and close the job.
    wire::StatUpgradeEventNotification notice;
    notice.statId = 1;
    notice.unitId = UnitType::RANGER;
    notice.level = 2;
    notice.upgradeEventType = wire::UpgradeEventType::COMPLETED;
    tell(notice);
    EXPECT_EQ(home.troops.back()->statLevels[1], 2);
    EXPECT_TRUE(home.statUpgradeJobs.empty());
}

TEST_F(Works, findTheSlotThatANoticeMeans) {
    HomeCityInfo& home = get<CityInfo>().home;
    home.activeHero = std::make_shared<HeroInfo>();
    // Two slots are needed here, as with one alone it would not show which of them the notice
    // meant.
    home.activeHero->slotsOfHero = {{0, wire::HeroSlotType::EMPTY, 0, {}},
                                    {1, wire::HeroSlotType::EMPTY, 0, {}}};
    wire::HeroSlotsOfActiveHeroChangedEventNotification notice;
    // The first field, the slot's number, is left unset, and that has to be read as slot 0.
    notice.changedSlots = {{{}, wire::HeroSlotType::TROOP, UnitType::RANGER, {}}};
    tell(notice);
    EXPECT_EQ(*home.activeHero->slotsOfHero[0].id, UnitType::RANGER) << "the first may go without saying";
}

TEST_F(Works, needABuildingThatCanBe) {
    const std::size_t before = get<CityInfo>().basic.buildings.size();
    const int least = std::numeric_limits<int>::min(), most = std::numeric_limits<int>::max();
    // Each pair breaks one rule: a level far too high, a negative level, and a place beyond either
    // end of the map. Every pair is sent as a start and as a completion, since both could bring a
    // new building.
    for (const auto& [level, x] : {std::pair(most, 0), {-1, 0}, {1, most}, {0, least}})
        for (const auto event :
             {wire::UpgradeEventType::UPGRADE_STARTED, wire::UpgradeEventType::COMPLETED}) {
            wire::ConstructionEventNotification notice;
            notice.instanceId = 999;
            notice.buildingId = BuildingTypeInfo::TOWER;
            notice.level = level;
            notice.position = wire::ParcelPosition{x, 0, {}};
            notice.eventType = event;
            tell(notice);
        }
    // Neither a building nor a job may remain from the eight notices.
    EXPECT_EQ(get<CityInfo>().basic.buildings.size(), before);
    EXPECT_TRUE(get<CityInfo>().home.buildingUpgradeJobs.empty());
}
