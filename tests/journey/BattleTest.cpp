/*
 * Plays whole attacks against a real server, from the war button through target, fight and result
 * to home, and checks what player and server are told on the way. Four prepared accounts are
 * written to a file before the server opens it, each suited to other cases. The steps of the
 * fixture build on each other: findTarget, then sendHero or conquer, perhaps retreat, then
 * readResult, and a last tap that leads home. Between them the tests change answers, break the
 * line, restart the program or move the clock. The last tests compare the fight with its replay
 * and send the server false claims.
 */
#include "base/DateTimeUtil.h"
#include "base/NumberUtil.h"
#include "base/i18n.h"
#include "battle/BattleManager.h"
#include "data/BattleRules.h"
#include "data/StoreUtil.h"
#include "data/TypeIds.h"
#include "game/attack/AttackEvents.h"
#include "game/attack/AttackManager.h"
#include "game/attack/BattleRequests.h"
#include "game/news/BattleReportManager.h"
#include "game/progress/NewFeatureUnlockedManager.h"
#include "journey/BadNetwork.h"
#include "journey/Hashes.h"
#include "moraki/FpsSync.h"
#include "net/ServerMessages.h"
#include "platform/NativeStage.h"
#include "server/Accounts.h"
#include "server/Caller.h"
#include "server/Content.h"
#include "server/Folder.h"
#include "server/Player.h"
#include "services/AtlasManager.h"
#include "state/AttackInfo.h"
#include "state/BattleEvents.h"
#include "state/StateEvents.h"
#include "ui/layers/TransitionLayers.h"
#include "wire/ForeignCity.h"
#include "wire/LoginMessages.h"
#include "wire/MessageTypes.h"
#include "wire/UserSnapshot.h"

namespace {

// Units are sent to field; anywhere is for taps that only close or hurry something.
constexpr Point field{300, 330}, anywhere{568, 600};

// Three who have played for a while, and are away.
struct Neighbours : Folder {
    // Writes the four players straight into the database, without any server. The path and the
    // logins are members with their own initialisation, so they are ready when this body begins.
    Neighbours() {
        const Content content(sourceFolder() + "/content");
        Accounts accounts(file);
        for (auto [login, name] :
             {std::pair{&anna, "Anna"}, {&bert, "Bert"}, {&carl, "Carl"}, {&dora, "Dora"}}) {
            *login = accounts.create();
            PlayerState my = Player::newcomer(content.rules(), login->id, DrivenClock().wallTime());
            if (login == &anna || login == &bert) my.registered = 0;  // whose city may be attacked
            my.attacks = login == &bert ? 99 : 0;  // the first attacks of all never go against players
            if (login == &dora) my.buildings[0].level = 9, my.attacks = 99;
            my.name = name;
            // One point short of the title, so that the first fame won in any attack brings it.
            // The tests of the celebration depend on this.
            my.fame = content.rules().titleVector()[1]->requiredFame - 1;
            // The tests with gems subtract these 4 from the price of an attack, so both have to
            // change together.
            if (login == &carl) my.gold = 4, my.rest = 90'000;
            const int troops = static_cast<int>(AbilityType::TROOP);
            my.slots[my.activeHero] = {
                {troops, UnitType::GRUNT}, {troops, UnitType::BLADE}, {troops, UnitType::RANGER}};
            // Troops and hero get the highest level of each stat they have, so that conquer can be
            // expected to win against a computer-run city.
            for (const SlotContent& slot : my.slots[my.activeHero])
                for (const auto& [id, stat] : *content.rules().getTroop(slot.id)->stats)
                    my.troopStats[slot.id][id] = stat->maxLevel;
            for (auto& [id, level] : my.heroStats[my.activeHero])
                level = content.rules().getHeroStat(id)->maxLevel;
            // The const_cast only adds const, so that the array is deduced as one of pointers to
            // const players.
            accounts.savePlayers(std::array{const_cast<const PlayerState*>(&my)});
        }
    }
    // The same path is given to the server, which has to find the finished accounts there.
    const std::filesystem::path file = path / "accounts.db";
    Accounts::Login anna, bert, carl, dora;  // strong; no newcomer; poor and tired; against great cities
};

// The whole road from the war button to home with the loot, over a line that may break.
class Attack : protected Neighbours, public BadNetwork {
protected:
    // Neighbours stands first among the bases, so the accounts are written before BadNetwork is
    // built with their file. The login is chosen in prepare, and the body waits until the city is
    // there.
    Attack() : BadNetwork({.accounts = file, .prepare = [this] { playAs(anna); }}) { reachCity(); }

