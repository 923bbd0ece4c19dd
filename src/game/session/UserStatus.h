#pragma once

#include "context/Command.h"
#include "wire/Messages.h"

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
};
