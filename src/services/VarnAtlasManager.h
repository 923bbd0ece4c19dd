#pragma once

#include <functional>
#include <memory>

#include "context/Context.h"
#include "velum/DisplayObject.h"

// Loads the game's pictures and sounds behind the initial screen.
class VarnAtlasManager : public Service {
public:
    using Service::Service;

    // What is shown meanwhile. It may follow theAtlasManager().queueOnProgress.
    std::function<std::shared_ptr<velum::DisplayObject>()> makeInitialScreen;
    // `completed` runs when everything can be used.
    void loadAllAtlas(std::function<void()> completed);
    // The login has succeeded: the screen goes at once, the intro sound fades.
    void removeInitialScreen();

    bool themeReady = false;

private:
    std::shared_ptr<velum::DisplayObject> initialScreen_;
    Connections connections_;
};
