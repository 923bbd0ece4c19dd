/*
 * Keeps the table of a city's cells: which building stands on each, who fights there, and what the
 * path finder pays to cross it. Marking a building writes it into its cells and updates the path
 * weights in the same step, so the two agree. The questions about free ground, taps and doors read
 * the table and change nothing. Fighting units enter themselves: their position moves them from
 * one cell's list to another's whenever it is refreshed.
 */
#include "city/FieldManager.h"

#include <algorithm>
#include <cmath>
#include <optional>
#include <utility>

#include "base/Numbers.h"
#include "city/BattleParts.h"
#include "city/BuildingData.h"
#include "city/CanvasGameRoot.h"
#include "city/CityComponent.h"

namespace {

// Weights are kept from -23 to 23 both ways, 47 cells each.
constexpr int PATH_EXTENT = 23;

}  // namespace

void FieldManager::bind() {
    ScenePart::bind();
    city_ = owner()->get<CityComponent>();
    // A second bind() must keep the grid, or the obstacles of buildings already marked would be
    // lost.
    if (paths_) return;
    paths_ = std::make_shared<PathGrid>();
    paths_->bounds = {-PATH_EXTENT, PATH_EXTENT, -PATH_EXTENT, PATH_EXTENT};
    for (int x = -PATH_EXTENT; x <= PATH_EXTENT; ++x)
        for (int y = -PATH_EXTENT; y <= PATH_EXTENT; ++y) paths_->weight(x, y) = EMPTY;
    scene().pathGrid = paths_;
}

const Field* FieldManager::field(int x, int y) const {
    // The id is used as an index without a check, so has() must be asked first.
    return PathGrid::has({x, y}) ? &fields_[static_cast<std::size_t>(PathGrid::cellId(x, y))] : nullptr;
}

const Field* FieldManager::field(Point at) const {
    // Rounds down, not towards zero: -0.5 lies in cell -1.
    return field(toInt32(std::floor(at.x)), toInt32(std::floor(at.y)));
}

Field* FieldManager::field(int x, int y) {
    return const_cast<Field*>(std::as_const(*this).field(x, y));
}
Field* FieldManager::field(Point at) {
    return const_cast<Field*>(std::as_const(*this).field(at));
}

// --- Marks

template <class Visit>
void FieldManager::forFootprint(const BuildingData& building, Visit visit) const {
    const auto [x, y] = building.cell();
    const int size = building.dio->baseSize;
    // A size of 3 at x = 4 covers 4, 5 and 6.
    for (int cx = x; cx < x + size; ++cx)
        for (int cy = y; cy < y + size; ++cy) visit(cx, cy);
}

bool FieldManager::markBuilding(const BuildingData& data) {
    GameSprite* const building = data.sprite();
    bool isOutside = false;
    forFootprint(data, [&](int cx, int cy) {
        Field* cell = field(cx, cy);
        if (!cell) {
            // Cells outside are skipped, but the rest of the building is still marked.
            isOutside = true;
        } else if (cell->building && cell->building != building) {
            // The first building keeps the cell, and its weight is an obstacle already, so nothing
            // is weighed again.
            cell->colidedBuilding = building;
        } else {
            cell->building = building;
            weigh(cx, cy);
        }
    });
    // Told only now, when all its cells are in the table.
    if (city_ && city_->hq.get() == building) city_->hqPlaceChanged();
    return isOutside;
}

// Finds the cells by the place where the building stands now, so it has to come before any move.
// Afterwards it would clear the wrong cells and leave the old ones marked.
void FieldManager::unmarkBuilding(const BuildingData& data) {
    const GameSprite* const building = data.sprite();
    forFootprint(data, [&](int cx, int cy) {
        Field* cell = field(cx, cy);
        if (!cell) return;
        if (cell->building == building) {
            cell->building = nullptr;
            weigh(cx, cy);
        } else if (cell->colidedBuilding == building) {
            cell->colidedBuilding = nullptr;
        }
    });
}

