/*
 * Finds a way over a grid of weighted cells and boils the chain of cells down to a few way points.
 * run() prepares once with begin(); then search() takes the best open cell and expand() spreads
 * from it, slice by slice as the budget allows, until a cell of the area comes up.
 * collectWayPoints() then walks the chain back. The nodes live in notes shared through the grid,
 * and their search number tells which of them count.
 */
#include "moraki/PathFinder.h"

#include <algorithm>
#include <bit>
#include <cmath>
#include <cstdlib>

#include "base/Clock.h"
#include "base/Numbers.h"

// What a search knows of each cell. Searches follow one another by the thousand, so the next one takes over
// the notes of one that is gone; a number tells whose a node is.
struct SearchNotes {
    std::uint32_t search = 0;
    std::vector<AreaPathFinder::Node> nodes = std::vector<AreaPathFinder::Node>(PathGrid::cellCount);
};

// Takes notes that only the grid's list still holds, or adds a new set. Raising the number makes
// the nodes of the earlier search stale at once, without wiping all 4096.
std::shared_ptr<SearchNotes> AreaPathFinder::freshNotes() const {
    std::vector<std::shared_ptr<SearchNotes>>& all = grid_->notes;
    auto free =
        std::find_if(all.begin(), all.end(), [](const auto& notes) { return notes.use_count() == 1; });
    if (free == all.end()) free = all.insert(all.end(), std::make_shared<SearchNotes>());
    ++(*free)->search;
    return *free;
}

AreaPathFinder::AreaPathFinder(std::shared_ptr<const PathGrid> grid, IntPoint start, const IntBounds& area,
                               Point target)
    : grid_(std::move(grid)), start_(start), target_{toInt32(target.x), toInt32(target.y)}, area_(area) {}

PointPathFinder::PointPathFinder(std::shared_ptr<const PathGrid> grid, IntPoint start, Point target)
    : AreaPathFinder(std::move(grid), start,
                     {toInt32(target.x), toInt32(target.x), toInt32(target.y), toInt32(target.y)}, target) {
    lastXdiff_ = target.x - toInt32(target.x);
    lastYdiff_ = target.y - toInt32(target.y);
}

bool AreaPathFinder::run(std::int32_t budget) {
    std::optional<std::int64_t> timeLimit;  // without one, it never looks at the clock
    if (budget != noLimit) timeLimit = theClock().now() + budget;
    // A search under way must not begin again: that would drop its open list and the way so far.
    if (continuing_ || begin()) {
        continuing_ = !search(timeLimit);
        if (continuing_) return false;
        collectWayPoints();
    }
    finished.dispatch(wayPoints_, taskId);
    return true;
}

bool AreaPathFinder::begin() {
    wayPoints_.clear();
    if (isBlocked(start_)) start_ = clamped(start_);
    if (isBlocked(target_)) {
        // The search aims for a cell within the bounds, but collectWayPoints() still ends the way
        // at the wanted one.
        outerTarget_ = target_;
        target_ = clamped(target_);
        area_ = {target_.x, target_.x, target_.y, target_.y};
    }
    if (area_.contains(start_)) {
        wayPoints_.push_back({start_.x + lastXdiff_, start_.y + lastYdiff_});
        return false;
    }
    notes_ = freshNotes();
    startId_ = PathGrid::cellId(start_.x, start_.y);
    targetId_ = PathGrid::cellId(target_.x, target_.y);
    // Direction 0 is none of the neighbour offsets, so the start counts as a corner in
    // collectWayPoints(), which relies on that.
    notes_->nodes[static_cast<std::size_t>(startId_)] = {0,    estimate(start_), notes_->search, -1, -1, 0,
                                                         false};
    openHead_ = startId_;
    return true;
}

bool AreaPathFinder::search(std::optional<std::int64_t> timeLimit) {
    while (openHead_ != -1) {
        const int id = openHead_;
        Node& node = notes_->nodes[static_cast<std::size_t>(id)];
        // The head moves on first, since expand() links new cells into the list.
        openHead_ = node.nextOpen;
        if (area_.contains(PathGrid::cell(id))) {
            targetId_ = id;
            return true;
        }
        node.closed = true;
        expand(id);
        // The clock is read once in 300 cells, so a run can outlast its budget. This cell is
        // already closed and expanded; the next run goes on with the new head.
        if (++pathIteration_ == 300) {
            pathIteration_ = 0;
            if (timeLimit && theClock().now() >= *timeLimit) return false;
        }
    }
    return false;
}

// An id grows by 64 per step in x and by 1 per step in y, so −65 is one back in both. A step over
// the end of a column would land in the next one; the blocked rim prevents that.
void AreaPathFinder::expand(int id) {
    // The order decides between ways of the same cost.
    constexpr int neighbourOffsets[] = {-65, -64, -63, -1, 63, 64, 65, 1};
    const double costSoFar = notes_->nodes[static_cast<std::size_t>(id)].gScore;

    for (const int offset : neighbourOffsets) {
        const int neighbourId = id + offset;
        if (neighbourId < 0 || neighbourId >= PathGrid::cellCount) continue;
        const double weight = grid_->weight(neighbourId);
        if (weight == PathGrid::blocked) continue;

        Node& neighbour = notes_->nodes[static_cast<std::size_t>(neighbourId)];
        const bool isNew = neighbour.search != notes_->search;
        if (isNew) neighbour = {PathGrid::blocked, PathGrid::blocked, notes_->search, -1, -1, 0, false};
        if (neighbour.closed) continue;

        // A weight of 8 costs 1, the length of one cell in estimate(). A diagonal step costs no
        // more than a straight one.
        const double cost = costSoFar + weight * 0.125;
        if (cost <= neighbour.gScore) {
            neighbour.direction = static_cast<std::int16_t>(offset);
            neighbour.comeFrom = static_cast<std::int16_t>(id);
            neighbour.gScore = cost;
            neighbour.fScore = std::min(neighbour.fScore, cost + estimate(PathGrid::cell(neighbourId)));
        }
        if (isNew) insertOpen(neighbourId);
    }
}

