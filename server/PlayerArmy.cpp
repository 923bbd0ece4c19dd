/*
 * Starts, ends and cancels the training of stats, troops and spells, and looks after the heroes
 * and their slots. A request is checked against the rules and the player's state first; if it
 * passes, a CityJob with its price and duration goes to begin, and the finish and cancel methods
 * find that job again through running. Troops and spells that a building makes available get their
 * stats first, then a free slot of the active hero, and are then told to the client. Requests
 * about heroes start no job: they change the state at once.
 */
#include <algorithm>
#include <array>

#include "data/BuildingTypeInfo.h"
#include "data/StatIdentity.h"
#include "data/StatMapUtil.h"
#include "data/StoreUtil.h"
#include "data/TypeIds.h"
#include "server/Experience.h"
#include "server/Player.h"
#include "wire/ProgressMessages.h"
#include "wire/TrainingMessages.h"

// Troops, spells and heroes: what they learn, who joins, and who fights.

using wire::ResultCodes;
using Kind = CityJob::Kind;
using CityRules::Need;

namespace {

constexpr auto success = ResultCodes::RESULT_SUCCESS;
constexpr std::size_t slotsOfAHero = 3;

// All stats of a unit at the level at which they begin.
LevelByStat beginnerStats(const StatMap& stats) {
    // No stat begins below 1, even if the rules give a lower minLevel: 0 becomes 1, while 3 stays
    // 3.
    LevelByStat levels;
    for (const auto& [id, stat] : stats) levels[id] = std::max(1, stat->minLevel);
    return levels;
}

bool holds(const std::vector<int>& heroes, int id) {
    return std::ranges::count(heroes, id) > 0;
}

}  // namespace

// --- Stats

LevelByStat* Player::statsOf(int statType, int unitId) {
    // The number serves as the index below, so the order of the four maps has to follow the
    // numbers of StatOwnerType, with HERO last. A type outside that range and a unit without an
    // entry both give null. The result points into the player's state, so a change made through it
    // is kept.
    if (statType < 0 || statType > StatOwnerType::HERO) return nullptr;
    const std::array units{&my_.spellStats, &my_.troopStats, &my_.abilityStats, &my_.heroStats};
    auto& all = *units[static_cast<std::size_t>(statType)];
    const auto found = all.find(unitId);
    return found == all.end() ? nullptr : &found->second;
}

// Turns the wish into a job for exactly one level. Nothing is paid or changed before begin, so
// each refusal on the way leaves the player as they were.
Player::Result Player::upgradeStat(const wire::UpgradeStatMessage& wish) {
    const int statType = static_cast<int>(*wish.statType), unitId = *wish.unitId, statId = *wish.statId;
    const LevelByStat* stats = statsOf(statType, unitId);
    const BaseStatDIO* stat = rules_.getStat(statType, statId);
    // The stat has to exist in the rules and also among those of this unit, as the level is read
    // with at() further down.
    if (!stats || !stat || !stats->contains(statId)) return ResultCodes::NO_SUCH_STAT;
    // To be finished first, it would raise the level that the price below is for.
    if (running(Kind::stat, unitId, statId, statType)) return ResultCodes::STAT_ONGOING_JOB_EXISTS;
    // Costs and durations are filed under the level that is reached, not the one that is left: a
    // stat at level 3 is paid for with entry 4.
    const int level = stats->at(statId), next = level + 1;
    // Two kinds of unmet need have an answer of their own for stats; the others are left to
    // codeOf.
    const Result allowed =
        codeOf(CityRules::trainingRequirements(city(), {statId, unitId, statType}, level, rules_),
               {{Need::nextLevel, ResultCodes::STAT_ALREADY_AT_MAX_LEVEL},
                {Need::building, ResultCodes::STAT_UPGRADE_PREREQUISITES_NOT_OK}});
    if (allowed != success) return allowed;

    // The rules count in seconds and jobs in milliseconds: 90 seconds become 90000.
    return begin({.kind = Kind::stat,
                  .subject = unitId,
                  .target = statId,
                  .statType = statType,
                  .remaining = stat->upgradeDurationPerLevelInSecs[next] * 1000,
                  .price = stat->upgradeCostsPerLevel[next]},
                 {*wish.topOffResources, *wish.finishOngoingJob}, ResultCodes::STAT_ONGOING_JOB_EXISTS);
}
// A stat is only named by owner type, unit and stat together, as statsOf keeps a separate map for
// each owner type. So all three go into the search for the job.
Player::Result Player::finishStat(int statType, int unitId, int statId) {
    return finish(running(Kind::stat, unitId, statId, statType), ResultCodes::STAT_UPG_JOB_DOES_NOT_EXIST);
}
Player::Result Player::cancelStat(int statType, int unitId, int statId) {
    return cancel(running(Kind::stat, unitId, statId, statType), ResultCodes::STAT_UPG_JOB_DOES_NOT_EXIST);
}

