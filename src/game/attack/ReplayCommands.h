#pragma once

#include "context/Command.h"
#include "net/ServerMessages.h"

// A battle that was fought before is played again: from the server's record to the way home.
void bindReplays(CommandMap& commands, ServerMessages& messages);
