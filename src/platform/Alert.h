#pragma once

#include <optional>
#include <string>
#include <vector>

#include "base/Owner.h"

namespace platform {

struct Alert {
    std::string title;
    std::string message;
    std::vector<std::string> buttons{"OK"};  // one or two
};

// A question of the system's own, above everything else and without need of it: it works before the interface
// exists and while it does not. `pressed` gets the button's index, once and later. The game runs on
// meanwhile. There is one alert at a time: a newer one takes the older one's place, and its answer with it.
void showAlert(const Alert& alert, const Owner& owner, std::function<void(int button)> pressed);

// For tests.
std::optional<Alert> shownAlert();
void pressAlertButton(int button);

}  // namespace platform
