#pragma once

#include "velum/Quad.h"
#include "velum/Velum.h"

inline Size stageSize() {
    return {velum::theVelum().stage().stageWidth(), velum::theVelum().stage().stageHeight()};
}

// One colour over the whole stage, however large the player makes it.
class StageCover : public velum::Quad {
public:
    explicit StageCover(std::uint32_t color = 0)
        : Quad(velum::theVelum().stage().stageWidth(), velum::theVelum().stage().stageHeight(), color) {}

protected:
    void onStageResized(Size) override { resize(stage()->stageWidth(), stage()->stageHeight()); }
};