    // Changes the player by starting the program again under another login. The check at the end
    // makes sure that a test does not go on as the player before.
    void comeAs(const Accounts::Login& login) {
        playAs(login);
        startAgain();
        reachCity();
        EXPECT_EQ(account(), std::to_string(login.id));
    }

    const AttackInfo& attack() { return get<AttackInfo>(); }
    UserInfo& user() { return get<UserInfo>(); }
    // During a restart there may be no context to ask, so that is looked at first and simply
    // counts as no.
    bool isIn(GameModeType mode) { return client.context() && get<GlobalInfo>().gameMode == mode; }

    void findTarget() {
        pilot->play(3);
        pilot->tap("war");
        reachTarget();
    }
    // Battle mode alone is not enough, since the curtain may still hide the city and take the
    // taps. It is looked up once and has to be on the stage already.
    void reachTarget() {
        const auto* curtain = velum::theVelum().stage().find(
            [](auto& part) { return dynamic_cast<BattleTransitionLayer*>(&part); });
        pilot->waitFor([&] { return isIn(GameModeType::BATTLE) && !curtain->isVisible(); });
        pilot->play(1.5);
    }
    // The first tap on the field brings the hero, whichever slot is chosen, and with that the
    // battle has begun.
    void sendHero() {
        pilot->tap(field);
        EXPECT_TRUE(attack().inBattle());
    }
    // Whoever can be paid goes where the hero went.
    void conquer(int stars = 3) {
        sendHero();
        // One tap per second, going round slot2, slot3, slot4 and back to slot2. The stars are
        // read only between the rounds, so more may have been earned than were asked for.
        for (int i = 0; !attack().isDecided() && attack().earnedStars < stars; ++i) {
            pilot->tap("slot" + std::to_string(2 + i % 3));
            pilot->tap(field);
            pilot->play(1);
            if (i == 8) pilot->save("fight");
        }
    }
    void retreat() {
        pilot->tap("endBattle");
        pilot->play(0.5);
        pilot->tap("Retreat");
    }
    // Ends with the result still open and fully shown. The caller can look at it, and needs one
    // more tap to go home.
    void readResult() {
        pilot->waitFor([&] { return pilot->sees(i18n("ui.common.battle.rewards")); });
        pilot->play(0.6);
        pilot->tap(anywhere);  // all is shown at once
        pilot->tap(anywhere);  // one that was still meant for the fight
        pilot->play(1.5);
    }
    void reachHome() {
        pilot->waitFor([&] { return isIn(GameModeType::NORMAL); });
        pilot->play(3);
        EXPECT_TRUE(pilot->sees("war"));
    }
};

}  // namespace

TEST_F(Attack, paysWhatItHasShown) {
    const double gold = user().gold();
    const auto fame = user().fame;
    const int stars = user().starAmount;
    findTarget();
    pilot->save("target");
    // Taken before the fight: what the search has cost is already gone from the gold, and the loot
    // is still whole.
    const double paid = gold - user().gold(), loot = attack().startingLootableResource;
    EXPECT_GT(paid, 0);
    EXPECT_EQ(attack().defenderLevel, user().level) << "a computer-run city is for equals";
    // Asking for a picture that is not loaded would start reading it. When nothing is being read
    // after these four, they were there already.
    for (const char* unit : {"Seeker", "Grunt", "Blade", "Ranger"})
        theAtlasManager().getAtlasReference(unit + std::string("-d0-f0"));
    EXPECT_FALSE(theAtlasManager().isReading()) << "nobody fights unseen";
    conquer();
    EXPECT_EQ(attack().earnedStars, 3);
    EXPECT_EQ(attack().lootableResource, 0);
    pilot->press(platform::Key::back);
    EXPECT_FALSE(pilot->sees("Do you want to quit the game?")) << "the result is about to come";

    readResult();
    pilot->save("victory");
    // The bonus is worked out here with the same rule, from full damage and the seconds left,
    // given in milliseconds: 48 seconds go in as 48'000.
    const int spared = BattleRules::timeBonus(1, 1000.0 * attack().battleResult->remainingDurationInSeconds,
                                              attack().battleDuration);
    for (const std::string& shown :
         {i18n("ui.common.battle.result.3"), std::string("100%"), std::to_string(static_cast<int>(loot)),
          i18n1("ui.battle.advice.rest", std::to_string(spared))})
        EXPECT_TRUE(pilot->sees(shown)) << shown;
    pilot->tap(anywhere);
    pilot->play(0.1);
    EXPECT_FALSE(pilot->sees("endBattle")) << "nobody needs it on the way home";
    pilot->waitFor([&] { return isIn(GameModeType::NORMAL); });
    // This counts exactly, so the store must have had room for the whole loot.
    EXPECT_EQ(user().gold(), gold - paid + loot);
    EXPECT_EQ(user().fame, fame + attack().availableFameGain);
    EXPECT_EQ(user().starAmount, stars + 3);
    pilot->find("A new title!");
    pilot->play(5);
    pilot->save("title");
    pilot->tap(anywhere);
    pilot->play(3);
    pilot->save("home");
    EXPECT_GT(user().remainingDurationToRest, 0);
}

