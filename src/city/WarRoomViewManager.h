#pragma once

#include "city/BuildingViewManager.h"

// The hall of heroes, whose airship bobs.
class WarRoomViewManager : public BuildingViewManager {
protected:
    void addParts() override;
};
