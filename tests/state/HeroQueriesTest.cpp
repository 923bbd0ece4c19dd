/*
 * Checks what can be asked about heroes when the city and the rules come from a Context. The
 * fixture lends its rules to the context, puts two heroes into the home city and makes the first
 * the active one. The queries then join the slots and levels in the city with prices and abilities
 * from the rules.
 */
#include "state/HeroQueries.h"

#include <gmock/gmock.h>

#include "SmallCity.h"

using testing::ElementsAre;
using testing::IsEmpty;
using testing::Pair;

// Hero 1 has level 3 and the abilities 301, open from level 1, and 306, from level 4.
class Heroes : public testing::Test, protected SmallCity {
protected:
    Heroes() {
        // The pointer has no owner behind it: the context borrows domain and must not delete it.
        // SmallCity is a base, so domain outlives the context.
        context.provide(std::shared_ptr<DomainInfo>(std::shared_ptr<void>(), &domain));
        hero->slotsOfHero = {slot(0, wire::HeroSlotType::TROOP, 102), slot(1, wire::HeroSlotType::EMPTY, 0),
                             slot(2, wire::HeroSlotType::SPELL, 201)};
        home.heroes = {hero, std::make_shared<HeroInfo>(HeroInfo{.heroId = 6})};
        home.activeHero = hero;
    }
    static wire::HeroSlot slot(int index, wire::HeroSlotType type, int id) { return {index, type, id, {}}; }

    // Has to stand before home and heroes, which are references to what it holds and are set in
    // the order of declaration.
    Context context;
    HomeCityInfo& home = context.get<CityInfo>().home;
    HeroQueries& heroes = context.get<HeroQueries>();
    std::shared_ptr<HeroInfo> hero =
        std::make_shared<HeroInfo>(HeroInfo{.heroId = 1, .unlocked = true, .hired = true, .level = 3});
};

TEST_F(Heroes, tellWhatTheyTakeIntoBattle) {
    EXPECT_THAT(heroes.getActiveHeroAbilityCosts(), ElementsAre(Pair(102, 30), Pair(201, -1)))
        << "the spell has no price in the rules";
    EXPECT_THAT(heroes.getActiveHeroAbilityDIOs(), ElementsAre(Pair(102, SlotItemDIO(domain.getTroop(102))),
                                                               Pair(201, SlotItemDIO(domain.getSpell(201)))));
    EXPECT_THAT(heroes.getActiveHeroAbilityIdVector(), ElementsAre(0, 102, 201, 301))
        << "with the empty slot, without the ability that is still closed";
    EXPECT_THAT(heroes.getHeroAbilityCosts(6), IsEmpty()) << "he has no slots";

    // Empties the city's pointer alone; the hero stays in the list, and still nothing may be told
    // of an active one.
    home.activeHero.reset();
    EXPECT_THAT(heroes.getActiveHeroAbilityCosts(), IsEmpty());
    EXPECT_THAT(heroes.getActiveHeroAbilityIdVector(), IsEmpty());
}

TEST_F(Heroes, knowTheirAbilities) {
    home.getHeroAbilityInfoByTypeId(301)->statLevels.set(1, 5);
    home.getHeroAbilityInfoByTypeId(301)->statLevels.set(99, 5);  // the ability has no such stat
    // The rules name stat 1 as the one that these abilities can raise, so 99 is left out. Ability
    // 306 is listed although it opens at level 4 and the hero has 3.
    const auto levels = heroes.getHeroAbilityStatLevelsByHeroId(1);
    ASSERT_EQ(levels.size(), 2u);
    EXPECT_THAT(levels.at(301).all(), ElementsAre(Pair(1, 5)));
    EXPECT_THAT(levels.at(306).all(), IsEmpty()) << "never trained";

    EXPECT_EQ(heroes.getHeroInfoByHeroAbilityId(306), hero);
    EXPECT_EQ(heroes.getHeroInfoByHeroAbilityId(999), nullptr);
    EXPECT_EQ(heroes.getOwnedHeroCount(), 1) << "the hired one";
}
