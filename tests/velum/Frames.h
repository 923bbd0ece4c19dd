#pragma once

#include "platform/Loop.h"
#include "platform/NativeStage.h"
#include "velum/Velum.h"

// Shows an interface in each turn, as the game does, but without a scene below it. End it before the velum.
inline Connection showFrames(velum::Velum& velum) {
    return platform::theLoop().onFrame([&velum] {
        velum.advance();
        velum.clear();
        velum.draw();
        platform::theStage().present();
    });
}
