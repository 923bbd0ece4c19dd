#pragma once

#include "city/BattleParts.h"

// Lets battles take place in the scene: provide it as the run's BattleParts.
class ArmedBattleParts : public BattleParts {
public:
    void prepare(SceneOptions& options) override;
    std::shared_ptr<BaseBattleManager> makeBattleManager(bool isReplay) override;
    std::shared_ptr<BaseUnitAI> makeUnitAI(const UnitData& unit, Side side) override;
    void arm(GameSprite& unit, UnitData& data, Side side) override;
};
