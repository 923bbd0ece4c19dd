#pragma once

#include "net/ServerMessages.h"
#include "wire/ProgressMessages.h"

// What the server tells of the player's way up: experience, levels, things that became possible, and the
// name.
void bindProgressNotices(ServerMessages& messages);
// A spell, a troop or a tower class is to be had from now on. It waits to be celebrated, and there may be a
// lesson about it.
void welcome(Context& context, const wire::NewFeatureEventSnapshot& feature);
