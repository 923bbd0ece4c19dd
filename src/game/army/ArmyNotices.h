#pragma once

#include "net/ServerMessages.h"

// What the server tells of the army: training that began or ended, heroes that came or went first, rest.
void bindArmyNotices(ServerMessages& messages);
