#pragma once

#include "base/Json.h"

// The four data files, parsed. The server hands them out at login.
struct GameDataFiles {
    Json domain;
    Json client;
    Json visual;
    Json achievement;
};