TEST_F(Attack, winsATitleThatIsCelebratedOnceWhereverTheGameEnds) {
    // Looks ten times and goes on after closing one, so that a second celebration would be counted
    // as well. The two taps finish it and then close it.
    const auto celebrations = [&] {
        int seen = 0;
        for (int i = 0; i < 10; ++i) {
            pilot->play(1);
            if (!pilot->sees("A new title!")) continue;
            ++seen;
            pilot->tap(anywhere);  // shows all of it at once
            pilot->play(1.5);
            pilot->tap(anywhere);
            pilot->play(2);
        }
        return seen;
    };
    // Once the program ends while the result is open, and once the line breaks on the way home.
    // The second round needs Bert, since Anna has won her title in the first.
    for (const bool isOnTheWay : {false, true}) {
        if (isOnTheWay) comeAs(bert);
        findTarget();
        conquer(1);
        retreat();
        readResult();
        if (isOnTheWay) {
            // Set before the tap, because that tap is what makes the game ask for the status whose
            // answer gets lost.
            relay.breakAt(wire::MessageTypes::TYPE_STATUS_RESPONSE_MSG);
            pilot->tap(anywhere);
            readAndGoOn();
        } else {
            startAgain();
        }
        reachCity();
        EXPECT_EQ(celebrations(), 1);
        // A second start shows that the celebration was remembered as done, and not merely closed
        // on the screen.
        startAgain();
        reachCity();
        EXPECT_EQ(celebrations(), 0);
    }
}

TEST_F(Attack, saysWhyGoldStaysBehind) {
    findTarget();
    conquer();
    // Raises what was there at the start, so that the loot seems 1000 greater than what arrived in
    // the store.
    get<AttackInfo>().startingLootableResource += 1000;  // which no store could take
    readResult();
    pilot->save("too-much-gold");
    EXPECT_TRUE(pilot->sees(i18n("ui.battle.advice.full")));
}

TEST_F(Attack, saysHowNearTheNextStarWas) {
    findTarget();
    conquer(1);
    // With three stars there is no next threshold, and the index below would lie past the end.
    ASSERT_LT(attack().earnedStars, 3);
    retreat();
    get<AttackInfo>().energyLeft = 0;  // which would be worth a line of its own
    readResult();
    pilot->save("one-star");
    // The stars earned are also the index of the next threshold. Damage of 0.624 counts as 62
    // percent, and the text names what is missing from there.
    const double next = BattleRules::STAR_THRESHOLDS[static_cast<std::size_t>(attack().earnedStars)],
                 missing = next - std::round(100 * attack().battleResult->damagePercent);
    EXPECT_TRUE(pilot->sees(i18n1("ui.battle.advice.nextstar", std::to_string(static_cast<int>(missing)))));
}

TEST_F(Attack, keepsWhoIsChosenAfterASkill) {
    findTarget();
    std::vector<int> sent;
    // The connection has to live until the end of the test, or the listener would hear nothing.
    const Connection all = get<EventBus>().listen(
        DeploymentEvent::DEPLOYED,
        [&](const DeploymentEvent& event) { sent.push_back(*event.deployment.deployType); });
    pilot->tap("slot2");
    sendHero();
    pilot->play(3);
    // Otherwise a troop could stay away for lack of energy, and the list would say nothing about
    // what is chosen.
    BattleManager::of(*get<GameRootHolder>().gameRoot())->refillEnergy();
    for (const char* skill : {"slot0", "slot1"}) {  // one that helps at once, or one that is still locked
        if (pilot->sees(skill)) pilot->tap(skill);
        pilot->tap(field);
    }
    // The slot was chosen before the hero came, yet the hero goes first. The grenade leaves at the
    // tap on its slot, without one on the field, and both later taps on the field send the grunt
    // from slot2 again.
    EXPECT_EQ(sent, (std::vector<int>{UnitType::SEEKER, HeroAbilityTypeInfo::VARN_GRENADE, UnitType::GRUNT,
                                      UnitType::GRUNT}));
}

