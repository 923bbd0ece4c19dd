/*
 * Times three things apart from each other: breaking a sentence into lines, drawing it when it is
 * already shaped, and a turn of the loop with ten listeners that do nothing.
 */
#include <benchmark/benchmark.h>

#include "platform/Font.h"
#include "platform/Loop.h"

using namespace platform;

static const std::string sentence =
    "Build towers, train troops and send them out: every city of Varn wants to be the greatest.";

static void wrapAText(benchmark::State& state) {
    const Font& letters = font(FontFace::normal, 18);
    for (auto _ : state) benchmark::DoNotOptimize(linesOf(letters, sentence, 240));
}
BENCHMARK(wrapAText);

static void drawALine(benchmark::State& state) {
    const Font& letters = font(FontFace::normal, 18);
    // Shaped before the loop, so that the time is that of drawing alone.
    const ShapedText shaped = letters.shape(sentence);
    Coverage coverage(900, 30);
    for (auto _ : state) letters.draw(shaped, coverage, 4, 20);
}
BENCHMARK(drawALine);

// What a frame costs before anybody does anything in it.
static void emptyTurn(benchmark::State& state) {
    Connections connections;
    for (int i = 0; i < 10; ++i) connections += theLoop().onFrame([] {});
    for (auto _ : state) theLoop().turn();
}
BENCHMARK(emptyTurn);
