#pragma once

#include <vector>

#include "moraki/Component.h"

class GameRoot;
class GameSprite;
class Layer;
class Viewport;

// Before each drawn frame: brings the boxes and quads of all sprites up to date that have changed, or of all
// after the camera has moved.
class Validator : public Behavior {
public:
    static constexpr ComponentKey<Validator> key{"Validator"};
    Validator() : Behavior(PRIORITY_FRAME_SETUP) {}

    void bind() override;
    void update() override;

    void add(GameSprite& sprite);
    void removeInvalidated(GameSprite& sprite);

    bool allInvalidated = true;

private:
    GameRoot* root_ = nullptr;
    GameSprite* head_ = nullptr;
};

// Lists a layer's sprites that lie on the screen.
class ViewingFrustumCull : public Behavior {
public:
    static constexpr ComponentKey<ViewingFrustumCull> key{"BaseCull"};
    ViewingFrustumCull() : Behavior(PRIORITY_FRAME_SETUP) {}

    void bind() override;
    void update() override;

private:
    Layer* layer_ = nullptr;
    const Viewport* viewport_ = nullptr;
};

// Puts them in the order of their depth.
class ZSort : public Behavior {
public:
    static constexpr ComponentKey<ZSort> key{"BaseSort"};
    explicit ZSort(bool inEachFrame) : Behavior(PRIORITY_FRAME_SETUP) { startEnabled = inEachFrame; }

    void bind() override;
    void update() override;

    // Ascending by depth. Equal ones end in an order of their own, always the same.
    static void sort(std::vector<GameSprite*>& sprites);

private:
    Layer* layer_ = nullptr;
};