TEST_F(Attack, goesOnByItselfWhenGemsHaveWokenTheHero) {
    comeAs(carl);
    pilot->play(3);
    const int gems = user().gemAmount;
    // The rest and the missing gold are paid together. Carl has 4, so gems are needed only for the
    // remainder of the cost.
    const int price = StoreUtil::restRestoreCost(user().remainingDurationToRest) +
                      StoreUtil::resourceToHardCurrency(get<AttackManager>().getNextAttackCost() - 4);
    pilot->tap("war");
    pilot->play(1);
    pilot->save("tired");
    // The button is found by its price, so a wrong sum already fails here. After it nobody taps
    // war again: the search has to go on by itself.
    pilot->tap(std::to_string(price));
    reachTarget();
    EXPECT_EQ(user().gemAmount, gems - price) << "for one search";
    EXPECT_EQ(user().gold(), 0);
}

TEST_F(Attack, takesNoGemsForARestThatLeadsNowhere) {
    comeAs(carl);
    pilot->play(3);
    const std::string question = i18n("ui.window.prompt.fillsuppliesandore");
    const int rest = StoreUtil::restRestoreCost(user().remainingDurationToRest);
    const int attackCost = get<AttackManager>().getNextAttackCost();
    const int price = rest + StoreUtil::resourceToHardCurrency(attackCost - 4);
    // Enough for the rest alone but not for the gold too, so a purchase in two steps would take
    // these gems and still lead to no battle.
    user().gemAmount = rest;
    pilot->tap("war");
    pilot->tap(std::to_string(price));
    pilot->play(0.5);
    EXPECT_TRUE(pilot->sees(i18n("ui.common.notenoughcrystals")));
    EXPECT_GT(user().remainingDurationToRest, 0);

    pilot->tap("war");
    pilot->play(1);
    EXPECT_TRUE(pilot->sees(question));
    // Half a second of rest is over within the next two. The window must stay for the gold, and
    // close by itself once that is there too.
    user().remainingDurationToRest = 500;
    pilot->play(2);
    EXPECT_TRUE(pilot->sees(question)) << "he is rested by now, but gold is still missing";
    user().resourceAmounts[0] = attackCost;
    pilot->play(2);
    EXPECT_FALSE(pilot->sees(question));
}

TEST_F(Attack, beginsAndEndsByItself) {
    findTarget();
    pilot->play(20);
    EXPECT_FALSE(attack().inBattle());
    pilot->tap("nextTarget");
    // This tap comes while the next target is still being fetched, and must not begin a battle
    // there.
    pilot->tap(field);
    reachTarget();
    // Twenty seconds at each of two targets make forty in all, so the time to look has to start
    // anew with the second.
    pilot->play(20);
    EXPECT_FALSE(attack().inBattle()) << "there is time again to look at this one";
    // Without gold the next target becomes a question of gems. It is left open until the battle
    // has begun behind it, and the purchase that follows must not lead away from the fight.
    user().resourceAmounts[0] = 0;
    pilot->tap("nextTarget");
    pilot->play(10);
    EXPECT_TRUE(attack().inBattle());
    pilot->tap(std::to_string(StoreUtil::resourceToHardCurrency(get<AttackManager>().getNextAttackCost())));
    pilot->play(1);
    EXPECT_FALSE(pilot->sees(i18n("ui.transition.battle.hint.header"))) << "it is too late for another one";
    // Shortened to 15 seconds: after 8 of them the fight is still open, and 9 more are enough to
    // end it.
    get<AttackInfo>().battleDuration = 15'000;
    pilot->play(8);
    pilot->save("last-seconds");
    EXPECT_FALSE(attack().isDecided());
    pilot->play(9);
    EXPECT_TRUE(attack().battleEnded());
    readResult();
    pilot->save("defeat");
    pilot->tap(anywhere);
    reachHome();
}

