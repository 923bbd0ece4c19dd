#pragma once

#include <functional>
#include <memory>

#include "context/Context.h"
#include "velum/Container.h"

// Loads the game's pictures and sounds behind the initial screen.
class VarnAtlasManager : public Service {
public:
    using Service::Service;

    // What is shown meanwhile. It may follow theAtlasManager().queueOnProgress.
    std::function<std::shared_ptr<velum::Container>()> makeInitialScreen;
    // `completed` runs when everything can be used.
    void loadAllAtlas(std::function<void()> completed);
    // The city is there: the screen goes as soon as all its pictures are read, and the intro sound fades.
    void removeInitialScreen();
    velum::Container* initialScreen() const { return initialScreen_.get(); }  // none once the player is in

    bool themeReady = false;

private:
    std::shared_ptr<velum::Container> initialScreen_;
    Connections connections_;
};
