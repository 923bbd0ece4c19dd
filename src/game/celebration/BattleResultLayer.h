#pragma once

#include "game/celebration/CelebrationLayer.h"
#include "state/AttackInfo.h"

// How an attack went, star by star, and what it has brought.
class BattleResultLayer : public CelebrationLayer {
public:
    explicit BattleResultLayer(wire::BattleReport shown);
    // How long the attacker had, in ms. Whoever has lost is told why, and how to win; a winner, why some gold
    // stayed behind, or how near the next star was.
    void showLayer(double battleDuration, const std::string& advice);
    const wire::BattleReport report;

protected:
    void uncover() override {}  // the battle's controls are of no more use; home has its own

private:
    void showStars(int earned);
    void showHeadline(int stars, double at);
    void showAdvice(const std::string& advice, double at);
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
    std::string advice(double battleDuration) const;
    std::string whyItWasLost() const;
    std::string missingForStar(std::size_t stars) const;
    std::string howToWin() const;
    std::string unusedEnergy() const;
    bool isTimeUp() const;

    Needs<AttackInfo> attack{this};
    Needs<DomainInfo> domain{this};
};
