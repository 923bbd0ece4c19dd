#pragma once

#include <cstdint>
#include <functional>
#include <limits>
#include <memory>
#include <vector>

#include "base/SimulationSignal.h"
#include "moraki/Component.h"

class GameRoot;
class TaskRunner;

// A piece of work that waits for its turn.
class Task {
public:
    virtual ~Task() = default;

    // The scene sets no limit: a task that stopped by the machine's clock would end in another pass of a
    // replay.
    static constexpr std::int32_t noLimit = std::numeric_limits<std::int32_t>::max();
    // Works for at most so many milliseconds. True when done; else it wants to go on later.
    virtual bool run(std::int32_t budget) = 0;
    // It was taken out before it was done.
    virtual void cancel() {}

    // A label, given by the first queue; nothing depends on its value.
    std::int32_t taskId = -1;
};

// First in, first out.
class TaskQueue {
public:
    TaskQueue() = default;
    TaskQueue(const TaskQueue&) = delete;
    TaskQueue& operator=(const TaskQueue&) = delete;
    virtual ~TaskQueue() = default;

    std::shared_ptr<Task> currentTask() const { return queue_.empty() ? nullptr : queue_.front(); }
    int addTask(std::shared_ptr<Task> task);  // the number that waits now
    // Takes it out and cancels it, also while it runs.
    void removeTask(const std::shared_ptr<Task>& task);
    void removeAllTasks();  // cancels none

    // Tells everybody and takes it out.
    virtual void completeTask(std::size_t index = 0);
    void snoozeCurrentTask();  // to the end

    std::int32_t TASK_ID_COUNTER = 0;  // the next task's label

    bool isEmpty() const { return queue_.empty(); }
    std::size_t length() const { return queue_.size(); }
    int getTaskByReference(const Task& task) const;  // −1: not here

    SimulationSignal<Task&> taskFinishedFromQueue;

protected:
    std::vector<std::shared_ptr<Task>> queue_;

private:
    friend class TaskRunner;
    TaskRunner* runner_ = nullptr;
};

// The queue of a battle: it hands each finished task out before it completes it.
class BattleTaskQueue : public TaskQueue {
public:
    explicit BattleTaskQueue(std::function<void(Task&)> ready = {}) : ready_(std::move(ready)) {}
    void completeTask(std::size_t index = 0) override;

private:
    const std::function<void(Task&)> ready_;
};

// Runs all that waits in the root's queue, in one pass and before the clock's step, so that a battle and its
// replay get their paths at the same moment. Binding it again gives it the root's present queue,
// with all that still waits in the one before.
class TaskRunner : public Behavior {
public:
    static constexpr ComponentKey<TaskRunner> key{"TaskRunner"};
    TaskRunner() : Behavior(PRIORITY_SYSTEM_INTERRUPT) {}

    void bind() override;
    void config() override;
    void update() override;
    void destroy() override;

    std::shared_ptr<Task> task;  // the one at work

private:
    std::shared_ptr<TaskQueue> queue_;
};
