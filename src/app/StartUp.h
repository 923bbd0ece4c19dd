#pragma once

#include "context/Context.h"

// Starts a run on its new context: the first batch of commands now, the second when all pictures and sounds
// are loaded. The login follows once the sign-in platforms have answered, too.
void startUp(Context& context);
