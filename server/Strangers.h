#pragma once

#include <utility>  // Boost 1.74 forgets it

#include <boost/asio.hpp>
#include <deque>
#include <map>

#include "server/HttpListener.h"
#include "server/WebService.h"

// Who wants something kept through the web API: newcomers, reports of errors, letters. Anybody can send them
// by the thousand, and each alone would make the players wait for the disk. So they wait until the players
// have had their turn, and then a few of all addresses are kept in one step. A player's settings go with
// them, however many strangers there are at the same address.
class Strangers {
public:
    Strangers(boost::asio::io_context& loop, Accounts& accounts, WebService& web)
        : timer_(loop), accounts_(accounts), web_(web) {}

    // Whether this question is one of theirs. The others are answered at once.
    bool take(const std::string& address, const WebQuestion& question, const HttpListener::Reply& reply);

private:
    // So much may come at once, and so much more each second.
    class Allowance {
    public:
        Allowance(double most, double eachSecond);
        double left();
        void use() { --left_; }

    private:
        double most_, eachSecond_, left_;
        std::int64_t asOf_;
    };
    static constexpr double mostOfOneAddress = 100, mostInAll = 1000;
    struct Wish {
        WebQuestion question;
        HttpListener::Reply reply;
    };
    struct House {  // all who share an address, and once more those of them who have a city and write letters
        Allowance allowance{mostOfOneAddress, 1};
        std::deque<Wish> wishes{};
        std::size_t bytes = 0;  // of them
    };
    void serveSoon();
    void serve();
    std::vector<Wish> next();

    boost::asio::steady_timer timer_;
    Accounts& accounts_;
    WebService& web_;
    std::map<std::int64_t, std::vector<Wish>> settings_;  // of each player
    std::map<std::string, House> houses_;
    std::string lastServed_;
    std::vector<std::pair<HttpListener::Reply, Page>> unheard_;  // what came on top of it
    Allowance forAll_{mostInAll, 20};
    bool isWaiting_ = false;
    std::chrono::steady_clock::time_point freeFrom_{};
};
