#pragma once

#include <cstdint>
#include <memory>

#include "base/SimulationSignal.h"
#include "battle/BattleCounts.h"
#include "city/BattleParts.h"
#include "city/Parts.h"

struct AttackInfo;
class BattleEntityController;
class BattleFieldController;
class BattleSpellController;
class BuildingCombatant;
class DeployManager;
class FpsSync;
class HealthBarWarning;

// One battle over the city on the screen, from its preparation to its end. It waits for the hero, or for the
// end of the time before the battle; then it counts time, frames and random numbers anew and arms the city.
//
// All that decides a battle happens inside of the scene's passes or by deploy(), and depends on nothing but
// the city, the army, the lengths of the frames and the deployments. So a record of these is the battle.
class BattleManager : public ScenePart<BaseBattleManager> {
public:
    BattleManager();
    ~BattleManager() override;

    // The present battle of a scene.
    static BattleManager* of(const CanvasGameRoot& root);

    void deployByUser(Point at) override;
    void setDeployTargetId(int deployId) override;
    double energy() const;  // of the attacking hero, as soon as he is there
    void deploy(int deployId, Point at) override;
    void refillEnergy() override;

    void startBattle() override;
    void endBattleWitDelay(int seconds = 3) override;
    void endBattle();

    bool isRunning() const { return isEnabled(); }  // also while the last shots fall
    bool hasEnded() const;

    // --- Its parts. The last three come with the start, and stay to be read after the end.
    std::unique_ptr<DeployManager> deployManager;
    std::shared_ptr<HealthBarWarning> healthBarWarning;
    std::shared_ptr<BattleFieldController> bfc;   // who is where
    std::unique_ptr<BattleEntityController> bec;  // who fights, and what is left of the city
    std::unique_ptr<BattleSpellController> bsc;   // spells and abilities

    SimulationSignal<BuildingCombatant&> buildingDestroyed;
    BattleCounts counts;

    CanvasGameRoot& root() const { return scene(); }
    AttackInfo& attack() const { return *attack_; }

    void bind() override;
    void config() override;
    void update() override;
    void destroy() override;

protected:
    // What a battle does, and its replay does not: it tells what is needed to play it again.
    virtual std::shared_ptr<FpsSync> makeClock();
    virtual void started();
    virtual void ended();
    virtual void deployed(int deployId, Point at, int targetId);

private:
    friend class DeployManager;

    void wakeArmies() const;
    void takeWhatHasFallen();
    void resetComponentsForBattle();
    void armBuildings();
    void arm(GameSprite& building);

    AttackInfo* attack_ = nullptr;
    std::int32_t startTime_ = 0, endTime_ = 0;  // real time of the scene's clock
};

// The same battle again, from its record. It tells nobody but the screen.
class ReplayBattleManager : public BattleManager {
public:
    void setReplayDetails(RecordedBattle record) override { record_ = std::move(record); }

    // Whoever was deployed after the present frame. The scene calls it at the start of each pass.
    void deployRecorded();
    int acceptedDeployments() const { return accepted_; }

    void startBattle() override;
    void destroy() override;

private:
    std::shared_ptr<FpsSync> makeClock() override;
    void started() override {}
    void ended() override {}
    void deployed(int, Point, int) override {}

    RecordedBattle record_;
    int accepted_ = 0;
};
