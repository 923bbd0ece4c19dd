#pragma once

#include "battle/FoughtCity.h"
#include "city/Eyes.h"

// A battle as the player sees it, without what lies over it.
struct BattleOnScreen : FoughtCity {
    BattleOnScreen(const Eyes& eyes, const Setting& setting, Point middle, double zoom = 1.6)
        : FoughtCity(setting, eyes.options()) {
        core.zoomToCityCenter();
        play(2);
        Eyes::lookAt(*root, middle, zoom);
        run();
    }
};
