// A full server on a bad day: 50,000 accounts, 3,000 players with a request a second, of which 2 in 100 are
// for the ranking, and 20 strangers who report errors and make accounts without a pause. Counted is how long
// the players wait for their answers, in milliseconds: 95 of 100 should not wait for longer than 50.
#include <benchmark/benchmark.h>

#include <algorithm>
#include <atomic>
#include <future>
#include <random>

#include "Town.h"
#include "wire/AccountMessages.h"
#include "wire/BattleMessages.h"
#include "wire/BuildingMessages.h"
#include "wire/LoginMessages.h"
#include "wire/RankingMessages.h"
#include "wire/SupportMessages.h"

using namespace wire;
using namespace std::chrono_literals;
using Moment = std::chrono::steady_clock::time_point;

namespace {

constexpr int accounts = 50'000, strangers = 20;
constexpr std::size_t players = 3'000, threads = 3;
constexpr auto duration = 10s;

// What a player asks for, so many times in a hundred.
struct Request {
    double share;
    Bytes bytes;
    MessageTypes answer;
};
// Only Answer has to be named, Question follows from the argument. The bytes are framed once and
// then sent unchanged by whoever asks.
template <Message Answer, Message Question>
Request request(double share, const Question& question) {
    return {share, framed(inEnvelope(question)), Answer::messageType};
}
const std::vector<Request>& requests() {
    // Built at the first call, which is safe when several threads make it at once. It never
    // changes afterwards, so a Guest may keep a pointer into it. The shares add up to 100.
    static const std::vector<Request> all{
        request<HarvestResourcesResponseMessage>(43, HarvestResourcesMessage{.instanceId = 2}),
        request<MoveBuildingResponseMessage>(
            33, MoveBuildingMessage{.instanceId = 4, .targetPosition = ParcelPosition{-12, -12, {}}}),
        request<UserStatusResponseMessage>(11, UserStatusMessage{.id = 1}),
        request<GetBattleReportsResponseMessage>(11, GetBattleReportsMessage{.userId = 1}),
        request<GetScoreboardResponseMessage>(2, GetScoreboardMessage{})};
    return all;
}

// One who asks once a second, or as soon as the last answer has come.
struct Guest {
    std::unique_ptr<Citizen> citizen;
    Moment next, asked{};
    // Null while the guest is free to ask; there is never more than one open request.
    const Request* awaited = nullptr;

    void ask(const Request& request) {
        awaited = &request;
        asked = std::chrono::steady_clock::now();
        citizen->line.say(request.bytes);
        // Counted from the plan, not from now, so a late guest catches up: due at 3.0 s and
        // answered at 4.5 s, it is due again since 4.0 s and asks at once.
        next += 1s;
    }
    // Needs an awaited request. Envelopes of other types are dropped on the way, and those behind
    // the answer stay for the next call.
    bool hasAnswer() {
        citizen->line.listen();
        while (const auto envelope = citizen->nextEnvelope())
            if (decode<GenericMessage>(*envelope).type == awaited->answer) return true;
        return false;
    }
};

// Some of the players, until the end. Returns how long they have waited, in milliseconds.
std::vector<double> play(std::vector<Guest>& guests, unsigned seed) {
    std::mt19937 random(seed);
    std::vector<double> shares, waited;
    for (const Request& request : requests()) shares.push_back(request.share);
    std::discrete_distribution<std::size_t> choice(shares.begin(), shares.end());

    const Moment begin = std::chrono::steady_clock::now();
    // Spreads the first requests over one second, else they would come in a single burst.
    for (Guest& guest : guests) guest.next = begin + std::chrono::milliseconds(random() % 1000);
    // One `now` serves a whole round, but a wait is measured with a fresh look at the clock, as a
    // round takes time itself. Requests still open at the end are not counted.
    for (Moment now = begin; now < begin + duration; now = std::chrono::steady_clock::now()) {
        for (Guest& guest : guests) {
            if (guest.awaited && guest.hasAnswer()) {
                waited.push_back(
                    std::chrono::duration<double, std::milli>(std::chrono::steady_clock::now() - guest.asked)
                        .count());
                guest.awaited = nullptr;
            }
            if (!guest.awaited && guest.next <= now) guest.ask(requests()[choice(random)]);
        }
        // Leaves the processor to the server; a wait can look longer by about this pause.
        std::this_thread::sleep_for(200us);
    }
    return waited;
}

void disturb(const Town& town, const std::atomic<bool>& isOver) {
    const Wait awhile = [] { std::this_thread::sleep_for(1ms); };
    const SendClientExceptionMessage report{.name = "Trouble", .stackTrace = std::string(20'000, 'x')};
    while (!isOver) {
        ask(town.server->webPort(), awhile, inEnvelope(report));
        ask(town.server->webPort(), awhile, inEnvelope(AuthenticationMessage{.languageId = 1}));
    }
}

void playersInACrowd(benchmark::State& state) {
    Town town(accounts);
    std::vector<std::vector<Guest>> guests(threads);
    // Dealt out in turn, a thousand to each thread, and connected before the measured part begins.
    for (std::size_t i = 0; i < players; ++i) guests[i % threads].push_back({town.citizen(i), {}});

    std::vector<double> waited;
    for (auto _ : state) {
        // Declared before the threads that read it, because they are joined when `others` goes,
        // and it must outlive them.
        std::atomic<bool> isOver = false;
        std::vector<std::jthread> others;
        for (int i = 0; i < strangers; ++i) others.emplace_back([&] { disturb(town, isOver); });
        std::vector<std::future<std::vector<double>>> results;
        for (std::size_t i = 0; i < threads; ++i)
            results.push_back(std::async(std::launch::async, play, std::ref(guests[i]), i));
        for (auto& result : results) {
            const std::vector<double> theirs = result.get();
            waited.insert(waited.end(), theirs.begin(), theirs.end());
        }
        // Must come before the end of the pass: the strangers look at nothing else, and joining
        // them would wait forever.
        isOver = true;
    }
    std::ranges::sort(waited);
    const auto after = [&](double share) {
        // The place in the sorted list, rounded down: of 2,001 waits, a share of 0.5 picks index
        // 1,000.
        return waited.at(static_cast<std::size_t>(share * static_cast<double>(waited.size() - 1)));
    };
    state.counters["answers_a_second"] =
        static_cast<double>(waited.size()) / std::chrono::duration<double>(duration).count();
    state.counters["half_ms"] = after(0.5);
    state.counters["95%_ms"] = after(0.95);
    state.counters["99%_ms"] = after(0.99);
}
// One pass, because the rate above divides by a single duration.
BENCHMARK(playersInACrowd)->Iterations(1)->UseRealTime()->Unit(benchmark::kSecond);

}  // namespace
