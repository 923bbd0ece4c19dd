#pragma once

#include <cstdint>
#include <functional>
#include <optional>
#include <string>
#include <utility>
#include <vector>

#include "battle/BattleCounts.h"
#include "data/BuildingTypeInfo.h"
#include "data/CityRules.h"
#include "data/DomainInfo.h"
#include "data/Lesson.h"
#include "server/PlayerState.h"
#include "wire/ArmyMessages.h"
#include "wire/BattleMessages.h"
#include "wire/Codec.h"
#include "wire/ResultCodes.h"

namespace wire {
struct AchievementProgressSnapshot;
struct ChangeTowerClassMessage;
struct ConstructBuildingMessage;
struct ForeignCitySnapshot;
struct ParcelPosition;
struct ResourceAmounts;
struct StatUpgradeEventNotification;
struct UpgradeBuildingMessage;
struct UpgradeStatMessage;
struct UserAchievementsSnapshot;
struct UserConstructionsSnapshot;
struct UserSnapshot;
enum class AchievementFamilyType : std::int32_t;
enum class NewFeatureType : std::int32_t;
enum class UpgradeEventType : std::int32_t;
}  // namespace wire

// Something to be told to the client, in the order in which it happened.
struct Notice {
    template <wire::Message Message>
    explicit Notice(const Message& message) : type(Message::messageType), data(wire::encode(message)) {}
    Notice(wire::MessageTypes messageType, Bytes encoded) : type(messageType), data(std::move(encoded)) {}

    wire::MessageTypes type;
    Bytes data;
    bool isNews = false;  // worth a celebration even if nobody looked
};

// What a battle was worth, to both sides.
struct BattleScore {
    double damage = 0;  // of the city, a fraction
    int stars = 0;
    double loot = 0;
    double timeBonus = 0;                      // the share of the rest that is spared, in percent
    int attackersFame = 0, defendersFame = 0;  // what they win or lose
    int experience = 0;
    BattleCounts counts = {};
    std::int64_t target = 0;  // as in PlayerState::recentTargets
};

// One player's game: what they have, what they may do, and what time does to it. It knows no sockets and
// reads no clock. Each request is answered with a result code, and changes nothing unless that is
// RESULT_SUCCESS; whatever else the client must hear stands in the notices.
class Player {
public:
    Player(const DomainInfo& rules, PlayerState stored);
    // A fresh account: a small city on the morning of its first day.
    static PlayerState newcomer(const DomainInfo& rules, std::int64_t id, double now);

    const PlayerState& state() const { return my_; }
    // After a login and after each battle: the whole picture, in place of what was still to be told.
    wire::UserSnapshot returnHome();
    static wire::UnitStatsSnapshot snapshotOf(int unit, const std::map<int, LevelByStat>& units);
    // What has happened since the last look, be it at these or at the snapshot, and among it the answer to
    // the last request.
    std::vector<Notice> takeNotices(std::optional<Notice> answer = {});
    // They are away, and hear of it when they come home.
    void setNewsAside();
    // They were gone before they could see what has been told of their absence.
    void takeNewsBack();

    // Jobs end, mines fill, the hero rests, also for the time in which nobody was there.
    void passTime(double now);
    double nextEvent() const;  // wall time at which the next job ends; infinity if none runs

    using Result = wire::ResultCodes;

    // --- The city (Player.cpp)
    Result construct(const wire::ConstructBuildingMessage& wish);
    Result upgrade(const wire::UpgradeBuildingMessage& wish);
    Result finishConstruction(int instanceId);
    Result cancelConstruction(int instanceId);
    Result move(int instanceId, const wire::ParcelPosition& to);
    Result harvest(int instanceId);
    Result changeTowerClass(const wire::ChangeTowerClassMessage& wish);
    Result finishTowerClass(int instanceId);
    Result cancelTowerClass(int instanceId);

    // --- The army (PlayerArmy.cpp)
    Result upgradeStat(const wire::UpgradeStatMessage& wish);
    Result finishStat(int statType, int unitId, int statId);
    Result cancelStat(int statType, int unitId, int statId);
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

    // --- Battles (PlayerBattle.cpp)
    // Their hero needs no rest and is lent strength, for as many battles as that may take.
    bool isLearning() const;
    double lootableGold() const;
    int headquarters() const { return highestLevelOf(BuildingTypeInfo::CITY_CENTER); }
    double restRatio() const;    // 1: the hero is at full strength
    double searchPrice() const;  // of a look at another city
    Result paySearch(bool topOff);
    void refundSearch(double price);  // for one that was gone when the battle should begin
    wire::ForeignCitySnapshot asTarget() const;
    wire::BattleSetup battleSetup() const;
    wire::BattleRelatedMilitarySnapshot army() const;
    double setStakeAside(double gold);  // as much of it as can still be lost
    void takeStakeBack();
    double endAttack(const BattleScore& score);  // the gold for which there was room
    int endDefence(const BattleScore& score);    // what it changes of their fame
    // Their client passes over much of what it hears, until it asks for the whole picture again.
    void setAwayFromHome() { isAtHome_ = false; }
    // The same, and until then they fight with the army that it knows now.
    void leadArmyOut();
    bool isAfield() const { return afield_.has_value(); }

