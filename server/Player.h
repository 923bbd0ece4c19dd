#pragma once

#include <cstdint>
#include <string>
#include <utility>
#include <vector>

#include "data/DomainInfo.h"
#include "server/PlayerState.h"
#include "wire/Codec.h"
#include "wire/Messages.h"

// Something to be told to the client, in the order in which it happened.
struct Notice {
    wire::MessageTypes type;
    Bytes data;
};

// One player's game: what they have, what they may do, and what time does to it. It knows no sockets and
// reads no clock. Each request is answered with a result code, and changes nothing unless that is
// RESULT_SUCCESS; whatever else the client must hear stands in the notices.
class Player {
public:
    Player(const DomainInfo& rules, PlayerState stored) : rules_(rules), my_(std::move(stored)) {}
    // A fresh account: a small city on the morning of its first day.
    static PlayerState newcomer(const DomainInfo& rules, std::int64_t id, double now);

    const PlayerState& state() const { return my_; }
    // All of it, as the client wants it after a login and after each battle.
    wire::UserSnapshot snapshot();
    // What has happened since the last look, be it at these or at the snapshot.
    std::vector<Notice> takeNotices();

    // Jobs end, mines fill, the hero rests, also for the time in which nobody was there.
    void passTime(double now);
    double nextEvent() const;  // wall time at which the next job ends; infinity if none runs

    using Result = wire::ResultCodes;

    // --- The city.
    Result construct(const wire::ConstructBuildingMessage& wish);
    Result upgrade(const wire::UpgradeBuildingMessage& wish);
    Result finishConstruction(int instanceId);
    Result cancelConstruction(int instanceId);
    Result move(int instanceId, const wire::ParcelPosition& to);
    Result harvest(int instanceId);
    Result changeTowerClass(const wire::ChangeTowerClassMessage& wish);
    Result finishTowerClass(int instanceId);
    Result cancelTowerClass(int instanceId);

    // --- The army.
    Result upgradeStat(const wire::UpgradeStatMessage& wish);
    Result finishStat(int statType, int unitId, int statId);
    Result trainTroop(int troopId, bool topOff);
    Result finishTroop(int troopId);
    Result cancelTroop(int troopId);
    Result upgradeSpell(int spellId, bool topOff);
    Result finishSpell(int spellId);
    Result cancelSpell(int spellId);
    Result unlockHero(int heroId, bool isHiring);
    Result activateHero(int heroId);
    Result changeHeroSlot(const wire::HeroSlot& wish, std::vector<wire::HeroSlot>& changed);
    Result restoreRest();
    wire::HeroSlotsSnapshot slotsOfActiveHero() const;

    // --- Themselves.
    Result changeName(const std::string& name);
    Result claimAchievement(int achievementId);
    void keepTutorial(std::vector<Bytes> progress) { my_.tutorial = std::move(progress); }
    void completeTutorial() { my_.tutorialCompleted = true; }
    int titleId() const;

private:
    template <class Message>
    void tell(wire::MessageTypes type, Message message) {
        message.resultCode = wire::ResultCodes::RESULT_SUCCESS;
        notices_.push_back({type, wire::encode(message)});
    }
    void tellGold();
    void tellGems();
    void tellConstruction(const CityBuilding& building, wire::UpgradeEventType event, double remaining);

    CityBuilding* find(int instanceId);
    int highestLevelOf(int typeId) const;
    int countOf(int typeId) const;
    bool meets(const Prerequisites& prerequisites) const;
    bool mayBuildAnother(const BuildingTypeDIO& type) const;
    Result checkPlace(int instanceId, const BuildingTypeDIO& type, int x, int y) const;
    double goldCapacity() const;

    CityJob* running(CityJob::Kind kind, int subject, int target = any, int statType = any);
    static constexpr int any = -1;
    // The job that has to end before this one can begin.
    CityJob* inTheWayOf(const CityJob& job);
    // Starts a job: takes gold, gems for gold that is missing, and gems for the job that has to end first.
    Result begin(CityJob job, double seconds, bool topOff, bool finishOngoing, Result ifOccupied);
    Result finish(CityJob* job, Result ifMissing);
    Result cancel(CityJob* job, Result ifMissing);
    CityJob* due();
    CityJob take(CityJob& job);
    void complete(const CityJob& job);
    void completeBuilding(const CityJob& job);
    void makeOre(double milliseconds);
    void shorten(double milliseconds);

    void gainExperience(int amount, int instanceId);
    void openFeature(wire::NewFeatureType kind, int id);
    void openWhatALevelBrings(const CityBuilding& building);
    StatLevels* statsOf(int statType, int unitId);
    void tellStat(int statType, int unitId, int statId, wire::UpgradeEventType event, int level,
                  double remaining);
    void advance(wire::AchievementFamilyType family, int amount);
    wire::AchievementProgressSnapshot achievementSnapshot(int family) const;

    const DomainInfo& rules_;
    PlayerState my_;
    std::vector<Notice> notices_;
};
