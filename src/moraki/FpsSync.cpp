/*
 * Turns each pass into one step of real and game time, with advance() as the common end of all
 * three clocks. The plain clock measures the step, the recording one also appends its length to a
 * pack, and the replaying one reads lengths back from such packs. A replay compares the recorded
 * time with the machine's clock and then waits, or leaves frames undrawn, to keep pace.
 */
#include "moraki/FpsSync.h"

#include <algorithm>

#include "base/Clock.h"
#include "base/Log.h"
#include "base/Numbers.h"
#include "base/Pace.h"
#include "base/StepPacks.h"
#include "base/VarInt.h"
#include "moraki/Root.h"

namespace {

// With all its room from the start, so that the steps of a battle allocate nothing.
ByteBuffer emptyPack() {
    // A pack is handed out after it has grown beyond packLength, so the last step may run over;
    // the ten extra bytes leave room for it.
    Bytes room;
    room.reserve(packLength + 10);
    return ByteBuffer(std::move(room));
}

}  // namespace

FpsSync::FpsSync(int framesPerSecond, Root& root)
    : fps(framesPerSecond),
      root_(root),
      origin_(root.clock().now() / Pace::longestCount * Pace::longestCount) {}

std::int32_t FpsSync::now() const {
    return static_cast<std::int32_t>(root_.clock().now() - origin_);
}

bool FpsSync::isWornOut() const {
    return lastRealTime >= Pace::longestCount;
}

bool FpsSync::update() {
    const std::int32_t realTime = now();
    deltaTime = wrappingSum(realTime, -lastRealTime);
    advance(realTime, toInt32(currentGameTime + deltaTime * root_.TIME_FACTOR));
    return true;
}

void FpsSync::advance(std::int32_t realTime, std::int32_t gameTime) {
    // The order of these operations decides the last bit, and a replay needs that, too.
    precise = lastGameTime_ == 0 ? 0 : (static_cast<double>(gameTime) - lastGameTime_) * fps / 1000;
    elapsed = precise + over_;
    elapsedDiscrete = toInt32(elapsed);
    over_ = elapsed - elapsedDiscrete;

    // Both jumps are taken before the totals they compare with are overwritten.
    const std::int32_t realJump = wrappingSum(realTime, -lastRealTime),
                       gameJump = wrappingSum(gameTime, -currentGameTime);
    lastRealTime = realTime;
    currentGameTime = lastGameTime_ = gameTime;
    ++root_.frameNum;
    // stepped_ is set even if this is not the root's current clock; in that case the scene is not
    // told of the jump.
    if (!std::exchange(stepped_, true) && &root_.sync() == this) root_.moveMoments(realJump, gameJump);
}

void RecordedFpsSync::init() {
    deltaTimePool_ = emptyPack();
    index_ = 0;
    root_.frameNum = 0;
}

bool RecordedFpsSync::update() {
    FpsSync::update();
    generateVarint(deltaTimePool_, deltaTime);
    if (deltaTimePool_.bytes().size() > packLength) deflateAndFlushCollectedData();
    return true;
}

void RecordedFpsSync::deflateAndFlushCollectedData() {
    // The fresh pack is in place before the handlers run, so a step recorded by one of them would
    // go there.
    const ByteBuffer full = std::exchange(deltaTimePool_, emptyPack());
    notifier.dispatch(index_++, full.bytes());
}

void ReplayFpsSync::setDeltaTimeVector(std::vector<DeltaTimePack> packs) {
    std::stable_sort(packs.begin(), packs.end(),
                     [](const DeltaTimePack& a, const DeltaTimePack& b) { return a.index < b.index; });
    packs_.clear();
    for (DeltaTimePack& pack : packs) packs_.emplace_back(std::move(pack.pack));
    current_ = 0;
    // Without packs the usual steps begin at once, and replayEnded is not raised for it.
    generating_ = packs_.empty();
}

bool ReplayFpsSync::update() {
    bool render = keepPace();
    deltaTime = nextStep();
    recordedSinceSync_ = render ? deltaTime : wrappingSum(recordedSinceSync_, deltaTime);
    // The recorded length goes into both times unscaled; TIME_FACTOR plays no part here.
    advance(wrappingSum(lastRealTime, deltaTime), wrappingSum(currentGameTime, deltaTime));

    // While the replay lags, nine passes in a row stay undrawn and the tenth is drawn all the
    // same.
    if (!render && ++notRendered_ == 10) render = true;
    if (render) notRendered_ = 0;
    return render;
}

// False if the replay lags behind real time. If it is ahead, this waits.
bool ReplayFpsSync::keepPace() {
    constexpr std::int32_t longestLag = 2000;  // after a longer pause of the machine it goes on where it was
    // After a step of a second or more nothing is waited for or caught up: the comparison starts
    // afresh from now.
    if (lastSyncTime_ != 0 && deltaTime < 1000 && now() - lastSyncTime_ <= longestLag) {
        const std::int32_t realTime = toInt32((static_cast<double>(now()) - lastSyncTime_) * speedUp);
        // At speed 1, with 16 ms recorded since the last sync: after 10 real ms it waits 6, after
        // 50 it returns false and further steps add up until they reach the real time.
        if (recordedSinceSync_ < realTime) return false;
        if (recordedSinceSync_ > realTime) root_.clock().wait(recordedSinceSync_ - realTime);
    }
    lastSyncTime_ = now();
    return true;
}

std::int32_t ReplayFpsSync::nextStep() {
    while (!generating_) {
        if (current_ == packs_.size()) {
            trace("------------------------GIVEN FPS RECORD DATA FINISHED------------------- " +
                  std::to_string(root_.frameNum));
            generating_ = endIsNews_ = true;
            break;
        }
        ByteBuffer& pack = packs_[current_];
        try {
            if (pack.available() > 0) {
                const std::int32_t step = parseVarint(pack);
                // A negative length would turn time back, so the rest of its pack is dropped as
                // for a damaged one.
                if (step >= 0) return step;
            }
        } catch (const Error&) {
            // Damaged: the next pack may be better.
        }
        ++current_;
    }
    return Pace::usualFrame;
}

void ReplayFpsSync::passEnded() {
    // The flag is cleared first, and nothing of this clock is used after the dispatch, since a
    // handler may replace it.
    if (std::exchange(endIsNews_, false)) replayEnded.dispatch();
}

void ReplayFpsSync::resetSpeedUp() {
    recordedSinceSync_ = deltaTime;
    speedUp = 1;
}
