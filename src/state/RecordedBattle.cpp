/*
 * Converts a battle record between its encoded fragment and its frame lengths, checks it, and
 * shortens or prolongs it. Frame lengths are varints spread over numbered packs: steps() joins
 * them into one list, and packed() cuts such a list into packs again. within() and playedOnFor()
 * both go that way, unpacking, changing the list and packing it anew, so they return new records
 * and leave this one as it was. The size of a pack also tells whether it is the last, a rule that
 * packed(), isLast() and isComplete() share.
 */
#include "state/RecordedBattle.h"

#include <algorithm>
#include <cmath>
#include <numeric>

#include "base/Numbers.h"
#include "base/Pace.h"
#include "base/StepPacks.h"
#include "base/VarInt.h"
#include "data/DomainInfo.h"
#include "wire/Codec.h"

namespace {

// Sorts its own copy, so the record keeps the order of arrival. Packs with the same index stay in
// the order in which they came.
std::vector<wire::BattleDeltaTimePack> inOrder(std::vector<wire::BattleDeltaTimePack> packs) {
    std::stable_sort(packs.begin(), packs.end(), [](auto& a, auto& b) { return *a.index < *b.index; });
    return packs;
}

bool canBeDeployed(int type, const DomainInfo& domain) {
    return domain.getHero(type) || domain.getTroop(type) || domain.getSpell(type) ||
           domain.getHeroAbility(type);
}

// The battle would go on where its moments run over, but nobody would defend the city any more.
bool canBeCounted(const std::vector<int>& steps) {
    // Without steps there is no front() to read, and begin() + 1 below would lie past the end.
    if (steps.empty()) return true;
    const std::int64_t before = steps.front();
    // Summed in 64 bits, because many large int steps could overflow an int before the limit is
    // checked.
    const std::int64_t battle = std::accumulate(steps.begin() + 1, steps.end(), std::int64_t{0});
    return std::ranges::min(steps) >= 0 && std::max(before, battle) <= Pace::longestCount;
}

bool makesSense(const RecordedBattle& battle, const DomainInfo& domain) {
    for (const wire::DeploymentMessage& each : battle.deployments)
        if (!canBeDeployed(*each.deployType, domain) || !std::isfinite(*each.x) || !std::isfinite(*each.y))
            return false;
    return canBeCounted(battle.steps());
}

// Packs as a game sends them.
std::vector<wire::BattleDeltaTimePack> packed(const std::vector<int>& steps) {
    std::vector<wire::BattleDeltaTimePack> packs;
    ByteBuffer open;
    const auto close = [&] {
        wire::BattleDeltaTimePack& pack = packs.emplace_back();
        pack.index = static_cast<int>(packs.size()) - 1;
        pack.pack = std::exchange(open, {}).takeBytes();
    };
    for (const int step : steps) {
        generateVarint(open, step);
        // Closed only after the step that takes it past packLength. So no varint is split between
        // packs, and every pack but the last is longer than packLength.
        if (open.bytes().size() > packLength) close();
    }
    // Closes the rest even if it is empty: when the last step has just filled a pack, an empty one
    // has to follow, or isLast() would hold for none.
    close();
    return packs;
}

}  // namespace

std::optional<RecordedBattle> RecordedBattle::fromFragment(const wire::BattleFragment& fragment,
                                                           const DomainInfo& domain) {
    try {
        RecordedBattle battle;
        for (const Bytes& pack : fragment.deltaTimes)
            battle.deltaTimes.push_back(wire::decode<wire::BattleDeltaTimePack>(pack));
        for (const Bytes& deployment : fragment.deploys)
            battle.deployments.push_back(wire::decode<wire::DeploymentMessage>(deployment));
        // Has to stay inside the try: makesSense() calls steps(), which throws an Error for a
        // damaged pack. A record that is readable but makes no sense falls through to nullopt.
        if (makesSense(battle, domain)) return battle;
    } catch (const Error&) {
        // Damaged, or of another version.
    }
    return std::nullopt;
}