// The screen, the judge and the result must agree, whoever is attacked.
TEST_F(Attack, lastsAsLongForEverybody) {
    // The number is the lowest level of the city centre that the target may have, which makes sure
    // that Dora really meets a great city.
    for (const auto& [login, headquarters] : {std::pair{anna, 1}, {dora, 7}}) {
        comeAs(login);
        findTarget();
        EXPECT_GE(get<CityInfo>().basic.getBuildingLevelByTypeId(BuildingTypeInfo::CITY_CENTER),
                  headquarters);
        sendHero();
        pilot->play(8);  // a great city has soon beaten her
        retreat();
        readResult();
        // The seconds left are compared with the report the server has kept. The time fought is
        // the rest of the duration: with 180'000 ms and 172 seconds left it would be 8000 ms.
        const int left = attack().battleResult->remainingDurationInSeconds;
        EXPECT_EQ(*get<BattleReportManager>().battleReports().front().remainingDurationInSeconds, left)
            << "the judge sees another time";
        const std::string time = DateTimeUtil::getUserFriendlyTime(attack().battleDuration - 1000.0 * left);
        EXPECT_TRUE(pilot->sees(time)) << "the result shows another time than " << time;
    }
}

// Whatever the server refuses, the player reads why, and can go on.
TEST_F(Attack, isRefusedWithASentence) {
    using enum wire::ResultCodes;
    using enum wire::MessageTypes;
    // The order counts: a step is the index into answers, and everything from start on needs the
    // hero on the field.
    enum Step { search, nextSearch, start, end };
    constexpr wire::MessageTypes answers[] = {TYPE_NEXT_TARGET_RESPONSE_MSG, TYPE_NEXT_TARGET_RESPONSE_MSG,
                                              TYPE_START_BATTLE_RESPONSE_MSG, TYPE_END_BATTLE_RESPONSE_MSG};
    const struct {
        const char* what;
        Step step;
        wire::ResultCodes code;
        std::string sentence;
    } cases[] = {
        {"nobody to attack", search, NO_OPPONENT_FOUND, "ui.error.911"},
        {"a target without a city", search, RESULT_SUCCESS, "ui.error.default"},
        {"nobody else to attack", nextSearch, NO_OPPONENT_FOUND, "ui.error.911"},
        {"the owner has come home", start, USER_IS_ONLINE, "ui.error.901"},
        {"another version of the game", start, CLIENT_UPDATE_REQUIRED, "ui.error.1006"},
        {"a result that does not add up", end, DAMAGE_PERCENT_OUT_OF_BOUNDS, "ui.error.910"},
        {"no report", end, RESULT_SUCCESS, "ui.error.default"},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.what);
        // The genuine target has to be found before the answers are changed, or the search itself
        // would be refused.
        if (c.step != search) findTarget();
        // The type stays and only the content is replaced. A success therefore arrives with
        // nothing but its code, which is how the city or the report comes to be missing.
        relay.change = [&](wire::GenericMessage& envelope) {
            // All answers have their code in the same place.
            if (*envelope.type == answers[c.step])
                envelope.data = wire::encode(wire::StartBattleResponseMessage{.resultCode = c.code});
        };
        if (c.step == search) pilot->tap("war");
        if (c.step == nextSearch) pilot->tap("nextTarget");
        if (c.step >= start) sendHero();
        if (c.step == end) retreat();
        pilot->find(i18n(c.sentence));
        pilot->play(0.5);
        pilot->save(c.sentence);
        pilot->play(3);
        // A refused search leaves the player at the old target, so the way home is a step of its
        // own here.
        if (c.step == nextSearch) pilot->tap("endBattle");
        reachHome();
        // The change refers to the case of this round, and the next one has to begin with true
        // answers.
        relay.change = nullptr;
        if (c.step == end) pilot->clock.advance(5 * 60'000);  // the hero rests
    }
}

TEST_F(Attack, needsToKnowHowLongItMayLast) {
    // Takes a single field out of an otherwise genuine answer, so the refusal can only come from
    // that field.
    relay.change = [](wire::GenericMessage& envelope) {
        if (*envelope.type != wire::MessageTypes::TYPE_NEXT_TARGET_RESPONSE_MSG) return;
        wire::NextTargetResponseMessage answer;
        wire::decode(*envelope.data, answer);
        answer.heroRestPercentage.reset();
        envelope.data = wire::encode(answer);
    };
    pilot->tap("war");
    pilot->find(i18n("ui.error.default"));
    pilot->play(3);
    reachHome();
}

