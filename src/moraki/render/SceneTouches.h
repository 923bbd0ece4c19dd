#pragma once

#include "base/Connection.h"

class BaseInteract;

namespace velum {
class Velum;
}

// A part of the interface that hangs in the scene. It can be tapped; drags and the wheel go through it.
class SceneSign {
protected:
    virtual ~SceneSign() = default;
};

// Leads the player's fingers from the window to the scene, wherever the interface leaves it free. Ends with
// its holder, at the latest before the scene does.
class SceneTouches {
public:
    SceneTouches(BaseInteract& interact, velum::Velum& velum);

private:
    Connections connections_;
};
