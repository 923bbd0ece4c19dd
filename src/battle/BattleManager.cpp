/*
 * Leads a battle through its stages: config() prepares it, startBattle() sets clock, frames and
 * random numbers to a known start and arms the buildings, endBattleWitDelay() fixes the result,
 * and endBattle() clears the field. Between decision and end the battle goes on, and update()
 * watches for the moment to stop. AttackInfo carries the stage and the result. The replay takes
 * the same path, but feeds in recorded frame lengths and deployments and replaces the steps that
 * tell of the battle with empty ones.
 */
#include "battle/BattleManager.h"

#include <algorithm>
#include <limits>

#include "base/Numbers.h"
#include "battle/BattleEntityController.h"
#include "battle/BattleFieldController.h"
#include "battle/BattleMinds.h"
#include "battle/BattleSpellController.h"
#include "battle/BuildingCombatant.h"
#include "battle/Combatant.h"
#include "battle/DeployManager.h"
#include "battle/EnergyManager.h"
#include "battle/HealthBarWarning.h"
#include "battle/ParticleManager.h"
#include "battle/StateEffect.h"
#include "city/BuildingAI.h"
#include "city/BuildingData.h"
#include "city/CanvasGameRoot.h"
#include "city/CityComponent.h"
#include "city/MorakiNotifier.h"
#include "city/TurretAnimation.h"
#include "data/DomainInfo.h"
#include "moraki/FpsSync.h"
#include "moraki/TaskQueue.h"
#include "state/AttackInfo.h"
#include "state/BattleEvents.h"

BattleManager::BattleManager() = default;
BattleManager::~BattleManager() = default;

BattleManager* BattleManager::of(const CanvasGameRoot& root) {
    // The cast is not checked: the scene's battle manager has to be one of this class.
    return static_cast<BattleManager*>(root.battleManager());
}

void BattleManager::bind() {
    ScenePart::bind();
    attack_ = &root().context().get<AttackInfo>();
}

void BattleManager::config() {
    if (initialized) return;
    // Being enabled means that the battle is running, so it must stay off until
    // resetComponentsForBattle() turns it on.
    startEnabled = false;
    BaseBattleManager::config();
    deployManager = std::make_unique<DeployManager>(*this);
    healthBarWarning = hold(&root().install<HealthBarWarning>());
    wakeArmies();
    root().notifier->notify(BattleRecordEvent::PREPARED);
}

// Their pictures are read when somebody first asks for one. Now there is time for it.
void BattleManager::wakeArmies() const {
    // A hero may be unknown and leave a null in this list; the loop below skips it, and units
    // without pictures too.
    std::vector<const GenericUnitTypeDIO*> units{root().domainInfo->getHero(attack().defendingHeroId)};
    if (const auto& hero = root().cityInfo->home.activeHero) {
        units.push_back(root().domainInfo->getHero(hero->heroId));
        for (const wire::HeroSlot& slot : hero->slotsOfHero)
            units.push_back(root().domainInfo->getTroop(*slot.id));
    }
    for (const GenericUnitTypeDIO* unit : units) {
        if (!unit || !unit->unitVisualTypeDIO) continue;
        for (const UnitVisualLevelTypeDIO& level : unit->unitVisualTypeDIO->unitVisualLevelVector)
            for (const UnitAssetTypeDIO& part : level.unitAssetVector)
                root().atlasReference(part.rootName + "-d0-f0");
    }
}

void BattleManager::destroy() {
    if (isDestroyed()) return;
    endBattle();
    // If the battle was running, endBattle() has taken the warning out already, so ask whether it
    // still has an owner.
    if (Component* warning = healthBarWarning.get(); warning->owner()) root().remove(*warning);
    // Its fighters hold the battle: now it lets go of them.
    if (bec) bec->forgetEverybody();
    deployManager->energyManager = nullptr;
    BaseBattleManager::destroy();
}

void BattleManager::deployByUser(Point at) {
    deployManager->deployByUser(at);
}

void BattleManager::setDeployTargetId(int deployId) {
    deployManager->setDeployTargetId(deployId);
}

double BattleManager::energy() const {
    return deployManager->energy();
}

void BattleManager::deploy(int deployId, Point at) {
    deployManager->deploy(deployId, at);
}