wire::StatUpgradeEventNotification Player::statNotice(int statType, int unitId, int statId, int level) {
    wire::StatUpgradeEventNotification notice;
    notice.statType = static_cast<wire::StatType>(statType);
    notice.unitId = unitId;
    notice.statId = statId;
    notice.level = level;
    return notice;
}
// The unit must have its entry already, since the result of statsOf is used without a look.
// Callers therefore fill in the stats first and announce them afterwards.
void Player::announceStats(int statType, int unitId) {
    for (const auto& [stat, level] : *statsOf(statType, unitId)) {
        auto notice = statNotice(statType, unitId, stat, level);
        notice.upgradeEventType = wire::UpgradeEventType::UNLOCKED;
        tell(notice);
    }
}

// --- Troops and spells: they are as good as the building that they come from

Player::Result Player::trainTroop(int troopId, bool topOff) {
    // The level to train for comes from the highest academy, not from the troop. With an academy
    // at level 4 the job aims at level 5; a troop whose maxLevel is 4 is refused then.
    const TroopTypeDIO* troop = rules_.getTroop(troopId);
    if (!troop) return ResultCodes::NO_SUCH_TROOP;
    if (!my_.troopStats.contains(troopId)) return ResultCodes::TROOP_NOT_UNLOCKED;
    const int next = highestLevelOf(BuildingTypeInfo::TROOP_ACADEMY) + 1;
    // Asks for the price of this very level, so a gap in the table counts as the end of the
    // training, just as maxLevel does.
    const std::optional<double> price = troop->trainingCostsPerLevel.exactly(next);
    if (next > troop->maxLevel || !price) return ResultCodes::TROOP_ALREADY_AT_MAX_LEVEL;
    // The request can only offer gems for missing gold. The false says that none are offered to
    // end another job that is in the way.
    return begin({.kind = Kind::troop,
                  .subject = troopId,
                  .target = next,
                  .remaining = troop->trainingDurationPerLevelInSecs[next] * 1000,
                  .price = *price},
                 {topOff, false}, ResultCodes::CONST_ONGOING_JOB_EXISTS);
}
Player::Result Player::finishTroop(int troopId) {
    return finish(running(Kind::troop, troopId), ResultCodes::TROOP_TRN_JOB_DOES_NOT_EXIST);
}
Player::Result Player::cancelTroop(int troopId) {
    return cancel(running(Kind::troop, troopId), ResultCodes::TROOP_TRN_JOB_DOES_NOT_EXIST);
}

Player::Result Player::upgradeSpell(int spellId, bool topOff) {
    const SpellTypeDIO* spell = rules_.getSpell(spellId);
    if (!spell) return ResultCodes::NO_SUCH_SPELL;
    if (!my_.spellStats.contains(spellId)) return ResultCodes::SPELL_NOT_UNLOCKED;
    // As with troops, the building sets the level: a factory at level 2 makes this a job for level
    // 3, whichever spell is chosen.
    const int next = highestLevelOf(BuildingTypeInfo::SPELL_FACTORY) + 1;
    const std::optional<double> price = spell->upgradeCostsPerLevel.exactly(next);
    if (next > spell->maxLevel || !price) return ResultCodes::SPELL_ALREADY_AT_MAX_LEVEL;
    return begin({.kind = Kind::spell,
                  .subject = spellId,
                  .target = next,
                  .remaining = spell->upgradeDurationPerLevelInSecs[next] * 1000,
                  .price = *price},
                 {topOff, false}, ResultCodes::CONST_ONGOING_JOB_EXISTS);
}
Player::Result Player::finishSpell(int spellId) {
    return finish(running(Kind::spell, spellId), ResultCodes::SPELL_UPG_JOB_DOES_NOT_EXIST);
}
Player::Result Player::cancelSpell(int spellId) {
    return cancel(running(Kind::spell, spellId), ResultCodes::SPELL_UPG_JOB_DOES_NOT_EXIST);
}

