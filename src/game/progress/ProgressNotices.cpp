#include "game/progress/ProgressNotices.h"

#include "city/CoreManager.h"
#include "game/AnswerCommand.h"
#include "game/progress/NewFeatureUnlockedManager.h"
#include "services/Constants.h"
#include "state/InterfaceEvents.h"
#include "state/StateEvents.h"
#include "state/UserInfo.h"

namespace {

class HandleXPAmountChangedEventNotificationCommand : public PCommand {
public:
    using PCommand::PCommand;
    void execute(const wire::XPAmountChangedEventNotification& notice) {
        if (notice.xp) context().get<UserInfo>().experiencePoints = static_cast<double>(*notice.xp);
        context().get<CoreManager>().harvestExperience(*notice.sourceBuildingInstanceId, static_cast<int>(*notice.addedXpAmount));
        dispatch(ModelUpdateEvent::XP_INFO_UPDATED);
    }
};

class HandleUserLevelIncreasedEventNotificationCommand : public PCommand {
public:
    using PCommand::PCommand;
    void execute(const wire::UserLevelIncreasedEventNotification& notice) {
        UserInfo& user = context().get<UserInfo>();
        if (notice.requiredXpAmountBetweenLevels) user.totalXPForLevel = static_cast<double>(*notice.requiredXpAmountBetweenLevels);
        user.level = *notice.newLevel;
        dispatch(ModelUpdateEvent::LEVEL_INFO_UPDATED);
    }
};

class HandleNewFeatureUnlockedEventNotification : public PCommand {
public:
    using PCommand::PCommand;
    void execute(const wire::NewFeatureUnlockedEventNotification& notice) {
        if (!notice.snapshot) return;
        context().get<NewFeatureUnlockedManager>().addNewUnlockedFeature(*notice.snapshot);
        dispatch(NewFeatureUnlockedLayerEvent::CONSUME);
    }
};

class HandleChangeNameResponseMessageCommand : public AnswerCommand {
public:
    using AnswerCommand::AnswerCommand;
    void execute(const wire::ChangeNameResponseMessage& answer) {
        if (isRefused(answer)) return;
        const std::string& name = context().get<UserInfo>().newName;
        if (!name.empty()) theConstants().playerName = name;
        dispatch(ModelUpdateEvent::NAME_UPDATED);
    }
};

}  // namespace

void bindProgressNotices(ServerMessages& messages) {
    messages.map<wire::XPAmountChangedEventNotification, HandleXPAmountChangedEventNotificationCommand>();
    messages.map<wire::UserLevelIncreasedEventNotification, HandleUserLevelIncreasedEventNotificationCommand>();
    messages.map<wire::NewFeatureUnlockedEventNotification, HandleNewFeatureUnlockedEventNotification>();
    messages.map<wire::ChangeNameResponseMessage, HandleChangeNameResponseMessageCommand>();
}
