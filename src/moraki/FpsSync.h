#pragma once

#include <cstdint>
#include <vector>

#include "base/ByteBuffer.h"
#include "base/SimulationSignal.h"

class Root;

// The frame clock: each pass of the scheduler is one step. All scene code takes its time from here. A new
// clock counts from 0, so its first step covers the whole time since the program started; but after twelve
// days it begins again, since moments have 32 bits.
class FpsSync {
public:
    FpsSync(int framesPerSecond, Root& root);
    FpsSync(const FpsSync&) = delete;
    FpsSync& operator=(const FpsSync&) = delete;
    virtual ~FpsSync() = default;

    const int fps;
    // Of the last step:
    std::int32_t deltaTime = 0;  // its real length, ms
    double precise = 1;          // logical frames, 60 a second of game time
    double elapsed = 1;          // the same with the fraction carried over from before
    std::int32_t elapsedDiscrete = 1;
    // Since the start, ms:
    std::int32_t lastRealTime = 0;
    std::int32_t currentGameTime = 0;

    virtual void init() {}
    // Takes a step. True if the frame is to be drawn.
    virtual bool update();
    // Comes when the scheduler's pass is over.
    virtual void passEnded() {}
    // Another one should take over. Not in a battle, whose moments are recorded.
    virtual bool isWornOut() const;

protected:
    std::int32_t now() const;  // by the machine's clock
    void advance(std::int32_t realTime, std::int32_t gameTime);

    Root& root_;

private:
    const std::int64_t origin_;  // by the machine's clock
    std::int32_t lastGameTime_ = 0;
    double over_ = 0;
    bool stepped_ = false;
};

// Records the length of each step while a battle goes on.
class RecordedFpsSync : public FpsSync {
public:
    using FpsSync::FpsSync;
    void init() override;
    bool update() override;
    bool isWornOut() const override { return false; }
    // Hands out what was collected, even if it is nothing, and begins a new pack.
    void deflateAndFlushCollectedData();

    // A pack's index and its bytes: the steps' real lengths as varints, nothing else.
    SimulationSignal<int, const Bytes&> notifier;

private:
    ByteBuffer deltaTimePool_;
    int index_ = 0;
};

struct DeltaTimePack {
    int index = 0;
    Bytes pack;
};

// Takes the steps of a record, at the speed of real time. When the record has come to its end it goes on with
// steps of 16 ms.
class ReplayFpsSync : public FpsSync {
public:
    using FpsSync::FpsSync;
    // In any order.
    void setDeltaTimeVector(std::vector<DeltaTimePack> packs);
    bool update() override;
    void passEnded() override;
    bool isWornOut() const override { return false; }

    std::int32_t speedUp = 1;
    void resetSpeedUp();

    // Comes once, after the pass in which the record ended. A handler may put another clock in place.
    SimulationSignal<> replayEnded;

private:
    bool keepPace();
    std::int32_t nextStep();

    std::vector<ByteBuffer> packs_;
    std::size_t current_ = 0;
    bool generating_ = false;
    bool endIsNews_ = false;
    std::int32_t lastSyncTime_ = 0;
    std::int32_t recordedSinceSync_ = 0;
    int notRendered_ = 0;
};
