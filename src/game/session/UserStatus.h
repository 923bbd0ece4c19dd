#pragma once

#include "context/Command.h"
#include "wire/ProgressMessages.h"
#include "wire/UserSnapshot.h"

class AchievementManager;
class Alerts;
struct CityInfo;
class CoreManager;
class DomainInfo;
class GameRootHolder;
class GameSoundManager;
struct GlobalInfo;
class Homecoming;
class KontagentManager;
class NewFeatureUnlockedManager;
struct TutorialLimits;
class TutorialManager;
class UserIdentificationManager;
struct UserInfo;
class UserManager;
class VarnAtlasManager;

// The whole state of the player, as the server knows it: after the login and after each battle. Everything is
// rebuilt from it, the scene included.
class HandleUserStatusResponseMessageCommand : public PCommand {
public:
    using PCommand::PCommand;
    void execute(const wire::UserStatusResponseMessage& answer);

private:
    void noteFirstVisit();
    void load(const wire::UserSnapshot& snapshot);
    void showCity();
    void beginPlay();
    void celebrate(const std::vector<wire::NewFeatureEventSnapshot>& features);

    Needs<AchievementManager> achievements{this};
    Needs<Alerts> alerts{this};
    Needs<CityInfo> city{this};
    Needs<CoreManager> scene{this};
    Needs<DomainInfo> domain{this};
    Needs<GameRootHolder> root{this};
    Needs<GameSoundManager> sounds{this};
    Needs<GlobalInfo> global{this};
    Needs<Homecoming> homecoming{this};
    Needs<KontagentManager> analytics{this};
    Needs<NewFeatureUnlockedManager> news{this};
    Needs<TutorialLimits> tutorial{this};
    Needs<TutorialManager> lessons{this};
    Needs<UserIdentificationManager> account{this};
    Needs<UserInfo> user{this};
    Needs<UserManager> players{this};
    Needs<VarnAtlasManager> atlases{this};
};
