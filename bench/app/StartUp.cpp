#include <benchmark/benchmark.h>

#include <algorithm>
#include <cstdlib>
#include <filesystem>
#include <fstream>
#include <functional>
#include <string>

#include "app/Client.h"
#include "base/Clock.h"
#include "context/EventBus.h"
#include "platform/Files.h"
#include "platform/Gl.h"
#include "platform/Loop.h"
#include "platform/NativeStage.h"
#include "services/Constants.h"
#include "services/StartUpEvents.h"

// From the opened window to the login, with a warm disk. Run it in a process of its own: the peak of memory
// is the process's.

namespace {

double peakMegabytes() {
    std::ifstream status("/proc/self/status");
    for (std::string word; status >> word;)
        if (word == "VmHWM:") {
            double kilobytes = 0;
            status >> kilobytes;
            return kilobytes / 1024;
        }
    return 0;
}

struct Milestones {
    std::int64_t firstPicture = 0, login = 0;  // ms
    std::int64_t longestFrame = 0;             // for so long the gauge stood still
};

// `begin` sets a run off.
Milestones playToTheLogin(Client& client, const std::function<void()>& begin) {
    Milestones times;
    Connections connections;
    const std::int64_t start = theClock().now();
    const auto sinceStart = [&] { return theClock().now() - start; };

    connections += client.runBegins.addOnce([](Context& context) {
        context.get<EventBus>().listen(WebAPIEvent::AUTHENTICATE, [] { platform::theLoop().stop(); });
    });
    begin();
    std::int64_t lastFrame = 0;
    connections += platform::theLoop().onFrame([&] {
        glFinish();  // An off-screen window waits for nothing, and unfinished frames would pile up.
        const std::int64_t now = sinceStart();
        if (lastFrame == 0)
            times.firstPicture = now;
        else
            times.longestFrame = std::max(times.longestFrame, now - lastFrame);
        lastFrame = now;
    });
    platform::theLoop().run();
    times.login = sinceStart();
    return times;
}

void tell(benchmark::State& state, const Milestones& times) {
    state.SetIterationTime(static_cast<double>(times.login) / 1000);
    state.counters["first picture, ms"] = static_cast<double>(times.firstPicture);
    state.counters["longest frame, ms"] = static_cast<double>(times.longestFrame);
    state.counters["peak memory, MB"] = peakMegabytes();
}

Client& client() {
    static Client& client = *new Client;
    return client;
}

void firstStart(benchmark::State& state) {
    setenv("SDL_AUDIODRIVER", "dummy", 0);
    platform::keepFilesIn(std::filesystem::temp_directory_path() / "varn-bench");
    theConstants().WEB_API_END_POINT_URL = "";  // the login is asked for, and that is all
    for (auto _ : state)
        tell(state, playToTheLogin(client(), [] {
                 client().readSplash();
                 platform::theStage().open({.offscreen = true});
                 client().start();
             }));
}
BENCHMARK(firstStart)->Iterations(1)->UseManualTime()->Unit(benchmark::kMillisecond);

void restart(benchmark::State& state) {
    for (auto _ : state)
        tell(state, playToTheLogin(client(), [] {
                 client().context()->get<EventBus>().dispatch(ApplicationEvent::RESTART);
             }));
}
BENCHMARK(restart)->Iterations(10)->UseManualTime()->Unit(benchmark::kMillisecond);

}  // namespace
