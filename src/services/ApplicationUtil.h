#pragma once

#include <string_view>

// Which build of the game this is.
namespace ApplicationUtil {

// Told to the servers, which may ask for a newer one, and to the player. Battles are recorded with it: a
// version that changes how a battle goes must have a new one.
std::string_view getVersionLabel();
std::string_view buildTime();

}  // namespace ApplicationUtil
