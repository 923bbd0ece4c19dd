#pragma once

#include <memory>
#include <optional>

#include "base/Geometry.h"

class BattleManager;
class CanvasGameRoot;
class EnergyManager;

// The one gate into a battle: heroes, troops, spells and abilities, each by the id that data and messages
// give it. The first hero starts the battle.
class DeployManager {
public:
    explicit DeployManager(BattleManager& battle) : battle_(battle) {}

    // False if nothing happened; then nothing is paid and nothing recorded.
    bool deploy(int id, Point where, int targetId = -1);

    // What the player does. The point is the finger's. The first tap sends the active hero, later ones
    // whoever is chosen by then. What needs no place is used at once, and nobody is chosen after it.
    void deployByUser(Point at);
    void setDeployTargetId(int id);

    std::shared_ptr<EnergyManager> energyManager;  // of the attacking hero
    double energy() const;
    std::optional<double> energyCost(int id) const;  // none if nobody sends this one

private:
    CanvasGameRoot& root() const;
    bool canPay(double cost);
    bool send(int id, Point at);

    BattleManager& battle_;
    int waitingDeployID_ = 0;  // whom a tap sends once the hero has come; 0: nobody
};
