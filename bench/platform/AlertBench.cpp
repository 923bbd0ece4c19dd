#include <benchmark/benchmark.h>

#include "platform/Alert.h"
#include "platform/NativeStage.h"

// How long the picture takes in which an alert opens, on the thread that draws.
static void anAlertOpens(benchmark::State& state) {
    platform::theStage().open({.width = 1920, .height = 1080, .offscreen = true});
    for (auto _ : state) {
        platform::showAlert({"Disconnected", "Disconnected from server.", {"Reload"}}, Connections(),
                            [](int) {});
        platform::theStage().present();
    }
    platform::pressAlertButton(0);
    platform::theStage().close();
}
BENCHMARK(anAlertOpens)->Unit(benchmark::kMillisecond);
