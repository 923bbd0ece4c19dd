#pragma once

#include <functional>

#include "moraki/Component.h"
#include "moraki/QuadBuffer.h"

class GameRoot;
class Viewport;

// The last behaviour of each drawn pass. This one draws nothing, but runs the interface's step all the same:
// battles are decided by the ends of animations and effects. The one that draws is render/GpuVelumRender.
class BaseRender : public Behavior {
public:
    static constexpr ComponentKey<BaseRender> key{"BaseRender"};
    BaseRender() : Behavior(PRIORITY_RENDER) {}

    void bind() override;
    void update() override;

    // The camera shows another size.
    virtual void arrangeRenderCanvas() {}

    QuadBuffer quads;
    // Advances and draws the interface over the scene.
    std::function<void()> interfaceStep;

protected:
    GameRoot* gameRoot_ = nullptr;
    const Viewport* viewport_ = nullptr;
};
