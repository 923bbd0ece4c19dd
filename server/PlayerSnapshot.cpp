#include <cmath>
#include <functional>

#include "data/BuildingTypeInfo.h"
#include "server/Experience.h"
#include "server/Player.h"
#include "server/Season.h"
#include "wire/BuildingMessages.h"
#include "wire/CityLayout.h"
#include "wire/ProgressMessages.h"
#include "wire/RankingMessages.h"
#include "wire/TrainingMessages.h"
#include "wire/UserSnapshot.h"

// All that a player has, as the client wants it.

namespace {

std::int64_t whole(double value) {
    return std::llround(value);
}

wire::ParcelPosition positionOf(const CityBuilding& building) {
    return {building.x, building.y, {}};
}

std::vector<wire::UnitStatsSnapshot> statSnapshots(const std::map<int, LevelByStat>& units) {
    std::vector<wire::UnitStatsSnapshot> snapshots;
    for (const auto& [unit, levels] : units) snapshots.push_back(Player::snapshotOf(unit, units));
    return snapshots;
}

wire::UserBasicsSnapshot basicsOf(const PlayerState& my) {
    wire::UserBasicsSnapshot basics;
    basics.userId = my.id;
    basics.registrationTime = whole(my.registered);
    basics.name = my.name;
    return basics;
}

wire::UserJobsSnapshot jobsOf(const PlayerState& my) {
    wire::UserJobsSnapshot jobs;
    for (const CityJob& job : my.jobs) {
        const std::string id = std::to_string(static_cast<int>(job.kind)) + "-" +
                               std::to_string(job.subject) + "-" + std::to_string(job.target);
        const std::int64_t left = whole(job.remaining);
        switch (job.kind) {
            case CityJob::Kind::building:
                jobs.constructionJobs.push_back({id, left, job.subject, job.target, {}});
                break;
            case CityJob::Kind::spell:
                jobs.spellUpgradeJobs.push_back({id, left, job.subject, {}});
                break;
            case CityJob::Kind::troop:
                jobs.troopTrainingJobs.push_back({id, left, job.subject, {}});
                break;
            case CityJob::Kind::towerClass:
                jobs.changeTowerClassJobs.push_back({id, left, job.subject, job.target, {}});
                break;
            case CityJob::Kind::stat:
                jobs.statUpgradeJobs.push_back(
                    {id, left, job.subject, job.target, static_cast<wire::StatType>(job.statType), {}});
        }
    }
    return jobs;
}

wire::UserMilitarySnapshot armyOf(const PlayerState& my) {
    wire::UserMilitarySnapshot army;
    army.remainingDurationToRest = whole(my.rest);
    army.ownedHeroes = my.ownedHeroes;
    army.hiredHeroes = my.hiredHeroes;
    army.activeHeroId = my.activeHero;
    army.heroStats = statSnapshots(my.heroStats);
    army.troopStats = statSnapshots(my.troopStats);
    army.spellStats = statSnapshots(my.spellStats);
    army.abilityStats = statSnapshots(my.abilityStats);
    return army;
}

wire::UserScoresSnapshot scoresOf(const PlayerState& my) {
    wire::UserScoresSnapshot scores;
    scores.cumulativeXP = my.experience;
    scores.currentXP = my.experienceInLevel;
    scores.level = my.level;
    scores.requiredXpAmountBetweenLevels = Experience::neededAt(my.level);
    scores.fame = my.fame;
    scores.star = my.stars;
    scores.dailyAvailableHardCurrencyFromBattles = 0;
    return scores;
}

}  // namespace

wire::UnitStatsSnapshot Player::snapshotOf(int unit, const std::map<int, LevelByStat>& units) {
    wire::UnitStatsSnapshot snapshot;
    snapshot.unitId = unit;
    if (const auto found = units.find(unit); found != units.end())
        for (const auto& [stat, level] : found->second) snapshot.unitStatLevels.push_back({stat, level, {}});
    return snapshot;
}

