#pragma once

#include <vector>

#include "context/Command.h"
#include "platform/Device.h"
#include "state/UserInfo.h"
#include "wire/AccountMessages.h"

class Alerts;
class SignIns;
class UserIdentificationManager;
class WebApi;

// Somebody has signed in on a platform, and the game account shall know them there.
struct WebUpdateProfileEvent {
    platform::device::Service updatingPlatform;
    platform::device::Session profile;  // without one, the server hears only who plays

    static const EventType<WebUpdateProfileEvent> UPDATE_PROFILE;
};
inline constexpr EventType<WebUpdateProfileEvent> WebUpdateProfileEvent::UPDATE_PROFILE{"web:updateProfile"};

// A sign-in leads to another city than the one on this device. The player keeps one of them.
struct MergeUsersEvent {
    std::vector<wire::WebUser> users;  // two or more

    static const EventType<MergeUsersEvent> MERGE_USERS;
};
inline constexpr EventType<MergeUsersEvent> MergeUsersEvent::MERGE_USERS{"user:MergeUsers"};

class WebUpdateProfileCommand : public PCommand {
public:
    using PCommand::PCommand;
    void execute(const WebUpdateProfileEvent& event);

private:
    void process(platform::device::Service platform, const wire::UpdateProfileResponseMessage* answer);

    Needs<SignIns> signIns{this};
    Needs<UserIdentificationManager> account{this};
    Needs<WebApi> web{this};
};

// Asks which one, tells the server, and starts again with it.
class MergeUsersCommand : public PCommand {
public:
    using PCommand::PCommand;
    void execute(const MergeUsersEvent& event);

private:
    void merge(const wire::WebUser& kept);
    void addSignIns(wire::WebUser& kept) const;
    void startWith(const wire::WebUser& kept);

    std::vector<wire::WebUser> users_;
    Needs<Alerts> alerts{this};
    Needs<SignIns> signIns{this};
    Needs<UserIdentificationManager> account{this};
    Needs<WebApi> web{this};
};
