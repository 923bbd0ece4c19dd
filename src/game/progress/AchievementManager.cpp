#include "game/progress/AchievementManager.h"

#include <algorithm>

#include "base/Log.h"
#include "data/DomainInfo.h"
#include "game/AnswerCommand.h"
#include "state/StateEvents.h"

std::vector<AchievementInfo> AchievementManager::getAchievementInfoVector() const {
    std::vector<AchievementInfo> all;
    for (const auto& [family, info] : user->achievements) all.push_back(info);
    std::ranges::stable_sort(
        all, {}, [this](const AchievementInfo& info) { return domain->getAchievement(info.id)->order; });
    return all;
}

void AchievementManager::claimAchievement(int achievementId) {
    wire::ClaimAchievementMessage message;
    message.achievementId = achievementId;
    server->send(message);
}

AchievementInfo* AchievementManager::currentOf(int family) {
    const auto found = user->achievements.find(family);
    return found == user->achievements.end() ? nullptr : &found->second;
}

void AchievementManager::add(int achievementId, int progress, AchievementStateType state) {
    const AchievementTypeDIO* type = domain->getAchievement(achievementId);
    if (!type) return log(LoggerContexts::GAME, "There is no achievement " + std::to_string(achievementId));
    user->achievements[type->groupId] = {achievementId, type->groupId, progress, type->starLevel, state};
}

// Each list builds on the one before it.
void AchievementManager::initializeAchievements(const wire::UserAchievementsSnapshot& snapshot) {
    for (const wire::AchievementProgressSnapshot& progress : snapshot.achievements)
        add(*progress.id, *progress.progress, AchievementStateType::IN_PROGRESS);

    for (const int id : snapshot.unclaimedAchievements) {
        const AchievementTypeDIO* type = domain->getAchievement(id);
        if (!type) continue;
        AchievementInfo* current = currentOf(type->groupId);
        // Of two steps the one that can be claimed is shown first.
        if (current && current->id == id)
            current->state = AchievementStateType::UNCLAIMED;
        else
            add(id, type->maxProgress, AchievementStateType::UNCLAIMED);
    }

    // Ids rise within a family, so in the end its last step is left.
    for (const int id : snapshot.completedAchievements) {
        const AchievementTypeDIO* type = domain->getAchievement(id);
        if (!type) continue;
        const AchievementInfo* current = currentOf(type->groupId);
        if (!current || current->id < id) add(id, type->maxProgress, AchievementStateType::COMPLETED);
    }
}

void AchievementManager::updateAchievementInfo(const wire::AchievementProgressSnapshot& progress) {
    const AchievementTypeDIO* type = domain->getAchievement(*progress.id);
    if (!type) return log(LoggerContexts::GAME, "There is no achievement " + std::to_string(*progress.id));
    const bool isReached = *progress.progress >= type->maxProgress;
    AchievementInfo* current = currentOf(static_cast<int>(*progress.family));
    if (!current || current->id != type->id)
        return add(type->id, *progress.progress,
                   isReached ? AchievementStateType::UNCLAIMED : AchievementStateType::IN_PROGRESS);
    current->progress = *progress.progress;
    if (isReached) current->state = AchievementStateType::UNCLAIMED;
}

void AchievementManager::claimed(int achievementId) {
    const AchievementTypeDIO* type = domain->getAchievement(achievementId);
    AchievementInfo* current = type ? currentOf(type->groupId) : nullptr;
    if (!current || current->id != achievementId || !type->isLast) return;
    current->state = AchievementStateType::COMPLETED;
    bus->dispatch(ModelUpdateEvent::ACHIEVEMENTS_UPDATED);
}

// --- Messages

namespace {

class HandleClaimAchievementResponseMessageCommand : public AnswerCommand {
public:
    using AnswerCommand::AnswerCommand;
    void execute(const wire::ClaimAchievementResponseMessage& answer) {
        if (!isRefused(answer, answer.achievementId))
            context().get<AchievementManager>().claimed(*answer.achievementId);
    }
};

class HandleAchievementProgressUpdatedEventNotification : public AnswerCommand {
public:
    using AnswerCommand::AnswerCommand;
    void execute(const wire::AchievementProgressUpdatedEventNotification& notice) {
        if (isRefused(notice) || !notice.snapshot) return;
        context().get<AchievementManager>().updateAchievementInfo(*notice.snapshot);
        dispatch(ModelUpdateEvent::ACHIEVEMENTS_UPDATED);
    }
};

}  // namespace

void bindAchievements(ServerMessages& messages) {
    messages.map<wire::ClaimAchievementResponseMessage, HandleClaimAchievementResponseMessageCommand>();
    messages.map<wire::AchievementProgressUpdatedEventNotification,
                 HandleAchievementProgressUpdatedEventNotification>();
}
