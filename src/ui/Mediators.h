#pragma once

#include "context/Mediator.h"

// Those of everything that any game with this interface shows.
void bindInterfaceMediators(MediatorMap& mediators);
