#pragma once

#include "moraki/Component.h"
#include "moraki/QuadBuffer.h"

class GameRoot;
class Viewport;

// The last behaviour of each pass that is to be seen. It keeps the pictures' quads but draws nothing; who
// draws them is render/GpuVelumRender.
class BaseRender : public Behavior {
public:
    static constexpr ComponentKey<BaseRender> key{"BaseRender"};
    BaseRender() : Behavior(PRIORITY_RENDER) {}

    void bind() override;

    // Shows the scene as the last of these passes has left it.
    virtual void draw() {}

    QuadBuffer quads;

protected:
    GameRoot* gameRoot_ = nullptr;
    const Viewport* viewport_ = nullptr;
};
