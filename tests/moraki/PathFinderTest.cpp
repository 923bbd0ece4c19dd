/*
 * Checks the search for ways over a weighted grid, and the queue and runner that carry out such
 * tasks. A task's run() gets a time limit and returns whether it is finished, so a search can stop
 * and go on in a later call. The finders leave their result in wayPoints() and announce it by a
 * signal. Job stands in for a real task where the order of running and cancelling matters.
 */
#include "moraki/PathFinder.h"

#include <gtest/gtest.h>

#include <numeric>
#include <ostream>

#include "Scene.h"
#include "moraki/TaskQueue.h"

// Found by gtest through argument-dependent lookup, which would not look into the unnamed
// namespace below.
void PrintTo(const Point& p, std::ostream* out) {
    *out << "(" << p.x << ", " << p.y << ")";
}

namespace {

// The city's grid: 47 × 47 free cells within a blocked ring.
std::shared_ptr<PathGrid> cityGrid() {
    auto grid = std::make_shared<PathGrid>();
    grid->bounds = {-23, 23, -23, 23};
    for (int x = -23; x <= 23; ++x)
        for (int y = -23; y <= 23; ++y) grid->weight(x, y) = 2;
    return grid;
}

constexpr int noLimit = Task::noLimit;
using Way = std::vector<Point>;

struct Job : Task {
    explicit Job(std::function<void()> w = {}) : work(std::move(w)) {}
    // Finishes in a single run, whatever the limit. An empty work would throw here, so
    // default-made jobs are for queues that are not run.
    bool run(int) override { return work(), true; }
    void cancel() override { canceled = true; }
    std::function<void()> work;
    bool canceled = false;
};

}  // namespace

TEST(PathFinder, keepsOnlyTheCornersThatAStraightWalkCannotSkip) {
    struct Case {
        const char* what;
        IntPoint start;
        Point target;
        Way way;
        IntBounds building;  // heavy cells
    };
    // A single heavy cell in a far corner, off all the ways below, since the bounds are inclusive
    // and cannot be empty.
    const IntBounds none{20, 20, 20, 20};
    const Case cases[] = {
        {"straight on, to the very point", {0, 0}, {5.25, 0.5}, {{5.25, 0.5}}, none},
        {"already there", {3, 3}, {3.75, 3.125}, {{3.75, 3.125}}, none},
        {"a crooked way over free ground", {0, 0}, {7.5, 3.5}, {{7.5, 3.5}}, none},
        {"below zero cells are cut, not rounded down", {-12, 3}, {-10.5, 3.5}, {{-10.5, 3.5}}, none},
        {"around a building",
         {0, 0},
         {8.5, 0.5},
         {{3.5, -1.5}, {4.5, -2.5}, {6.5, -2.5}, {8.5, -0.5}, {8.5, 0.5}},
         {4, 6, -2, 4}},
        {"a blocked target: to the nearest free cell, then there", {20, 5}, {24.5, 5.5}, {{24, 5}}, none},
        {"a blocked start is moved inside", {-40, 0}, {-20.5, 0.5}, {{-20.5, 0.5}}, none},
    };
    for (const Case& c : cases) {
        auto grid = cityGrid();
        // Heavy cells weigh 40 against 2 for free ground, so going around pays. From y = 0 the
        // building is passed three cells down, at -3, or five up, at 5; hence the way through y =
        // -2.5, the middle of cell -3.
        for (int x = c.building.lowX; x <= c.building.highX; ++x)
            for (int y = c.building.lowY; y <= c.building.highY; ++y) grid->weight(x, y) = 40;
        PointPathFinder search(grid, c.start, c.target);
        int delivered = 0;
        search.finished.add(&delivered, [&](const Way&, int) { ++delivered; });
        EXPECT_TRUE(search.run(noLimit)) << c.what;
        EXPECT_EQ(search.wayPoints(), c.way) << c.what;
        EXPECT_EQ(delivered, 1) << c.what;
    }
}

TEST(PathFinder, anyCellOfAnAreaWillDo) {
    // The way ends in the first column of the area, at 5.5, and not at the wished 6.5. A start
    // inside the area yields the middle of its own cell.
    AreaPathFinder search(cityGrid(), {0, 0}, {5, 8, 0, 3}, {6.5, 1.5});
    search.run(noLimit);
    EXPECT_EQ(search.wayPoints(), (Way{{5.5, 1.5}}));
    AreaPathFinder inside(cityGrid(), {6, 2}, {5, 8, 0, 3}, {6.5, 1.5});
    inside.run(noLimit);
    EXPECT_EQ(inside.wayPoints(), (Way{{6.5, 2.5}}));
}