// Can be called again at every academy level: troops that already have stats are passed over and
// keep their levels. At level 2 those join that need 1 or 2 for their first level, and those that
// need 3 wait.
void Player::welcomeTroops(int academyLevel) {
    for (const TroopTypeDIO* troop : rules_.getTroops()) {
        if (troop->requiredTroopAcademyLevelsPerLevel[1] > academyLevel || my_.troopStats.contains(troop->id))
            continue;
        // The stats come first because changeHeroSlot, which joinHero calls, refuses a troop
        // without them, and announceStats reads them.
        my_.troopStats[troop->id] = beginnerStats(*troop->stats);
        joinHero(wire::HeroSlotType::TROOP, troop->id);
        announceStats(StatOwnerType::TROOP, troop->id);
        openFeature(wire::NewFeatureType::TROOP_UNLOCKED_FEATURE, troop->id);
    }
}
// Whoever is new goes into battle by itself while there is room: newcomers do not know yet that they may
// choose.
void Player::joinHero(wire::HeroSlotType type, int id) {
    // Takes the first empty slot: with a troop in slot 0 and nothing in 1 and 2, the newcomer gets
    // slot 1. If none is empty, or the hero has no slots yet, nothing happens.
    const std::vector<SlotContent>& slots = my_.slots[my_.activeHero];
    const auto free = std::ranges::find(slots, static_cast<int>(AbilityType::EMPTY), &SlotContent::type);
    if (free == slots.end()) return;
    std::vector<wire::HeroSlot> changed;
    // Goes the same way as a player's own choice, so the client is told by the notice from there.
    // The list of changes is of no use here and is dropped.
    changeHeroSlot({static_cast<int>(free - slots.begin()), type, id, {}}, changed);
}
void Player::discoverSpells(int factoryLevel) {
    for (const SpellTypeDIO* spell : rules_.getSpells()) {
        if (spell->requiredSpellFactoryLevelsPerLevel[1] > factoryLevel || my_.spellStats.contains(spell->id))
            continue;
        my_.spellStats[spell->id] = beginnerStats(*spell->stats);
        // Has to happen before announceStats, or the client would hear of stats that the spell
        // does not keep.
        forgetForeignStats(spell->id);
        joinHero(wire::HeroSlotType::SPELL, spell->id);
        announceStats(StatOwnerType::SPELL, spell->id);
        openFeature(wire::NewFeatureType::SPELL_UNLOCKED_FEATURE, spell->id);
    }
}

// Of all that spells can have, each has its own.
void Player::forgetForeignStats(int spell) {
    // A stat goes if the rules know no values for it with this spell. The spell must have its
    // entry already, as at() throws otherwise.
    std::erase_if(my_.spellStats.at(spell), [&](const auto& stat) {
        return !StatMapUtil::getStatValues(rules_, {stat.first, spell, StatOwnerType::SPELL});
    });
}

// --- Heroes

Player::Result Player::unlockHero(int heroId, bool isHiring) {
    const HeroTypeDIO* hero = rules_.getHero(heroId);
    if (!hero || !hero->available) return ResultCodes::NO_SUCH_HERO;
    // Whoever is hired can still be unlocked for good, but not hired a second time. Whoever is
    // owned can be neither.
    if (holds(my_.ownedHeroes, heroId) || (isHiring && holds(my_.hiredHeroes, heroId)))
        return ResultCodes::HERO_ALREADY_UNLOCKED;
    if (highestLevelOf(BuildingTypeInfo::HALL_OF_HEROES) < CityRules::hallLevelForNewHeroes)
        return ResultCodes::CONST_BUILDING_PREREQUISITES_PER_LEVEL_NOT_OK;
    const int gems = isHiring ? hero->requiredHardCurrencyToHire : hero->requiredHardCurrencyToUnlock;
    if (gems > my_.gems) return ResultCodes::INSUFFICIENT_GEMS;
    // From here on nothing is refused any more, so the gems are taken only for a hero who really
    // comes.
    my_.gems -= gems;
    tellGems();
    answerHere();
    // Moves a hired hero over to the owned ones, so that nobody stands in both lists.
    std::erase(my_.hiredHeroes, heroId);
    (isHiring ? my_.hiredHeroes : my_.ownedHeroes).push_back(heroId);
    // With the army of whoever leads now. That nobody has been chosen would only show in battle.
    std::vector<SlotContent>& slots = my_.slots[heroId];
    // Slots that were filled before are kept; only a hero whose slots are all empty, or who has
    // none, takes over those of the active one.
    if (std::ranges::count(slots, SlotContent{}) == std::ssize(slots)) slots = my_.slots[my_.activeHero];
    return success;
}

