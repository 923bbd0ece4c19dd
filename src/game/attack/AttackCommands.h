#pragma once

#include "context/Command.h"
#include "net/ServerMessages.h"

// From the war button to the battle and home again.
void bindAttack(CommandMap& commands, ServerMessages& messages);
