#pragma once

#define GL_GLEXT_PROTOTYPES 1
#include <GLES3/gl3.h>

#include <GLES2/gl2ext.h>  // needs the one above

#include <string>
#include <string_view>

#include "platform/Picture.h"

namespace platform {

// Compiles and links. Throws an Error with the driver's own words. `attributes` get the places 0, 1, 2…
GLuint makeProgram(std::string_view vertexShader, std::string_view fragmentShader,
                   std::initializer_list<const char*> attributes);

// A new texture: linear, clamped, no mip levels unless asked for. BGRA pixels are uploaded as such where the
// driver takes them, which Mesa's software renderer draws faster.
GLuint makeTexture(const Picture& picture, bool mipLevels = false);

bool hasExtension(std::string_view name);
// The processor draws, and Mesa's way of doing it has a fast path for upright rectangles.
bool rendersInSoftware();

}  // namespace platform
