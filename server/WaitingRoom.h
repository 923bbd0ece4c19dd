#pragma once

#include <cstdint>
#include <functional>
#include <map>
#include <memory>
#include <string>

// Lines of which nobody knows yet who is at their end. If there are too many, of one address or in all, one
// of the address that has most has to go, the first that came: so a newcomer always finds a place, whoever
// neither speaks nor listens fills no memory, and a crowd that comes and goes pushes out nobody but itself.
class WaitingRoom {
public:
    static constexpr std::size_t mostOfOneAddress = 200, mostInAll = 2000;

    // Theirs while they hold it. `leave` asks them to go.
    using Seat = std::shared_ptr<void>;
    Seat enter(const std::string& address, std::function<void()> leave);

private:
    using Crowds = std::map<std::string, std::size_t>;  // how many have come from an address
    struct Guest {
        Crowds::iterator from;
        std::function<void()> leave;
    };
    void makeRoom();
    void remove(std::uint64_t number);

    std::map<std::uint64_t, Guest> guests_;  // in the order in which they came
    Crowds crowds_;
    std::uint64_t last_ = 0;
};
