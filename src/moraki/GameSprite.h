#pragma once

#include <vector>

#include "moraki/BaseView.h"
#include "moraki/Entity.h"
#include "moraki/GpuImage.h"
#include "moraki/Position.h"
#include "moraki/RenderBounds.h"
#include "moraki/SpriteFilter.h"
#include "moraki/TransformationMatrix.h"

class GameRoot;

// Something to be seen in the scene, or the holder of several such things. ComponentProvider makes them.
//
// After its end a sprite still has its position and its filters; the other links are gone.
class GameSprite : public Entity {
public:
    GameRoot* gameRoot = nullptr;
    std::shared_ptr<Position> position;
    std::shared_ptr<FilterManager> filter;
    TransformationMatrix* matrix = nullptr;
    GpuImage* view = nullptr;  // these two only if it has a picture
    RenderBounds* bounds = nullptr;

    const std::vector<GameSprite*>& gameSpriteChildren() const { return spriteChildren_; }
    bool isCulled() const { return culled_; }  // lies outside of the screen

    // The one to which a component belongs.
    static GameSprite& of(const Component& part);

    // Has its box and its quad rebuilt before the next frame.
    void invalidate();

    void init() override;
    void destroy() override;

protected:
    void attached() override;
    void detaching() override;

private:
    friend class Layer;
    friend class Validator;
    friend class ViewingFrustumCull;

    std::vector<GameSprite*> spriteChildren_;
    Layer* layer_ = nullptr;  // which lists it now
    GameSprite* nextInvalidated_ = nullptr;
    bool invalidated_ = false;
    bool culled_ = false;
};
