/*
 * Drives the developer's keys in a visited city: switch the tools on, start a battle by a tap,
 * then refill energy, heal the hero and summon units by number. The steps build on one another, as
 * the keys act on the battle that the first tap began.
 */
#include "../city/City.h"
#include "Battle.h"
#include "battle/ArmedBattleParts.h"
#include "battle/UnitCombatant.h"
#include "city/AdminTools.h"
#include "city/MorakiNotifier.h"
#include "state/BattleEvents.h"

TEST(Developer, refillsEnergyHealsAndSendsAnybody) {
    constexpr int toggle = 123, keypad = 96;
    const Setting setting = Setting().build(BuildingTypeInfo::CITY_CENTER, -2, -2);
    City city({}, std::make_shared<ArmedBattleParts>());
    city.state = setting.city;
    city.show(CanvasMode::VISIT);
    AdminTools& tools = city.root->install<AdminTools>(toggle);
    tools.keyPressed({toggle});
    city.tap({16, 0});
    const BattleManager& battle = *BattleManager::of(*city.root);
    ASSERT_TRUE(battle.bec);

    tools.keyPressed({'E'});
    EXPECT_EQ(battle.energy(), 100);
    Combatant& hero = *battle.bec->attackingHero->get<Combatant>();
    std::vector<BattleLogEvent> told;
    const Connection ear = city.context.get<EventBus>().listen(
        BattleLogEvent::DISPLAY_BATTLE_LOG, [&](const BattleLogEvent& change) { told.push_back(change); });
    // The same hit and healing happen twice, but the second time nobody watches, so two events are
    // told instead of four.
    for (const bool isWatched : {true, false}) {
        city.root->notifier->isWatched = isWatched;
        hero.applyHit(50);
        tools.keyPressed({'H'});
        EXPECT_EQ(hero.healthPoint, hero.maxHealthPoint);
    }
    ASSERT_EQ(told.size(), 2u) << "a hit and a healing, while somebody watched";
    // Armour is a factor on the damage, not a deduction: an armour of 0.8 would turn 50 into 40.
    const double lost = 50 * hero.armor;
    for (const BattleLogEvent& change : told) EXPECT_NEAR(change.amount, lost, 1e-9);
    EXPECT_EQ(told[0].amountChangeType, BattleLogEvent::HIT);
    EXPECT_EQ(told[0].healthPoint, hero.maxHealthPoint - lost);
    EXPECT_EQ(told[1].amountChangeType, BattleLogEvent::HEAL);
    EXPECT_EQ(told[1].healthPoint, hero.maxHealthPoint);

    // Typed key by key, the digits form the id 102; the tap then sends that unit to join the hero.
    for (const int digit : {1, 0, 2}) tools.keyPressed({keypad + digit});
    city.tap({15, 5});
    ASSERT_EQ(battle.bec->attackingUnits.size(), 2u);
    EXPECT_EQ(battle.bec->attackingUnits.back()->get<UnitCombatant>()->unitId, UnitType::GRUNT);
    for (int digit = 0; digit < 3; ++digit) tools.keyPressed({keypad});
    city.tap({15, 5});
    EXPECT_EQ(battle.bec->attackingUnits.size(), 2u) << "the player has chosen nobody";
}
