#pragma once

#include "context/Command.h"
#include "context/Mediator.h"

// What the player's rooms bring to a run. A new room adds its lines here. Of two mediators that fit a view
// the later one is taken, so the general ones come first.
void bindGameMediators(MediatorMap& mediators);
// Commands, handlers of messages, and the services that listen from the start.
void bindGameCommands(CommandMap& commands);
