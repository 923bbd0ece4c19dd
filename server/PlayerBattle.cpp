/*
 * Prices the search for a target, shows the city and the army to a battle, and books the result
 * for attacker and defender. For an attack, leadArmyOut freezes setup, army and search price, and
 * endAttack books rest, loot, stars, fame and experience. For a defence, setStakeAside takes the
 * gold at risk out of the store, and endDefence puts it back before it deducts the real loss. Both
 * ends go through changeFame, which also hands out titles and their rewards.
 */
#include <algorithm>
#include <cmath>

#include "base/Error.h"
#include "data/BattleRules.h"
#include "data/BuildingTypeInfo.h"
#include "data/SpecificInfo.h"
#include "data/StoreUtil.h"
#include "server/Player.h"
#include "server/Spoils.h"
#include "state/LoadBattle.h"
#include "wire/BattleMessages.h"
#include "wire/ForeignCity.h"
#include "wire/ProgressMessages.h"
#include "wire/RankingMessages.h"
#include "wire/TutorialMessages.h"

// What a player brings into a battle, as the one or the other side, and what it does to them.

using wire::ResultCodes;
using BuildingValue = BuildingSpecificInfoType;

namespace {

// Once there are more, endAttack drops the oldest.
constexpr std::size_t keptTargets = 5;
constexpr double scratch = 0.1;  // what somebody has destroyed who soon left again: that is no raid yet
// Two, and one more for whoever was interrupted after a battle and has to begin its lesson anew.
constexpr int battlesOfTheLessons = 3;

}  // namespace

// --- Before

double Player::ofHeadquarters(BuildingValue value) const {
    // The value for the present level of the headquarters, or 0 if the rules know no such
    // building.
    const BuildingTypeDIO* type = rules_.getBuilding(BuildingTypeInfo::CITY_CENTER);
    return type ? type->buildingSpecificInfo[value][headquarters()] : 0;
}

// The client says when its lessons are over, but it need not.
bool Player::isLearning() const {
    // Either condition ends the lessons: with 0, 1 or 2 attacks they go on unless the client has
    // reported them complete, and from the third attack on they are over in any case.
    return !my_.tutorialCompleted && my_.attacks < battlesOfTheLessons;
}

double Player::restRatio() const {
    if (isLearning()) return 1;
    // The rules give the duration in seconds, while my_.rest is in milliseconds.
    return BattleRules::restRatio(my_.rest,
                                  ofHeadquarters(BuildingValue::HERO_REST_DURATIONS_PER_LEVEL) * 1000);
}

double Player::searchPrice() const {
    // While the army is out, the price stays the one the client shows, even if the headquarters
    // has grown since.
    if (afield_) return afield_->searchPrice;
    return ofHeadquarters(BuildingValue::NEXT_TARGET_COSTS_PER_LEVEL);
}

Player::Result Player::paySearch(bool topOff) {
    // Only whole gold counts. At a price of 500 with 320.7 in store, 180 are missing: gems pay for
    // those, 320 gold is taken and 0.7 remains.
    const double missing = std::max(0.0, searchPrice() - std::floor(my_.gold));
    if (missing > 0 && !topOff) return ResultCodes::INSUFFICIENT_RESOURCES;
    const int gems = StoreUtil::resourceToHardCurrency(missing);
    if (gems > my_.gems) return ResultCodes::INSUFFICIENT_GEMS;
    my_.gold -= searchPrice() - missing;
    my_.gems -= gems;
    tellGold();
    if (gems > 0) tellGems();
    answerHere();
    return ResultCodes::RESULT_SUCCESS;
}
void Player::refundSearch(double price) {
    // Does not pass through storeGold, so full stores cannot swallow the refund.
    my_.gold += price;
    tellGold();
}

// --- As others see them

double Player::lootableGold() const {
    const BuildingTypeDIO* vault = rules_.getBuilding(BuildingTypeInfo::VAULT);
    const int level = highestLevelOf(BuildingTypeInfo::VAULT);
    // Used as a fraction, whatever its name says: 0.25 keeps a quarter from the raiders. Without a
    // vault nothing is kept.
    const double kept =
        vault && level > 0
            ? vault->buildingSpecificInfo[BuildingValue::STORAGE_PROTECTION_PERCENTAGE_PER_LEVEL][level]
            : 0;
    // Who is away for long among many friends still finds something: each raid brings half as much.
    return std::floor(std::max(0.0, my_.gold) * Spoils::lootableShare * (1 - kept) / std::exp2(my_.raids));
}