TEST_F(Attack, endsAtHomeAlsoWhenNoResultComes) {
    findTarget();
    relay.change = [&](wire::GenericMessage& envelope) {
        if (*envelope.type != wire::MessageTypes::TYPE_END_BATTLE_RESPONSE_MSG) return;
        // Something still arrives, so the line looks alive, but the result that the game waits for
        // never comes.
        envelope.type = wire::MessageTypes::TYPE_START_BATTLE_RESPONSE_MSG;  // which says nothing new
        envelope.data =
            wire::encode(wire::StartBattleResponseMessage{.resultCode = wire::ResultCodes::RESULT_SUCCESS});
    };
    sendHero();
    pilot->play(2);
    retreat();
    pilot->play(5);
    pilot->save("waiting");
    EXPECT_TRUE(pilot->sees(i18n("ui.battle.waiting")));
    // A minute is more than the game should wait before it gives up and goes home.
    pilot->play(60);
    reachHome();
}

TEST_F(Attack, isLeftByAQuestionThatSaysWhatItCosts) {
    // Listeners get the bool by reference and may set it to false, which keeps the window open.
    // What comes back is their decision.
    const auto closeWindow = [&] {
        bool mayClose = true;
        platform::theApplication().closing.dispatch(mayClose);
        pilot->play(0.5);
        return mayClose;
    };
    EXPECT_TRUE(closeWindow()) << "at home nothing is lost by it";
    findTarget();
    sendHero();
    const std::string question = i18n("ui.window.leavebattle.desc");
    for (const char* way : {"Escape", "the window's cross"}) {
        // Compared as a string, since two pointers would say nothing about the letters.
        if (way == std::string("Escape"))
            pilot->press(platform::Key::back);
        else
            EXPECT_FALSE(closeWindow());
        pilot->play(0.5);
        EXPECT_TRUE(pilot->sees(question)) << way;
        pilot->tap(i18n("ui.window.leavebattle.stay"));
        pilot->play(0.5);
    }
    // The question was answered twice with staying, and still the next attempt to close goes
    // through: it is asked only until it has been read.
    EXPECT_TRUE(closeWindow()) << "who has read it means it";
    pilot->play(20);
    relay.breakAll();
    pilot->waitFor([&] { return isTold(); });
    EXPECT_TRUE(closeWindow()) << "nobody could read a question behind the alert";
}

// Quick taps at one place are how one fights.
TEST_F(Attack, isOverAlsoForWhoeverGoesOnTapping) {
    findTarget();
    conquer();
    // Two features wait besides the title, so that several celebrations follow each other while
    // the taps go on.
    for (const int tower : {2, 3})
        get<NewFeatureUnlockedManager>().addNewUnlockedFeature(
            {wire::NewFeatureType::TOWER_CLASS_UNLOCKED_FEATURE, tower, {}});
    std::int64_t shown = 0;
    int deployed = 0;
    const auto now = [&] { return pilot->clock.now(); };
    connections += get<EventBus>().listen(VictoryScreenEvent::SHOW, [&] { shown = now(); });
    // Taps come ten times a second, so without a pause the result would be gone as soon as it
    // appears. It has to stay for at least 2000 ms.
    connections += get<EventBus>().listen(
        VictoryScreenEvent::HIDE, [&] { EXPECT_GE(now(), shown + 2000) << "there is time for a look"; });
    connections += get<EventBus>().listen(DeploymentEvent::DEPLOYED, [&] { ++deployed; });
    // Being home is not enough: title, features and the celebration on the screen must all be
    // done, as each could still take a tap.
    const auto isOver = [&] {
        return isIn(GameModeType::NORMAL) && !user().hasTitleUnlockAnimation &&
               !get<NewFeatureUnlockedManager>().hasUnlockedFeature() && !root().isCelebrating();
    };
    // Forty seconds at most, so that a celebration which never ends fails the test instead of
    // hanging it.
    for (const std::int64_t end = now() + 40'000; now() < end && !isOver();) {
        pilot->tap(field);
        pilot->play(0.1);
    }
    EXPECT_TRUE(isOver());
    // The listener came after conquer, so this counts only what the later taps have sent.
    EXPECT_EQ(deployed, 0) << "it was decided before";
    EXPECT_FALSE(root().windowLayer().hasWindows() || get<CoreManager>().hasSelectedBuilding())
        << "what came after it was not meant";
}