void FieldManager::weigh(int x, int y) {
    // Cells further out can hold a building but have no weight. The field is used without a test,
    // so callers pass only cells of the table.
    if (std::max(std::abs(x), std::abs(y)) <= PATH_EXTENT)
        paths_->weight(x, y) = field(x, y)->building ? OBSTACLE : EMPTY;
}

// --- Where something may be built

bool FieldManager::isTaken(int x, int y, const BuildingData& building) const {
    const Field* cell = field(x, y);
    // The building itself never counts, so one that is still marked doesn't stand in its own way.
    return cell && cell->building && cell->building != building.sprite();
}

bool FieldManager::isOnFreeGround(const BuildingData& building) const {
    bool isFree = true;
    forFootprint(building, [&](int x, int y) { isFree = isFree && !isTaken(x, y, building); });
    return isFree;
}

bool FieldManager::isBlocked(int x, int y, const BuildingData& building) const {
    // Outside the table nothing is blocked. The city's limits are a separate question, for
    // checkOutOfCity().
    if (!field(x, y)) return false;
    if (isTaken(x, y, building)) return true;
    const auto keepsAway = [&](const GameSprite& other) {
        const BuildingData* data = other.get<BuildingData>();
        // Only direct neighbours are looked at, so any gap above 0 means one free cell. A
        // neighbour without building data always keeps others away.
        return !data || CityRules::gapBetween(building.dio->id, data->dio->id) > 0;
    };
    for (int nx = x - 1; nx <= x + 1; ++nx)
        for (int ny = y - 1; ny <= y + 1; ++ny)
            if (isTaken(nx, ny, building) && keepsAway(*field(nx, ny)->building)) return true;
    return false;
}

bool FieldManager::checkCollision(int x, int y, const BuildingData& building) const {
    for (int cx = x; cx < x + building.dio->baseSize; ++cx)
        for (int cy = y; cy < y + building.dio->baseSize; ++cy)
            if (isBlocked(cx, cy, building)) return true;
    return false;
}

bool FieldManager::checkOutOfCity(int x, int y, int baseSize) {
    return !CityRules::isInCity(x, y, baseSize);
}

bool FieldManager::isOnGround(Point point) {
    return PathGrid::has({toInt32(point.x), toInt32(point.y)});
}

bool FieldManager::checkPointIsOutOfCity(Point point) {
    // The limits differ: -EXTENT is already out, EXTENT is still in.
    const auto isOut = [](double v) { return toInt32(v) <= -EXTENT || toInt32(v) > EXTENT; };
    return isOut(point.x) || isOut(point.y);
}

// Whether the building could stand there, in the city, with room around it and nothing high before it.
bool FieldManager::isOpen(int x, int y, const BuildingData& building) const {
    const int size = building.dio->baseSize;
    if (checkOutOfCity(x, y, size) || checkCollision(x, y, building)) return false;
    constexpr int highest = 4;  // cells that a picture rises over those behind it
    // Goes over the footprint and one cell around it, and from each of these up to four cells
    // diagonally forward, where a tall picture would cover it. For a size of 1 at (0, 0) that
    // reaches from (-1, -1) to (5, 5).
    for (int cx = x - 1; cx <= x + size; ++cx)
        for (int cy = y - 1; cy <= y + size; ++cy)
            for (int before = 0; before <= highest; ++before)
                if (isTaken(cx + before, cy + before, building)) return false;
    return true;
}