wire::ForeignCitySnapshot Player::asTarget() const {
    wire::ForeignCitySnapshot city;
    city.constructions = constructions();
    city.availableLoot.edit().resources.push_back({0, static_cast<std::int64_t>(lootableGold()), {}});
    city.scores.edit().level = my_.level;
    city.scores.edit().fame = my_.fame;
    city.basics.edit().userId = my_.id;
    city.basics.edit().name = my_.name;
    city.heroId = my_.activeHero;
    city.heroStats = snapshotOf(my_.activeHero, my_.heroStats);
    if (const HeroTypeDIO* hero = rules_.getHero(my_.activeHero))
        for (const HeroAbilityTypeDIO* ability : hero->abilities)
            city.heroAbilityStats.push_back(snapshotOf(ability->id, my_.abilityStats));
    return city;
}

// --- What they attack with

void Player::leadArmyOut() {
    setAwayFromHome();
    // If they are out already, the first picture stays, because it is the one that the client
    // knows.
    if (!afield_) afield_ = {setupNow(), armyNow(), searchPrice()};
}

wire::BattleSetup Player::battleSetup() const {
    return afield_ ? afield_->setup : setupNow();
}
wire::BattleSetup Player::setupNow() const {
    wire::BattleSetup setup;
    setup.attackerHeroId = my_.activeHero;
    setup.attackerHeroSlots = slotsOfActiveHero();
    setup.attackerRestPercentage = static_cast<float>(restRatio());  // as the client hears it
    return setup;
}

wire::BattleRelatedMilitarySnapshot Player::army() const {
    // The strength is lent to a copy. The army kept in afield_ stays without it, so that asking
    // twice does not lend twice.
    wire::BattleRelatedMilitarySnapshot army = afield_ ? afield_->army : armyNow();
    lendStrength(army, lesson(), rules_);
    return army;
}

wire::BattleRelatedMilitarySnapshot Player::armyNow() const {
    wire::BattleRelatedMilitarySnapshot army;
    army.heroLevel = highestLevelOf(BuildingTypeInfo::HALL_OF_HEROES);
    army.activeHeroStats = snapshotOf(my_.activeHero, my_.heroStats);
    if (const HeroTypeDIO* hero = rules_.getHero(my_.activeHero))
        for (const HeroAbilityTypeDIO* ability : hero->abilities)
            army.activeHeroAbilityStats.push_back(snapshotOf(ability->id, my_.abilityStats));
    // Only what stands in a slot of the active hero comes along. Empty slots add nothing.
    for (const wire::HeroSlot& slot : slotsOfActiveHero().slots) {
        if (*slot.slotType == wire::HeroSlotType::TROOP)
            army.troopStats.push_back(snapshotOf(*slot.id, my_.troopStats));
        if (*slot.slotType == wire::HeroSlotType::SPELL)
            army.spellStats.push_back(snapshotOf(*slot.id, my_.spellStats));
    }
    return army;
}

// The game goes by its own records of the lessons, so they decide here, too.
Lesson Player::lesson() const {
    if (!isLearning()) return Lesson::none;
    // It stays the first battle until one of the records says that this lesson is completed.
    const bool hasFought = std::ranges::any_of(my_.tutorial, [](const Bytes& record) {
        try {
            const auto lesson = wire::decode<wire::Tutorial>(record);
            return *lesson.id == firstBattleLesson && *lesson.completed;
        } catch (const Error&) {
            return false;  // the game passes over it as well
        }
    });
    return hasFought ? Lesson::furtherBattle : Lesson::firstBattle;
}

// --- The stake

double Player::setStakeAside(double gold) {
    // Asked for 800 when 500 can be lost, it sets 500 aside. The stake is overwritten, so an
    // earlier one must have been taken back before.
    my_.stake = std::min(gold, lootableGold());
    my_.gold -= my_.stake;
    tellGold();
    return my_.stake;
}
void Player::takeStakeBack() {
    // Leaves a stake of 0 behind, so a second call adds nothing.
    my_.gold += std::exchange(my_.stake, 0);
    tellGold();
}

