#include "ui/TwoPassLayout.h"

#include <vector>

#include "platform/Loop.h"

namespace {
// As often as each asked for it. None where one has gone.
std::vector<std::shared_ptr<TwoPassLayout*>> waiting;
}  // namespace

void TwoPassLayout::validateLayout() {
    drawLayout();
    waiting.push_back(self_);
}

void TwoPassLayout::drawWaitingLayouts() {
    // Whoever asks again from within its layout was just placed, and waits for no other pass.
    const std::size_t count = waiting.size();
    for (std::size_t i = 0; i < count; ++i) {
        const std::shared_ptr<TwoPassLayout*> view = waiting[i];
        if (*view) platform::theLoop().guarded([&] { (*view)->drawLayout(); });
    }
    waiting.clear();
}
