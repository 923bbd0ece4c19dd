#pragma once

#include "base/Connection.h"
#include "velum/Container.h"

// The splash picture with a gauge that follows the loading.
class LoadingScreen : public velum::Container {
public:
    LoadingScreen();

private:
    void moveGauge(double seconds);

    std::shared_ptr<velum::DisplayObject> fill_;
    double loaded_ = 0;  // 0 to 1
    double shown_ = 0;
    Connections connections_;
};