// --- After

double Player::endAttack(const BattleScore& score) {
    ++my_.attacks;
    // A victory takes one defeat off and anything else adds one, but the count stays between 0 and
    // a limit that can grow with the headquarters.
    my_.defeats =
        std::clamp(my_.defeats + (score.stars > 0 ? -1 : 1), 0,
                   std::max(PlayerState::severalDefeats, headquarters() - PlayerState::villageLevel));
    // Targets below 0 are remembered even after a defeat, the others only after a victory.
    if (score.stars > 0 || score.target < 0) my_.recentTargets.push_back(score.target);
    if (my_.recentTargets.size() > keptTargets) my_.recentTargets.erase(my_.recentTargets.begin());
    // Takes off the bonus and turns seconds into milliseconds in one step: 600 seconds with a
    // bonus of 25 percent give 600 * 750 = 450000 milliseconds. It replaces what was left of an
    // earlier rest.
    my_.rest = ofHeadquarters(BuildingValue::HERO_REST_DURATIONS_PER_LEVEL) * (1000 - 10 * score.timeBonus);
    wire::RestStatusChangedEventNotification rest;
    rest.remainingDurationToRest = std::llround(my_.rest);
    tell(rest);

    // Only what fits into the stores is returned, while the achievement for spoils below counts
    // the whole loot.
    const double loot = score.loot > 0 ? storeGold(score.loot) : 0;
    if (score.stars > 0) {
        my_.stars += score.stars;
        wire::StarAmountChangedEventNotification stars;
        stars.star = my_.stars;
        tell(stars);
    }
    changeFame(score.attackersFame);
    if (score.experience > 0) gainExperience(score.experience, 0);

    using wire::AchievementFamilyType;
    // The comparisons count as 1 or 0.
    advance(AchievementFamilyType::CONQUEROR, score.stars > 0);
    advance(AchievementFamilyType::STRATEGIST, score.stars == 3);
    advance(AchievementFamilyType::SPOILS_OF_WAR, static_cast<int>(score.loot));
    advance(AchievementFamilyType::MASTER_OF_THE_VARN, score.counts.spellsCast);
    answerHere();
    return loot;
}

int Player::endDefence(const BattleScore& score) {
    // The loss is taken from the whole gold, so the stake has to be back first. With 700 in store,
    // a stake of 300 and a loot of 200, 800 remain; without this step it would be 500.
    takeStakeBack();
    my_.gold = std::max(0.0, my_.gold - score.loot);
    tellGold();
    const std::int64_t fame = my_.fame;
    changeFame(score.defendersFame);
    // A longer protection that is still running is not cut short.
    my_.protection = std::max(my_.protection, BattleRules::protection(score.stars));
    my_.raids += score.damage > scratch;
    advance(wire::AchievementFamilyType::IRON_GUARD, score.stars == 0);
    // The real difference, which can be smaller than the score says, as changeFame stops a fall at
    // the current title.
    return static_cast<int>(my_.fame - fame);
}

// A title once won stays: fame never falls below what it asks for.
void Player::changeFame(int change) {
    const int before = titleId(rules_, my_.fame);
    std::int64_t least = 0;
    for (const TitleTypeDIO* title : rules_.titleVector())
        if (title->id == before) least = title->requiredFame;
    // With a title that asks for 200, a fame of 210 and a change of -30 end at 200, not at 180.
    const std::int64_t fame = std::max(least, my_.fame + change);
    if (fame == my_.fame) return;
    my_.fame = fame;
    wire::FameAmountChangedEventNotification notice;
    notice.fame = fame;
    tell(notice);

    if (titleId(rules_, fame) == before) return;
    // One battle can pass several titles, and each pays its reward: from a title at 200 up to a
    // fame of 650, those at 400 and 600 both count.
    for (const TitleTypeDIO* title : rules_.titleVector())
        if (title->requiredFame > least && title->requiredFame <= fame) my_.gems += title->reward;
    tellGems();
    tellTitle();
}
void Player::tellTitle() {
    wire::TitleUpEventNotification title;
    // Goes by the stored fame, so that has to be set before.
    title.newTitleId = titleId(rules_, my_.fame);
    tell(title, true);
}
