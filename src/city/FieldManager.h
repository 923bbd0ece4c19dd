#pragma once

#include <array>
#include <memory>
#include <vector>

#include "city/Parts.h"
#include "data/CityRules.h"
#include "moraki/PathFinder.h"
#include "moraki/Position.h"

class BuildingData;
class CityComponent;
class ListenerBuilding;

// One cell of the city's ground. Where a building is put down over another one, the later one has the second
// place.
struct Field {
    GameSprite* building = nullptr;  // stands here
    GameSprite* colidedBuilding = nullptr;
    std::array<std::vector<GameSprite*>, 3> content;  // who fights and is here now, by side
    std::vector<ListenerBuilding*> concerned;         // traps that wait for somebody to come here
};

// The ground of one city: what stands where, where something may be built, and what it costs to walk.
//
// A cell (x, y) reaches to x + 1 and y + 1. A building's place is its cell with the smallest x and y. All
// cells of the table have an id, which the path finder uses, too; what lies outside has none and is left
// alone.
class FieldManager : public ScenePart<Attribute> {
public:
    static constexpr ComponentKey<FieldManager> key{"FieldManager"};
    static constexpr int EXTENT = CityRules::cityExtent;
    static constexpr double EMPTY = 2, GARDEN = 5, OBSTACLE = 40;  // nothing is a garden yet

    // --- Buildings, where they stand at the moment. Marking tells whether some cell of the building lies
    // outside the table.
    bool markBuilding(const BuildingData& building);
    void unmarkBuilding(const BuildingData& building);

    // Whether the building may not stand there: its cells are taken, or it stands too close to another one.
    bool checkCollision(int x, int y, const BuildingData& building) const;
    // The same for a single cell of it.
    bool isBlocked(int x, int y, const BuildingData& building) const;
    // Nothing else stands on its cells, however close others are.
    bool isOnFreeGround(const BuildingData& building) const;
    static bool checkOutOfCity(int x, int y, int baseSize);
    static bool checkPointIsOutOfCity(Point point);
    // Whether there is a cell for it at all.
    static bool isOnGround(Point point);

    // Moves a building that is marked to the free place nearest to where it stands, a trap if possible to one
    // where nothing hides it. In a full city it ends outside.
    void findCenteredAvailablePosition(BuildingData& building);

    // --- The ground.
    // None outside of the table.
    Field* field(Point at);
    const Field* field(Point at) const;
    Field* field(int x, int y);
    const Field* field(int x, int y) const;
    // Whom a tap there means: who stands there, or else whose picture rises over it.
    GameSprite* buildingSeenAt(Point at) const;
    // The point itself, or the nearest edge of the building that fights there.
    Point findNearestAvailablePosition(Point at) const;
    // The point itself, or the door of the building there.
    Point getDoorPosition(Point at) const;

    void bind() override;

private:
    template <class Visit>
    void forFootprint(const BuildingData& building, Visit visit) const;
    void weigh(int x, int y);
    bool isTaken(int x, int y, const BuildingData& building) const;  // by another one
    bool isOpen(int x, int y, const BuildingData& building) const;

    std::vector<Field> fields_ = std::vector<Field>(PathGrid::cellCount);
    std::shared_ptr<PathGrid> paths_;
    CityComponent* city_ = nullptr;
};

// The place of a unit that fights. It keeps the unit in the list of the cell on which it stands.
class RegisteredPosition : public Position {
public:
    explicit RegisteredPosition(std::shared_ptr<FieldManager> ground) : ground_(std::move(ground)) {}

    void bind() override;
    void destroy() override;
    void refreshPosition() override;

private:
    void leave();

    const std::shared_ptr<FieldManager> ground_;
    const class BaseCombatant* combatant_ = nullptr;
    std::vector<GameSprite*>* list_ = nullptr;
};