// The game then asks for the city anew, and the search may take a second or two.
TEST_F(Attack, isPaidOnceThoughTheWatchIsSetMeanwhile) {
    pilot->play(5);  // the news are there
    bool asksForCity = false;
    int loaded = 0;
    connections += get<ServerMessages>().sent.add([&](const wire::MessageClass& question) {
        // Each kind of message has one messageClass object, so its address is enough to recognise
        // it.
        asksForCity = asksForCity || &question == &wire::UserStatusMessage::messageClass;
    });
    connections += get<EventBus>().listen(ModelUpdateEvent::STATUS_UPDATED, [&] { ++loaded; });
    // Both orders are tried: first the search begins and then the watch is set, then the city is
    // asked for before the search begins.
    for (const bool hasAsked : {false, true}) {
        // The server stays silent until both have happened, so that no answer can arrive between
        // them.
        serverListens = false;
        if (!hasAsked) pilot->tap("war");
        get<GlobalInfo>().watchAheadAtStatus += 60'000;
        pilot->play(1.1);
        // With a search under way the city is not asked for. The exchange also clears the flag for
        // the next round.
        EXPECT_EQ(std::exchange(asksForCity, false), hasAsked);
        if (hasAsked) pilot->tap("war");
        serverListens = true;
        reachTarget();
        EXPECT_EQ(std::exchange(loaded, 0), 0) << "which would have led home";
        pilot->tap("endBattle");
        reachHome();
        // Coming home loads the city and asks for it, which must not count in the second round.
        loaded = 0;
        asksForCity = false;
    }
}

TEST_F(Attack, celebratesItsNewLevelAtHome) {
    findTarget();
    sendHero();
    retreat();
    readResult();
    const int level = user().level + 1;
    // Set only now, so that the new level first arrives with the status the game fetches on its
    // way home. The level is captured by value.
    instead<wire::UserStatusResponseMessage>(
        [=](auto& answer) { answer.snapshot.edit().scores.edit().level = level; });
    pilot->tap(anywhere);
    pilot->find(i18n1("ui.mainframe.city.levelup", std::to_string(level)), 15);
    EXPECT_TRUE(isIn(GameModeType::NORMAL));
}

