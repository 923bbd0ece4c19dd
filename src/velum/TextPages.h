#pragma once

#include <memory>

#include "velum/Texture.h"

namespace velum {

// Puts drawn texts together on a few large textures, so that all labels of a screen can be drawn in one go.
// The place of a text becomes free with its texture. What is too large gets a texture of its own.
//
// A picture needs a transparent edge of one px: its neighbours stand right beside it.
std::shared_ptr<const Texture> textureOnPage(const platform::Picture& picture, double scale);

// Forgets all pages: the textures on them stay valid as long as they are held.
void forgetTextPages();

}  // namespace velum
