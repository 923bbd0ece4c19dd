#pragma once

#include <cstdint>

#include "base/AtlasReference.h"
#include "moraki/Component.h"

class GameRoot;
class GameSprite;
class Layer;

// What is seen of a sprite: a picture in one of the root's layers. Out of every layer it is not seen.
class BaseView : public Attribute {
public:
    static constexpr ComponentKey<BaseView> key{"BaseView"};
    BaseView(int layer, const AtlasReference* picture)
        : ownLayerId_(layer), layerId_(layer), reference_(picture) {}

    void bind() override;
    void config() override;
    void destroy() override;

    void addToScene();
    void removeFromScene();
    // A sprite that is out of the scene joins the new layer when it comes back.
    void changeLayer(int layer);
    void returnToOwnLayer() { changeLayer(ownLayerId_); }  // for which it was made
    int layerId() const { return layerId_; }

    const AtlasReference* reference() const { return reference_; }  // may be none
    virtual void setAtlasReference(const AtlasReference* picture) { reference_ = picture; }
    // Writes the quad anew after the sprite's box has changed.
    virtual void updateCoords() {}

protected:
    Layer* layer() const;

    const int ownLayerId_;
    int layerId_;
    const AtlasReference* reference_;
    GameSprite* sprite_ = nullptr;
    GameRoot* root_ = nullptr;
};
