#include "server/WaitingRoom.h"

#include <algorithm>

WaitingRoom::Seat WaitingRoom::enter(const std::string& address, std::function<void()> leave) {
    const auto from = crowds_.try_emplace(address).first;
    if (++from->second > mostOfOneAddress || guests_.size() >= mostInAll) makeRoom();
    guests_[++last_] = {from, std::move(leave)};
    return {this, [number = last_](WaitingRoom* room) { room->remove(number); }};
}

void WaitingRoom::makeRoom() {
    const std::size_t most = std::ranges::max_element(crowds_, {}, &Crowds::value_type::second)->second;
    const auto first =
        std::ranges::find_if(guests_, [=](const auto& guest) { return guest.second.from->second == most; });
    const auto goAway = std::move(first->second.leave);
    remove(first->first);
    goAway();
}

void WaitingRoom::remove(std::uint64_t number) {
    const auto guest = guests_.find(number);
    if (guest == guests_.end()) return;  // sent away
    const auto from = guest->second.from;
    if (--from->second == 0) crowds_.erase(from);
    guests_.erase(guest);
}
