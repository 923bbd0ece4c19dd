#include <algorithm>
#include <cmath>
#include <utility>

#include "base/Text.h"
#include "data/BuildingTypeInfo.h"
#include "data/TypeIds.h"
#include "server/Experience.h"
#include "server/Names.h"
#include "server/Player.h"
#include "server/Season.h"
#include "wire/ProgressMessages.h"
#include "wire/RankingMessages.h"

// Name, experience, titles and achievements, and how it all begins.

using wire::ResultCodes;

// --- The first day

PlayerState Player::newcomer(const DomainInfo& rules, std::int64_t id, double now) {
    PlayerState my;
    my.id = id;
    my.asOf = my.registered = now;
    my.gold = 2000;
    my.gems = 500;
    struct Place {
        int type, x, y, towerClass;
    };
    constexpr Place places[] = {{BuildingTypeInfo::CITY_CENTER, -2, -2, 0},
                                {BuildingTypeInfo::RESOURCE_PRODUCER, 5, -2, 0},
                                {BuildingTypeInfo::STOCKPILE, 5, 3, 0},
                                {BuildingTypeInfo::HALL_OF_HEROES, -8, -2, 0},
                                {BuildingTypeInfo::TOWER, -1, 5, TowerTypeInfo::LONG_BOW}};
    for (const Place& place : places)
        my.buildings.push_back({static_cast<int>(my.buildings.size()) + 1, place.type, 1, place.x, place.y, 0,
                                place.towerClass});
    my.activeHero = UnitType::SEEKER;
    my.ownedHeroes = {my.activeHero};
    return Player(rules, std::move(my)).state();
}

// The game may have grown since the player was here.
Player::Player(const DomainInfo& rules, PlayerState stored) : rules_(rules), my_(std::move(stored)) {
    for (const HeroTypeDIO* hero : rules_.getHeroVector()) equip(*hero);
    for (const auto& [spell, levels] : my_.spellStats) forgetForeignStats(spell);
    if (std::exchange(my_.hasUntoldTitle, false)) tellTitle();
    for (const AchievementTypeDIO* step : rules_.getAchievements()) {
        AchievementProgress& family = my_.achievements[step->groupId];
        if (family.id == 0 && std::ranges::count(my_.claimed, step->id) == 0) family.id = step->id;
    }
}

// --- Tutorial, name and title

void Player::receiveGems(std::int64_t gems) {
    my_.gems += gems;
    tellGems();
}

// Whoever has just learnt to fight wants to do it, and not to wait.
void Player::completeTutorial() {
    if (std::exchange(my_.tutorialCompleted, true)) return;
    my_.rest = 0;
}

// The client's own records, which come back as they are.
Player::Result Player::keepTutorial(const std::vector<Bytes>& progress) {
    // Several times what they need: they go to the disk again with whatever the player does.
    constexpr std::size_t mostBytes = 2048;
    std::size_t bytes = 0;
    for (const Bytes& record : progress) bytes += record.size() + 1;
    if (bytes > mostBytes) return ResultCodes::RESULT_FAIL_GENERIC;
    my_.tutorial = progress;
    return ResultCodes::RESULT_SUCCESS;
}

Player::Result Player::changeName(const std::string& name,
                                  const std::function<bool(const std::string&)>& take) {
    const std::string trimmed(trim(name));
    const int length = static_cast<int>(utf16Length(trimmed));
    if (length < rules_.playerNameMinCharacters() || length > rules_.playerNameMaxCharacters())
        return ResultCodes::NAME_LENGTH_NOT_OKAY;
    if (!isPlain(trimmed)) return ResultCodes::NAME_INVOLVES_EMOJI;
    if (!take(trimmed)) return ResultCodes::NAME_INVOLVES_BAD_WORDS;
    my_.name = trimmed;
    return ResultCodes::RESULT_SUCCESS;
}

int Player::titleId(const DomainInfo& rules, std::int64_t fame) {
    const TitleTypeDIO* best = nullptr;
    for (const TitleTypeDIO* title : rules.titleVector())
        if (!best || (title->requiredFame <= fame && title->requiredFame > best->requiredFame)) best = title;
    return best ? best->id : 0;
}

void Player::tellSeason() {
    const std::int64_t left = std::llround(Season::leftAt(my_.asOf));
    if (Season::isPausing(my_.asOf))
        tell(wire::SeasonEndedEventNotification{.remainingDurationToSeasonStartInMillis = left});
    else
        tell(wire::SeasonStartedEventNotification{.remainingDurationToSeasonEndInMillis = left});
}

// --- Experience

void Player::gainExperience(int amount, int instanceId) {
    my_.experience += amount;
    my_.experienceInLevel += amount;
    const int before = my_.level;
    while (my_.experienceInLevel >= Experience::neededAt(my_.level))
        my_.experienceInLevel -= Experience::neededAt(my_.level++);

    wire::XPAmountChangedEventNotification notice;
    notice.xp = my_.experienceInLevel;
    notice.addedXpAmount = amount;
    notice.sourceBuildingInstanceId = instanceId;
    tell(notice);
    if (my_.level == before) return;
    wire::UserLevelIncreasedEventNotification level;
    level.newLevel = my_.level;
    level.requiredXpAmountBetweenLevels = Experience::neededAt(my_.level);
    tell(level, true);
}

void Player::openFeature(wire::NewFeatureType kind, int id) {
    my_.newFeatures.emplace_back(static_cast<int>(kind), id);
    wire::NewFeatureUnlockedEventNotification notice;
    notice.snapshot = wire::NewFeatureEventSnapshot{kind, id, {}};
    tell(notice);
}

// --- Achievements

wire::AchievementProgressSnapshot Player::achievementSnapshot(int family) const {
    const AchievementProgress& now = my_.achievements.at(family);
    return {now.id, static_cast<wire::AchievementFamilyType>(family), now.progress, {}};
}
void Player::tellAchievement(int family) {
    wire::AchievementProgressUpdatedEventNotification notice;
    notice.snapshot = achievementSnapshot(family);
    tell(notice);
}

void Player::advance(wire::AchievementFamilyType family, int amount) {
    const auto found = my_.achievements.find(static_cast<int>(family));
    if (found == my_.achievements.end() || found->second.id == 0 || amount <= 0) return;
    found->second.progress += amount;
    tellAchievement(found->first);
}

Player::Result Player::claimAchievement(int achievementId) {
    const AchievementTypeDIO* achievement = rules_.getAchievement(achievementId);
    if (!achievement) return ResultCodes::NO_SUCH_ACHIEVEMENT;
    const auto found = my_.achievements.find(achievement->groupId);
    if (found == my_.achievements.end() || found->second.id != achievementId ||
        found->second.progress < achievement->maxProgress)
        return ResultCodes::ACH_PROGRESS_NOT_COMPLETE;

    for (const AchievementRewardDTO& reward : achievement->rewardVector) {
        if (reward.achievementRewardType == AchievementRewardType::ART_HARD_CURRENCY) {
            my_.gems += static_cast<std::int64_t>(reward.rewardAmount);
            tellGems();
        } else if (reward.achievementRewardType == AchievementRewardType::ART_SOFT_CURRENCY) {
            my_.gold += reward.rewardAmount;
            tellGold();
        }
    }
    my_.claimed.push_back(achievementId);
    found->second.id = 0;
    for (const AchievementTypeDIO* next : rules_.getAchievements())
        if (next->groupId == achievement->groupId && next->starLevel == achievement->starLevel + 1)
            found->second.id = next->id;
    if (found->second.id != 0) tellAchievement(found->first);
    return ResultCodes::RESULT_SUCCESS;
}
