#pragma once

#include <limits>
#include <memory>
#include <vector>

#include "battle/Combatant.h"
#include "city/Parts.h"

class BattleManager;
class FieldManager;

// A trap that waits. It hears of every attacker on the cells around it.
class ListenerBuilding {
public:
    virtual ~ListenerBuilding() = default;
    virtual void checkTarget(GameSprite& unit) = 0;
    // Of its cells: the middle, and whole tiles from there.
    struct RangeData {
        Point position;
        int range = 0;
    };
    virtual RangeData getTowerData() const = 0;
};

// Somebody, and how far away.
struct CombatantDistance {
    std::shared_ptr<Combatant> combatant;  // may be none
    double distance = std::numeric_limits<double>::max();
};

// Who is near whom. All distances are those from a point to the edge of somebody: see
// Combatant::distanceFrom(). Of equal ones the first in the roster wins, where nothing else is said.
class BattleFieldController : public ScenePart<Behavior> {
public:
    static constexpr ComponentKey<BattleFieldController> key{"BattleFieldController"};
    static constexpr double anywhere = std::numeric_limits<double>::max();

    // --- Around a point.
    Roster getAllCombatantEntitiesInRange(Point point, double range, Side side) const;
    CombatantDistance getNearestCombatantByCoordinate(Point point, Side side,
                                                      const Roster& exceptions = {}) const;

    // --- Enemies of somebody. Both are closer than the limit.
    static std::shared_ptr<Combatant> getNearestOppositeCombatant(const Combatant& owner,
                                                                  double rangeLimit = anywhere);
    // All of them, the nearest first.
    static std::vector<CombatantDistance> getAllOppositeCombatants(const Combatant& owner);

    // Those of the highest priority first, then the nearest, then the last in the roster. Here both limits
    // are within reach.
    struct Reach {
        double range = anywhere;
        double minRange = std::numeric_limits<double>::lowest();
        bool heedsFlight = false;  // leaves out who flies too high for the owner
    };
    static std::shared_ptr<Combatant> getNearestOppositeCombatantByPriority(const Combatant& owner,
                                                                            const Reach& reach,
                                                                            const Roster& exceptions = {});

    // --- Traps.
    void registerListenerBuilding(ListenerBuilding& listener);
    void deregisterListenerBuilding(ListenerBuilding& listener);

    void bind() override;
    void update() override;

private:
    template <class Visit>
    void forSquare(Point middle, double range, Visit visit) const;

    std::shared_ptr<FieldManager> fieldManager_;
    BattleManager* battle_ = nullptr;
};