void BattleManager::refillEnergy() {
    constexpr double full = 100;
    // Adds only what is missing: an energy of 35 gets 65. Without a store nothing happens.
    if (EnergyManager* store = deployManager->energyManager.get()) store->addEnergy(full - store->energy);
}

// --- The start

void BattleManager::startBattle() {
    // Only a battle still in the looking stage can start, so a second call does nothing.
    if (attack().stage != AttackInfo::Stage::looking) return;
    attack().stage = AttackInfo::Stage::fighting;
    resetComponentsForBattle();
    bfc = hold(&root().install<BattleFieldController>());
    bec = std::make_unique<BattleEntityController>(*this);
    bsc = std::make_unique<BattleSpellController>(*this);
    attack().earnedStars = 0;
    attack().headquartersDestroyed = false;
    // Comes after the controllers are made, because arm() hands the city center to bec.
    armBuildings();
    started();
}

// From here on, a replay has to come to the same numbers.
void BattleManager::resetComponentsForBattle() {
    const std::shared_ptr<FpsSync> clock = makeClock();
    root().useSync(clock);
    clock->init();
    root().frameNum = 0;
    root().TIME_FACTOR = 1;
    // A fixed seed makes battle and replay draw the same random numbers.
    root().pseudoRandomGenerator.seed = 123456;
    // A fresh queue, so that jobs from before the start don't reach into the battle.
    root().taskQueue = std::make_shared<BattleTaskQueue>();
    root().taskManager->init();
    clock->update();
    startTime_ = clock->lastRealTime;
    // Nothing is decided yet, so update() must not find the end reached.
    endTime_ = std::numeric_limits<std::int32_t>::max();
    enable();
}

std::shared_ptr<FpsSync> BattleManager::makeClock() {
    auto clock = std::make_shared<RecordedFpsSync>(Root::FPS, root());
    // The clock's packs of frame lengths are passed on as events, from which a record can be made.
    // The listener holds this manager, and endBattle() later puts another clock in place.
    clock->notifier.add(this, [this](int index, const Bytes& bytes) {
        DeltaTimePackEvent news;
        news.pack.index = index;
        news.pack.pack = bytes;
        root().notifier->notify(DeltaTimePackEvent::READY, news);
    });
    return clock;
}

void BattleManager::started() {
    attack().battleStartTime = static_cast<double>(root().clock().now());
    root().notifier->notify(StartBattleEvent::STARTED, {attack().defenderId});
    root().notifier->notify(BattleRecordEvent::STARTED);
}

// In ascending instance id: who is armed first also decides and strikes first.
void BattleManager::armBuildings() {
    for (const auto& [id, building] : root().cityComponent()->buildings) arm(*building);
}

void BattleManager::arm(GameSprite& building) {
    const auto data = hold(building.get<BuildingData>());
    // The parts go on in this order, and init() comes last, when all of them are there. A building
    // for which BattleMinds has no mind still becomes a combatant.
    auto& combatant = building.add<BuildingCombatant>(data);
    building.add<StateEffectManager>();
    if (const auto mind = BattleMinds::makeFor(*data->info)) building.add(mind);
    if (TurretAnimation* turret = building.get<TurretAnimation>()) turret->setDirection(0);
    if (data->dio->id == BuildingTypeInfo::CITY_CENTER) bec->setHeadQuarters(combatant);
    building.init();
}

// --- The end

void BattleManager::endBattleWitDelay(int seconds) {
    if (!isRunning()) return;
    // Counts in milliseconds: a start at 1000, a present time of 61000 and a duration of 180000
    // leave 120000, which is stored as 120 seconds. An overrun is stored as 0.
    const double left = attack().battleDuration - wrappingSum(root().sync().lastRealTime, -startTime_);
    // The damage is a share and not a number up to 100: a city at 0.35 gives 0.65.
    attack().battleResult = {.damagePercent = 1 - bec->cityHealthRatio,
                             .hqDemolished = attack().headquartersDestroyed,
                             .remainingDurationInSeconds = toInt32(std::max(left, 0.0) / 1000),
                             .userClickedEndBattle = attack().endBattleButtonClicked};
    attack().energyLeft = energy();
    attack().stage = AttackInfo::Stage::decided;
    root().notifier->notify(StopBattleTimerEvent::STOP);
    if (seconds <= 0) return endBattle();
    // The earlier end wins, so another call can bring the end forward but not put it off. At 61000
    // a delay of 3 seconds sets 64000, and the first pass later than that ends the battle.
    endTime_ = std::min(endTime_, root().sync().lastRealTime + 1000 * seconds);
}

