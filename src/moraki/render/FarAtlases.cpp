#include "moraki/render/FarAtlases.h"

#include <utility>

#include "platform/Gl.h"
// After the one above, which it adds to.
#include <GLES3/gl31.h>

namespace {

constexpr const char* vertexShader = R"(#version 300 es
out highp vec2 at;
void main() {
    at = vec2(gl_VertexID & 1, gl_VertexID >> 1);
    gl_Position = vec4(at * 2.0 - 1.0, 0.0, 1.0);
})";

// Four texels become one. Of its color a little of the colors around is taken off, which keeps lines crisp.
// Its alpha stays, so that two pictures that meet show no seam.
constexpr const char* fragmentShader = R"(#version 300 es
precision highp float;
uniform highp sampler2D picture;
in vec2 at;
out vec4 color;
void main() {
    color = texture(picture, at);
    vec2 texel = 1.0 / vec2(textureSize(picture, 0));
    vec4 around = texture(picture, at + vec2(texel.x, 0.0)) + texture(picture, at - vec2(texel.x, 0.0)) +
                  texture(picture, at + vec2(0.0, texel.y)) + texture(picture, at - vec2(0.0, texel.y));
    vec3 sharpened = 2.0 * color.rgb - around.rgb * color.a / max(around.a, 0.001);
    color.rgb = clamp(sharpened, 0.0, color.a);
})";

}  // namespace

unsigned FarAtlases::textureFor(const MorakiAtlas& atlas, double texelsPerPx) {
    if (texelsPerPx < 2 || !atlas.premultipliedAlpha || !canMake_) return atlas.texture;
    Sizes& sizes = sizesOf(atlas);
    if (sizes[0].width <= 1) return atlas.texture;
    std::size_t best = 0;
    for (; best + 1 < sizes.size() && texelsPerPx >= 2; ++best, texelsPerPx /= 2) {
        Size& smaller = sizes[best + 1];
        const auto isMade = [&] { return smaller.texture && smaller.rowsMade >= smaller.height; };
        if (!isMade() && std::exchange(mayMake_, false)) makeSomeRows(sizes[best], smaller);
        if (!isMade()) break;
    }
    return sizes[best].texture;
}

FarAtlases::Sizes& FarAtlases::sizesOf(const MorakiAtlas& atlas) {
    const auto id = static_cast<std::size_t>(atlas.id);
    if (id >= atlases_.size()) atlases_.resize(id + 1);
    Sizes& sizes = atlases_[id];
    Size& whole = sizes[0];
    // An atlas may be a single texel until its picture has been read.
    if (whole.texture == atlas.texture && whole.width > 1) return sizes;

    for (const Size& size : {sizes[1], sizes[2]}) glDeleteTextures(1, &size.texture);
    sizes = {};
    whole.texture = atlas.texture;
    glBindTexture(GL_TEXTURE_2D, whole.texture);
    glGetTexLevelParameteriv(GL_TEXTURE_2D, 0, GL_TEXTURE_WIDTH, &whole.width);
    glGetTexLevelParameteriv(GL_TEXTURE_2D, 0, GL_TEXTURE_HEIGHT, &whole.height);
    canMake_ = whole.width > 0;
    return sizes;
}

void FarAtlases::makeSomeRows(const Size& larger, Size& smaller) {
    if (glIsEnabled(GL_RASTERIZER_DISCARD)) return;  // while nobody looks, nothing is painted
    if (!program_) program_ = platform::makeProgram(vertexShader, fragmentShader, {});
    if (!smaller.texture) {
        using Order = platform::Picture::Order;
        const Order order = platform::uploadFormat(Order::bgra) == GL_BGRA_EXT ? Order::bgra : Order::rgba;
        const platform::Picture empty(larger.width / 2, larger.height / 2, order);
        smaller = {platform::makeTexture(empty), empty.width, empty.height, 0};
    }

    unsigned target = 0;
    glGenFramebuffers(1, &target);
    glBindFramebuffer(GL_FRAMEBUFFER, target);
    glFramebufferTexture2D(GL_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, GL_TEXTURE_2D, smaller.texture, 0);
    canMake_ = glCheckFramebufferStatus(GL_FRAMEBUFFER) == GL_FRAMEBUFFER_COMPLETE;
    if (canMake_) {
        constexpr int pxInAFrame = 60000;
        const int rows = 1 + pxInAFrame / smaller.width;
        glViewport(0, 0, smaller.width, smaller.height);
        glScissor(0, smaller.rowsMade, smaller.width, rows);
        glEnable(GL_SCISSOR_TEST);
        glDisable(GL_BLEND);
        glUseProgram(program_);
        glActiveTexture(GL_TEXTURE0);
        glBindTexture(GL_TEXTURE_2D, larger.texture);
        glBindVertexArray(0);
        glDrawArrays(GL_TRIANGLE_STRIP, 0, 4);
        smaller.rowsMade += rows;
    }
    glDeleteFramebuffers(1, &target);
}

void FarAtlases::release() {
    for (const Sizes& sizes : atlases_)
        for (const Size& size : {sizes[1], sizes[2]}) glDeleteTextures(1, &size.texture);
    atlases_.clear();
    glDeleteProgram(program_);
    program_ = 0;
}
