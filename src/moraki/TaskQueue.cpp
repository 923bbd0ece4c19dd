/*
 * Keeps tasks in order and runs them from a behavior in the scene. Adding a task wakes the runner,
 * whose update() works on the front task until none is left. A task that ends well is announced
 * and then taken out, while one that throws is removed, cancelled and reported. Queue and runner
 * point at each other, so bind() and destroy() must keep both ends in step.
 */
#include "moraki/TaskQueue.h"

#include <algorithm>
#include <utility>

#include "moraki/GameRoot.h"

int TaskQueue::addTask(std::shared_ptr<Task> task) {
    if (runner_) runner_->enable();
    if (task->taskId < 0) task->taskId = TASK_ID_COUNTER++;
    queue_.push_back(std::move(task));
    return static_cast<int>(queue_.size());
}

void TaskQueue::removeTask(const std::shared_ptr<Task>& task) {
    bool found = false;
    // The running task counts as found even if it has left the queue; the flag sees to a single
    // cancel().
    if (runner_ && task && runner_->task == task) {
        runner_->task = nullptr;
        found = true;
    }
    const auto place = std::find(queue_.begin(), queue_.end(), task);
    if (place != queue_.end()) {
        queue_.erase(place);
        found = true;
    }
    if (found) task->cancel();
    // Looked at after cancel(), which may have added a task that needs the runner.
    if (queue_.empty() && runner_) runner_->disable();
}

void TaskQueue::removeAllTasks() {
    queue_.clear();
    if (runner_) runner_->disable();
}

void TaskQueue::completeTask(std::size_t index) {
    const std::shared_ptr<Task> task = queue_[index];
    taskFinishedFromQueue.dispatch(*task);
    // Not by its index: a listener may have changed the queue.
    const auto place = std::find(queue_.begin(), queue_.end(), task);
    if (place != queue_.end()) queue_.erase(place);
}

void TaskQueue::snoozeCurrentTask() {
    if (!queue_.empty()) std::rotate(queue_.begin(), queue_.begin() + 1, queue_.end());
}

int TaskQueue::getTaskByReference(const Task& task) const {
    for (std::size_t i = 0; i < queue_.size(); ++i)
        if (queue_[i].get() == &task) return static_cast<int>(i);
    return -1;
}

void BattleTaskQueue::completeTask(std::size_t index) {
    // The index is used again afterwards, so ready_ must leave the task in its place.
    if (ready_) ready_(*queue_[index]);
    TaskQueue::completeTask(index);
}

void TaskRunner::bind() {
    const std::shared_ptr<TaskQueue> before = std::exchange(queue_, GameRoot::of(*owner()).taskQueue);
    // Set before the old tasks move over, so that addTask() can wake this runner.
    queue_->runner_ = this;
    if (!before || before == queue_) return;
    before->runner_ = nullptr;
    for (auto& waiting : std::exchange(before->queue_, {})) queue_->addTask(std::move(waiting));
}

void TaskRunner::config() {
    startEnabled = false;
    Behavior::config();
    // Tasks may have been queued before there was a runner to wake.
    if (!queue_->isEmpty()) enable();
}

void TaskRunner::destroy() {
    Behavior::destroy();
    if (queue_) queue_->removeAllTasks(), queue_->runner_ = nullptr;
}

void TaskRunner::update() {
    const std::shared_ptr<TaskQueue> queue = queue_;
    while ((task = queue->currentTask())) {
        const std::shared_ptr<Task> running = task;
        try {
            running->run(Task::noLimit);
            // A task may have been taken out during its own run; then another one or none is in
            // front, and completing would hit the wrong one.
            if (queue->currentTask() == running) queue->completeTask();
        } catch (...) {
            // It must not hold up the others.
            queue->removeTask(running);
            owner()->root()->onError(std::current_exception(), "Current behavior" + std::string(typeId()));
        }
    }
}
