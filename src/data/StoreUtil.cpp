#include "data/StoreUtil.h"

#include <cmath>
#include <iterator>

#include "base/Numbers.h"

namespace {

struct PricePoint {
    double amount;
    double gems;
};
constexpr PricePoint timePrices[] = {{60, 1}, {3600, 20}, {86400, 260}, {604800, 1000}};
constexpr PricePoint resourcePrices[] = {{100, 1},      {1000, 5},      {10000, 25},
                                         {100000, 125}, {1000000, 600}, {10000000, 3000}};
// Prices of more than this are put together from pieces.
constexpr int largestPiece = 8001000;

// Straight lines from point to point; the last goes on beyond its end.
template <std::size_t count>
double priceOnLine(const PricePoint (&points)[count], double amount) {
    std::size_t i = 1;
    while (i + 1 < count && amount > points[i].amount) ++i;
    const PricePoint from = points[i - 1], to = points[i];
    // Divided by the ratio, not multiplied by its inverse: at whole prices the two differ by one gem.
    return from.gems + (amount - from.amount) / ((to.amount - from.amount) / (to.gems - from.gems));
}

int priceOfPiece(int amount) {
    if (amount <= 0) return 0;
    if (amount <= resourcePrices[0].amount) return 1;
    return toInt32(roundHalfUp(priceOnLine(resourcePrices, amount)));
}

}  // namespace

int StoreUtil::timeToHardCurrency(double seconds) {
    if (!(seconds > 0)) return 0;
    if (seconds <= timePrices[0].amount) return 1;
    return toInt32(std::floor(priceOnLine(timePrices, seconds)));
}

int StoreUtil::resourceToHardCurrency(double amount) {
    const int whole = toInt32(amount);
    if (whole <= largestPiece) return priceOfPiece(whole);
    return priceOfPiece(whole % largestPiece) + whole / largestPiece * priceOfPiece(largestPiece);
}

int StoreUtil::restRestoreCost(double remainingRestInMillis) {
    return remainingRestInMillis > 0 ? toInt32(std::ceil(remainingRestInMillis / 60000)) : 0;
}
