#pragma once

#include "services/AssetRepository.h"
#include "velum/Velum.h"

// What the HUDs of city and battle share.

inline std::shared_ptr<velum::DisplayObject> pictureOfHeight(const std::string& assetId, double height) {
    auto picture = getDisplayObject(assetId);
    picture->setScale(height / picture->height());
    return picture;
}

// Grows from its middle and springs back.
inline void pulse(velum::DisplayObject& object, double rest, double factor) {
    velum::Juggler& juggler = velum::theJuggler();
    juggler.removeTweens(object);
    object.setScale(rest);
    juggler.tween(object, 0.1).scale(rest * factor).onEnd([&object, rest] { object.setScale(rest); });
}