wire::UserConstructionsSnapshot Player::constructions() const {
    wire::UserConstructionsSnapshot city;
    for (const CityBuilding& b : my_.buildings) {
        const wire::DefaultBuildingSnapshot plain{b.instanceId, b.typeId, positionOf(b), b.level, {}};
        switch (b.typeId) {
            case BuildingTypeInfo::CITY_CENTER:
                city.mainBuilding = plain;
                break;
            case BuildingTypeInfo::RESOURCE_PRODUCER:
                city.resourceProducers.push_back(
                    {b.instanceId, b.typeId, positionOf(b), b.level, b.stock, {}});
                break;
            case BuildingTypeInfo::STOCKPILE:
                city.resourceStorages.push_back(plain);
                break;
            case BuildingTypeInfo::TOWER:
                city.towers.push_back({b.instanceId, b.typeId, positionOf(b), b.level, b.towerClass, {}});
                break;
            case BuildingTypeInfo::STUN_TRAP:
            case BuildingTypeInfo::ENERGY_TRAP:
                city.traps.push_back({b.instanceId, b.typeId, positionOf(b), b.level, true, {}});
                break;
            default:
                city.utilityBuildings.push_back(plain);
        }
    }
    return city;
}

wire::UserSnapshot Player::returnHome() {
    setNewsAside();  // this picture says the rest
    toldWorks_ = std::exchange(my_.untoldWorks, {});
    toldFeatures_ = std::exchange(my_.newFeatures, {});
    for (const auto& [type, work] : toldWorks_)
        notices_.emplace_back(static_cast<wire::MessageTypes>(type), work);
    answerAt_ = 0;
    isAtHome_ = true;
    afield_.reset();

    wire::UserSnapshot all;
    all.basics = basicsOf(my_);
    all.basics.edit().tutorialCompleted = !isLearning();
    all.constructions = constructions();
    all.resources = goldAmount();
    all.jobs = jobsOf(my_);
    all.military = armyOf(my_);
    all.military.edit().slotsOfActiveHero = slotsOfActiveHero();
    all.scores = scoresOf(my_);
    all.scores.edit().titleId = titleId(rules_, my_.fame);
    all.achievements = achievements();
    all.commons.edit().gem = my_.gems;
    for (const auto& [kind, id] : toldFeatures_)
        all.commons.edit().newFeatureEvents.push_back({static_cast<wire::NewFeatureType>(kind), id, {}});
    if (!my_.tutorial.empty()) all.tutorial.edit().tutorialProgress = my_.tutorial;
    all.items.edit().battleProtectionRemainingDuration = whole(my_.protection);
    wire::SeasonStatus& season = all.serverMiscData.edit().seasonStatus.edit();
    season.ending = Season::isPausing(my_.asOf);
    season.remainingDurationInMillis = whole(Season::leftAt(my_.asOf));
    return all;
}

wire::UserAchievementsSnapshot Player::achievements() const {
    wire::UserAchievementsSnapshot snapshot;
    snapshot.completedAchievements = my_.claimed;
    for (const auto& [family, progress] : my_.achievements)
        if (const AchievementTypeDIO* achievement = rules_.getAchievement(progress.id)) {
            snapshot.achievements.push_back(achievementSnapshot(family));
            if (progress.progress >= achievement->maxProgress)
                snapshot.unclaimedAchievements.push_back(progress.id);
        }
    return snapshot;
}

wire::HeroSlotsSnapshot Player::slotsOfActiveHero() const {
    wire::HeroSlotsSnapshot snapshot;
    snapshot.heroId = my_.activeHero;
    const auto found = my_.slots.find(my_.activeHero);
    if (found == my_.slots.end()) return snapshot;
    for (std::size_t i = 0; i < found->second.size(); ++i)
        snapshot.slots.push_back({static_cast<int>(i),
                                  static_cast<wire::HeroSlotType>(found->second[i].type),
                                  found->second[i].id,
                                  {}});
    return snapshot;
}

wire::ResourceAmounts Player::goldAmount() const {
    wire::ResourceAmounts amounts;
    amounts.resources.push_back({0, static_cast<std::int64_t>(my_.gold), {}});
    return amounts;
}
