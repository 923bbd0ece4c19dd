#pragma once

#include <cstdint>
#include <functional>
#include <map>
#include <memory>
#include <string>

// Lines of which nobody knows yet who is at their end. If there are too many, of one address or in all, who
// came first has to go: so a newcomer always finds a place, and whoever neither speaks nor listens fills no
// memory.
class WaitingRoom {
public:
    static constexpr std::size_t mostOfOneAddress = 200, mostInAll = 2000;

    // Theirs while they hold it. `leave` asks them to go.
    using Seat = std::shared_ptr<void>;
    Seat enter(const std::string& address, std::function<void()> leave);

private:
    struct Guest {
        std::string address;
        std::function<void()> leave;
    };
    void remove(std::uint64_t number);

    std::map<std::uint64_t, Guest> guests_;  // in the order in which they came
    std::map<std::string, std::size_t> fromThere_;
    std::uint64_t last_ = 0;
};
