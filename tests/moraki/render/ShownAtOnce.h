#pragma once

#include "moraki/render/GpuVelumRender.h"
#include "platform/NativeStage.h"
#include "velum/Velum.h"

// A scene without a game around it: whenever it has been updated it is shown, with the interface over it.
class ShownAtOnce : public GpuVelumRender {
public:
    explicit ShownAtOnce(velum::Velum& velum) : velum_(velum) {}

    void update() override {
        GpuVelumRender::update();
        velum_.clear();
        draw();
        velum_.step();
        platform::theStage().present();
    }

private:
    velum::Velum& velum_;
};