void FieldManager::findCenteredAvailablePosition(BuildingData& building) {
    const int x = building.cell().x, y = building.cell().y;
    // Must come before the move, as the cells are found by the present place.
    unmarkBuilding(building);

    const auto nearest = [&](auto fits) -> std::optional<IntPoint> {
        if (fits(0, 0)) return IntPoint{0, 0};
        // Ring by ring around the building, each ring once around.
        for (int r = 1; r <= EXTENT; ++r)
            for (int side = 0; side < 4; ++side)
                for (int k = 0; k < 2 * r; ++k) {
                    // Each side starts at its own corner and stops one short of the next, so no
                    // cell comes twice: ring 1 has 4 times 2, which is 8.
                    const IntPoint places[] = {
                        {x - r, y - r + k}, {x - r + k, y + r}, {x + r, y + r - k}, {x + r - k, y - r}};
                    if (fits(places[side].x, places[side].y)) return places[side];
                }
        return {};
    };
    std::optional<IntPoint> found;
    if (CityRules::isTrap(building.dio->id))
        found = nearest([&](int px, int py) { return isOpen(px, py, building); });
    // For other buildings, and for a trap that found no open place, it is enough that nothing
    // collides.
    if (!found) found = nearest([&](int px, int py) { return !checkCollision(px, py, building); });
    const IntPoint place = found.value_or(IntPoint{-22, 0});
    building.sprite()->position->move(place.x, place.y);
    markBuilding(building);
}

// --- The ground

GameSprite* FieldManager::buildingSeenAt(Point at) const {
    // The cell itself, then those before it, as far as most pictures rise.
    constexpr Point cells[] = {{0, 0}, {1, 1}, {1, 0}, {0, 1}, {2, 2}};
    for (const Point before : cells) {
        const Field* cell = field(at + before);
        if (!cell) continue;
        // Where two buildings overlap, the one put down later gets the tap.
        if (cell->colidedBuilding) return cell->colidedBuilding;
        if (cell->building) return cell->building;
    }
    return nullptr;
}

Point FieldManager::findNearestAvailablePosition(Point at) const {
    const Field* cell = field(at);
    const BaseCombatant* fighter = cell && cell->building ? cell->building->get<BaseCombatant>() : nullptr;
    if (!fighter) return at;

    const Point middle = *fighter->positionMiddleIsoPoint;
    const double half = fighter->halfBaseSize;
    const double outward[] = {at.x - middle.x, middle.x - at.x, at.y - middle.y, middle.y - at.y};
    // The largest of the four names the nearest edge. With the middle at (10, 10), half a size of
    // 1.5 and the point (11, 9.8), they are 1, -1, -0.2 and 0.2, so the point goes to (11.5, 9.8).
    // On a tie the first one wins.
    switch (std::max_element(std::begin(outward), std::end(outward)) - std::begin(outward)) {
        case 0:
            return {middle.x + half, at.y};
        case 1:
            return {middle.x - half, at.y};
        case 2:
            return {at.x, middle.y + half};
        default:
            return {at.x, middle.y - half};
    }
}

Point FieldManager::getDoorPosition(Point at) const {
    const Field* cell = field(at);
    const BuildingData* data = cell && cell->building ? cell->building->get<BuildingData>() : nullptr;
    return data ? data->door() : at;
}

// --- Units that fight

void RegisteredPosition::bind() {
    Position::bind();
    // As long as there is no combatant, refreshPosition() files the unit under side 0.
    combatant_ = owner()->get<BaseCombatant>();
}

void RegisteredPosition::destroy() {
    // The lists hold bare pointers, so the unit has to take itself out while it still knows its
    // sprite.
    leave();
    combatant_ = nullptr;
    Position::destroy();
}

void RegisteredPosition::refreshPosition() {
    Position::refreshPosition();
    Field* cell = ownerSprite ? ground_->field(*point) : nullptr;
    const std::size_t side = combatant_ ? static_cast<std::size_t>(combatant_->currentSide) : 0;
    std::vector<GameSprite*>* list = cell ? &cell->content[side] : nullptr;
    // Compares lists and not cells, so a unit that changes sides on the spot is moved too. The
    // kept pointer stays valid because ground_ holds the table and its size doesn't change.
    if (list == list_) return;
    leave();
    list_ = list;
    if (list_) list_->push_back(ownerSprite);
}

void RegisteredPosition::leave() {
    if (list_) std::erase(*list_, ownerSprite);
    list_ = nullptr;
}
