#pragma once

#include "context/Mediator.h"
#include "ui/MPSprite.h"
#include "ui/TextFields.h"

class GameRootHolder;
class MorakiNotifier;
struct BattleLogEvent;

// For developers: everybody who fights, and what the last hit or healing has done. The city's side stands on
// the left.
class CombatantSpriteView : public MPSprite {
public:
    CombatantSpriteView();
    const std::shared_ptr<MPTextField> host, guest;

protected:
    void drawLayout() override;

private:
    std::shared_ptr<MPTextField> addColumn(double x);
};

class CombatantSpriteViewMediator : public Mediator<CombatantSpriteView> {
public:
    using Mediator::Mediator;
    void start() override;
    void end() override;

private:
    void show(const BattleLogEvent& change);

    Needs<GameRootHolder> root{this};
    Needs<MorakiNotifier> notifier{this};
};
