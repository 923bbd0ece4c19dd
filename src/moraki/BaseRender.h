#pragma once

#include "moraki/Component.h"
#include "moraki/QuadBuffer.h"

class GameRoot;
class Viewport;

// The last behaviour of each drawn pass. It keeps the pictures' quads but draws nothing; who draws them is
// render/GpuVelumRender.
class BaseRender : public Behavior {
public:
    static constexpr ComponentKey<BaseRender> key{"BaseRender"};
    BaseRender() : Behavior(PRIORITY_RENDER) {}

    void bind() override;

    QuadBuffer quads;

protected:
    GameRoot* gameRoot_ = nullptr;
    const Viewport* viewport_ = nullptr;
};
