#include "base/i18n.h"
#include "data/GameContent.h"
#include "game/hud/BattleUILayerMediator.h"
#include "game/tutorial/TutorialEvents.h"
#include "state/BattleEvents.h"
#include "state/StateEvents.h"
#include "state/UserInfo.h"
#include "ui/Interface.h"

namespace {

constexpr Pilot::Options screens[] = {{852, 639}, {1136, 640}};

// The battle's display, driven by what a battle tells.
class BattleHud : public testing::TestWithParam<Pilot::Options>, protected Interface {
protected:
    BattleHud() : Interface(GetParam()), attack(context.get<AttackInfo>()) {
        stage().setColor(0x54704A);
        mediators().map<BattleUILayerMediator>();
        context.get<DomainInfo>().init(gameContent());
        UserInfo& user = context.get<UserInfo>();
        user.resourceAmounts[0] = 900;
        user.totalResourceCapacity = 1000;
        user.gemAmount = 500;

        using enum wire::HeroSlotType;
        const auto hero = std::make_shared<HeroInfo>();
        hero->heroId = 1;
        hero->level = 1;
        for (const auto& [type, id] : {std::pair{TROOP, 101}, std::pair{SPELL, 202}, std::pair{EMPTY, 0}}) {
            wire::HeroSlot slot;
            slot.index = static_cast<int>(hero->slotsOfHero.size());
            slot.slotType = type;
            slot.id = id;
            hero->slotsOfHero.push_back(slot);
        }
        context.get<CityInfo>().home.activeHero = hero;

        attack.defenderName = "Rusty Gulch";
        attack.defenderId = "42";
        attack.isNPC = true;
        attack.defenderLevel = 3;
        attack.startingLootableResource = attack.lootableResource = 500;
        attack.availableFameGain = 12;
        attack.preBattleStartTime = static_cast<double>(theClock().now());
        attack.battleDuration = 180'000;
        hud = std::make_shared<BattleUILayer>();
        root->changeHud(hud);
        pilot.play(0.2);
    }
    void begin() {
        attack.stage = AttackInfo::Stage::fighting;
        attack.battleStartTime = static_cast<double>(theClock().now());
        bus().dispatch(StartBattleEvent::STARTED);
        bus().dispatch(EnergyChangeEvent::ENERGY_UPDATED, {30});
        pilot.play(1);
    }
    void save(const std::string& name) { pilot.save(name + "-" + std::to_string(GetParam().width)); }
    BattleUIAbilitySlotView& slot(std::size_t index) { return *hud->abilityViews()[index]; }

    AttackInfo& attack;
    std::shared_ptr<BattleUILayer> hud;
};

}  // namespace

TEST_P(BattleHud, showsHowItStands) {
    pilot.play(3);
    EXPECT_TRUE(pilot.sees("ID: 100042")) << "a city that a computer runs";
    EXPECT_TRUE(pilot.sees("Rusty Gulch") && pilot.sees("Return home"));
    save("battle-before");
    begin();
    EXPECT_TRUE(pilot.sees("Retreat"));
    EXPECT_FALSE(pilot.sees("Return home") || pilot.sees("nextTarget"));

    const std::string hint = i18n("ui.common.warning.battle.deploytroop");
    bus().dispatch(UINotificationEvent::SHOW_INFO, {hint});
    pilot.play(0.5);
    save("battle-hint");
    EXPECT_LE(pilot.find(hint).bounds(nullptr).bottom(), pilot.find("30").bounds(nullptr).y)
        << "over the energy";

    bus().dispatch(CityHealthRatioChangedEvent::CHANGED, {0.2});
    attack.lootableResource = 190;
    bus().dispatch(ModelUpdateEvent::LOOTABLE_RESOURCE_UPDATED);
    bus().dispatch(HeroHealthChangeEvent::HEALTH_UPDATED, {400});
    pilot.play(3);
    save("battle-during");
    EXPECT_TRUE(pilot.sees("80%"));
    EXPECT_TRUE(pilot.sees("1 000")) << "gold beyond the stockpiles is lost";

    bus().dispatch(StopBattleTimerEvent::STOP);
    bus().dispatch(BattleRecordEvent::ENDED);
    pilot.play(0.2);
    EXPECT_FALSE(hud->isTouchable());
    save("battle-end");
}

TEST_P(BattleHud, offersWhatTheEnergyPaysFor) {
    const double price = slot(2).abilityData().cost;
    EXPECT_FALSE(slot(2).button().isEnabled()) << "the battle has not begun";
    pilot.tap("slot0");
    EXPECT_EQ(hud->abilityToggleGroup.selectedIndex(), velum::ToggleGroup::none)
        << "a grenade needs no place, and is thrown when it is tapped";
    pilot.tap("slot2");
    EXPECT_EQ(hud->abilityToggleGroup.selectedIndex(), 2) << "it can be chosen beforehand";
    begin();
    const auto with = [&](double energy) {
        bus().dispatch(EnergyChangeEvent::ENERGY_UPDATED, {energy});
        return slot(2).button().isEnabled();
    };
    EXPECT_TRUE(with(price));
    EXPECT_FALSE(with(price - 1));
    EXPECT_FALSE(slot(4).button().isEnabled()) << "there is nothing in it";

    pilot.tap("slot2");
    EXPECT_EQ(hud->abilityToggleGroup.selectedIndex(), 2) << "a second tap does not take it back";
    bus().dispatch(BattleUIButtonEvent::TOGGLE, {101, false});
    EXPECT_EQ(hud->abilityToggleGroup.selectedIndex(), velum::ToggleGroup::none);
    EXPECT_FALSE(with(100)) << "it is busy";
    bus().dispatch(BattleUIButtonEvent::TOGGLE, {101, true});
    EXPECT_TRUE(with(100));
}

TEST_P(BattleHud, saysWhereToTap) {
    const auto says = [&](const char* key) {
        return pilot.sees(i18n(std::string("ui.common.warning.battle.") + key));
    };
    const auto saysAfterATap = [&](const char* button, const char* key) {
        pilot.play(5);  // what was said before has gone
        pilot.tap(button);
        pilot.play(0.3);
        return says(key);
    };
    pilot.tap("slot2");
    begin();
    EXPECT_FALSE(says("deploytroop")) << "the choice was made before";
    EXPECT_TRUE(saysAfterATap("slot2", "deploytroop"));
    EXPECT_TRUE(saysAfterATap("slot3", "spell.202"));
    EXPECT_FALSE(saysAfterATap("slot2", "deploytroop")) << "troops are explained once";
    EXPECT_TRUE(saysAfterATap("slot3", "spell.202")) << "spells each time";
}

TEST_P(BattleHud, teachesOneSkillAtATime) {
    context.get<CityInfo>().home.activeHero->level = 10;
    bus().dispatch(ModelUpdateEvent::BATTLE_CONTEXT_UPDATED);
    EXPECT_TRUE(pilot.sees("slot0") && pilot.sees("slot1"));
    bus().dispatch(TutorialVisibleItemsEvent::VISIBLE_ITEMS, {BattleUILayer::heroBar});
    EXPECT_TRUE(pilot.sees("slot0"));
    EXPECT_FALSE(pilot.sees("slot1") || pilot.sees("slot2") || pilot.sees("endBattle"));
    bus().dispatch(TutorialVisibleItemsEvent::VISIBLE_ITEMS);
    EXPECT_TRUE(pilot.sees("slot1") && pilot.sees("slot2"));
}

INSTANTIATE_TEST_SUITE_P(Screens, BattleHud, testing::ValuesIn(screens),
                         [](const auto& test) { return "w" + std::to_string(test.param.width); });
