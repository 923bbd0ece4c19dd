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
    // In percent. Tells when all of them are counted.
    double showRewards(int timeBonus, double at);
    // An icon with its value, which cannot be seen yet.
    std::shared_ptr<MPTextField> showIcon(const char* assetId, Point middle, double scale, double from,
                                          double at, const std::string& value);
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
