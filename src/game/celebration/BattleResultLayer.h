#pragma once

#include "game/celebration/CelebrationLayer.h"

// How an attack went, star by star, and what it has brought.
class BattleResultLayer : public CelebrationLayer {
public:
    explicit BattleResultLayer(wire::BattleReport shown) : report(std::move(shown)) {}
    void showLayer(double battleDuration);  // ms that the attacker had
    const wire::BattleReport report;

private:
    void showStars(int earned);
    void showRow(double y, double at, const std::vector<std::pair<std::string, std::string>>& values);
};

// The tap that closes it leads home.
class BattleResultLayerMediator : public Mediator<BattleResultLayer> {
public:
    using Mediator::Mediator;
    void start() override;

private:
    Needs<DomainInfo> domain{this};
};
