#pragma once

#include "context/Command.h"
#include "net/ServerMessages.h"

// What the server tells of the home city: works that began or ended, buildings that moved, gold that came.
void bindBuildingNotices(ServerMessages& messages);
