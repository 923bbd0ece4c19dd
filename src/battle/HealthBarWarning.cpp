/*
 * Keeps a health bar flashing until 200 ms of game time have passed since the latest hit. Each
 * entry gets the same length and joins at the back, so the queue stays sorted by its end and
 * update() need look only at the front.
 */
#include "battle/HealthBarWarning.h"

#include <algorithm>

#include "battle/Combatant.h"
#include "city/CanvasGameRoot.h"
#include "city/ViewManager.h"
#include "moraki/FpsSync.h"

void HealthBarWarning::add(Combatant& hit) {
    constexpr std::int32_t length = 200;
    const auto same = std::find_if(warned_.begin(), warned_.end(),
                                   [&](const Warned& each) { return each.combatant.get() == &hit; });
    // A further hit only prolongs the flash: hits at 1000 and 1150 let it last until 1350, not
    // 1200.
    if (same == warned_.end())
        hit.view().warnHealthBar(true);
    else
        warned_.erase(same);
    warned_.push_back({hold(&hit), scene().sync().currentGameTime + length});
}

void HealthBarWarning::update() {
    const std::int32_t now = scene().sync().currentGameTime;
    while (!warned_.empty() && warned_.front().until < now) {
        const Warned over = warned_.front();
        warned_.pop_front();
        if (!over.combatant->died) over.combatant->view().warnHealthBar(false);
    }
}

void HealthBarWarning::destroy() {
    warned_.clear();
    Behavior::destroy();
}
