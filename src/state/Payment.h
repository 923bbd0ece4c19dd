#pragma once

// How a wish is paid for. Gold is the rule; with gems the player can also buy out of the way what else would
// keep it from beginning.
struct Payment {
    bool topOffResources = false;   // gems for the gold that is missing
    bool finishOngoingJob = false;  // gems for the job that has to end first

    bool needsGems() const { return topOffResources || finishOngoingJob; }
};
