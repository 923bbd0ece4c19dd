#pragma once

#include "ui/MPSprite.h"

// One of the stars that a deed is worth: golden for one's own, red for an attacker's.
class VictoryMeterStarView : public MPSprite {
public:
    explicit VictoryMeterStarView(bool filled = false, bool attacker = true, double scale = 1);
    bool updateView(bool filled, bool attacker = true);  // whether that is new

private:
    void show();

    bool filled_, attacker_;
    double scale_;
};
