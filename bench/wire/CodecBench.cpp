// The two heaviest messages, there and back, beside libprotobuf with the code that protoc makes from the same
// schema.
#include <benchmark/benchmark.h>

#include "wire/ArmyMessages.h"
#include "wire/BattleFragments.h"
#include "wire/CityLayout.h"
#include "wire/Codec.h"
#include "wire/CommonRecords.h"
#include "wire/ForeignCity.h"
#include "wire/ResultCodes.h"
#include "wire/UserSnapshot.h"

#ifdef VARN_HAS_PROTOBUF
#include "varn.pb.h"
#endif

namespace {

wire::UserConstructionsSnapshot largeCity() {
    wire::UserConstructionsSnapshot city;
    // Counts on through all the lists, so no two buildings share an id; the first gets 1001.
    int instance = 1000;
    // The lists hold different types, hence `auto&`: the lambda touches only fields that they have
    // in common.
    const auto building = [&](auto& list, int typeId, int count) {
        for (int i = 0; i < count; ++i) {
            auto& made = list.emplace_back();
            made.instanceId = ++instance;
            made.typeId = typeId + i % 4;
            // Keeps x from -20 to 19 and y from -18 to 18, so that negative numbers are among
            // them. Instance 1001 leaves 2 and gets y = -16.
            made.position = wire::ParcelPosition{.x = i % 40 - 20, .y = instance % 37 - 18};
            made.level = i % 12;
        }
    };
    building(city.resourceProducers, 10, 24);
    building(city.resourceStorages, 20, 12);
    building(city.towers, 30, 80);
    building(city.utilityBuildings, 40, 12);
    building(city.traps, 50, 60);
    // These two fields are not common to all the lists and are filled in afterwards.
    for (auto& mine : city.resourceProducers) mine.stock = 1234.5;
    for (auto& tower : city.towers) tower.towerType = 3;
    return city;
}

// Units count from 0, each with five stats whose levels run from its own number upwards: unit 3
// has 3 to 7.
std::vector<wire::UnitStatsSnapshot> stats(int units) {
    std::vector<wire::UnitStatsSnapshot> all(static_cast<std::size_t>(units));
    for (int unit = 0; unit < units; ++unit) {
        auto& made = all[static_cast<std::size_t>(unit)];
        made.unitId = unit;
        for (int stat = 0; stat < 5; ++stat)
            made.unitStatLevels.push_back({.id = stat, .level = unit + stat});
    }
    return all;
}

wire::UserStatusResponseMessage userStatus() {
    wire::UserStatusResponseMessage message;
    message.resultCode = wire::ResultCodes::RESULT_SUCCESS;
    message.currentTimeInMillis = 1'420'070'399'123;
    wire::UserSnapshot& user = message.snapshot.edit();
    user.constructions = largeCity();
    user.resources.edit().resources = {{.id = 1, .amount = 4'500'000}, {.id = 2, .amount = 320'000}};
    user.basics.edit().userId = 123'456'789;
    user.basics.edit().name = "Roxelana";
    user.commons.edit().gem = 512;
    wire::UserMilitarySnapshot& military = user.military.edit();
    // Assigned from the right, so both lists hold the same five heroes.
    military.hiredHeroes = military.ownedHeroes = {1, 2, 3, 4, 5};
    military.heroStats = stats(5);
    military.troopStats = stats(12);
    military.spellStats = stats(8);
    military.abilityStats = stats(15);
    for (int i = 0; i < 60; ++i) user.achievements.edit().completedAchievements.push_back(100 + i);
    for (int i = 0; i < 30; ++i) user.tutorial.edit().tutorialProgress.push_back(Bytes(40, 8));
    return message;
}

wire::GetBattleDetailResponseMessage battleDetail() {
    wire::GetBattleDetailResponseMessage message;
    message.resultCode = wire::ResultCodes::RESULT_SUCCESS;
    message.battleDetailId = 987'654'321;
    message.foreignCity.edit().constructions = largeCity();
    message.foreignCity.edit().heroAbilityStats = stats(4);
    message.battleRelatedMilitarySnapshot.edit().troopStats = stats(12);
    // Three minutes: a way of a troop now and then, the time steps in packs, some hundred deployments.
    wire::BattleFragment& recording = message.battleDetail.edit();
    // 900 tasks, 12 frames apart, span 10,800 frames, which makes 60 a second over the three
    // minutes.
    for (int i = 0; i < 900; ++i) {
        wire::PathFinderTaskMessage way{.frameNum = i * 12, .points = {}, .taskId = i};
        for (int step = 0; step < 14; ++step) way.points.push_back({.x = step, .y = i % 20});
        // Encoded by itself here, as are the packs and deployments below. The recording carries
        // finished bytes, so the benchmark for encoding does not pay for what is inside them.
        recording.pathfindings.push_back(wire::encode(way));
    }
    for (int i = 0; i < 110; ++i)
        recording.deltaTimes.push_back(
            wire::encode(wire::BattleDeltaTimePack{.index = i, .pack = Bytes(100, 16)}));
    for (int i = 0; i < 300; ++i)
        recording.deploys.push_back(wire::encode(wire::DeploymentMessage{
            .deployType = 2, .x = 3.5, .y = -7.25, .frameNum = i * 30, .targetId = {}}));
    return message;
}

// The function that makes the message is a template argument, so each message gets a benchmark of
// its own. It runs before the loop and is not timed.
template <auto make>
void encode(benchmark::State& state) {
    const auto message = make();
    std::size_t size = 0;
    for (auto _ : state) {
        const Bytes bytes = wire::encode(message);
        // Makes the compiler keep a result that nobody reads.
        benchmark::DoNotOptimize(bytes.data());
        size = bytes.size();
    }
    state.counters["bytes"] = static_cast<double>(size);
}
template <auto make>
void decode(benchmark::State& state) {
    using Message = decltype(make());
    // Comes from our own encoder, in peerDecode too, so both decoders read the same bytes.
    const Bytes bytes = wire::encode(make());
    for (auto _ : state) {
        const auto message = wire::decode<Message>(bytes);
        benchmark::DoNotOptimize(&message);
    }
}

#ifdef VARN_HAS_PROTOBUF
namespace peer = varn::protobuf::messages;

// Stops the whole program if libprotobuf cannot read the bytes, since times for different contents
// would say nothing. Within peerDecode this check is part of the measured time.
template <class Message>
Message peerOf(const Bytes& bytes) {
    Message message;
    if (!message.ParseFromArray(bytes.data(), static_cast<int>(bytes.size()))) std::abort();
    return message;
}
template <auto make, class Message>
void peerEncode(benchmark::State& state) {
    // Takes the way through our bytes, so that libprotobuf has the same contents to write without
    // a second set of makers.
    const Message message = peerOf<Message>(wire::encode(make()));
    for (auto _ : state) {
        // A new string for each pass, just as wire::encode returns new Bytes.
        const std::string bytes = message.SerializeAsString();
        benchmark::DoNotOptimize(bytes.data());
    }
}
template <auto make, class Message>
void peerDecode(benchmark::State& state) {
    const Bytes bytes = wire::encode(make());
    for (auto _ : state) {
        const auto message = peerOf<Message>(bytes);
        benchmark::DoNotOptimize(&message);
    }
}
// `way` and `Way` are the same word twice, because the preprocessor cannot change a letter's case:
// `encode` names our function, and `Encode` is joined to `peer`. The last semicolon is left to the
// caller.
#define BESIDE_PEER(way, Way, make, Message)    \
    BENCHMARK(way<make>)->Name(#make "/" #way); \
    BENCHMARK(peer##Way<make, peer::Message>)->Name(#make "/" #way "/libprotobuf")
#else
// Takes the same four arguments and ignores two, so the lines below serve with and without
// libprotobuf.
#define BESIDE_PEER(way, Way, make, Message) BENCHMARK(way<make>)->Name(#make "/" #way)
#endif

// Appears as userStatus/encode, with userStatus/encode/libprotobuf right after it where there is
// one.
BESIDE_PEER(encode, Encode, userStatus, UserStatusResponseMessage);
BESIDE_PEER(decode, Decode, userStatus, UserStatusResponseMessage);
BESIDE_PEER(encode, Encode, battleDetail, GetBattleDetailResponseMessage);
BESIDE_PEER(decode, Decode, battleDetail, GetBattleDetailResponseMessage);

}  // namespace
