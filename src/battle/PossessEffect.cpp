#include "battle/PossessEffect.h"

#include <algorithm>

#include "battle/Combatant.h"
#include "city/CanvasGameRoot.h"
#include "city/CanvasSprites.h"
#include "city/SoundPlayer.h"
#include "city/ViewManager.h"

void PossessEffect::begin() {
    combatant->poses();
    lastFor(duration_);

    const ViewManager& view = combatant->view();
    const Point middle = view.centerProjectedPointOffset;
    mark_ = CanvasSprites::add(
        *combatant->sprite(), CanvasGameRoot::LAYER_FLOOR,
        {.point = {middle.x, middle.y + view.centerProjectedPointFloorProjectionOffset, 107},
         .projection = CanvasSprites::PROJECTION_OFFSET,
         .assetId = "possess_1",
         .offset = CanvasSprites::middleOf(scene(), "possess_1")});
    const double size = std::max(1.0, 2 * combatant->halfBaseSize);
    mark_->matrix->scale(size, size);
    CanvasSprites::playLoop(*mark_, "possess_", 1, 8, 8);
    sound_ = scene().soundManager->play(SceneSound::POSSESS_EFFECT, view.exampleSprite.get());
}

void PossessEffect::stack(const StateEffect& newer) {
    lastFor(static_cast<const PossessEffect&>(newer).duration_);
}

void PossessEffect::finish(bool canRecover) {
    if (canRecover) combatant->disablePoses();
    mark_->destroy();
    sound_->stopSound();
}
