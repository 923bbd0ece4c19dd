#pragma once

#include <cstdint>
#include <limits>
#include <memory>
#include <optional>
#include <vector>

#include "base/Geometry.h"
#include "base/SimulationSignal.h"
#include "moraki/Point3.h"
#include "moraki/TaskQueue.h"

struct SearchNotes;

// What it costs to enter each cell of the grid. The cells on its rim stay blocked.
struct PathGrid {
    static constexpr double blocked = std::numeric_limits<double>::infinity();
    // The same ids serve the city's other tables.
    static constexpr int cellCount = 64 * 64;
    static constexpr int cellId(int x, int y) { return (x + 30) * 64 + (y + 30); }
    static constexpr IntPoint cell(int id) { return {id / 64 - 30, id % 64 - 30}; }
    static constexpr bool has(IntPoint p) { return p.x >= -30 && p.x < 34 && p.y >= -30 && p.y < 34; }

    std::vector<double> weights = std::vector<double>(cellCount, blocked);  // by cell id
    IntBounds bounds;   // a blocked start or target is moved into it
    int walkLimit = 7;  // a heavier cell blocks a straight walk

    double& weight(int x, int y) { return weights[static_cast<std::size_t>(cellId(x, y))]; }
    double weight(int id) const { return weights[static_cast<std::size_t>(id)]; }

    // Left by the searches of this grid for those to come.
    mutable std::vector<std::shared_ptr<SearchNotes>> notes;
};

// Finds a way over the grid to any cell of an area. It goes greedily towards the target: a good way, found
// soon, not the cheapest. The same question always gives the same answer, bit for bit.
class AreaPathFinder : public Task {
public:
    AreaPathFinder(std::shared_ptr<const PathGrid> grid, IntPoint start, const IntBounds& area, Point target);

    bool run(std::int32_t budget) override;
    void cancel() override { canceled.dispatch(taskId); }

    // The corners that a straight walk cannot skip, and the task's id. Does not come if there is no way.
    SimulationSignal<const std::vector<Point>&, int> finished;
    SimulationSignal<int> canceled;

    const std::vector<Point>& wayPoints() const { return wayPoints_; }

    // For who wants to see the search, as long as the task lives: the cells it has met, by id, and the one
    // from which each was reached best. −1 stands for none.
    struct Node {
        double gScore, fScore;  // the cost so far, and with it the guess of the rest
        std::uint32_t search;   // in which it was met
        std::int16_t comeFrom, nextOpen;
        std::int16_t direction;
        bool closed;
    };
    const Node* node(int cellId) const;
    int openSetHead() const { return openHead_; }
    int targetNodeId() const { return targetId_; }

protected:
    double lastXdiff_ = 0.5, lastYdiff_ = 0.5;  // added to the last cell

private:
    std::shared_ptr<SearchNotes> freshNotes() const;

    bool begin();  // false: already there
    bool search(std::optional<std::int64_t> timeLimit);
    void expand(int id);
    void insertOpen(int id);
    void collectWayPoints();
    bool isStraightClear(IntPoint from, IntPoint to) const;
    double estimate(IntPoint cell) const;
    bool isBlocked(IntPoint cell) const;
    IntPoint clamped(IntPoint cell) const;

    const std::shared_ptr<const PathGrid> grid_;
    IntPoint start_, target_;
    IntBounds area_;
    std::optional<IntPoint> outerTarget_;  // the wanted cell, if it is blocked
    std::vector<Point> wayPoints_;

    std::shared_ptr<SearchNotes> notes_;
    int openHead_ = -1;
    int startId_ = 0, targetId_ = 0;
    int pathIteration_ = 0;
    bool continuing_ = false;
};

// The same for one point, and ends exactly there.
class PointPathFinder : public AreaPathFinder {
public:
    PointPathFinder(std::shared_ptr<const PathGrid> grid, IntPoint start, Point target);
};