// The line breaks at one of the battle's messages, and the player comes back to a city where all is well.
TEST_F(Attack, survivesABrokenLine) {
    using enum wire::MessageTypes;
    const auto stars = user().starAmount;
    // In the order in which a battle sends them, so the break comes a little later each time.
    for (const wire::MessageTypes type :
         {TYPE_NEXT_TARGET_MSG, TYPE_NEXT_TARGET_RESPONSE_MSG, TYPE_START_BATTLE_MSG,
          TYPE_START_BATTLE_RESPONSE_MSG, TYPE_ADD_BATTLE_FRAGMENT_MSG, TYPE_END_BATTLE_MSG,
          TYPE_END_BATTLE_RESPONSE_MSG}) {
        SCOPED_TRACE(static_cast<int>(type));
        pilot->play(3);
        relay.breakAt(type);
        pilot->tap("war");
        // A break during the search is told before any battle begins. Waiting for battle mode
        // alone would never end.
        pilot->waitFor([&] { return isTold() || isIn(GameModeType::BATTLE); });
        if (!isTold()) {
            pilot->play(3);
            pilot->tap(field);
            pilot->play(2);
        }
        // The last messages are sent only when the battle ends, so without an alert so far the
        // player has to retreat to reach the break.
        if (!isTold()) retreat();
        readAndGoOn();
        reachCity();
        // Makes sure that the message really came by and was lost; otherwise the round would have
        // tested nothing.
        EXPECT_FALSE(relay.isStillToLose());
        // Only at the two last messages does the hero come back tired. A battle that was merely
        // begun costs no rest here.
        const bool wasFought = type == TYPE_END_BATTLE_MSG || type == TYPE_END_BATTLE_RESPONSE_MSG;
        EXPECT_EQ(user().remainingDurationToRest > 0, wasFought) << "what the server has heard of counts";
        if (wasFought) pilot->clock.advance(5 * 60'000);  // the hero rests
    }
    EXPECT_EQ(user().starAmount, stars);
}

TEST_F(Attack, countsAsFarAsItWasFoughtWhenTheProgramEnds) {
    findTarget();
    // Read after the search, which is already paid, so ending the program may not take anything
    // more.
    const double gold = user().gold();
    sendHero();
    pilot->play(5);
    startAgain();
    reachCity();
    EXPECT_GT(user().remainingDurationToRest, 0);
    EXPECT_GE(user().gold(), gold);
}

TEST_F(Attack, isFoundByItsVictim) {
    comeAs(bert);
    findTarget();
    // Bert has enough attacks behind him to meet players, but computer-run cities turn up as well
    // and are passed over.
    while (attack().isNPC) {
        pilot->tap("nextTarget");
        reachTarget();
    }
    EXPECT_EQ(attack().defenderName, "Anna");
    pilot->save("neighbour");
    // The reference goes on filling while the fight runs, frame by frame, so it has to be taken
    // before the first unit is sent.
    const Hashes& seen = watch(*get<GameRootHolder>().gameRoot());
    conquer();
    readResult();
    // A copy, because the scene with its record does not outlast the change of player below.
    const Hashes fought = seen;
    const double loot = attack().startingLootableResource - attack().lootableResource;
    EXPECT_GT(loot, 0);

    comeAs(anna);
    // Anna has not attacked in this test, so she still had the 2000 of a newcomer. The loot may
    // have a fraction, and she loses only the whole part.
    EXPECT_EQ(user().gold(), 2000 - std::floor(loot));
    EXPECT_GT(user().remainingBattleProtectionDuration, 0);
    pilot->play(4);
    pilot->save("protected");
    pilot->tap("inbox");
    pilot->play(1);
    pilot->tap(i18n("ui.window.inbox.tab.battlereports.title"));
    pilot->play(1);
    pilot->save("attacked");
    EXPECT_TRUE(pilot->sees("Bert"));

    pilot->tap("replay");
    pilot->waitFor([&] { return isIn(GameModeType::REPLAY); });
    CanvasGameRoot& scene = *get<GameRootHolder>().gameRoot();
    const Hashes& again = watch(scene);
    // The cast to a reference throws if the scene does not run as a replay, so the test cannot
    // pass on another kind of scene.
    dynamic_cast<ReplayFpsSync&>(scene.sync()).speedUp = 10;
    pilot->waitFor([&] { return attack().battleEnded(); }, 200);
    // Keeps an empty or broken-off replay from passing the loop below: of 1000 frames fought, more
    // than 900 must be seen again.
    EXPECT_GT(again.size(), fought.size() * 0.9);
    // The frame is looked up with at, so a frame that the fight never had also fails the test.
    for (const auto& [frame, hash] : again) ASSERT_EQ(fought.at(frame), hash) << "after frame " << frame;
}

// Whatever a client claims: the server fights the battle again.
TEST_F(Attack, isWorthWhatItsRecordShows) {
    const wire::BattleConfigVersion version = get<BattleRequests>().ownVersion();

    wire::BattleFragment nothing, invented;
    // A record of no time at all: its only pack is empty, and no unit is sent.
    nothing.deltaTimes.push_back(wire::encode(wire::BattleDeltaTimePack{.index = 0, .pack = Bytes{}}));
    // This one has a pack of 1000 bytes, each of the value 100, and two deployments in frame 1.
    // HAMMER is in none of the slots given to Bert.
    invented.deltaTimes.push_back(
        wire::encode(wire::BattleDeltaTimePack{.index = 0, .pack = Bytes(1000, 100)}));
    for (const int unit : {UnitType::SEEKER, UnitType::HAMMER})
        invented.deploys.push_back(wire::encode(wire::DeploymentMessage{
            .deployType = unit, .x = 10.0F, .y = 0.0F, .frameNum = 1, .targetId = -1}));
    for (const auto& [login, record] : {std::pair{anna, nothing}, {bert, invented}}) {
        // Speaks to the server without the game, so none of the client's own checks stand between.
        // The server runs in the same thread and moves on only when it is polled.
        Citizen cheat({login.id, login.token, server->gamePort()}, [&] { server->poll(); });
        cheat.say(wire::NextTargetMessage{.topOffResources = false});
        cheat.say(wire::StartBattleMessage{.battleConfigVersion = version});
        cheat.say(wire::AddBattleFragmentMessage{.fragment = record});
        // Claims a complete victory, which neither of the records bears out.
        cheat.say(wire::EndBattleMessage{.damagePercent = 1.0F, .hqDemolished = true});
        const auto answer = cheat.hear<wire::EndBattleResponseMessage>();
        // The battle is accepted and not refused, but damage, loot and fame come from the record
        // and are zero.
        EXPECT_EQ(*answer.resultCode, wire::ResultCodes::RESULT_SUCCESS);
        EXPECT_EQ(*answer.battleReport->damagePercent, 0);
        EXPECT_EQ(*answer.battleReport->lootedResources.at(0).amount, 0);
        EXPECT_EQ(*answer.battleReport->battleScoreInfo->fameDifference, 0);
    }
}
