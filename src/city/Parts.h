#pragma once

#include <cassert>
#include <memory>

#include "moraki/GameSprite.h"

class CanvasGameRoot;

// The scene in which an entity stands.
CanvasGameRoot& sceneOf(const Entity& entity);

// Each component of a city or a battle is a part of the scene or of one of its sprites, and finds both here:
//
//     class Trails : public ScenePart<Attribute> { … scene().sync() … };
//     class LifeRegen : public SpritePart<Behavior> { … sprite()->position … };
//
// Whoever overrides bind() calls this one first.
template <class Kind>
class ScenePart : public Kind {
public:
    using Kind::Kind;

    void bind() override {
        Kind::bind();
        scene_ = &sceneOf(*this->owner());
    }

protected:
    // Once it is bound, and also after its end.
    CanvasGameRoot& scene() const {
        assert(scene_ && "not bound, or bind() did not call that of its base");
        return *scene_;
    }

private:
    CanvasGameRoot* scene_ = nullptr;
};

// The same for whoever belongs to a sprite.
template <class Kind>
class SpritePart : public ScenePart<Kind> {
public:
    using ScenePart<Kind>::ScenePart;

    void bind() override {
        ScenePart<Kind>::bind();
        sprite_ = &GameSprite::of(*this);
        life_ = sprite_->weak_from_this();
    }

    // Once it is bound. Parts may end before their sprite, and still find it; none once it is gone, too.
    GameSprite* sprite() const { return life_.expired() ? nullptr : sprite_; }

private:
    GameSprite* sprite_ = nullptr;
    std::weak_ptr<const Entity> life_;
};
