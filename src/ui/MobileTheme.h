#pragma once

#include "velum/controls/Theme.h"

// The looks of the game's own controls. Made when the pictures are loaded.
class MobileTheme : public velum::Theme {
public:
    MobileTheme();
};