// Also those who are still to be won: the player wants to know what they can do. Whoever does not learn in
// this hall keeps up with it, or the gems for them would soon be lost.
void Player::equip(const HeroTypeDIO& hero) {
    // Resizing keeps what is in the slots and adds empty ones up to three.
    my_.slots[hero.id].resize(slotsOfAHero);
    // Hired heroes count as guests here, too, as only the owned ones are asked for. For those the
    // least is 1, and their levels come from training.
    const int least = holds(my_.ownedHeroes, hero.id)
                          ? 1
                          : Experience::usualSkill(highestLevelOf(BuildingTypeInfo::HALL_OF_HEROES));
    // Levels are only ever raised. With a least of 4, a stat at 2 goes to 4 and one at 6 stays
    // there, so equipping somebody again takes nothing away.
    const auto raise = [=](int& level) { level = std::max(level, least); };
    // A stat that is still missing is created by this lookup and lifted to the least at once.
    for (const int stat : rules_.getAvailableHeroStats()) raise(my_.heroStats[hero.id][stat]);
    for (const HeroAbilityTypeDIO* ability : hero.abilities)
        for (auto& [stat, level] :
             my_.abilityStats.try_emplace(ability->id, beginnerStats(ability->stats)).first->second)
            raise(level);
}
// Owned heroes are left out, as their levels do not follow the hall. The others are equipped
// before they are announced, because announceStats needs their entries and should tell the raised
// levels.
void Player::equipGuests() {
    for (const HeroTypeDIO* hero : rules_.getHeroVector()) {
        if (holds(my_.ownedHeroes, hero->id)) continue;
        equip(*hero);
        announceStats(StatOwnerType::HERO, hero->id);
        for (const HeroAbilityTypeDIO* ability : hero->abilities)
            announceStats(StatOwnerType::HERO_ABILITY, ability->id);
    }
}

Player::Result Player::activateHero(int heroId) {
    if (!holds(my_.ownedHeroes, heroId) && !holds(my_.hiredHeroes, heroId))
        return ResultCodes::HERO_NOT_UNLOCKED;
    if (my_.activeHero == heroId) return ResultCodes::HERO_ALREADY_ACTIVATED;
    // Has to be set before the notice is filled, since slotsOfActiveHero goes by it.
    my_.activeHero = heroId;
    wire::HeroActivatedEventNotification notice;
    notice.heroId = heroId;
    notice.snapshot = slotsOfActiveHero();
    tell(notice);
    return success;
}

// Fills or empties one slot of the active hero. The changed slots are appended to the caller's
// list and the notice carries that whole list, so it should come in empty.
Player::Result Player::changeHeroSlot(const wire::HeroSlot& wish, std::vector<wire::HeroSlot>& changed) {
    std::vector<SlotContent>& slots = my_.slots[my_.activeHero];
    const int type = static_cast<int>(*wish.slotType);
    if (*wish.index < 0 || *wish.index >= static_cast<int>(slots.size()))
        return ResultCodes::HERO_SLOT_INDEX_OVERFLOW;
    if (type != AbilityType::TROOP && type != AbilityType::SPELL && type != AbilityType::EMPTY)
        return ResultCodes::HERO_EMPTY_SLOT_TYPE;
    if (type == AbilityType::TROOP && !my_.troopStats.contains(*wish.id))
        return ResultCodes::TROOP_NOT_UNLOCKED;
    if (type == AbilityType::SPELL && !my_.spellStats.contains(*wish.id))
        return ResultCodes::SPELL_NOT_UNLOCKED;

    // An empty slot gets the id 0, whatever id came with the wish, so that all empty slots compare
    // equal.
    const SlotContent wanted{type, type == AbilityType::EMPTY ? 0 : *wish.id};
    // Goes through all slots, since one wish can change two. With troop 7 in slot 0, a wish for
    // troop 7 in slot 2 fills slot 2 and empties slot 0, and both are reported. The wished slot is
    // reported even if it held the same before.
    for (int i = 0; i < static_cast<int>(slots.size()); ++i) {
        SlotContent& slot = slots[static_cast<std::size_t>(i)];
        if (i == *wish.index)
            slot = wanted;
        else if (type != AbilityType::EMPTY && slot == wanted)
            slot = {};  // nobody fights twice
        else
            continue;
        changed.push_back({i, static_cast<wire::HeroSlotType>(slot.type), slot.id, {}});
    }
    wire::HeroSlotsOfActiveHeroChangedEventNotification notice;
    notice.changedSlots = changed;
    tell(notice);
    return success;
}

Player::Result Player::restoreRest() {
    // The price depends on what is left of the rest that endAttack has set.
    const int gems = StoreUtil::restRestoreCost(my_.rest);
    if (gems > my_.gems) return ResultCodes::INSUFFICIENT_GEMS;
    my_.gems -= gems;
    my_.rest = 0;
    tellGems();
    // The new number of gems is told before the answer.
    answerHere();
    return success;
}
