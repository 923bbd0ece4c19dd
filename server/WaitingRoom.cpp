#include "server/WaitingRoom.h"

#include <algorithm>

WaitingRoom::Seat WaitingRoom::enter(const std::string& address, std::function<void()> leave) {
    const bool isCrowded = fromThere_[address] >= mostOfOneAddress;
    if (isCrowded || guests_.size() >= mostInAll) {
        const auto first = std::ranges::find_if(
            guests_, [&](const auto& guest) { return !isCrowded || guest.second.address == address; });
        const auto goAway = std::move(first->second.leave);
        remove(first->first);
        goAway();
    }
    guests_[++last_] = {address, std::move(leave)};
    ++fromThere_[address];
    return {this, [number = last_](WaitingRoom* room) { room->remove(number); }};
}

void WaitingRoom::remove(std::uint64_t number) {
    const auto guest = guests_.find(number);
    if (guest == guests_.end()) return;  // sent away
    const auto there = fromThere_.find(guest->second.address);
    if (--there->second == 0) fromThere_.erase(there);
    guests_.erase(guest);
}
