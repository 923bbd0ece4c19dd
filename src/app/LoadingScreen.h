#pragma once

#include "base/Connection.h"
#include "velum/Container.h"

// The splash picture with a gauge that follows the loading.
class LoadingScreen : public velum::Container {
public:
    LoadingScreen();

protected:
    void onStageResized(Size) override { placeParts(); }

private:
    void placeParts();
    void showLoaded(double ratio);

    std::shared_ptr<velum::DisplayObject> background_, fill_;
    struct FootPart {
        std::shared_ptr<velum::DisplayObject> what;
        double width, aboveEdge;
    };
    std::vector<FootPart> foot_;  // in the middle, near the lower edge
    Connections connections_;
};
