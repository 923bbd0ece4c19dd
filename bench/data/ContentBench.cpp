#include <benchmark/benchmark.h>

#include <fstream>
#include <sstream>

#include "SourceFolder.h"
#include "data/DomainInfo.h"
#include "data/GameDataFiles.h"

namespace {

std::string read(const std::string& name) {
    std::ifstream file(sourceFolder() + "/content/" + name + ".json", std::ios::binary);
    std::ostringstream text;
    text << file.rdbuf();
    return text.str();
}

struct Texts {
    std::string domain = read("Domain"), client = read("Client"), visual = read("Visual"),
                achievement = read("Achievement"), language = read("Language"), cities = read("NPC-Cities");

    GameDataFiles parse() const {
        benchmark::DoNotOptimize(Json::parse(language));
        benchmark::DoNotOptimize(Json::parse(cities));
        return {Json::parse(domain), Json::parse(client), Json::parse(visual), Json::parse(achievement)};
    }
};

// What each login costs: all texts parsed, all tables built. It must stay far below 100 ms.
void loadContent(benchmark::State& state) {
    const Texts texts;
    for (auto step : state) {
        DomainInfo rules;
        rules.init(texts.parse());
        benchmark::DoNotOptimize(rules.getBuildings().size());
    }
}
BENCHMARK(loadContent)->Unit(benchmark::kMillisecond);

// The part of it that any reader of these files would have.
void parseContent(benchmark::State& state) {
    const Texts texts;
    for (auto step : state) benchmark::DoNotOptimize(texts.parse());
}
BENCHMARK(parseContent)->Unit(benchmark::kMillisecond);

}  // namespace
