#include "context/Mediator.h"

const MediatorMap::Rule* MediatorMap::ruleFor(View& view) {
    constexpr int none = -1;
    auto [known, isNew] = ruleOfClass_.try_emplace(typeid(view), none);
    if (isNew) {
        for (int i = static_cast<int>(rules_.size()) - 1; i >= 0 && known->second == none; --i)
            if (rules_[i].fits(view)) known->second = i;
    }
    return known->second == none ? nullptr : &rules_[known->second];
}

void MediatorMap::viewCame(View& view) {
    const Rule* rule = ruleFor(view);
    if (!rule || !rule->make || mediators_.contains(&view)) return;
    std::unique_ptr<MediatorBase> made = rule->make(view);
    MediatorBase& mediator = *made;
    mediators_.emplace(&view, std::move(made));
    mediator.start();
}

void MediatorMap::viewLeaves(View& view) {
    auto found = mediators_.find(&view);
    if (found == mediators_.end()) return;
    std::unique_ptr<MediatorBase> mediator = std::move(found->second);
    mediators_.erase(found);
    mediator->end();
    mediator->connections_.disconnectAll();
    ended_.push_back(std::move(mediator));
}
