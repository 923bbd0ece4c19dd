// 1,000 searches between random cells of a built city, beside Boost Graph's on the same grid with the same
// costs and the same guess of the distance.
#include <benchmark/benchmark.h>

#include <array>
#include <limits>
#include <vector>

#include "base/RandomLooks.h"
#include "moraki/PathFinder.h"

#ifdef VARN_HAS_BOOST
#include <boost/graph/astar_search.hpp>
#include <boost/graph/compressed_sparse_row_graph.hpp>
#endif

namespace {

struct City {
    City() {
        grid->bounds = {-23, 23, -23, 23};
        // Every fifth row and column is a street of weight 2; another cell weighs 40 unless x % 3
        // + y % 2 comes to 0. Remainders keep the sign of x and y: (1, 1) gives 1 + 1 and weighs
        // 40, but (-1, 1) gives -1 + 1 and weighs 2.
        for (int x = -23; x <= 23; ++x)
            for (int y = -23; y <= 23; ++y)
                grid->weight(x, y) = x % 5 != 0 && y % 5 != 0 && x % 3 + y % 2 ? 40 : 2;
        RandomLooks random(3);
        // For a number from 0 to just below 1 this gives -23 to 23, the bounds of the grid: 0.5 *
        // 47 is 23.5, cut to 23, which makes 0. The cut comes before the subtraction; after it,
        // cell 0 would be drawn twice as often as the others.
        const auto cell = [&] { return static_cast<int>(random.next() * 47) - 23; };
        for (auto& [from, to] : ways) from = {cell(), cell()}, to = {cell(), cell()};
    }
    std::shared_ptr<PathGrid> grid = std::make_shared<PathGrid>();
    std::array<std::pair<IntPoint, IntPoint>, 1000> ways;
};

void pathFinder(benchmark::State& state) {
    const City city;
    for (auto _ : state)
        for (const auto& [from, to] : city.ways) {
            // A new search object for each way, so its construction is timed along with the run.
            PointPathFinder search(city.grid, from, {to.x + 0.5, to.y + 0.5});
            benchmark::DoNotOptimize(search.run(std::numeric_limits<int>::max()));
        }
}
BENCHMARK(pathFinder)->Unit(benchmark::kMillisecond);

#ifdef VARN_HAS_BOOST
using Graph = boost::compressed_sparse_row_graph<boost::directedS, boost::no_property, double>;

struct Found {};
// Boost's A* knows no goal and would go on until its queue is empty. Throwing from here ends it as
// soon as the target is taken from the queue, when its predecessor is already recorded.
struct Visitor : boost::default_astar_visitor {
    explicit Visitor(std::size_t t) : target(t) {}
    void examine_vertex(std::size_t vertex, const Graph&) const {
        if (vertex == target) throw Found{};
    }
    std::size_t target;
};

void boostSearch(benchmark::State& state) {
    const City city;
    std::vector<std::pair<std::size_t, std::size_t>> edges;
    std::vector<double> costs;
    // The offsets reach the eight neighbours in a grid with 64 cells to a row. The outer loop goes
    // up by id, so the edges come out sorted by their source, which edges_are_sorted relies on
    // below.
    for (int id = 0; id < PathGrid::cellCount; ++id)
        for (int offset : {-65, -64, -63, -1, 1, 63, 64, 65}) {
            const int to = id + offset;
            // Blocked cells get no edges but remain vertices, so that a vertex number is still a
            // cell id.
            if (to < 0 || to >= PathGrid::cellCount || city.grid->weight(id) == PathGrid::blocked ||
                city.grid->weight(to) == PathGrid::blocked)
                continue;
            edges.emplace_back(id, to);
            // Entering a cell is what costs, straight or diagonal alike: 0.25 for a weight of 2, 5
            // for a weight of 40.
            costs.push_back(city.grid->weight(to) * 0.125);
        }
    const Graph graph(boost::edges_are_sorted, edges.begin(), edges.end(), costs.begin(),
                      PathGrid::cellCount);
    // Allocated once for all searches. astar_search sets them up afresh for every vertex at each
    // call, and that is part of the time measured.
    std::vector<std::size_t> before(PathGrid::cellCount);
    std::vector<double> distances(PathGrid::cellCount), ranks(PathGrid::cellCount);
    std::vector<boost::default_color_type> colors(PathGrid::cellCount);
    const auto index = get(boost::vertex_index, graph);

    for (auto _ : state)
        for (const auto& [from, to] : city.ways) {
            const auto target = static_cast<std::size_t>(PathGrid::cellId(to.x, to.y));
            const auto guess = [goal = to](std::size_t id) {
                const IntPoint cell = PathGrid::cell(static_cast<int>(id));
                return std::hypot(cell.x - goal.x, cell.y - goal.y);
            };
            try {
                boost::astar_search(
                    graph, static_cast<std::size_t>(PathGrid::cellId(from.x, from.y)), guess,
                    boost::visitor(Visitor(target))
                        .predecessor_map(boost::make_iterator_property_map(before.begin(), index))
                        .distance_map(boost::make_iterator_property_map(distances.begin(), index))
                        .rank_map(boost::make_iterator_property_map(ranks.begin(), index))
                        .color_map(boost::make_iterator_property_map(colors.begin(), index))
                        .weight_map(get(boost::edge_bundle, graph)));
            } catch (Found) {
                // Reached only when the target was found; if no way leads there, the search
                // returns normally. Where from equals to, the predecessor is the cell itself.
                benchmark::DoNotOptimize(before[target]);
            }
        }
}
BENCHMARK(boostSearch)->Unit(benchmark::kMillisecond);
#endif

}  // namespace
