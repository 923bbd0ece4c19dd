/*
 * Sets up a whole battle scene without a screen and drives it frame by frame. The constructor
 * fills the context, listens for the news that makes up record_ and then creates the city. A new
 * battle goes on through deploy() and step(), which advances the battle's own clock, while
 * replay() hands a finished record to the ReplayBattleManager and runs as many frames as it has
 * steps. Both come to their outcome through end().
 */
#include "battle/HeadlessBattle.h"

#include "battle/ArmedBattleParts.h"
#include "battle/BattleHash.h"
#include "battle/BattleManager.h"
#include "battle/DeployManager.h"
#include "city/CanvasGameRoot.h"
#include "city/CoreManager.h"
#include "context/EventBus.h"
#include "data/DomainInfo.h"
#include "state/BattleEvents.h"

HeadlessBattle::HeadlessBattle(const DomainInfo& rules, const BattleSetting& setting)
    : HeadlessBattle(rules, setting, false) {}

// The context gets a pointer to the rules that owns nothing, so they survive the battle. City and
// attack are copied, so the caller's setting stays as it was.
HeadlessBattle::HeadlessBattle(const DomainInfo& rules, const BattleSetting& setting, bool isReplay) {
    // Nobody in the scene changes the rules.
    context_.provide(std::shared_ptr<DomainInfo>(std::shared_ptr<void>(), const_cast<DomainInfo*>(&rules)));
    context_.provide(std::make_shared<CityInfo>(setting.city));
    context_.provide(std::make_shared<AttackInfo>(setting.attack));
    context_.provide<BattleParts>(std::make_shared<ArmedBattleParts>());

    EventBus& bus = context_.get<EventBus>();
    bus.listen(DeltaTimePackEvent::READY,
               [this](const DeltaTimePackEvent& news) { record_.deltaTimes.push_back(news.pack); });
    bus.listen(DeploymentEvent::DEPLOYED,
               [this](const DeploymentEvent& news) { record_.deployments.push_back(news.deployment); });

    auto& holder = context_.get<GameRootHolder>();
    holder.machine.clock = &clock_;
    holder.machine.sortedLayers.assign(holder.machine.sortedLayers.size(), false);  // nobody looks
    holder.init();
    scene_ = holder.gameRoot();
    auto& core = context_.get<CoreManager>();
    core.createCity(isReplay ? CanvasMode::REPLAY : CanvasMode::VISIT);
    core.addBuildings(context_.get<CityInfo>().basic.buildings);
}

HeadlessBattle::~HeadlessBattle() {
    context_.ending.dispatch();
}

BattleManager& HeadlessBattle::battle() const {
    return *BattleManager::of(*scene_);
}

bool HeadlessBattle::deploy(int id, Point at) {
    return battle().deployManager->deploy(id, at);
}

void HeadlessBattle::step(int milliseconds) {
    clock_.advance(milliseconds);
    scene_->update();
}

bool HeadlessBattle::isOver() const {
    return battle().hasEnded();
}

BattleOutcome HeadlessBattle::end() {
    // The hash is taken before the battle is ended, so that it describes the state in which the
    // fighting stopped and not what the ending changes.
    const std::uint64_t hash = hashOf(battle());
    battle().endBattleWitDelay(0);
    const AttackInfo& attack = battle().attack();
    return {.result = attack.battleResult.value_or(BattleResultInfo{}),
            .stars = attack.earnedStars,
            .counts = battle().counts,
            .hash = hash};
}

BattleOutcome HeadlessBattle::replay(const DomainInfo& rules, const BattleSetting& setting,
                                     const RecordedBattle& record, const Watcher& afterEachFrame) {
    HeadlessBattle again(rules, setting, true);
    // The cast is unchecked: it relies on the `true` above, which makes the constructor create the
    // city in REPLAY mode.
    auto& battle = static_cast<ReplayBattleManager&>(again.battle());
    battle.setReplayDetails(record);
    battle.startBattle();
    const int frames = static_cast<int>(record.steps().size());
    // Whichever comes first ends the loop: a record of 500 steps whose battle is over at frame 430
    // stops there.
    while (again.scene_->frameNum < frames && !again.isOver()) {
        again.scene_->update();
        if (afterEachFrame) afterEachFrame(battle);
    }
    battle.deployRecorded();  // between the last frame and the end

    BattleOutcome outcome = again.end();
    outcome.isComplete = record.isComplete();
    // Only the numbers are compared: 12 recorded and 11 accepted deployments give false.
    outcome.wasAccepted = battle.acceptedDeployments() == static_cast<int>(record.deployments.size());
    return outcome;
}