// Here and not among the jobs of TimeOut: looks have jobs there, too, and would move the end within its pass.
void BattleManager::update() {
    if (endTime_ < root().sync().lastRealTime) endBattle();
}

void BattleManager::endBattle() {
    if (!isRunning()) return;
    // One that was torn down has no result, and nobody hears of it. Neither has one that a server has booked
    // while it was fought.
    const bool hasResult = attack().stage == AttackInfo::Stage::decided;
    if (hasResult) takeWhatHasFallen();
    // The stage only moves forward here: if it is already past this one, it stays. This relies on
    // the order of the enum's values.
    attack().stage = std::max(attack().stage, AttackInfo::Stage::over);  // from now on nobody is hurt
    // From here isRunning() is false, so a further call to endBattle() returns at once.
    disable();
    ParticleManager::of(root()).reset();
    root().remove(*bfc);
    bec->removeUnits();
    bsc->removeSpells();
    // No tower shall go on fighting for the other side.
    for (const auto& [id, building] : root().cityComponent()->buildings)
        building->get<StateEffectManager>()->removeAllStateEffects();
    root().remove(*healthBarWarning);

    // The collected frame lengths have to be flushed before the next line replaces the clock that
    // holds them, and before ended() reports the end.
    if (auto* recording = dynamic_cast<RecordedFpsSync*>(&root().sync()))
        recording->deflateAndFlushCollectedData();
    root().useSync(std::make_shared<FpsSync>(Root::FPS, root()));
    if (hasResult) ended();
}

// The screen has shown it, so it counts. The time left stays that of the deciding moment.
void BattleManager::takeWhatHasFallen() {
    // Needs the result that endBattleWitDelay() has stored, so it is called only in the decided
    // stage.
    attack().battleResult->damagePercent = 1 - bec->cityHealthRatio;
    attack().battleResult->hqDemolished = attack().headquartersDestroyed;
}

bool BattleManager::hasEnded() const {
    return attack().battleEnded();
}

void BattleManager::ended() {
    root().notifier->notify(BattleRecordEvent::ENDED);
}

void BattleManager::deployed(int deployId, Point at, int targetId) {
    DeploymentEvent news;
    news.deployment.deployType = deployId;
    news.deployment.x = at.x;
    news.deployment.y = at.y;
    // The replay finds the moment of a deployment by this number, which counts from the battle's
    // start.
    news.deployment.frameNum = root().frameNum;
    news.deployment.targetId = targetId;
    root().notifier->notify(DeploymentEvent::DEPLOYED, news);
}

// --- Again

void ReplayBattleManager::startBattle() {
    BattleManager::startBattle();
    // Removed first, so that a repeated start can't leave two entries, which would deploy
    // everybody twice.
    root().passBegins.remove(this, &ReplayBattleManager::deployRecorded);
    root().passBegins.add(this, &ReplayBattleManager::deployRecorded);
}

void ReplayBattleManager::destroy() {
    // The signal refers to this object and must let go of it before it is torn down.
    if (!isDestroyed()) root().passBegins.remove(this, &ReplayBattleManager::deployRecorded);
    BattleManager::destroy();
}

std::shared_ptr<FpsSync> ReplayBattleManager::makeClock() {
    auto clock = std::make_shared<ReplayFpsSync>(Root::FPS, root());
    std::vector<DeltaTimePack> packs;
    for (const wire::BattleDeltaTimePack& pack : record_.deltaTimes)
        packs.push_back({*pack.index, *pack.pack});
    clock->setDeltaTimeVector(std::move(packs));
    // When the recorded frames run out, the replay is decided and ended in one go, without the
    // usual delay.
    clock->replayEnded.add(this, [this] { endBattleWitDelay(0); });
    return clock;
}

void ReplayBattleManager::deployRecorded() {
    // Goes through the whole record at each pass. Two deployments with frame number 120 both
    // happen when the count is 120, in the order of the record, and each adds what deploy()
    // returns to the accepted ones.
    for (const wire::DeploymentMessage& each : record_.deployments)
        if (*each.frameNum == root().frameNum)
            accepted_ += deployManager->deploy(*each.deployType, {*each.x, *each.y}, *each.targetId);
}
