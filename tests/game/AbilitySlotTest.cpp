#include "data/DomainInfo.h"
#include "data/GameContent.h"
#include "data/TypeIds.h"
#include "game/army/HeroSetupView.h"
#include "ui/Interface.h"
#include "velum/Quad.h"

namespace {

class AbilitySlots : public testing::Test, protected Interface {
protected:
    AbilitySlots() { stage().setColor(0x54704A); }
    static AbilitySlot troop(int id, double cost = 15) {
        return {AbilitySlot::Kind::troop, id, cost, "Troop" + std::to_string(id) + "Portrait"};
    }
    static AbilitySlot spell(int id, double cost) {
        return {AbilitySlot::Kind::spell, id, cost, "Spell" + std::to_string(id) + "Portrait",
                cost > 0 ? AbilityUsageType::TARGETED : AbilityUsageType::PASSIVE};
    }
};

}  // namespace

TEST_F(AbilitySlots, showWhatTheyHoldAndWhatItCosts) {
    double x = 40;
    const auto show = [&]<class Face>(std::type_identity<Face>, const AbilitySlot& slot) {
        auto face = stage().addChildAt(std::make_shared<Face>(), 0);
        face->updateWithAbility(slot);
        face->setPosition(x, 60);
        x += 130;
        return face;
    };
    constexpr std::type_identity<BaseAbilitySlotView> inBattle;
    constexpr std::type_identity<HallOfHeroesAbilitySlotView> inAWindow;
    show(inBattle, troop(101));
    show(inBattle, spell(204, 100))->button().setSelected(true);
    show(inBattle, spell(203, -1));
    show(inBattle, troop(105))->setButtonEnabled(false);
    show(inBattle, spell(202, 30))->startCooldown(90, 120);
    show(inBattle, {});
    show(inAWindow, {});
    show(inAWindow, troop(106));
    pilot.play(0.2);
    pilot.save("slots");
    for (const char* text : {"15", "100", "Passive"}) EXPECT_TRUE(pilot.sees(text)) << text;
}

TEST_F(AbilitySlots, turnToWhatTheyAreGiven) {
    auto slot = stage().addChildAt(std::make_shared<HallOfHeroesAbilitySlotViewContainer>(), 0);
    slot->setPosition(300, 200);
    const auto shown = [&] { return slot->numChildren() == 1 && slot->activeSlotView()->turn() == 0; };
    slot->update(troop(101));
    EXPECT_TRUE(shown()) << "the first stands there at once";

    slot->update(troop(102));
    pilot.play(0.2);
    EXPECT_EQ(slot->numChildren(), 2) << "the old one is still seen";
    slot->update(troop(103));
    pilot.play(0.55);
    EXPECT_FALSE(shown());
    pilot.save("slot-turning");
    pilot.play(0.3);
    EXPECT_TRUE(shown()) << "it never stays half turned";
    EXPECT_EQ(slot->activeSlotView()->abilityData().id, 103);

    bool wasTapped = false;
    connections += slot->tapped.add([&] { wasTapped = true; });
    pilot.tap(Point{350, 250});
    EXPECT_TRUE(wasTapped);
}

TEST_F(AbilitySlots, turnToAnotherHeroHoweverManySkillsHeHas) {
    const auto setup = stage().addChildAt(std::make_shared<HeroSetupView>(HeroSetupView::Look{112, 19}), 0);
    setup->setPosition(40, 60);
    const auto turning = [&] {
        int slots = 0;
        for (int i = 0; i < setup->numChildren(); ++i)
            slots += dynamic_cast<velum::Container&>(setup->childAt(i)).numChildren() == 2;
        return slots;
    };
    const AbilitySlot skill{AbilitySlot::Kind::heroAbility, 301, 0, "Troop101Portrait"};
    const std::vector<AbilitySlot> younger{skill, skill, troop(101), troop(102), {}};
    const std::vector<AbilitySlot> older{skill, skill, skill, troop(103), {}, {}};
    setup->update(older, false);
    EXPECT_EQ(turning(), 0) << "the first stands there at once";
    setup->update(younger, false);
    EXPECT_EQ(turning(), 5);
    pilot.play(1);
    setup->update(older, false);
    EXPECT_EQ(turning(), 6);
}

TEST(BattleSetup, leavesAnEmptySlotEmpty) {
    DomainInfo domain;
    domain.init(gameContent());
    HeroInfo hero;
    hero.slotsOfHero = {{0, wire::HeroSlotType::EMPTY, UnitType::RANGER, {}},
                        {1, wire::HeroSlotType::TROOP, UnitType::RANGER, {}}};
    const auto setup = battleSetupOf(domain, hero);
    EXPECT_FALSE(setup.at(0).isFilled());
    EXPECT_TRUE(setup.at(1).isFilled());
}
