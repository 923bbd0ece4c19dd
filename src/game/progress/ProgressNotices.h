#pragma once

#include "net/ServerMessages.h"
#include "wire/ProgressMessages.h"

// What the server tells of the player's way up: experience, levels, things that became possible, and the
// name.
void bindProgressNotices(ServerMessages& messages);
