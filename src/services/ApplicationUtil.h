#pragma once

#include <string_view>

// Which build of the game this is, and what belongs to it.
namespace ApplicationUtil {

// Told to the servers, which may ask for a newer one, and to the player. Battles are recorded with it: a
// version that changes how a battle goes must have a new one.
std::string_view getVersionLabel();
std::string_view buildTime();

// Where players meet outside of the game. A build may have no such page.
bool hasGamePage();
void openGamePage();

// Where players may say what they think of it: the device's own page, or else the one with new versions.
bool hasRatingPage();
void openRatingPage();

}  // namespace ApplicationUtil
