#include "state/RecordedBattle.h"

#include <algorithm>
#include <cmath>

#include "base/StepPacks.h"
#include "base/VarInt.h"
#include "data/DomainInfo.h"
#include "wire/Codec.h"

namespace {

std::vector<wire::BattleDeltaTimePack> inOrder(std::vector<wire::BattleDeltaTimePack> packs) {
    std::stable_sort(packs.begin(), packs.end(), [](auto& a, auto& b) { return *a.index < *b.index; });
    return packs;
}

bool canBeDeployed(int type, const DomainInfo& domain) {
    return domain.getHero(type) || domain.getTroop(type) || domain.getSpell(type) ||
           domain.getHeroAbility(type);
}

bool makesSense(const RecordedBattle& battle, const DomainInfo& domain) {
    for (const wire::DeploymentMessage& each : battle.deployments)
        if (!canBeDeployed(*each.deployType, domain) || !std::isfinite(*each.x) || !std::isfinite(*each.y))
            return false;
    const std::vector<int> steps = battle.steps();
    return std::all_of(steps.begin(), steps.end(), [&](const int& step) {
        return step >= 0 && (&step == steps.data() || step <= domain.getBattleDuration());
    });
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
        if (*packs[i].index != static_cast<int>(i) || isLast(packs[i]) != isAtTheEnd) return false;
    }
    return !packs.empty();
}

bool RecordedBattle::isLast(const wire::BattleDeltaTimePack& pack) {
    return pack.pack->size() <= packLength;
}
