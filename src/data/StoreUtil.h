#pragma once

// What the player pays, in gems, instead of waiting or collecting.
namespace StoreUtil {

int timeToHardCurrency(double seconds);
int resourceToHardCurrency(double amount);
int restRestoreCost(double remainingRestInMillis);

}  // namespace StoreUtil