TEST(PathFinder, goesOnWhereItsTimeRanOut) {
    // A maze of 23 walls makes it look at most of the grid.
    auto grid = cityGrid();
    // The gaps alternate between the two ends: wall -22 is open at 23, wall -20 at -23. The way
    // has to run the full height between the walls.
    for (int wall = -22; wall < 23; wall += 2)
        for (int y = -23; y <= 23; ++y)
            if (y != (wall % 4 == 0 ? -23 : 23)) grid->weight(wall, y) = PathGrid::blocked;
    PointPathFinder whole(grid, {-23, 0}, {23.5, 0.5}), inParts(grid, {-23, 0}, {23.5, 0.5});
    ASSERT_TRUE(whole.run(noLimit));
    int runs = 1;
    while (!inParts.run(0)) {
        ++runs;
        EXPECT_TRUE(inParts.node(inParts.openSetHead())) << "where it goes on";
    }
    EXPECT_GT(runs, 2);
    EXPECT_EQ(whole.wayPoints(), inParts.wayPoints());
}

TEST(PathFinder, withoutAWayItNeverFinishes) {
    auto grid = cityGrid();
    for (int y = -23; y <= 23; ++y) grid->weight(10, y) = PathGrid::blocked;
    PointPathFinder search(grid, {0, 0}, {15.5, 0.5});
    search.finished.add(this, [](const Way&, int) { FAIL(); });
    // False means "not yet" as well as "no way", so a caller cannot tell the two apart by the
    // result.
    EXPECT_FALSE(search.run(noLimit));
    EXPECT_FALSE(search.run(noLimit));
}

TEST(TaskQueue, letsATaskGoToTheEnd) {
    TaskQueue queue;
    queue.snoozeCurrentTask();
    const auto a = std::make_shared<Job>(), b = std::make_shared<Job>(), c = std::make_shared<Job>();
    for (const auto& task : {a, b}) queue.addTask(task);
    queue.snoozeCurrentTask();
    EXPECT_EQ(queue.getTaskByReference(*b), 0);
    EXPECT_EQ(queue.getTaskByReference(*a), 1);
    EXPECT_EQ(queue.getTaskByReference(*c), -1);
}

TEST(TaskRunner, runsAllThatWaitsAndSurvivesAFailure) {
    Scene scene;
    std::string log;
    TaskQueue& queue = *scene.root->taskQueue;
    queue.taskFinishedFromQueue.add(&log, [&](Task&) { log += '!'; });

    auto second = std::make_shared<Job>([&] { log += 'b'; });
    auto broken = std::make_shared<Job>([] { throw std::runtime_error("no way"); });
    queue.addTask(std::make_shared<Job>([&] { log += 'a'; }));
    queue.addTask(broken);
    queue.addTask(second);
    // Removes a task that has already run, which must not cancel it afterwards.
    queue.addTask(std::make_shared<Job>([&] { log += 'c', queue.removeTask(second); }));
    auto last = std::make_shared<Job>([&] { log += 'd'; });
    // The return value counts the tasks waiting, this one included.
    EXPECT_EQ(queue.addTask(last), 5);
    queue.removeTask(last);
    scene.run();
    EXPECT_EQ(log, "a!b!c!");
    // The runner has gone and come back, and whoever deploys is still before it.
    scene.root->passBegins.add(&log, [&] { log += '>'; });
    queue.addTask(second);
    scene.run();
    EXPECT_EQ(log, "a!b!c!>b!");
    scene.root->passBegins.removeAll();
    EXPECT_TRUE(broken->canceled);
    EXPECT_TRUE(last->canceled);
    EXPECT_FALSE(second->canceled) << "it was done already";
    EXPECT_TRUE(queue.isEmpty());

    // Another queue takes along what waits.
    queue.addTask(second);
    // The new queue reports through its own callback, so the last job is followed by ? and not by
    // the ! of the old queue's listener. init() makes the manager take up the new queue.
    scene.root->taskQueue = std::make_shared<BattleTaskQueue>([&](Task&) { log += '?'; });
    scene.root->taskManager->init();
    scene.run();
    EXPECT_EQ(log, "a!b!c!>b!b?");
}
