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
// driver takes them, which Mesa's software renderer draws faster. A picture without pixels shows nothing, and
// takes no memory, until the texture is filled.
GLuint makeTexture(const Picture& picture, bool mipLevels = false);
void fillTexture(GLuint texture, const Picture& picture);

// A buffer that tells the corners of this many quads, each upper left, upper right, lower left, lower right,
// as two triangles; bound to the vertex array that is bound now.
GLuint makeQuadIndices(int quads);

// How pixels of this order are handed to the driver.
GLenum uploadFormat(Picture::Order order);

bool hasExtension(std::string_view name);
// The processor draws, and Mesa's way of doing it has a fast path for upright rectangles.
bool rendersInSoftware();
// Draws to the whole screen, through a viewport that reaches beyond it, as wide and high as a power of two:
// so whole px stay whole on their way through the GPU, and a software renderer sees that texels and px fall
// together. Gives the side of that square; its upper left corner is the screen's.
int useWholeScreen(int width, int height);

}  // namespace platform
