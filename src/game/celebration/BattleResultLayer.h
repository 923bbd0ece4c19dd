#pragma once

#include "game/celebration/CelebrationLayer.h"

// How an attack went, star by star, and what it has brought.
class BattleResultLayer : public CelebrationLayer {
public:
    explicit BattleResultLayer(wire::BattleReport shown);
    void showLayer(double battleDuration);  // ms that the attacker had
    const wire::BattleReport report;

private:
    void showStars(int earned);
    void showHeadline(int stars, double at);
    void showAdvice(double at);
    void showCourse(double duration, double at);  // ms
    void showRewards(int timeBonus, double at);   // in percent
    // Icons with their values, side by side around the middle. Nothing of them can be seen yet.
    struct Value {
        std::shared_ptr<MPSprite> icon;
        std::shared_ptr<MPTextField> text;
    };
    std::vector<Value> addRow(double y, const std::vector<std::pair<const char*, std::string>>& values);
};

// The tap that closes it leads home.
class BattleResultLayerMediator : public Mediator<BattleResultLayer> {
public:
    using Mediator::Mediator;
    void start() override;

private:
    Needs<DomainInfo> domain{this};
};