    // --- Themselves (PlayerProgress.cpp)
    // `take` tells whether nobody else is called that.
    Result changeName(const std::string& name, const std::function<bool(const std::string&)>& take);
    Result claimAchievement(int achievementId);
    Result keepTutorial(const std::vector<Bytes>& progress);
    void receiveGems(std::int64_t gems);
    void completeTutorial();
    void tellSeason();
    static int titleId(const DomainInfo& rules, std::int64_t fame);

private:
    // What the client is told.
    template <wire::Message Message>
    void tell(Message message, bool isNews = false) {
        message.resultCode = wire::ResultCodes::RESULT_SUCCESS;
        notices_.emplace_back(message).isNews = isNews;
    }
    // The answer to the request comes after what was told so far. Without this it comes first.
    void answerHere() { answerAt_ = notices_.size(); }
    void setNewsAside(std::vector<Notice>& notices);
    void tellGold();
    void tellGems();
    void tellJob(const CityJob& job, wire::UpgradeEventType event);
    void tellAchievement(int family);
    void announceStats(int statType, int unitId);
    static wire::StatUpgradeEventNotification statNotice(int statType, int unitId, int statId, int level);
    wire::ResourceAmounts goldAmount() const;
    wire::UserConstructionsSnapshot constructions() const;
    wire::HeroSlotsSnapshot slotsOfActiveHero() const;
    wire::AchievementProgressSnapshot achievementSnapshot(int family) const;
    wire::UserAchievementsSnapshot achievements() const;

    // What stands.
    CityBuilding* find(int instanceId);

    // What the rules say of it.
    CityRules::City city() const;
    CityRules::Building viewOf(const CityBuilding& building) const;
    int highestLevelOf(int typeId) const { return CityRules::highestLevelOf(city().buildings, typeId); }
    double storeGold(double amount);  // as much of it as fits; the rest is lost
    double goldCapacity() const { return CityRules::goldCapacity(city().buildings, rules_); }
    // Why a wish is refused. `ownCodes` are those that only this kind of wish has.
    static Result codeOf(const CityRules::Requirements& requirements,
                         std::initializer_list<std::pair<CityRules::Need, Result>> ownCodes);
    Result checkPlace(int instanceId, const BuildingTypeDIO& type, const wire::ParcelPosition& at) const;

    // Works of all kinds.
    struct Payment {
        bool topOff;         // gems for gold that is missing
        bool finishOngoing;  // gems for the job that has to end first
    };
    Result begin(const CityJob& job, const Payment& payment, Result ifOccupied);
    Result finish(CityJob* job, Result ifMissing);
    Result cancel(CityJob* job, Result ifMissing);
    CityJob* running(CityJob::Kind kind, int subject, int target = any, int statType = any);
    static constexpr int any = -1;
    CityJob* inTheWayOf(const CityJob& job);
    CityJob* due();
    CityJob take(CityJob& job);
    void complete(const CityJob& job);
    void enjoy(const CityBuilding& building);
    void digGold(double milliseconds);
    void shorten(double milliseconds);

    // The army.
    LevelByStat* statsOf(int statType, int unitId);
    void welcomeTroops(int academyLevel);
    void discoverSpells(int factoryLevel);
    void forgetForeignStats(int spell);
    void joinHero(wire::HeroSlotType type, int id);
    void equip(const HeroTypeDIO& hero);
    void equipGuests();

    // Battles.
    double ofHeadquarters(BuildingSpecificInfoType value) const;
    wire::BattleSetup setupNow() const;
    wire::BattleRelatedMilitarySnapshot armyNow() const;
    Lesson lesson() const;

    // Progress.
    void changeFame(int change);
    void tellTitle();
    void gainExperience(int amount, int instanceId);
    void openFeature(wire::NewFeatureType kind, int id);
    void advance(wire::AchievementFamilyType family, int amount);

    const DomainInfo& rules_;
    PlayerState my_;
    std::vector<Notice> notices_;
    std::size_t answerAt_ = 0;
    decltype(PlayerState::untoldWorks) toldWorks_;  // as they came home
    decltype(PlayerState::newFeatures) toldFeatures_;
    bool isAtHome_ = true;
    struct Afield {
        wire::BattleSetup setup;
        wire::BattleRelatedMilitarySnapshot army;
        double searchPrice;  // as the game shows it there
    };
    std::optional<Afield> afield_;
};
