#include "game/progress/ProgressNotices.h"

#include <algorithm>

#include "city/CoreManager.h"
#include "game/AnswerCommand.h"
#include "game/progress/NewFeatureUnlockedManager.h"
#include "game/tutorial/TutorialManager.h"
#include "services/Constants.h"
#include "state/InterfaceEvents.h"
#include "state/StateEvents.h"
#include "state/UserInfo.h"
#include "wire/LoginMessages.h"
#include "wire/RankingMessages.h"
#include "wire/TutorialMessages.h"

namespace {

class HandleXPAmountChangedEventNotificationCommand : public PCommand {
public:
    using PCommand::PCommand;
    void execute(const wire::XPAmountChangedEventNotification& notice) {
        if (notice.xp) user->experiencePoints = static_cast<double>(*notice.xp);
        scene->harvestExperience(*notice.sourceBuildingInstanceId, static_cast<int>(std::clamp<std::int64_t>(
                                                                       *notice.addedXpAmount, 0, 1'000'000)));
        dispatch(ModelUpdateEvent::XP_INFO_UPDATED);
    }

private:
    Needs<CoreManager> scene{this};
    Needs<UserInfo> user{this};
};

class HandleUserLevelIncreasedEventNotificationCommand : public PCommand {
public:
    using PCommand::PCommand;
    void execute(const wire::UserLevelIncreasedEventNotification& notice) {
        if (notice.requiredXpAmountBetweenLevels)
            user->totalXPForLevel = static_cast<double>(*notice.requiredXpAmountBetweenLevels);
        user->level = *notice.newLevel;
        user->hasUntoldLevel = true;
        dispatch(ModelUpdateEvent::LEVEL_INFO_UPDATED);
    }

private:
    Needs<UserInfo> user{this};
};

// --- Fame

class HandleFameAmountChangedEventNotificationCommand : public PCommand {
public:
    using PCommand::PCommand;
    void execute(const wire::FameAmountChangedEventNotification& notice) {
        if (notice.fame) context().get<UserInfo>().fame = *notice.fame;
        dispatch(ModelUpdateEvent::XP_INFO_UPDATED);
    }
};

class HandleStarAmountChangedEventNotificationCommand : public PCommand {
public:
    using PCommand::PCommand;
    void execute(const wire::StarAmountChangedEventNotification& notice) {
        context().get<UserInfo>().starAmount = *notice.star;
        dispatch(ModelUpdateEvent::STARS_UPDATED);
    }
};

// It is celebrated when the player is at home the next time.
class HandleTitleUpEventNotificationCommand : public PCommand {
public:
    using PCommand::PCommand;
    void execute(const wire::TitleUpEventNotification& notice) {
        user->titleId = *notice.newTitleId;
        user->hasTitleUnlockAnimation = true;
        dispatch(ModelUpdateEvent::TITLE_INFO_UPDATED);
    }

private:
    Needs<UserInfo> user{this};
};

// Without a time the countdown goes on.
class HandleSeasonNotificationCommand : public PCommand {
public:
    using PCommand::PCommand;
    void execute(const wire::SeasonStartedEventNotification& notice) {
        changed(true, notice.remainingDurationToSeasonEndInMillis);
    }
    void execute(const wire::SeasonEndedEventNotification& notice) {
        changed(false, notice.remainingDurationToSeasonStartInMillis);
    }

private:
    template <class Milliseconds>
    void changed(bool isInSeason, const Milliseconds& toTheNextChange) {
        SeasonDurationHolder& season = context().get<UserInfo>().seasonRemainingDurationHolder;
        if (toTheNextChange)
            season = SeasonDurationHolder(static_cast<double>(*toTheNextChange), isInSeason);
        else
            season.inSeason = isInSeason;
    }
};

// --- What became possible, and the name

class HandleNewFeatureUnlockedEventNotification : public PCommand {
public:
    using PCommand::PCommand;
    void execute(const wire::NewFeatureUnlockedEventNotification& notice) {
        if (!notice.snapshot) return;
        context().get<NewFeatureUnlockedManager>().addNewUnlockedFeature(*notice.snapshot);
        dispatch(NewFeatureUnlockedLayerEvent::CONSUME);
        if (*notice.snapshot->newFeatureType == wire::NewFeatureType::TOWER_CLASS_UNLOCKED_FEATURE)
            context().get<TutorialManager>().towerClassUnlocked();
    }
};

class HandleChangeNameResponseMessageCommand : public AnswerCommand {
public:
    using AnswerCommand::AnswerCommand;
    void execute(const wire::ChangeNameResponseMessage& answer) {
        if (isRefused(answer)) return;
        const std::string& name = user->newName;
        if (!name.empty()) theConstants().playerName = name;
        dispatch(ModelUpdateEvent::NAME_UPDATED);
    }

private:
    Needs<UserInfo> user{this};
};

}  // namespace

void bindProgressNotices(ServerMessages& messages) {
    messages.map<wire::XPAmountChangedEventNotification, HandleXPAmountChangedEventNotificationCommand>();
    messages
        .map<wire::UserLevelIncreasedEventNotification, HandleUserLevelIncreasedEventNotificationCommand>();
    messages.map<wire::FameAmountChangedEventNotification, HandleFameAmountChangedEventNotificationCommand>();
    messages.map<wire::StarAmountChangedEventNotification, HandleStarAmountChangedEventNotificationCommand>();
    messages.map<wire::TitleUpEventNotification, HandleTitleUpEventNotificationCommand>();
    messages.map<wire::SeasonStartedEventNotification, HandleSeasonNotificationCommand>();
    messages.map<wire::SeasonEndedEventNotification, HandleSeasonNotificationCommand>();
    messages.map<wire::NewFeatureUnlockedEventNotification, HandleNewFeatureUnlockedEventNotification>();
    messages.map<wire::ChangeNameResponseMessage, HandleChangeNameResponseMessageCommand>();
    // The lessons are over, whatever the server says.
    messages.ignore<wire::MarkTutorialAsCompletedResponseMessage>();
}
