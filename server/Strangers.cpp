#include "server/Strangers.h"

#include "base/Clock.h"
#include "base/Log.h"

namespace {

constexpr std::size_t mostInOneStep = 20;
constexpr std::size_t longestQueue = 100, largestQueue = 2 << 20;  // of one address
constexpr std::size_t mostSettings = 10;  // of one player, who may be trying out the switches

}  // namespace

Strangers::Allowance::Allowance(double most, double eachSecond)
    : most_(most), eachSecond_(eachSecond), left_(most), asOf_(theClock().now()) {}

double Strangers::Allowance::left() {
    const std::int64_t before = std::exchange(asOf_, theClock().now());
    return left_ = std::min(most_, left_ + static_cast<double>(asOf_ - before) / 1000 * eachSecond_);
}

bool Strangers::take(const std::string& address, const WebQuestion& question,
                     const HttpListener::Reply& reply) {
    const auto [errand, player] = web_.visitorWith(question.body);
    if (errand == WebService::Errand::none) return false;
    serveSoon();
    if (errand == WebService::Errand::settings) {
        std::vector<Wish>& theirs = settings_[player];
        if (theirs.size() < mostSettings)
            theirs.push_back({question, reply});
        else
            unheard_.push_back({reply, WebService::refusalOf(question.body)});
        return true;
    }

    House& house = houses_[errand == WebService::Errand::letter ? "letters from " + address : address];
    const bool isFull =
        house.wishes.size() >= longestQueue || house.bytes + question.body.size() > largestQueue;
    if (errand == WebService::Errand::report) {
        // Those who want to play come first, whatever their neighbours report.
        if (isFull || house.allowance.left() < mostOfOneAddress / 2) {
            unheard_.push_back({reply, {}});
            return true;
        }
        reply(Page{});
        house.wishes.push_back({question, nullptr});
    } else if (isFull) {
        unheard_.push_back({reply, WebService::refusalOf(question.body)});
        return true;
    } else {
        house.wishes.push_back({question, reply});
    }
    house.bytes += question.body.size();
    return true;
}

void Strangers::serveSoon() {
    if (std::exchange(isWaiting_, true)) return;
    timer_.expires_at(freeFrom_);
    timer_.async_wait([this](boost::system::error_code error) {
        isWaiting_ = false;
        if (!error) serve();
    });
}

void Strangers::serve() {
    const auto begin = std::chrono::steady_clock::now();
    const std::vector<Wish> wishes = next();
    std::vector<std::optional<Page>> pages;
    try {
        accounts_.database().inOneStep([&] {
            for (const Wish& wish : wishes) pages.push_back(web_.answer(wish.question));
        });
    } catch (const StorageError& error) {
        log(LoggerContexts::GAME, error.what());
        pages.clear();
        for (const Wish& wish : wishes) pages.push_back(WebService::refusalOf(wish.question.body));
    }
    for (std::size_t i = 0; i < wishes.size(); ++i)
        if (wishes[i].reply) wishes[i].reply(std::move(pages[i]));

    // Nine tenths of the time belong to the players. And whoever asks for too much shall not ask all the
    // time.
    const auto end = std::chrono::steady_clock::now();
    const bool isTooMuch = !unheard_.empty() || wishes.empty();
    freeFrom_ = end + std::max<std::chrono::nanoseconds>(9 * (end - begin),
                                                         std::chrono::milliseconds(isTooMuch ? 200 : 0));
    for (const auto& [reply, page] : std::exchange(unheard_, {})) reply(page);
    if (std::ranges::any_of(houses_, [](const auto& house) { return !house.second.wishes.empty(); }))
        serveSoon();
}

// All settings, and one of each address after the other.
std::vector<Strangers::Wish> Strangers::next() {
    std::vector<Wish> chosen;
    for (auto& [player, wishes] : std::exchange(settings_, {}))
        std::ranges::move(wishes, std::back_inserter(chosen));
    const std::size_t enough = chosen.size() + mostInOneStep;
    std::size_t passed = 0;
    while (passed < houses_.size() && chosen.size() < enough && forAll_.left() >= 1) {
        auto house = houses_.upper_bound(lastServed_);
        if (house == houses_.end()) house = houses_.begin();
        lastServed_ = house->first;
        auto& [allowance, wishes, bytes] = house->second;
        if (wishes.empty() || allowance.left() < 1) {
            ++passed;
            if (wishes.empty() && allowance.left() >= mostOfOneAddress) houses_.erase(house);
            continue;
        }
        passed = 0;
        chosen.push_back(std::move(wishes.front()));
        wishes.pop_front();
        bytes -= chosen.back().question.body.size();
        allowance.use();
        forAll_.use();
    }
    return chosen;
}