// Behind all that are as good. One that got better later keeps its place, so the list is not always in order.
void AreaPathFinder::insertOpen(int id) {
    std::vector<Node>& nodes = notes_->nodes;
    const auto at = [&](int i) -> Node& { return nodes[static_cast<std::size_t>(i)]; };
    const double score = at(id).fScore;
    if (openHead_ == -1 || at(openHead_).fScore > score) {
        at(id).nextOpen = static_cast<std::int16_t>(openHead_);
        openHead_ = id;
        return;
    }
    // With scores 3, 5, 5, 8 a new 5 goes between the second 5 and the 8.
    int before = openHead_;
    while (at(before).nextOpen != -1 && at(at(before).nextOpen).fScore <= score) before = at(before).nextOpen;
    at(id).nextOpen = at(before).nextOpen;
    at(before).nextOpen = static_cast<std::int16_t>(id);
}

// The distance in cells, nearly. It weighs more than the steps do, which draws the search to the target.
// Single precision up to the first guess, double from there on: a replay needs every bit of it.
double AreaPathFinder::estimate(IntPoint cell) const {
    // Multiplies the square by its inverse root, which is guessed from the bits of the float and
    // sharpened by one Newton step. For 3 and 4 cells the square is 25 and the result just under
    // 5; at distance 0 the product is 0.
    const int dx = cell.x - target_.x, dy = cell.y - target_.y;
    const int square = dx * dx + dy * dy;
    const auto bits = std::bit_cast<std::int32_t>(static_cast<float>(square));
    const double root = std::bit_cast<float>(0x5F3759DF - (bits >> 1));
    return square * root * (1.5 - root * root * square * 0.5);
}

// Goes from the target back to the start, so the corners are gathered in reverse. A cell is a
// corner when it was entered in another direction than the cell after it.
void AreaPathFinder::collectWayPoints() {
    std::vector<IntPoint> corners{PathGrid::cell(targetId_)};
    const Node* node = this->node(targetId_);
    int direction = node->direction;
    for (int id = targetId_; id != startId_;) {
        id = node->comeFrom;
        node = this->node(id);
        if (node->direction == direction) continue;
        direction = node->direction;
        // With target T and corner A noted, a new corner B drops A if the walk from T to B is
        // clear.
        if (corners.size() >= 2 && isStraightClear(corners[corners.size() - 2], PathGrid::cell(id)))
            corners.pop_back();
        corners.push_back(PathGrid::cell(id));
    }
    corners.pop_back();  // the start

    for (auto corner = corners.rbegin(); corner != corners.rend(); ++corner)
        wayPoints_.push_back({corner->x + 0.5, corner->y + 0.5});
    wayPoints_.back() = {corners.front().x + lastXdiff_, corners.front().y + lastYdiff_};
    if (outerTarget_)
        wayPoints_.back() = {static_cast<double>(outerTarget_->x), static_cast<double>(outerTarget_->y)};
}

// Along one axis at a time, so that it never slips between two cells that touch at a corner.
bool AreaPathFinder::isStraightClear(IntPoint from, IntPoint to) const {
    // Visits 1 + dx + dy cells, both ends included. For dx 2 and dy 1 the error runs 1, −1, 3,
    // which steps x, y, x over four cells.
    const int dx = std::abs(to.x - from.x), dy = std::abs(to.y - from.y);
    const int stepX = to.x > from.x ? 1 : -1, stepY = to.y > from.y ? 1 : -1;
    int error = dx - dy;
    for (int cells = 1 + dx + dy; cells > 0; --cells) {
        if (grid_->weight(PathGrid::cellId(from.x, from.y)) > grid_->walkLimit) return false;
        if (error > 0) {
            from.x += stepX;
            error -= 2 * dy;
        } else {
            from.y += stepY;
            error += 2 * dx;
        }
    }
    return true;
}

bool AreaPathFinder::isBlocked(IntPoint cell) const {
    return !PathGrid::has(cell) || grid_->weight(PathGrid::cellId(cell.x, cell.y)) == PathGrid::blocked;
}

IntPoint AreaPathFinder::clamped(IntPoint cell) const {
    const IntBounds& bounds = grid_->bounds;
    return {std::clamp(cell.x, bounds.lowX, bounds.highX), std::clamp(cell.y, bounds.lowY, bounds.highY)};
}

const AreaPathFinder::Node* AreaPathFinder::node(int cellId) const {
    // Null before begin() has taken notes, for an id out of range and for a cell this search has
    // not met.
    if (!notes_ || cellId < 0 || cellId >= PathGrid::cellCount) return nullptr;
    const Node& node = notes_->nodes[static_cast<std::size_t>(cellId)];
    return node.search == notes_->search ? &node : nullptr;
}
