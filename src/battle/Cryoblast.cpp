#include "battle/Cryoblast.h"

#include "battle/BattleManager.h"
#include "battle/Combatant.h"
#include "battle/Effects.h"
#include "battle/StunEffect.h"
#include "city/Earthquake.h"
#include "city/SoundPlayer.h"
#include "city/ViewManager.h"
#include "data/SpecificInfo.h"

namespace {
constexpr Effect BURST{"explode", 0, 5, 3, 5, 0xFFFFFFFF, CanvasGameRoot::LAYER_MAIN, {0.5, 0.75}};
}

bool Cryoblast::apply() {
    target_ = tappedDefender();
    if (!target_) return false;
    fall({"fireball_", 0, 4, 2, {0.5, 0.75}, true}, *target_->positionMiddleIsoPoint, 0x80E0EB);
    return true;
}

void Cryoblast::land() {
    if (target_->died) return;
    CanvasGameRoot& root = battle.root();
    Effects::freeze(*BURST.play(root, Point3(at))->filter);
    root.earthquake->startEarthquakeSecond(0.3);
    root.soundManager->play(SceneSound::FREEZE, target_->view().exampleSprite.get());
    target_->stateEffectManager().addStateEffect(
        std::make_shared<StunEffect>(value(AbilitySpecificInfoType::DURATION_PER_LEVEL) * 1000, true));
}
