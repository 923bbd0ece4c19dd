#pragma once

#include "base/Connection.h"

class BaseInteract;

namespace velum {
class Velum;
}

// Leads the player's fingers from the window to the scene, wherever the interface leaves it free. Ends with
// its holder, at the latest before the scene does.
class SceneTouches {
public:
    SceneTouches(BaseInteract& interact, velum::Velum& velum);

private:
    Connections connections_;
};