wire::BattleFragment RecordedBattle::toFragment() const {
    wire::BattleFragment fragment;
    for (const auto& pack : deltaTimes) fragment.deltaTimes.push_back(wire::encode(pack));
    for (const auto& deployment : deployments) fragment.deploys.push_back(wire::encode(deployment));
    return fragment;
}

RecordedBattle RecordedBattle::within(double milliseconds) const {
    constexpr std::size_t mostDeployments = 500;   // energy is scarce: the longest battles see some 100
    constexpr int longStep = 1000, leeway = 5000;  // ms
    std::vector<int> all = steps();
    // The time before the battle, plus as many of the shortest frames as fit into the given time.
    const auto most = static_cast<std::size_t>(1 + milliseconds / Pace::shortestFrame);
    double time = 0;
    // After a long step everybody has much to decide, a little in each frame. A game shows those in their
    // time; without it they would keep the judge busy.
    bool isLate = false;
    int ahead = 0;
    std::size_t frames = 1;  // the first step is the time before the battle
    // Time is checked before a step is added, so the step that crosses the limit is still kept.
    // With 100 ms and battle steps of 60, 60 and 60, the first two stay, unless the frame limit
    // ends it sooner.
    while (frames < std::min(all.size(), most) && time <= milliseconds && ahead <= leeway) {
        const int step = all[frames++];
        time += step;
        isLate |= step > longStep;
        // Steps shorter than Pace::shortestFrame add what they lack, and longer ones pay it back,
        // never below 0. Steps 1 ms too short add 1 each, so 5001 of them in a row end the loop.
        if (isLate) ahead = std::max(0, ahead + Pace::shortestFrame - step);
    }
    if (frames >= all.size() && deployments.size() <= mostDeployments) return *this;

    // With no steps at all, frames is still 1. The min keeps resize() from inventing a step of 0
    // ms.
    all.resize(std::min(frames, all.size()));
    RecordedBattle cut{.deltaTimes = packed(all)};
    // Frames count from 0: if 3 are kept, a deployment in frame 2 stays and one in frame 3 goes.
    // Beyond the limit, those stored first win.
    for (const wire::DeploymentMessage& deployment : deployments)
        if (*deployment.frameNum < static_cast<int>(frames) && cut.deployments.size() < mostDeployments)
            cut.deployments.push_back(deployment);
    return cut;
}

RecordedBattle RecordedBattle::playedOnFor(double milliseconds) const {
    constexpr int usual = Pace::usualFrame;
    std::vector<int> all = steps();
    if (all.empty()) all.push_back(usual);  // the time before the battle
    double time = std::accumulate(all.begin() + 1, all.end(), 0.0);
    // The average battle frame, but not less than the usual one. A time above 0 means at least two
    // steps, so the divisor is not 0.
    const int step = time > 0 ? std::max(usual, toInt32(time / static_cast<double>(all.size() - 1))) : usual;
    // Stops before the limit would be passed: from 100 ms with steps of 30 and a limit of 200, it
    // adds three and ends at 190.
    for (; time + step <= milliseconds; time += step) all.push_back(step);
    return {packed(all), deployments};
}

// Each pack is decoded by itself, as packed() never splits a varint. A gap in the indexes goes
// unnoticed here; isComplete() finds it.
std::vector<int> RecordedBattle::steps() const {
    std::vector<int> steps;
    for (const wire::BattleDeltaTimePack& pack : inOrder(deltaTimes))
        for (ByteBuffer bytes(*pack.pack); bytes.available() > 0;) steps.push_back(parseVarint(bytes));
    return steps;
}

bool RecordedBattle::isComplete() const {
    const auto packs = inOrder(deltaTimes);
    for (std::size_t i = 0; i < packs.size(); ++i) {
        const bool isAtTheEnd = i + 1 == packs.size();
        // Indexes 0, 1, 3 fail at the third pack, and a repeated index fails in the same way. A
        // short pack before the end fails too, as does a long one at the end.
        if (*packs[i].index != static_cast<int>(i) || isLast(packs[i]) != isAtTheEnd) return false;
    }
    return !packs.empty();
}

bool RecordedBattle::isLast(const wire::BattleDeltaTimePack& pack) {
    return pack.pack->size() <= packLength;
}
