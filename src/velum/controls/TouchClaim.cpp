/*
 * Keeps one list, shared by all callers, of which object holds which touch; a claim is dropped
 * silently when another object already has the touch.
 */
#include "velum/controls/TouchClaim.h"

#include <algorithm>
#include <vector>

namespace velum {
namespace {

struct Claim {
    int touch;
    const DisplayObject* by;
};
// Claims stay until released and are matched by address: an object destroyed without release would
// still block its touch numbers.
std::vector<Claim> claims;

}  // namespace

void TouchClaim::claim(int touch, const DisplayObject& by) {
    if (!isTakenFrom(touch, by)) claims.push_back({touch, &by});
}
void TouchClaim::release(const DisplayObject& by) {
    std::erase_if(claims, [&](const Claim& claim) { return claim.by == &by; });
}
bool TouchClaim::isTaken(int touch) {
    return std::any_of(claims.begin(), claims.end(),
                       [&](const Claim& claim) { return claim.touch == touch; });
}
bool TouchClaim::isTakenFrom(int touch, const DisplayObject& from) {
    for (const Claim& claim : claims)
        if (claim.touch == touch && claim.by != &from) return true;
    return false;
}

}  // namespace velum
